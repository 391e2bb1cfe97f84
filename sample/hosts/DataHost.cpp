#include "sample/hosts/DataHost.h"

#include <algorithm>

#include "sample/folder/folder.h"
#include "sample/hosts/quotes.h"
#include "sample/packets/packets.h"

namespace sample {
namespace {

using packets::operator+;
using packets::operator+=;

constexpr int kMorning = At(8, 30);      // nothing happens before
constexpr int kLastMoment = At(23, 58);  // the day is played no further
constexpr PacketId kSeries[] = {kPktTradesTSE, kPktOrdersTSE, kPktTradesOTC, kPktOrdersOTC};

bool OnTheFeed(const Security& s) { return s.kind != Kind::Warrant; }

const Security* Find(const Market& market, const TrStockKey& key) { return market.Find(key.Id()); }
const Security* Find(const Market& market, const TrOptionKey& key) { return market.Find(key.Id()); }
const Security* Find(const Market& market, const TrFutureKey& key) {
  return market.Find(Format("95%2.2d", key.MonthYear / 10));
}
const Security* Find(const Market& market, const TrIndexKey& key) {
  const auto found = std::ranges::find(market.Securities(), key.Key2, &Security::number);
  return key.Key2 == 0 || found == market.Securities().end() ? nullptr : &*found;
}

}  // namespace

DataHost::DataHost(const TradingDay& day)
    : day_(day),
      market_(day.Of()),
      listed_(day, Exchange::Listed),
      otc_(day, Exchange::Otc),
      notices_(NoticesOf(day)) {}

DateTime DataHost::Moment(int second) const {
  return TGxUnionDate::WordToDateTime(market_.Today()) + std::chrono::seconds(std::min(second, kLastMoment));
}

Bytes DataHost::Time(int second) const { return packets::Time(Moment(second)); }

Bytes DataHost::State(int second) const {
  Bytes frames;
  for (const Security& s : market_.Securities())
    if (OnTheFeed(s)) frames += SnapshotPackets(day_, s, second);
  for (const int item : kAbroadItems) frames += AbroadSoFar(market_, item, second);
  for (const Notice& notice : notices_)
    if (notice.second <= second) frames += notice.packets;
  return frames;
}

Bytes DataHost::Greeting(int second) const { return Time(second) + State(second); }

Bytes DataHost::Between(int after, int until) const {
  Bytes frames;
  while (after < until) {
    const int next = std::min(until, after / 60 * 60 + 60);
    AddEvents(frames, after, next);
    if (next % 60 == 0) frames += Time(next);
    // The morning's clear has discarded what came before.
    if (next == kMorning) frames += State(next);
    after = next;
  }
  return frames;
}

Bytes DataHost::DayUntil(int until) const {
  Bytes frames = Time(until) + State(std::min(until, kMorning));
  AddEvents(frames, kMorning, until);
  return frames;
}

void DataHost::AddSlot(Bytes& frames, int series, int slot) const {
  const auto id = static_cast<PacketId>(series);
  const Statistics& of = id == kPktTradesTSE || id == kPktOrdersTSE ? listed_ : otc_;
  frames += id == kPktTradesTSE || id == kPktTradesOTC ? packets::TradeStats(of.trades[slot], id)
                                                       : packets::OrderStats(of.orders[slot], id);
}

void DataHost::AddEvents(Bytes& frames, int after, int until) const {
  struct Event {
    const Security* security;
    const Trade* trade;
  };
  std::vector<std::vector<Event>> by_second(std::max(0, until - after));
  for (const Security& s : market_.Securities())
    if (OnTheFeed(s))
      for (const Trade& trade : day_.Between(s, after, until))
        by_second[trade.second - after - 1].push_back({&s, &trade});

  auto notice = std::ranges::upper_bound(notices_, after, {}, &Notice::second);
  for (int second = after + 1; second <= until; ++second) {
    for (const auto& [s, trade] : by_second[second - after - 1]) {
      frames += TradePacket(*s, {day_.Trades(*s).data(), trade + 1}, market_.Made().books_apart);
      if (s->kind == Kind::Emerging &&
          (trade + 1 == std::to_address(day_.Trades(*s).end()) || trade[1].second != second))
        frames += EmergingPacket(day_, *s, second, TrEmergingHead::kDay);
    }
    if (market_.Made().trades > 0 && SlotAt(second) != SlotAt(second - 1))
      for (const PacketId series : kSeries) AddSlot(frames, series, SlotAt(second));
    if (market_.Made().trades > 0 && TradingDay::IsTrialSecond(second)) {
      frames += HoldUpPacket(market_[kTodayPaused], second);
      for (const Security& s : market_.Securities())
        if (const auto trial = day_.TrialAt(s, second); trial && OnTheFeed(s)) frames += TrialPacket(s, *trial);
    }
    // Abroad never rests, so the line is never silent for long.
    for (const int item : kAbroadItems)
      if (second % 20 == (item > kLastForexItem ? 0 : item)) frames += AbroadPacket(market_, item, second);
    for (; notice != notices_.end() && notice->second == second; ++notice) frames += notice->packets;
  }
}

Bytes DataHost::Answer(ByteView commands, int second) const {
  FrameDecoder decoder;
  decoder.Push(commands);
  Bytes frames;
  while (const auto command = decoder.Next())
    if (command->size() > kFrameHead + kFrameTail) frames += AnswerOne(*command, second);
  return frames;
}

template <class Key>
Bytes DataHost::AnswerQuote(ByteView command, int second) const {
  const Key* key = As<Key>(command);
  const Security* s = key ? Find(market_, *key) : nullptr;
  const ByteView codes = ItemsOf<Key, std::uint8_t>(command);
  return s && !codes.empty() ? SnapshotPackets(day_, *s, second, codes) : Bytes();
}

template <class Key>
Bytes DataHost::AnswerRange(ByteView command, int second) const {
  const auto* range = As<TrRangeCommand<Key>>(command);
  const Security* s = range ? Find(market_, range->Security) : nullptr;
  return s ? TickPackets(*s, day_.Between(*s, 0, second), {range->Start, range->End}) : Bytes();
}

Bytes DataHost::AnswerOne(ByteView command, int second) const {
  Bytes frames;
  const auto* number = As<std::uint8_t>(command);
  if (!number) return frames;
  switch (PacketIdOf(command)) {
    case kCmdStockQuote:
      return AnswerQuote<TrStockKey>(command, second);
    case kCmdIndexQuote:
      return AnswerQuote<TrIndexKey>(command, second);
    case kCmdFutureQuote:
      return AnswerQuote<TrFutureKey>(command, second);
    case kCmdOptionQuote:
      return AnswerQuote<TrOptionKey>(command, second);
    case kCmdStockTicks:
    case kCmdEmergingTicks:
      return AnswerRange<TrStockKey>(command, second);
    case kCmdIndexTicks:
      return AnswerRange<TrIndexKey>(command, second);
    case kCmdFutureTicks:
      return AnswerRange<TrFutureKey>(command, second);
    case kCmdOptionTicks:
      return AnswerRange<TrOptionKey>(command, second);
    case kCmdAbroad:
    case kCmdIntlTicks:
      return AbroadSoFar(market_, *number, second);
    case kCmdBasics:
      if (const auto* key = As<TrStockKey>(command))
        if (const Security* s = Find(market_, *key); s && s->InStockList()) frames = BasicsPacket(*s);
      break;
    case kCmdList:
      if (const auto* wanted = As<TrListCommand>(command)) {
        const Bytes list = RealTimeList(market_);
        for (const Bytes& part : packets::ListParts(list)) {
          frames += part;
          if (wanted->ListCRC == (list[0] | list[1] << 8)) break;  // the first part says that nothing has changed
        }
      }
      break;
    case kCmdSeries:
      if (const auto* wanted = As<TrSeriesCommand>(command);
          wanted && market_.Made().trades > 0 && std::ranges::count(kSeries, wanted->Series))
        for (int slot = wanted->First; slot <= std::min<int>(wanted->Last, SlotAt(second)); ++slot)
          AddSlot(frames, wanted->Series, slot);
      break;
    case kCmdAll:
      if (*number == kPktOptionQuote)
        for (const Security* s : market_.OfKind(Kind::Option)) frames += SnapshotPackets(day_, *s, second);
      break;
    case kCmdEmerging:
      if (const auto* wanted = As<TrEmergingCommand>(command))
        for (const Security* s : market_.OfKind(Kind::Emerging))
          if (const std::string id = wanted->Id.str(); id.empty() || id == s->id)
            frames += EmergingPacket(day_, *s, second, wanted->Kind - '0');
      break;
  }
  return frames;
}

const DataHost& SmallHost() {
  static const DataHost host(SmallDay());
  return host;
}

}  // namespace sample
