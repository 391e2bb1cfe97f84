// The packets of emerging stocks. A stock that the catalogue lacks is made when it is first heard of.
#include "feed/decoders/handlers.h"

namespace {

std::shared_ptr<ToSecu_EMG> AddNewEmgSecu(KernelState& kernel, const std::string& id) {
  constexpr int kMostStocks = 10'000;
  if (!IsSafeId(id) || kernel.lists.emerging.GetCount() >= kMostStocks) return nullptr;
  TrSecu_EMG quote{};
  quote.Id.set(id);
  const auto stock = std::make_shared<ToSecu_EMG>(kernel.context, quote);
  kernel.lists.emerging.doAddNewSecu(stock);
  if (kernel.context.owner.HasRawDataMgr()) kernel.groups.Add(StockGroups::kEmerging, id);
  return stock;
}

bool Apply(const TrEmergingName& packet, TrSecu_EMG& quote, TickStore&) {
  quote.Name.set(packet.Name.str());
  quote.ListValue = packet.ListValue;
  return true;
}

bool Apply(const TrEmergingBook& packet, TrSecu_EMG& quote, TickStore&) {
  quote.Bid = packet.Bid;
  quote.BidVolume = packet.BidVolume;
  quote.Ask = packet.Ask;
  quote.AskVolume = packet.AskVolume;
  return true;
}

bool Apply(const TrEmergingDay& packet, TrSecu_EMG& quote, TickStore&) {
  quote.High = packet.High;
  quote.Low = packet.Low;
  quote.DayValue1 = packet.DayValue1;
  quote.Turnover = packet.Turnover;
  quote.Volume = packet.Volume;
  quote.DayValue2 = packet.DayValue2;
  return true;
}

bool Apply(const TrEmergingTrade& packet, TrSecu_EMG& quote, TickStore& ticks) {
  TrTick tick{{}, packet.Time.Hour, packet.Time.Minute, packet.Time.Second, {}, {}, {}, {}, {}};
  Set(tick.VolumeBefore, packet.VolumeBefore);
  tick.Sequence = packet.Sequence;
  Set(tick.Price, packet.Price);
  Set(tick.VolumeAfter, packet.VolumeAfter);

  // Judged by the last tick: the quote's volume may have come ahead of its trade, with the figures of the day.
  const TrTick* last = ticks.Last();
  if (!last || tick.VolumeAfter > last->VolumeAfter)
    ticks.Append(tick);
  else if (tick.VolumeAfter == last->VolumeAfter && packet.TickVolume < quote.TickVolume)
    ticks.ReplaceLast(tick);
  else
    return false;
  quote.TradeTime = packet.Time.Packed();
  quote.Last = packet.Price;
  quote.High = std::max<int>(quote.High, packet.Price);
  quote.Low = quote.Low == 0 ? packet.Price : std::min<int>(quote.Low, packet.Price);
  quote.TickVolume = packet.TickVolume;
  quote.Volume = packet.VolumeAfter;
  quote.Turnover = packet.Turnover;
  quote.Sequence = packet.Sequence;
  quote.VolumeBefore = packet.VolumeBefore;
  return true;
}

template <class Packet>
bool Decode(KernelState& kernel, ByteView frame) {
  const Packet* packet = As<Packet>(frame);
  if (!packet) return false;
  const std::string id = packet->Head.Id.str();
  auto stock = kernel.lists.emerging.Find(id);
  if (!stock) stock = AddNewEmgSecu(kernel, id);
  if constexpr (std::is_same_v<Packet, TrEmergingTrade>)
    if (stock && stock->IsAheadOfClock(packet->Time)) return true;
  if constexpr (std::is_same_v<Packet, TrEmergingDay>)  // before the opening they are yesterday's
    if (stock && packet->Volume != 0 && kernel.context.record.LatestMinute() < stock->GetTradeSession().start)
      return true;
  if (!stock || !stock->Edit([&](TrSecu_EMG& quote, TickStore& ticks) { return Apply(*packet, quote, ticks); }))
    return true;
  if constexpr (std::is_same_v<Packet, TrEmergingTrade>) {
    stock->RequestResend(Security::Asker::Background);
    if (packet->VolumeAfter < packet->VolumeBefore)
      kernel.WriteToKeep(
          Format("ID=%s, rTck.TS=%d, rTck.LastTS=%d", id, int{packet->VolumeAfter}, int{packet->VolumeBefore}));
  }
  // The day's high and low come behind the trade that made them.
  if constexpr (std::is_same_v<Packet, TrEmergingTrade> || std::is_same_v<Packet, TrEmergingDay>)
    kernel.context.owner.OtherTradesCame(stock->SecurityID());
  kernel.PostEvent(Format("S,%s,%d", stock->SecurityID(), packet->Head.Kind));
  return true;
}

}  // namespace

bool DecodeMsgS(KernelState& kernel, ByteView frame) {
  const auto* head = As<TrEmergingHead>(frame);
  switch (head ? head->Kind : 0) {
    case TrEmergingHead::kName:
      return Decode<TrEmergingName>(kernel, frame);
    case TrEmergingHead::kBook:
      return Decode<TrEmergingBook>(kernel, frame);
    case TrEmergingHead::kTrade:
      return Decode<TrEmergingTrade>(kernel, frame);
    case TrEmergingHead::kDay:
      return Decode<TrEmergingDay>(kernel, frame);
    default:
      return false;
  }
}
