#pragma once
// The one reply of a cloud host, as its bytes come in: a text up to a CR, or a block: FF, its length twice (32 bits
// each), its CRC, its bytes.
#include <optional>
#include <span>
#include <string>

#include "foundation/Series.h"

class OneShotReply {
 public:
  enum class Expect { Text, BlockOrText };
  enum class State { Waiting, Complete, Malformed };  // too long a reply is malformed
  static constexpr std::size_t kLongestText = 16 << 20, kLongestBlock = 64 << 20;

  explicit OneShotReply(Expect expect) : expect_(expect) {}
  void Push(std::span<const std::uint8_t> bytes);
  State Now() const { return state_; }
  bool Empty() const { return bytes_.empty(); }

  std::string Text() const;            // all that came, with the CR; "" unless it is complete
  std::optional<Bytes> Block() const;  // none unless it is a whole block with the right CRC

 private:
  bool IsBlock() const;

  Expect expect_;
  State state_ = State::Waiting;
  Bytes bytes_;
};
