#pragma once
// Queues of bytes between threads. Each has its own lock, and calls nothing while it holds it.
#include <atomic>
#include <mutex>
#include <string>

#include "feed/wire/frame.h"

inline constexpr int kAllBytes = -1;

class ToCSBuff {  // grows as needed
 public:
  void Push(ByteView bytes);
  bool PushWithin(ByteView bytes, std::size_t capacity);  // all of them or, when it would hold more then, none
  Bytes Pop(int count = kAllBytes);                       // at most so many
  int Count() const;
  void ClearBuffer();

 private:
  mutable std::mutex mutex_;
  Bytes bytes_;
};

class ToCircleBuff {  // holds at most its size less one byte
 public:
  // The size in kilobytes, 10 to 10240; a number above 1048576 counts as bytes.
  ToCircleBuff(int size, bool log_overflow, std::string name);

  bool Push(ByteView bytes);  // false: they do not fit, and none of them was taken
  // Bytes that were handed back come first, and alone. Only the thread that pops hands back.
  Bytes Pop(int count = kAllBytes);
  void SetPushback(ByteView bytes);
  int Count() const { return queue_.Count(); }  // without those handed back
  void Clear();

 private:
  const int size_;
  std::atomic<bool> log_overflow_;  // the first only: whoever cannot push tries again and again
  const std::string name_;
  ToCSBuff queue_, handed_back_;
};
