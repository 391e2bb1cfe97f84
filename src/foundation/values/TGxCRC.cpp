#include "foundation/values/TGxCRC.h"

#include <array>
#include <bit>

#include "foundation/files/Files.h"
#include "foundation/text/Text.h"

namespace {

constexpr auto kTable = [] {
  std::array<std::uint16_t, 256> table{};
  for (unsigned i = 0; i < 256; ++i) {
    unsigned crc = i << 8;
    for (int bit = 0; bit < 8; ++bit) crc = crc << 1 ^ (crc & 0x8000 ? 0x1021 : 0);
    table[i] = static_cast<std::uint16_t>(crc);
  }
  return table;
}();

constexpr std::size_t kHead = 3, kTail = 2;  // around the data of a packet

std::size_t LengthOf(TGxCRC::Packet packet) {
  return packet.size() < kHead ? 0 : static_cast<std::size_t>(packet[1] | packet[2] << 8);
}

}  // namespace

std::uint16_t TGxCRC::Step(std::uint8_t byte, std::uint16_t crc) {
  return static_cast<std::uint16_t>(crc << 8 ^ kTable[crc >> 8 ^ byte]);
}

std::uint16_t TGxCRC::PacketCRC(Packet packet) {
  const std::size_t length = LengthOf(packet);
  return packet.size() < kHead + length ? 0 : StreamCRC(packet.first(kHead + length), kHead);
}

bool TGxCRC::CheckPacket(Packet packet) {
  if (packet.size() < kHead + LengthOf(packet) + kTail) return false;
  return PacketCRC(packet) == (packet[packet.size() - 2] | packet[packet.size() - 1] << 8);
}

std::uint16_t TGxCRC::StreamCRC(std::span<const std::uint8_t> stream, std::size_t offset) {
  std::uint16_t crc = 0;
  for (std::size_t i = offset; i < stream.size(); ++i) crc = Step(stream[i], crc);
  return crc;
}

std::uint16_t TGxCRC::FileCRC(std::string_view file, std::size_t offset) {
  Bytes bytes;
  return Files::Load(file, bytes) == Files::Loaded::Yes ? StreamCRC(bytes, offset) : 0;
}

std::uint32_t TGxCRC::HashText(std::string_view text) {
  const Bytes bytes = ToBig5(text);
  auto hash = static_cast<std::uint32_t>(bytes.size());
  for (std::size_t i = 0; i < bytes.size(); i += 4) {
    std::uint32_t word = 0;
    for (std::size_t k = i; k < std::min(i + 4, bytes.size()); ++k) word |= std::uint32_t{bytes[k]} << 8 * (k - i);
    hash = std::rotl(hash, 15) ^ word;
  }
  return hash;
}

std::uint32_t TGxCRC::Fingerprint(std::string_view text) {
  std::uint64_t hash = 0xCBF29CE484222325;
  for (const char c : text) hash = (hash ^ static_cast<std::uint8_t>(c)) * 0x100000001B3;
  return static_cast<std::uint32_t>(hash ^ hash >> 32);
}
