#pragma once
// The kernel's commands for the backfill host, until they are sent: the newest first, and each only once.
#include <list>
#include <map>

#include "feed/wire/frame.h"

class ResendQueue {
 public:
  static constexpr std::size_t kMost = 30000, kKept = 20000;  // beyond the first number the oldest go

  void Collect(ByteView bytes);  // frames, in pieces of any size; damaged ones are dropped
  int Count() const { return static_cast<int>(commands_.size()); }
  const Bytes& Front() const { return commands_.front(); }
  void PopFront() { Remove(commands_.begin()); }
  void Clear();

 private:
  void Remove(std::list<Bytes>::iterator command);
  FrameDecoder decoder_;
  std::list<Bytes> commands_;
  std::map<std::string, std::list<Bytes>::iterator> places_;  // by their bytes
};
