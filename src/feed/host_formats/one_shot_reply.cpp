#include "feed/host_formats/one_shot_reply.h"

#include "foundation/values/TGxCRC.h"
#include "records/Record.h"

namespace {

struct BlockHeader {
  std::uint8_t Mark;
  U32 Length, LengthAgain;
  U16 Crc;
};
static_assert(sizeof(BlockHeader) == 11 && alignof(BlockHeader) == 1);

const BlockHeader& HeaderOf(const Bytes& bytes) { return *RecordIn<BlockHeader>(bytes); }

}  // namespace

bool OneShotReply::IsBlock() const { return expect_ == Expect::BlockOrText && !Empty() && bytes_[0] == 0xFF; }

void OneShotReply::Push(std::span<const std::uint8_t> bytes) {
  if (state_ != State::Waiting) return;
  bytes_.insert(bytes_.end(), bytes.begin(), bytes.end());
  if (!IsBlock()) {
    if (bytes_.size() > kLongestText)
      state_ = State::Malformed;
    else if (std::ranges::count(bytes, '\r'))
      state_ = State::Complete;
  } else if (bytes_.size() >= sizeof(BlockHeader)) {
    const std::size_t length = HeaderOf(bytes_).Length;
    if (length == 0 || length != HeaderOf(bytes_).LengthAgain || length > kLongestBlock)
      state_ = State::Malformed;
    else if (bytes_.size() >= sizeof(BlockHeader) + length)
      state_ = State::Complete;
  }
  if (state_ == State::Malformed) bytes_ = {};
}

std::string OneShotReply::Text() const { return state_ == State::Complete && !IsBlock() ? FromBig5(bytes_) : ""; }

std::optional<Bytes> OneShotReply::Block() const {
  if (state_ != State::Complete || !IsBlock()) return {};
  const auto block = std::span(bytes_).subspan(sizeof(BlockHeader), HeaderOf(bytes_).Length);
  if (TGxCRC::StreamCRC(block) != HeaderOf(bytes_).Crc) return {};
  return Bytes(block.begin(), block.end());
}
