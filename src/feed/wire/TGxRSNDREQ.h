#pragma once
// The commands with which the program asks a data host for what it lacks. Each builder answers one whole frame, or no
// bytes when the security cannot be named. The structs are what follows the command's id.
#include "feed/wire/packets.h"

enum CommandId : std::uint8_t {
  kCmdSeries = 7,          // TrSeriesCommand
  kCmdAll = 8,             // a packet id: one such packet for every security
  kCmdIntlTicks = 9,       // TrSeriesCommand with the item's number
  kCmdStockTicks = 12,     // TrRangeCommand<TrStockKey>
  kCmdIndexTicks = 14,     // TrRangeCommand<TrIndexKey>
  kCmdOptionTicks = 16,    // TrRangeCommand<TrOptionKey>
  kCmdFutureTicks = 18,    // TrRangeCommand<TrFutureKey>
  kCmdEmergingTicks = 20,  // TrRangeCommand<TrStockKey>
  kCmdBasics = 'A',        // TrStockKey
  kCmdList = 'H',          // TrListCommand
  kCmdStockQuote = 'I',    // TrStockKey, item codes
  kCmdAbroad = 'P',        // the item's number
  kCmdIndexQuote = 'Q',    // TrIndexKey, item codes
  kCmdOptionQuote = 'R',   // TrOptionKey, item codes
  kCmdEmerging = 'S',      // TrEmergingCommand
  kCmdFutureQuote = 'U',   // TrFutureKey, item codes
};

struct TickRange {  // by the day's volume before a trade
  static constexpr int kToTheEnd = 0xFFFFFF;
  int start = 0, end = kToTheEnd;
  bool operator==(const TickRange&) const = default;
};
template <class Key>
struct TrRangeCommand {
  Key Security;
  I32 Start, End;
};
struct TrSeriesCommand {
  static constexpr int kToTheEnd = 9999;
  std::uint8_t Series;  // the id of its packets
  U16 First, Last;      // slots
};
struct TrListCommand {
  I16 Part;     // -1: all
  U16 ListCRC;  // of the list in use
};
struct TrEmergingCommand {
  std::uint8_t Kind;  // of the packets wanted, as a digit: '1', '5', '8'
  FixedText<6> Id;    // empty: of all
};

namespace TGxRSNDREQ {

inline constexpr std::uint8_t kAllCodes[] = {0x10, 0x11, 0x12, 0x13, 0x14, 0x20, 0x21, 0x22, 0x23, 0x24, 0x30, 0x40,
                                             0x50, 0x60, 0x70, 0x80, 0xA0, 0xB0, 0xC0, 0xD0, 0xE0, 0xF0, 0x90};
inline constexpr ByteView kStockCodes = ByteView(kAllCodes).first(22);  // a pause is not asked for
inline constexpr std::uint8_t kCodesOfDay[] = {kItemOpenInterest, kItemReference, kItemLimits};  // of a contract
inline constexpr std::uint8_t kOptionParameterCodes[] = {kItemReference, kItemUnderlying};

Bytes REQ_H(std::uint16_t list_crc);
Bytes REQ_A(std::string_view id);
Bytes REQ_I(std::string_view id, ByteView codes = kStockCodes);
Bytes REQ_Q(TrIndexKey index, ByteView codes = kAllCodes);
Bytes REQ_U(const TrFutureKey& future, ByteView codes = kAllCodes);
Bytes REQ_R(const TrOptionKey& option, ByteView codes = kAllCodes);
Bytes REQ_S(char kind, std::string_view id);
Bytes REQ_P(int item);

Bytes REQ_7(std::uint8_t series, int first, int last);
Bytes REQ_8(std::uint8_t packet_id);
Bytes REQ_9(int item, int first = 0, int last = 30);

Bytes REQ_12(std::string_view id, TickRange range);
Bytes REQ_14(TrIndexKey index, TickRange range);
Bytes REQ_16(const TrOptionKey& option, TickRange range);
Bytes REQ_18(const TrFutureKey& future, TickRange range);
Bytes REQ_20(std::string_view id, TickRange range);

}  // namespace TGxRSNDREQ
