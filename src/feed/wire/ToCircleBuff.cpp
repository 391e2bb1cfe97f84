#include "feed/wire/ToCircleBuff.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "foundation/files/TGxDEBUG.h"
#include "foundation/text/Text.h"

void ToCSBuff::Push(ByteView bytes) { PushWithin(bytes, std::numeric_limits<std::size_t>::max()); }

bool ToCSBuff::PushWithin(ByteView bytes, std::size_t capacity) {
  const std::lock_guard lock(mutex_);
  if (bytes_.size() + bytes.size() > capacity) return false;
  bytes_.insert(bytes_.end(), bytes.begin(), bytes.end());
  return true;
}

Bytes ToCSBuff::Pop(int count) {
  const std::lock_guard lock(mutex_);
  if (count < 0 || count >= std::ssize(bytes_)) return std::exchange(bytes_, {});
  Bytes front(bytes_.begin(), bytes_.begin() + count);
  bytes_.erase(bytes_.begin(), bytes_.begin() + count);
  return front;
}

int ToCSBuff::Count() const {
  const std::lock_guard lock(mutex_);
  return static_cast<int>(bytes_.size());
}

void ToCSBuff::ClearBuffer() { Pop(); }

ToCircleBuff::ToCircleBuff(int size, bool log_overflow, std::string name)
    : size_(std::clamp(size > 1 << 20 ? size / 1024 : size, 10, 10240) * 1024),
      log_overflow_(log_overflow),
      name_(std::move(name)) {}

bool ToCircleBuff::Push(ByteView bytes) {
  if (queue_.PushWithin(bytes, static_cast<std::size_t>(size_ - 1))) return true;
  if (log_overflow_.exchange(false))
    TGxDEBUG::LogExcept(Format("TCircleBuffer:Push Overwrite:%s, _iLen=%d, iQueCnt=%d, F_iBuffSize=%d", name_,
                               bytes.size(), Count(), size_));
  return false;
}

Bytes ToCircleBuff::Pop(int count) {
  if (count == 0) count = kAllBytes;
  return handed_back_.Count() > 0 ? handed_back_.Pop(count) : queue_.Pop(count);
}

void ToCircleBuff::SetPushback(ByteView bytes) {
  handed_back_.ClearBuffer();
  handed_back_.Push(bytes);
}

void ToCircleBuff::Clear() {
  handed_back_.ClearBuffer();
  queue_.ClearBuffer();
}
