#include "shell/connection/resend_queue.h"

void ResendQueue::Collect(ByteView bytes) {
  constexpr std::size_t kLongest = 2048;
  constexpr std::uint8_t kLongCommand = 'Z';
  decoder_.Push(bytes);
  while (const auto frame = decoder_.Next()) {
    if (frame->size() <= kFrameHead + kFrameTail || (frame->size() > kLongest && (*frame)[kFrameHead] != kLongCommand))
      continue;
    const auto [place, is_new] = places_.try_emplace(std::string(frame->begin(), frame->end()));
    if (!is_new) commands_.erase(place->second);
    place->second = commands_.emplace(commands_.begin(), frame->begin(), frame->end());
  }
  if (commands_.size() > kMost)
    while (commands_.size() > kKept) Remove(std::prev(commands_.end()));
}

void ResendQueue::Remove(std::list<Bytes>::iterator command) {
  places_.erase(std::string(command->begin(), command->end()));
  commands_.erase(command);
}

void ResendQueue::Clear() {
  commands_.clear();
  places_.clear();
}
