#include "sample/program/Listener.h"

#include <QNetworkProxy>
#include <QTcpServer>
#include <QTcpSocket>
#include <map>
#include <stdexcept>

namespace sample {

struct Listener::Inner {
  QTcpServer server;
  std::map<int, QTcpSocket*> lines;  // children of the server
  int last = 0;
};

Listener::Listener() : inner_(std::make_unique<Inner>()) {
  QTcpServer& server = inner_->server;
  server.setProxy(QNetworkProxy::NoProxy);
  if (!server.listen(QHostAddress::LocalHost))
    throw std::runtime_error("cannot listen: " + server.errorString().toStdString());
  QObject::connect(&server, &QTcpServer::newConnection, &server, [this] {
    while (QTcpSocket* socket = inner_->server.nextPendingConnection()) {
      const int line = ++inner_->last;
      inner_->lines[line] = socket;
      socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
      QObject::connect(socket, &QTcpSocket::readyRead, &inner_->server, [this, socket, line] {
        const QByteArray bytes = socket->readAll();
        if (OnBytes) OnBytes(line, Bytes(bytes.begin(), bytes.end()));
      });
      QObject::connect(socket, &QTcpSocket::disconnected, &inner_->server, [this, socket, line] {
        inner_->lines.erase(line);
        socket->deleteLater();
        if (OnClose) OnClose(line);
      });
      if (OnOpen) OnOpen(line);
    }
  });
}

Listener::~Listener() {
  for (const auto& [line, socket] : inner_->lines) socket->disconnect(&inner_->server);
}

int Listener::Port() const { return inner_->server.serverPort(); }
std::string Listener::Address() const { return "127.0.0.1:" + std::to_string(Port()); }

std::vector<int> Listener::Lines() const {
  std::vector<int> lines;
  for (const auto& [line, socket] : inner_->lines)
    if (socket->state() == QAbstractSocket::ConnectedState) lines.push_back(line);
  return lines;
}

void Listener::Send(int line, const Bytes& bytes) {
  constexpr qint64 kMostWaiting = 512 << 20;
  const auto found = inner_->lines.find(line);
  if (found == inner_->lines.end() || bytes.empty()) return;
  QTcpSocket* socket = found->second;
  if (socket->bytesToWrite() > kMostWaiting) return socket->abort();
  socket->write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
  socket->flush();
}

void Listener::Close(int line) {
  if (const auto found = inner_->lines.find(line); found != inner_->lines.end()) found->second->disconnectFromHost();
}

}  // namespace sample
