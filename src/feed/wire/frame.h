#pragma once
// The frame of everything that data hosts send and are sent: a leading byte, the length of the payload (16 bits), the
// payload, whose first byte is the packet's id, and the payload's CRC-16.
#include <bitset>
#include <cstdint>
#include <optional>
#include <span>

#include "foundation/Series.h"
#include "records/Record.h"

using ByteSet = std::bitset<256>;

inline constexpr std::uint8_t kMainFeed = 0x80;  // leading bytes
inline constexpr std::uint8_t kFirstCoBrand = 0x81, kLastCoBrand = 0x83;
constexpr bool IsCoBrand(int leading) { return leading >= kFirstCoBrand && leading <= kLastCoBrand; }
inline ByteSet MainFeedOnly() { return ByteSet().set(kMainFeed); }

inline constexpr std::size_t kFrameHead = 3, kFrameTail = 2, kLongestPayload = 0xFFFF;

// The payload is `id`, `head` and `items`, one behind the other. Empty when they do not fit into one frame.
Bytes BuildFrame(std::uint8_t leading, std::uint8_t id, ByteView head, ByteView items = {});

// Bytes are pushed in, in pieces of any size, and whole frames with a good CRC come out. Anything may arrive: the
// decoder finds its way back to the good frames. No socket, thread or clock inside.
class FrameDecoder {
 public:
  explicit FrameDecoder(const ByteSet& leading = MainFeedOnly()) : leading_(leading) {}

  void Push(ByteView bytes);
  std::optional<ByteView> Next();  // from its leading byte to its CRC; valid until the next Push or Reset

  // For a caller that has waited long for the rest of a frame: gives that frame up when a good one of a known kind lies
  // behind its start, for then its length was false. True: there is more for Next.
  bool SkipStalled();

  std::size_t Held() const { return held_.size() - position_; }
  int Bad() const { return bad_; }  // frames given up
  void Reset();

 private:
  std::optional<ByteView> WholeFrameAt(std::size_t position) const;

  ByteSet leading_;
  Bytes held_;
  std::size_t position_ = 0;
  int bad_ = 0;
};
