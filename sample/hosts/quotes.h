#pragma once
// The packets of one security, whatever its kind.
#include "feed/wire/TGxRSNDREQ.h"
#include "sample/market/TradingDay.h"

namespace sample {

constexpr TrClockTime ClockTime(int second) { return TrClockTime::Of(second / 3600, second / 60 % 60, second % 60); }

std::uint8_t StatusOf(const Security& stock);
std::uint8_t AttributesOf(const Security& stock);
int MatchIntervalOf(const Security& stock);   // seconds
int NumberOf(std::span<const Trade> so_far);  // of the last of them: much else has been numbered before

Bytes BasicsPacket(const Security& stock);
// Of the last of them, with the book.
Bytes TradePacket(const Security& security, std::span<const Trade> so_far, bool book_apart = false);
Bytes TrialPacket(const Security& security, const Trade& trial);  // with the book that it would leave
Bytes HoldUpPacket(const Security& stock, int second);  // that it is paused, or will open or close late; else none
// All that is known of it at that second; with `codes`, only these items.
Bytes SnapshotPackets(const TradingDay& day, const Security& security, int second, ByteView codes = {});
Bytes EmergingPacket(const TradingDay& day, const Security& security, int second, int kind);
Bytes TickPackets(const Security& security, std::span<const Trade> so_far, TickRange range);

}  // namespace sample
