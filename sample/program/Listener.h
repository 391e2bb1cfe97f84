#pragma once
// A server on a free port of 127.0.0.1, in the toolkit's message loop. Its connections are numbered from 1.
#include <functional>
#include <memory>

#include "foundation/Series.h"

namespace sample {

class Listener {
 public:
  Listener();  // throws when no port is to be had
  ~Listener();

  int Port() const;
  std::string Address() const;              // "127.0.0.1:port"
  std::vector<int> Lines() const;           // those that are open
  void Send(int line, const Bytes& bytes);  // a peer that has long stopped reading is dropped
  void Close(int line);                     // after what was sent

  std::function<void(int line)> OnOpen, OnClose;
  std::function<void(int line, const Bytes& bytes)> OnBytes;

 private:
  struct Inner;
  std::unique_ptr<Inner> inner_;
};

}  // namespace sample
