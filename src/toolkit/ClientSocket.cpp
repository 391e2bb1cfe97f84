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
  static constexpr qint64 kMostHeld = 1 << 20;  // the rest waits in the connection, and in the end at the host
  explicit Inner(ClientSocket& s) : self(s) {}

  ClientSocket& self;
  QTcpSocket* socket = nullptr;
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
    socket->setReadBufferSize(kMostHeld);
    QObject::connect(socket, &QTcpSocket::connected, socket, [this] {
      socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
      connected = true;
      Tell(self.OnConnect);
    });
    QObject::connect(socket, &QTcpSocket::readyRead, socket, [this] {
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

  bool HasBytes() const { return socket->bytesAvailable() > 0; }

  void GoOn() {
    if (posted || telling || !socket || (!HasBytes() && !ended)) return;
    posted = true;
    Post(self.Id(), [this] {
      posted = false;
      Next();
    });
  }

  // One event for the program. What a handler leaves brings the next one, unless it took nothing.
  void Next() {
    if (telling || !socket) return;
    if (connected && HasBytes()) {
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
  QTcpSocket* const socket = inner_->socket;
  if (!socket) return {};
  Bytes result(static_cast<std::size_t>(std::clamp<qint64>(socket->bytesAvailable(), 0, std::max(0, at_most))));
  const qint64 read = socket->read(reinterpret_cast<char*>(result.data()), std::ssize(result));
  result.resize(static_cast<std::size_t>(std::max<qint64>(0, read)));
  inner_->moved |= !result.empty();
  return result;
}

}  // namespace ui
