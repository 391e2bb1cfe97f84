#pragma once
// One connection to a host. Reading never starts inside a read event; all that came is read before OnDisconnect.
#include <functional>
#include <memory>
#include <string>

#include "foundation/Series.h"
#include "toolkit/Component.h"

namespace ui {

class ClientSocket : public Component {
 public:
  explicit ClientSocket(Component* owner = nullptr);
  ~ClientSocket() override;  // drops the connection, waits for nothing
  std::string host;          // a name or an address
  int port = 0;
  void SetActive(bool active);
  bool Active() const;  // from the start of connecting
  bool Connected() const;
  std::string RemoteAddress() const;  // empty without a connection
  int RemotePort() const;
  int Send(const Bytes& bytes);  // may take fewer
  Bytes Receive(int at_most = 65536);
  std::function<void()> OnConnect, OnRead, OnDisconnect;  // OnDisconnect also after SetActive(false)
  std::function<void(int code)> OnError;                  // as the system numbers them

 private:
  struct Inner;
  std::unique_ptr<Inner> inner_;
};

}  // namespace ui
