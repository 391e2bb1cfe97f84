#include "sample/packets/packets.h"

#include <algorithm>

#include "foundation/time/TGxUnionDate.h"
#include "foundation/values/TGxCRC.h"

namespace sample::packets {
namespace {

constexpr int kEmergingScale = 100;

template <class Head>
Bytes Frame(PacketId id, const Head& head, ByteView items = {}, std::uint8_t leading = kMainFeed) {
  return BuildFrame(leading, id, BytesOf(head), items);
}

void SetPrice(U16& field, double price, int /*scale*/) { field = PriceCode(price); }
void SetPrice(I32& field, double price, int scale) { field = RoundToInteger(price * scale); }
template <class T>
void SetNumber(Le<T>& field, double number) {
  field = static_cast<T>(number);
}

bool CarriesPrice(int code) {
  return code != kItemTradeHead && code != kItemTradeCounts && code != kItemBidOrders && code != kItemAskOrders;
}

template <class WireItem, class Key>
Bytes Quote(PacketId id, const Key& key, TrClockTime time, const Items& items, int scale,
            std::uint8_t leading = kMainFeed) {
  std::vector<WireItem> wire(items.size());
  for (std::size_t i = 0; i < items.size(); ++i) {
    const Item& item = items[i];
    wire[i].Code = static_cast<std::uint8_t>(item.code);
    if (CarriesPrice(item.code))
      SetPrice(wire[i].Price, item.price, scale);
    else
      SetNumber(wire[i].Price, RoundToInteger(item.price));
    const int value = RoundToInteger(item.code == kItemLimits ? item.value * scale : item.value);
    wire[i].FlagAndValue = static_cast<std::uint32_t>(item.flag) << 28 | (value & 0x0FFFFFFF);
  }
  return Frame(id, TrQuoteHead<Key>{key, time}, BytesOfAll(wire), leading);
}

template <class WireItem, class Key>
Bytes Batch(PacketId id, const Key& key, std::span<const TrTick> ticks, int scale, std::uint8_t leading = kMainFeed) {
  constexpr std::size_t kMost = (kLongestPayload - 1 - sizeof(Key)) / sizeof(WireItem);
  Bytes frames;
  for (std::size_t done = 0; done < ticks.size(); done += kMost) {
    std::vector<WireItem> wire(std::min(kMost, ticks.size() - done));
    for (std::size_t i = 0; i < wire.size(); ++i) {
      const TrTick& tick = ticks[done + i];
      SetNumber(wire[i].VolumeBefore, tick.VolumeBefore);
      wire[i].Time = {tick.Hour, tick.Minute, tick.Second};
      wire[i].Sequence = tick.Sequence;
      SetPrice(wire[i].Price, tick.Price, scale);
      SetNumber(wire[i].VolumeAfter, tick.VolumeAfter);
      SetPrice(wire[i].Bid, tick.Bid, scale);
      SetPrice(wire[i].Ask, tick.Ask, scale);
    }
    frames += Frame(id, key, BytesOfAll(wire), leading);
  }
  return frames;
}

template <class Packet>
Packet Emerging(std::uint8_t kind, std::string_view id) {
  Packet packet{};
  packet.Head.Kind = kind;
  packet.Head.Id.set(id);
  return packet;
}

TrCoBrandKey CoBrandKey(std::string_view id) {
  TrCoBrandKey key{};
  key.Id.set(id);
  return key;
}

}  // namespace

Bytes& operator+=(Bytes& stream, const Bytes& frames) {
  stream.insert(stream.end(), frames.begin(), frames.end());
  return stream;
}

Bytes operator+(Bytes stream, const Bytes& frames) {
  stream += frames;
  return stream;
}

std::uint16_t PriceCode(double price) {
  constexpr struct { double start, step; } kRanges[] = {{0, 0.01}, {163.8, 0.05}, {982.9, 0.1}, {2612, 0.5}};
  constexpr int kMostSteps = 0x3FFF;
  for (int range = 0;; ++range) {
    const int steps = RoundToInteger((price - kRanges[range].start) / kRanges[range].step);
    if (steps <= kMostSteps || range == 3)
      return static_cast<std::uint16_t>(range << 14 | std::clamp(steps, 0, kMostSteps));
  }
}

TrStockKey StockKey(std::string_view id) { return TrStockKey::Of(id).value(); }

TrFutureKey FutureKey(std::string_view product, int month, int year, int key3) {
  TrFutureKey key{{}, static_cast<std::uint8_t>(month * 10 + year % 10), static_cast<std::uint8_t>(key3)};
  key.Product.set(product);
  return key;
}

TrOptionKey OptionKey(std::string_view product, char month_letter, int strike) {
  TrOptionKey key{{}, {}, static_cast<std::uint8_t>(month_letter)};
  key.Product.set(product);
  key.Strike = strike;
  return key;
}

Items Trade(int sequence, double price, int volume_before, int volume_after, TradeSide side) {
  return {{kItemTradeHead, static_cast<double>(sequence), static_cast<double>(volume_before)},
          {kItemTrade, price, static_cast<double>(volume_after), side}};
}

Items operator+(Items items, const Items& more) {
  items.insert(items.end(), more.begin(), more.end());
  return items;
}

Bytes Basics(std::string_view id, double reference, double limit_up, double limit_down, int status, int attributes,
             int match_interval) {
  TrBasics basics{};
  basics.Stock = StockKey(id);
  basics.Reference = PriceCode(reference);
  basics.LimitUp = PriceCode(limit_up);
  basics.LimitDown = PriceCode(limit_down);
  basics.Status = static_cast<std::uint8_t>(status);
  TrBasicsExtra extra{static_cast<std::uint8_t>(attributes), {}};
  SetNumber(extra.MatchInterval, match_interval);
  return Frame(kPktBasics, basics, BytesOf(extra));
}

Bytes StockQuote(std::string_view id, TrClockTime time, const Items& items) {
  return Quote<TrStockItem>(kPktStockQuote, StockKey(id), time, items, 1);
}
Bytes IndexQuote(TrIndexKey index, TrClockTime time, const Items& items, int scale) {
  return Quote<TrContractItem>(kPktIndexQuote, index, time, items, scale);
}
Bytes FutureQuote(const TrFutureKey& future, TrClockTime time, const Items& items, int scale) {
  return Quote<TrContractItem>(kPktFutureQuote, future, time, items, scale);
}
Bytes OptionQuote(const TrOptionKey& option, TrClockTime time, const Items& items, int scale) {
  return Quote<TrContractItem>(kPktOptionQuote, option, time, items, scale);
}

TrTick Tick(TrClockTime time, int sequence, double price, double volume_before, double volume_after, double bid,
            double ask) {
  TrTick tick{{}, time.Hour, time.Minute, time.Second, {}, {}, {}, {}, {}};
  SetNumber(tick.VolumeBefore, volume_before);
  tick.Sequence = static_cast<std::uint16_t>(sequence);
  SetNumber(tick.Price, price);
  SetNumber(tick.VolumeAfter, volume_after);
  SetNumber(tick.Bid, bid);
  SetNumber(tick.Ask, ask);
  return tick;
}

Bytes StockTicks(std::string_view id, std::span<const TrTick> ticks) {
  return Batch<TrStockTickItem>(kPktStockTicks, StockKey(id), ticks, 1);
}
Bytes IndexTicks(TrIndexKey index, std::span<const TrTick> ticks, int scale) {
  return Batch<TrContractTickItem>(kPktIndexTicks, index, ticks, scale);
}
Bytes FutureTicks(const TrFutureKey& future, std::span<const TrTick> ticks, int scale) {
  return Batch<TrContractTickItem>(kPktFutureTicks, future, ticks, scale);
}
Bytes OptionTicks(const TrOptionKey& option, std::span<const TrTick> ticks, int scale) {
  return Batch<TrContractTickItem>(kPktOptionTicks, option, ticks, scale);
}
Bytes EmergingTicks(std::string_view id, std::span<const TrTick> ticks) {
  return Batch<TrEmergingTickItem>(kPktEmergingTicks, StockKey(id), ticks, kEmergingScale);
}

Bytes EmergingName(std::string_view id, std::string_view name, int list_value) {
  auto packet = Emerging<TrEmergingName>(TrEmergingHead::kName, id);
  packet.Name.set(name);
  packet.ListValue = list_value;
  return Frame(kPktEmerging, packet);
}

Bytes EmergingBook(std::string_view id, double bid, int bid_volume, double ask, int ask_volume) {
  auto packet = Emerging<TrEmergingBook>(TrEmergingHead::kBook, id);
  SetPrice(packet.Bid, bid, kEmergingScale);
  packet.BidVolume = bid_volume;
  SetPrice(packet.Ask, ask, kEmergingScale);
  packet.AskVolume = ask_volume;
  return Frame(kPktEmerging, packet);
}

Bytes EmergingTrade(std::string_view id, const TrTick& tick, int turnover) {
  auto packet = Emerging<TrEmergingTrade>(TrEmergingHead::kTrade, id);
  packet.Time = {tick.Hour, tick.Minute, tick.Second};
  packet.Sequence = static_cast<std::uint8_t>(tick.Sequence);
  SetPrice(packet.Price, tick.Price, kEmergingScale);
  SetNumber(packet.TickVolume, tick.VolumeAfter - tick.VolumeBefore);
  SetNumber(packet.VolumeAfter, tick.VolumeAfter);
  packet.Turnover = turnover;
  SetNumber(packet.VolumeBefore, tick.VolumeBefore);
  return Frame(kPktEmerging, packet);
}

Bytes EmergingDay(std::string_view id, double high, double low, int volume, int turnover) {
  auto packet = Emerging<TrEmergingDay>(TrEmergingHead::kDay, id);
  SetPrice(packet.High, high, kEmergingScale);
  SetPrice(packet.Low, low, kEmergingScale);
  packet.Volume = volume;
  packet.Turnover = turnover;
  return Frame(kPktEmerging, packet);
}

Bytes Time(DateTime now, std::uint8_t leading) {
  const Civil civil = Clock::Split(now);
  TrTimePacket packet{};
  packet.Date = TGxUnionDate::DateTimeToWord(now);
  SetNumber(packet.Time, civil.hour << 11 | civil.minute << 5 | civil.second / 2);
  return Frame(kPktTime, packet, {}, leading);
}

Bytes TradeStats(const TrTradeStats& record, PacketId id) { return Frame(id, record); }
Bytes OrderStats(const TrOrderStats& record, PacketId id) { return Frame(id, record); }

Bytes ListFile(ByteView records, int count) {
  U16 header[2];
  header[0] = TGxCRC::StreamCRC(records);
  SetNumber(header[1], count);
  Bytes file(sizeof header + records.size());
  std::ranges::copy(records, std::ranges::copy(BytesOf(header), file.begin()).out);
  return file;
}

std::vector<Bytes> ListParts(ByteView list_file, std::uint8_t leading, std::size_t part_size) {
  std::vector<Bytes> parts;
  for (std::size_t done = 0; done < list_file.size(); done += part_size) {
    TrListPart head{{}, {}, static_cast<std::uint8_t>(parts.size())};
    head.Number = static_cast<std::uint16_t>(TrListPart::kFirstNumber + parts.size() / 256);
    parts.push_back(
        Frame(kPktListPart, head, list_file.subspan(done, std::min(part_size, list_file.size() - done)), leading));
  }
  return parts;
}

Bytes News(int number, std::string_view headline, const TArrayOfString& lines) {
  Bytes frames = NewsLine(number, TrNewsPacket::kHeadline, headline);
  for (std::size_t i = 0; i < lines.size(); ++i) frames += NewsLine(number, static_cast<int>(i), lines[i]);
  return frames;
}

Bytes NewsLine(int number, int line, std::string_view text) {
  TrNewsPacket packet{};
  SetNumber(packet.Line, line);
  packet.Text.set(text);
  SetNumber(packet.Number, number);
  return Frame(kPktNews, packet);
}

Bytes Announcement(PacketId id, int number, std::string_view text) {
  TrAnnouncement packet{};
  SetNumber(packet.Number, number);
  packet.Text.set(text);
  return Frame(id, packet);
}

Bytes Forex(int item, int first, int second, int flag) {
  TrForexPacket packet{static_cast<std::uint8_t>(item), {}, {}, {}};
  SetNumber(packet.Flag, flag);
  packet.First = first;
  packet.Second = second;
  return Frame(kPktAbroad, packet);
}

Bytes IntlIndex(int item, int hhmm, int open, int high, int low, int latest) {
  TrIntlPacket packet{static_cast<std::uint8_t>(item), {}, {}, {}, {}, {}};
  SetNumber(packet.Time, hhmm);
  packet.Open = open;
  packet.High = high;
  packet.Low = low;
  packet.Latest = latest;
  return Frame(kPktAbroad, packet);
}

Bytes CoBrandBasics(std::uint8_t leading, std::string_view id, int reference, int limit_up, int limit_down) {
  TrCoBrandBasics packet{CoBrandKey(id), {}, {}, {}};
  packet.Reference = reference;
  packet.LimitUp = limit_up;
  packet.LimitDown = limit_down;
  return Frame(kPktBasics, packet, {}, leading);
}
Bytes CoBrandQuote(std::uint8_t leading, std::string_view id, TrClockTime time, const Items& items, int scale) {
  return Quote<TrContractItem>(kPktStockQuote, CoBrandKey(id), time, items, scale, leading);
}
Bytes CoBrandTicks(std::uint8_t leading, std::string_view id, std::span<const TrTick> ticks, int scale) {
  return Batch<TrCoBrandTickItem>(kPktStockTicks, CoBrandKey(id), ticks, scale, leading);
}

}  // namespace sample::packets
