#include "toolkit/ClientSocket.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <string>
#include <thread>
#include <vector>

#include "foundation/threads/Loop.h"
#include "support/WaitUntil.h"
#include "toolkit/Application.h"

using namespace ui;

namespace {

// A host on this machine that serves one client in a thread of its own.
class Host {
 public:
  explicit Host(std::function<void(int socket)> serve) : listener_(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    EXPECT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), size), 0);
    EXPECT_EQ(listen(listener_, 1), 0);
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    port = ntohs(address.sin_port);
    thread_ = std::thread([this, serve = std::move(serve)] {
      const int client = accept(listener_, nullptr, nullptr);
      if (client < 0) return;
      serve(client);
      close(client);
    });
  }
  ~Host() {
    shutdown(listener_, SHUT_RDWR);
    thread_.join();
    close(listener_);
  }
  int port = 0;

 private:
  int listener_;
  std::thread thread_;
};

void SendAll(int socket, const Bytes& bytes) {
  for (std::size_t sent = 0; sent < bytes.size();) {
    const auto n = send(socket, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
    if (n <= 0) return;
    sent += static_cast<std::size_t>(n);
  }
}

template <class Done>
bool PumpUntil(Done done) {
  return WaitUntil(done, Application::ProcessMessages);
}

}  // namespace

// Market data comes while a handler waits for something else; none of it may be lost, doubled or told inside it.
TEST(ClientSocket, AReaderThatPumpsGetsEveryByteBeforeTheEnd) {
  Bytes sent(200000);
  for (std::size_t i = 0; i < sent.size(); ++i) sent[i] = static_cast<std::uint8_t>(i * 7 + i / 256);
  const Host host([&](int client) {
    char request[4];
    EXPECT_EQ(recv(client, request, 4, MSG_WAITALL), 4);
    for (std::size_t at = 0; at < sent.size(); at += 8000) {
      SendAll(client,
              {sent.begin() + static_cast<std::ptrdiff_t>(at), sent.begin() + static_cast<std::ptrdiff_t>(at + 8000)});
      std::this_thread::sleep_for(std::chrono::microseconds(300));
    }
  });
  ClientSocket socket;
  socket.host = "127.0.0.1";
  socket.port = host.port;
  Bytes received;
  int inside = 0;
  std::size_t at_end = 0;
  bool ended = false;
  socket.OnConnect = [&] {
    EXPECT_EQ(socket.RemoteAddress(), "127.0.0.1");
    EXPECT_EQ(socket.RemotePort(), host.port);
    EXPECT_EQ(socket.Send({1, 2, 3, 4}), 4);
  };
  socket.OnRead = [&] {
    EXPECT_EQ(inside++, 0);
    const Bytes part = socket.Receive(3000);  // and leaves the rest
    received.insert(received.end(), part.begin(), part.end());
    Application::ProcessMessages();
    --inside;
  };
  socket.OnDisconnect = [&] {
    at_end = received.size();
    ended = true;
  };
  socket.SetActive(true);
  EXPECT_TRUE(socket.Active());
  EXPECT_FALSE(socket.Connected());
  EXPECT_TRUE(PumpUntil([&] { return ended; }));
  EXPECT_EQ(at_end, sent.size());
  EXPECT_EQ(received, sent);
  EXPECT_FALSE(socket.Active());
}

TEST(ClientSocket, WhatIsNotReadStaysInTheConnection) {
  const Bytes sent(64 << 20, 5);
  std::atomic<bool> all_sent = false;
  const Host host([&](int client) {
    SendAll(client, sent);
    all_sent = true;
  });
  ClientSocket socket;
  socket.host = "127.0.0.1";
  socket.port = host.port;
  bool full = true, ended = false;
  std::size_t received = 0;
  const auto take = [&] {
    for (Bytes bytes; !full && !(bytes = socket.Receive(1 << 20)).empty();) received += bytes.size();
  };
  socket.OnRead = take;
  socket.OnDisconnect = [&] { ended = true; };
  socket.SetActive(true);
  for (int i = 0; i < 300; ++i)
    Application::ProcessMessages(), std::this_thread::sleep_for(std::chrono::milliseconds(1));
  EXPECT_FALSE(all_sent);
  full = false;
  take();  // outside the event, as a reader does that was full
  EXPECT_TRUE(PumpUntil([&] { return ended; }));
  EXPECT_EQ(received, sent.size());
}

TEST(ClientSocket, TellsHowItEndsAndMayBeClosedOrFreedInItsEvents) {
  std::vector<std::string> log;
  const auto watch = [&](ClientSocket& socket, int port) {
    socket.host = "127.0.0.1";
    socket.port = port;
    socket.OnDisconnect = [&] { log.push_back("end"); };
    socket.OnError = [&](int code) { log.push_back(std::to_string(code)); };
  };
  int closed_port = 0;
  {
    const Host host([](int) {});
    closed_port = host.port;
  }
  ClientSocket refused;
  watch(refused, closed_port);
  refused.SetActive(true);
  EXPECT_TRUE(PumpUntil([&] { return !refused.Active(); }));
  EXPECT_EQ(log, std::vector<std::string>{"10061"});

  for (const bool free : {false, true}) {
    log.clear();
    const Host host([](int client) {
      SendAll(client, Bytes(10000, 1));
      char c;
      while (recv(client, &c, 1, 0) > 0) continue;  // until the other side closes
    });
    auto* const socket = New<ClientSocket>();
    watch(*socket, host.port);
    const Handle id = socket->Id();
    socket->OnRead = [&, socket] {
      if (free) return socket->Free();
      socket->SetActive(false);
      log.push_back("closed");
    };
    socket->SetActive(true);
    EXPECT_TRUE(PumpUntil([&] { return !Find(id) || !log.empty(); }));
    EXPECT_EQ(log, free ? std::vector<std::string>{} : (std::vector<std::string>{"end", "closed"}));
    if (!free) socket->Free();
    Application::ProcessMessages();
  }
}

TEST(ClientSocket, BytesThatComeWhileTheReaderPumpsAreOffered) {
  std::atomic<bool> taken = false;
  Host host([&](int socket) {
    SendAll(socket, Bytes(10, 1));
    WaitUntil([&] { return taken.load(); });
    SendAll(socket, Bytes(10, 2));
  });
  ClientSocket socket;
  socket.host = "127.0.0.1";
  socket.port = host.port;
  std::size_t received = 0;
  bool ended = false;
  socket.OnRead = [&] {
    received += socket.Receive().size();
    if (!taken.exchange(true)) Loop::Wait(100);
  };
  socket.OnDisconnect = [&] { ended = true; };
  socket.SetActive(true);
  EXPECT_TRUE(PumpUntil([&] { return ended; }));
  EXPECT_EQ(received, 20u);
}
