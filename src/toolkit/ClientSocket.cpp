#include "toolkit/ClientSocket.h"

#include <QHostAddress>
#include <QNetworkProxy>
#include <QTcpSocket>
#include <QTimer>
#include <algorithm>

#include "toolkit/inner/Gate.h"

namespace ui {
namespace {

// As hosts and their logs number them.
int CodeOf(QAbstractSocket::SocketError error) {
  static constexpr std::pair<QAbstractSocket::SocketError, int> kCodes[] = {
      {QAbstractSocket::SocketAccessError, 10013},      {QAbstractSocket::UnsupportedSocketOperationError, 10045},
      {QAbstractSocket::AddressInUseError, 10048},      {QAbstractSocket::SocketAddressNotAvailableError, 10049},
      {QAbstractSocket::NetworkError, 10051},           {QAbstractSocket::RemoteHostClosedError, 10054},
      {QAbstractSocket::SocketResourceError, 10055},    {QAbstractSocket::SocketTimeoutError, 10060},
      {QAbstractSocket::ConnectionRefusedError, 10061}, {QAbstractSocket::HostNotFoundError, 11001},
  };
  const auto found = std::ranges::find(kCodes, error, &std::pair<QAbstractSocket::SocketError, int>::first);
  return found == std::end(kCodes) ? 10053 : found->second;
}

}  // namespace

// The program is told of bytes and of the end from the message loop, never from inside a signal of the socket: while a
// handler of such a signal waits, Qt announces no further bytes.
struct ClientSocket::Inner {
  explicit Inner(ClientSocket& s) : self(s) {}

  ClientSocket& self;
  QTcpSocket* socket = nullptr;
  Bytes bytes;  // that came
  std::size_t taken = 0;
  bool connected = false;  // as the program knows it
  bool ended = false;      // what the program doesn't know yet
  int error = 0;
  bool posted = false, telling = false;
  bool moved = false;  // bytes came or were taken since the reader was called

  template <class... A>
  bool Tell(const std::function<void(A...)>& event, A... arguments) {  // false: this object is gone
    const Handle id = self.Id();
    Fire(self, event, arguments...);
    return Find(id);
  }

  void Open() {
    socket = new QTcpSocket;
    socket->setProxy(QNetworkProxy::NoProxy);
    QObject::connect(socket, &QTcpSocket::connected, socket, [this] {
      socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
      connected = true;
      Tell(self.OnConnect);
    });
    QObject::connect(socket, &QTcpSocket::readyRead, socket, [this] {
      const QByteArray more = socket->readAll();
      bytes.insert(bytes.end(), more.begin(), more.end());
      moved = true;
      GoOn();
    });
    QObject::connect(socket, &QTcpSocket::errorOccurred, socket, [this](QAbstractSocket::SocketError e) {
      if (e != QAbstractSocket::RemoteHostClosedError || !connected) error = CodeOf(e);
      ended = true;
      GoOn();
    });
    QObject::connect(socket, &QTcpSocket::disconnected, socket, [this] {
      ended = true;
      GoOn();
    });
    socket->connectToHost(QString::fromStdString(self.host), static_cast<quint16>(self.port));
  }

  void Drop(bool at_once) {
    QTcpSocket* const old = std::exchange(socket, nullptr);
    bytes.clear();
    taken = 0;
    ended = false;
    moved = true;
    error = 0;
    if (!old) return;
    old->disconnect();
    // What was sent still leaves, if the host takes it soon.
    if (!at_once && old->state() == QAbstractSocket::ConnectedState && old->bytesToWrite() > 0) {
      QObject::connect(old, &QTcpSocket::disconnected, old, &QObject::deleteLater);
      QTimer::singleShot(3000, old, &QObject::deleteLater);
      old->disconnectFromHost();
    } else {
      old->abort();
      old->deleteLater();
    }
  }

  void GoOn() {
    if (posted || telling || !socket || (bytes.empty() && !ended)) return;
    posted = true;
    Post(self.Id(), [this] {
      posted = false;
      Next();
    });
  }

  // One event for the program. What a handler leaves brings the next one, unless it took nothing.
  void Next() {
    if (telling || !socket) return;
    if (connected && bytes.size() > taken) {
      telling = true;
      moved = false;
      if (!Tell(self.OnRead)) return;
      telling = false;
      if (moved) return GoOn();
    }
    if (!ended) return;
    const int code = std::exchange(error, 0);
    if (!connected) Drop(true);  // so that the handler may try again
    if (code && !Tell(self.OnError, code)) return;
    if (ended && socket) self.SetActive(false);
  }
};

ClientSocket::ClientSocket(Component* owner) : Component(owner), inner_(std::make_unique<Inner>(*this)) {}
ClientSocket::~ClientSocket() { inner_->Drop(true); }

void ClientSocket::SetActive(bool active) {
  if (active == Active()) return;
  if (active) return inner_->Open();
  inner_->Drop(false);
  if (std::exchange(inner_->connected, false)) inner_->Tell(OnDisconnect);
}

bool ClientSocket::Active() const { return inner_->socket; }
bool ClientSocket::Connected() const { return inner_->connected; }

std::string ClientSocket::RemoteAddress() const {
  return Connected() ? inner_->socket->peerAddress().toString().toStdString() : std::string();
}
int ClientSocket::RemotePort() const { return Connected() ? inner_->socket->peerPort() : 0; }

int ClientSocket::Send(const Bytes& bytes) {
  if (!Connected() || inner_->ended) return 0;
  const auto sent = inner_->socket->write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
  return static_cast<int>(std::max<qint64>(0, sent));
}

Bytes ClientSocket::Receive(int at_most) {
  Bytes& all = inner_->bytes;
  std::size_t& taken = inner_->taken;
  const std::size_t n = std::min(all.size() - taken, static_cast<std::size_t>(std::max(0, at_most)));
  const auto from = all.begin() + static_cast<std::ptrdiff_t>(taken);
  Bytes result(from, from + static_cast<std::ptrdiff_t>(n));
  taken += n;
  inner_->moved |= n > 0;
  if (taken == all.size()) {
    all.clear();
    taken = 0;
  } else if (taken > 1 << 20) {  // a reader that falls behind
    all.erase(all.begin(), all.begin() + static_cast<std::ptrdiff_t>(taken));
    taken = 0;
  }
  return result;
}

}  // namespace ui
