#include "feed/wire/frame.h"

#include <algorithm>

#include "feed/wire/packets.h"
#include "foundation/values/TGxCRC.h"

namespace {
constexpr std::size_t kEmptyFrame = kFrameHead + kFrameTail;
constexpr std::size_t kLongestSearch = 8192;  // so much without a leading byte is no market data
constexpr std::size_t kMostHeld = 2 << 20;
}  // namespace

Bytes BuildFrame(std::uint8_t leading, std::uint8_t id, ByteView head, ByteView items) {
  const std::size_t length = 1 + head.size() + items.size();
  if (length > kLongestPayload) return {};
  Bytes frame(length + kEmptyFrame);
  frame[0] = leading;
  frame[1] = static_cast<std::uint8_t>(length);
  frame[2] = static_cast<std::uint8_t>(length >> 8);
  frame[kFrameHead] = id;
  std::ranges::copy(items, std::ranges::copy(head, frame.begin() + kFrameHead + 1).out);
  const std::uint16_t crc = TGxCRC::PacketCRC(frame);
  frame[frame.size() - 2] = static_cast<std::uint8_t>(crc);
  frame[frame.size() - 1] = static_cast<std::uint8_t>(crc >> 8);
  return frame;
}

void FrameDecoder::Push(ByteView bytes) {
  if (bytes.empty()) return;
  if (Held() > kMostHeld) position_ = held_.size();
  held_.erase(held_.begin(), held_.begin() + static_cast<std::ptrdiff_t>(position_));
  position_ = 0;
  held_.insert(held_.end(), bytes.begin(), bytes.end());
}

std::optional<ByteView> FrameDecoder::WholeFrameAt(std::size_t position) const {
  const ByteView rest = ByteView(held_).subspan(position);
  if (rest.size() < kEmptyFrame) return {};
  const std::size_t size = kEmptyFrame + static_cast<std::size_t>(rest[1] | rest[2] << 8);
  if (rest.size() < size) return {};
  return rest.first(size);
}

std::optional<ByteView> FrameDecoder::Next() {
  for (;;) {
    const std::size_t start = position_;
    while (position_ < held_.size() && !leading_[held_[position_]]) ++position_;
    if (position_ - start > kLongestSearch) position_ = held_.size();
    const auto frame = WholeFrameAt(position_);
    if (!frame) return {};
    if (TGxCRC::CheckPacket(*frame)) {
      position_ += frame->size();
      return frame;
    }
    position_ += kEmptyFrame;
    ++bad_;
  }
}

bool FrameDecoder::SkipStalled() {
  for (std::size_t at = position_ + 1; at < held_.size(); ++at) {
    if (!leading_[held_[at]]) continue;
    const auto frame = WholeFrameAt(at);
    if (!frame || frame->size() == kEmptyFrame || !IsKnownPacket(PacketIdOf(*frame))) continue;
    if (!TGxCRC::CheckPacket(*frame)) continue;
    position_ = at;
    ++bad_;
    return true;
  }
  return false;
}

void FrameDecoder::Reset() {
  held_.clear();
  position_ = 0;
  bad_ = 0;
}
