#include "feed/wire/TGxRSNDREQ.h"

namespace {

template <class Head>
Bytes Command(CommandId id, const Head& head, ByteView codes = {}) {
  return BuildFrame(kMainFeed, id, BytesOf(head), codes);
}

template <class Key>
Bytes RangeCommand(CommandId id, const Key& key, TickRange range) {
  TrRangeCommand<Key> command{key, {}, {}};
  command.Start = range.start;
  command.End = range.end;
  return Command(id, command);
}

Bytes SeriesCommand(CommandId id, int series, int first, int last) {
  TrSeriesCommand command{static_cast<std::uint8_t>(series), {}, {}};
  command.First = static_cast<std::uint16_t>(first);
  command.Last = static_cast<std::uint16_t>(last);
  return Command(id, command);
}

Bytes StockCommand(CommandId command, std::string_view id, ByteView codes) {
  const auto key = TrStockKey::Of(id);
  return key ? Command(command, *key, codes) : Bytes();
}

Bytes StockRangeCommand(CommandId command, std::string_view id, TickRange range) {
  const auto key = TrStockKey::Of(id);
  return key ? RangeCommand(command, *key, range) : Bytes();
}

bool HasProduct(const TrFutureKey& future) { return future.Product.str().size() == 3; }

}  // namespace

namespace TGxRSNDREQ {

Bytes REQ_H(std::uint16_t list_crc) {
  TrListCommand command{};
  command.Part = -1;
  command.ListCRC = list_crc;
  return Command(kCmdList, command);
}

Bytes REQ_A(std::string_view id) { return StockCommand(kCmdBasics, id, {}); }
Bytes REQ_I(std::string_view id, ByteView codes) { return StockCommand(kCmdStockQuote, id, codes); }
Bytes REQ_Q(TrIndexKey index, ByteView codes) { return Command(kCmdIndexQuote, index, codes); }
Bytes REQ_U(const TrFutureKey& future, ByteView codes) {
  return HasProduct(future) ? Command(kCmdFutureQuote, future, codes) : Bytes();
}
Bytes REQ_R(const TrOptionKey& option, ByteView codes) { return Command(kCmdOptionQuote, option, codes); }

Bytes REQ_S(char kind, std::string_view id) {
  TrEmergingCommand command{static_cast<std::uint8_t>(kind), {}};
  command.Id.set(id);
  return Command(kCmdEmerging, command);
}

Bytes REQ_P(int item) { return Command(kCmdAbroad, static_cast<std::uint8_t>(item)); }

Bytes REQ_7(std::uint8_t series, int first, int last) { return SeriesCommand(kCmdSeries, series, first, last); }
Bytes REQ_8(std::uint8_t packet_id) { return Command(kCmdAll, packet_id); }
Bytes REQ_9(int item, int first, int last) { return SeriesCommand(kCmdIntlTicks, item, first, last); }

Bytes REQ_12(std::string_view id, TickRange range) { return StockRangeCommand(kCmdStockTicks, id, range); }
Bytes REQ_14(TrIndexKey index, TickRange range) { return RangeCommand(kCmdIndexTicks, index, range); }
Bytes REQ_16(const TrOptionKey& option, TickRange range) { return RangeCommand(kCmdOptionTicks, option, range); }
Bytes REQ_18(const TrFutureKey& future, TickRange range) {
  return HasProduct(future) ? RangeCommand(kCmdFutureTicks, future, range) : Bytes();
}
Bytes REQ_20(std::string_view id, TickRange range) { return StockRangeCommand(kCmdEmergingTicks, id, range); }

}  // namespace TGxRSNDREQ
