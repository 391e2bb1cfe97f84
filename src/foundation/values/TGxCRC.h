#pragma once
// The check sums of packets and files (CRC-16/XMODEM), and the hash of a text.
#include <cstdint>
#include <span>
#include <string_view>

#include "foundation/Series.h"

namespace TGxCRC {

using Packet = std::span<const std::uint8_t>;  // a leading byte, the length of the data (16 bits), the data, its CRC

std::uint16_t Step(std::uint8_t byte, std::uint16_t crc);

std::uint16_t PacketCRC(Packet packet);  // of the data; 0 when the packet is shorter than it says
inline std::uint16_t PacketBytesCRC(Packet packet) { return PacketCRC(packet); }

bool CheckPacket(Packet packet);  // its last two bytes are the CRC of its data; false for a cut packet
inline bool CheckBytes(Packet packet) { return CheckPacket(packet); }

std::uint16_t StreamCRC(std::span<const std::uint8_t> stream, std::size_t offset = 0);  // from there to the end
std::uint16_t FileCRC(std::string_view file, std::size_t offset = 0);                   // 0: missing or empty

// Over its Big5 bytes, so the same as in stored files. Changed digits may cancel each other: it tells no formulas
// apart.
std::uint32_t HashText(std::string_view text);
std::uint32_t Fingerprint(std::string_view text);  // for whatever is kept under a text: FNV-1a

}  // namespace TGxCRC
