// Which packet goes where, and the handlers of those that are no quotes or ticks.
#include "feed/decoders/handlers.h"
#include "foundation/Guard.h"
#include "foundation/files/Files.h"
#include "foundation/market/TGxSTKPRC.h"
#include "foundation/values/utility_compare.h"
#include "records/files/file_types.h"
#include "records/layouts/list_records.h"

void PostForContract(KernelState& kernel, char letter, const std::string& id, std::string_view tail) {
  const auto post = [&](const std::string& name) { kernel.PostEvent((std::string{letter, ','} += name) += tail); };
  post(id);
  if (const std::string alias = kernel.context.owner.MapSecuIdBack(id); alias != id) post(alias);
  kernel.bar_refresh.AddToRawDataNewTick(BarRefresh::News::Ticks, id);
}

std::shared_ptr<ToSecu_FUT> FindByIndexKey(KernelState& kernel, TrIndexKey key) {
  const auto future = kernel.lists.futures.FindObject(key.Key1, key.Key2);
  return future ? future : kernel.lists.indices.FindObject(0, key.Key2);
}

std::shared_ptr<ToSecu_ZQ> FindCoBrand(KernelState& kernel, int leading, const TrCoBrandKey& key) {
  const auto security = kernel.lists.CoBrand(leading).Find(key.Id.str());
  if (security)
    security->EditQuote([&](TrSecu_ZQ& quote) {
      quote.Scale = kernel.co_brand_scales.GetPriceScale81(leading, security->SecurityID(), quote.Scale);
    });
  return security;
}

namespace {

bool DecodeMsgA(KernelState& kernel, ByteView frame) {
  constexpr int kDispositionInterval = 1800, kDispositionStatus = 0x60;
  const auto* basics = As<TrBasics>(frame);
  if (!basics) return false;
  const auto stock = kernel.lists.stocks.Find(basics->Stock.Id());
  if (!stock) return true;
  const auto extra = ItemsOf<TrBasics, TrBasicsExtra>(frame);
  const auto post = [&](char what) { kernel.PostEvent("A," + stock->SecurityID() + ',' + what); };

  const bool changed = stock->EditQuote([&](TrSecu_STK& q) {
    bool any = false;
    const auto take = [&](F32& stored, std::uint16_t code) {
      const float price = TGxSTKPRC::DecodeCompactPrice(code);
      if (price == 0 || price == stored) return false;
      stored = price;
      return any = true;
    };
    take(q.Reference, basics->Reference);
    if (take(q.LimitUp, basics->LimitUp) && q.Last != 0 && q.Last >= q.LimitUp) post('3');
    if (take(q.LimitDown, basics->LimitDown) && q.Last != 0 && q.Last <= q.LimitDown) post('4');
    int notice = basics->Status & kStatusNotice;
    if (!extra.empty()) {
      q.Attributes = extra[0].Attributes;
      q.MatchInterval = extra[0].MatchInterval;
      if (q.MatchInterval >= kDispositionInterval) notice = kDispositionStatus;
    }
    if (notice != (q.Status & kStatusNotice)) {
      q.Status = static_cast<std::uint8_t>((q.Status & ~kStatusNotice) | notice);
      any = true;
      post('1');
    }
    if (any && kernel.rankings_on) kernel.rankings.AddToList(rankings::kOfBasics | rankings::kOfHigh, *stock, q);
    return any;
  });
  stock->NoteBasicsReceived();
  if (!changed) return true;
  post('0');
  kernel.bar_refresh.AddToRawDataNewTick(BarRefresh::News::Basics, stock->SecurityID());
  return true;
}

bool DecodeMsgA_81(KernelState& kernel, ByteView frame) {
  const auto* basics = As<TrCoBrandBasics>(frame);
  if (!basics) return false;
  if (const auto security = FindCoBrand(kernel, frame[0], basics->Security))
    security->EditQuote([&](TrSecu_ZQ& q) {
      if (basics->Reference != 0) q.Reference = ConvByUnit(basics->Reference, q.Scale);
      if (basics->LimitUp != 0) q.LimitUp = ConvByUnit(basics->LimitUp, q.Scale);
      if (basics->LimitDown != 0) q.LimitDown = ConvByUnit(basics->LimitDown, q.Scale);
    });
  return true;
}

bool DecodeMsgH(KernelState& kernel, ByteView frame) {
  const auto* part = As<TrListPart>(frame);
  if (!part) return false;
  if (part->Number < TrListPart::kFirstNumber || part->Number > TrListPart::kLastNumber) return true;
  const int leading = frame[0];
  const bool main = leading == kMainFeed;
  const auto list = kernel.transfers.AddPart(leading, (part->Number - TrListPart::kFirstNumber) << 8 | part->IndexLow,
                                             ItemsOf<TrListPart, std::uint8_t>(frame),
                                             main ? sizeof(TrRealStkE26File) : sizeof(TrCoBrandListRec));
  if (!list) return true;

  const std::string file =
      main ? FileNameOfType(file_type::kFeedSecurities) : kernel.context.files.InRoot(Format("REALSTK.%2.2X", leading));
  if (Files::Exists(file)) Files::Copy(file, main ? Files::FolderOf(file) + "REALSTK.OE2" : file + "O");
  if (!Files::Save(file, *list)) {
    TGxDEBUG::LogExcept(Format("M.SaveToFile(%s) Failure", file));
    return true;
  }
  if (main) {
    kernel.RecreateRealStk();
  } else {
    kernel.lists.LoadCoBrand(leading);
    kernel.groups.CREATE_STKGROUP_81(leading, kernel.lists);
    kernel.PostEvent("H,10000");
  }
  kernel.transfers.SetListCRC(leading, RecordIn<TrListHeader>(*list)->CRC);
  return true;
}

std::optional<DateTime> MomentOf(TrDateW date, std::uint16_t packed_time) {
  const DateTime day = TGxUnionDate::WordToDateTime(date);
  const Civil time = TGxU::DecodeFileTime(packed_time);
  if (!TGxUnionDate::IsDateWord(date) || day == kNoDateTime || time.hour > 23 || time.minute > 59 || time.second > 59)
    return {};
  return day + std::chrono::seconds(TGxDTU::SecondsOf(time.hour, time.minute, time.second, 0));
}

void AcceptTime(KernelRecord& record, std::uint16_t packed_time, DateTime moment) {
  record.PacketTime = packed_time;
  // The packet tells only every other second, and a clock that agrees with it is not to twitch.
  const auto ahead = Clock::Now() - moment;
  if (ahead < std::chrono::seconds(0) || ahead >= std::chrono::seconds(2)) Clock::Correct(moment);
}

bool DecodeMsgJ(KernelState& kernel, ByteView frame, bool sets_clock) {
  constexpr std::chrono::days kClearSignal(1000);
  const auto* packet = As<TrTimePacket>(frame);
  if (!packet) return false;
  KernelRecord& record = kernel.context.record;
  const TrDateW date = Files::Exists(kernel.context.files.InRoot("TESTPLAYER")) ? TGxUnionDate::Today() : packet->Date;
  const auto moment = MomentOf(date, packet->Time);
  if (!moment) return false;
  if (sets_clock) {
    const auto text = [](TrDateW day, std::uint16_t packed_time) {
      const Civil time = TGxU::DecodeFileTime(packed_time);
      return Format("%s %2.2d:%2.2d:%2.2d", TGxUnionDate::FormatDate(day, 0), time.hour, time.minute, time.second);
    };
    LogTime(Format("Kernel:%s PKT:%s", text(record.ClearDate, record.PacketTime), text(date, packet->Time)));
  }
  const TrDateW before = record.DateJ;
  if (record.TakeDate(date, sets_clock)) {
    if (sets_clock) AcceptTime(record, packet->Time, *moment);
    const Civil time = Clock::Split(*moment);
    if (record.DateJ > before && time.hour * 100 + time.minute >= kernel.clear_time) kernel.date_came_late = true;
    kernel.PostEvent(Format("J,%d", record.JCounter.load()));
  } else if (TGxUnionDate::DateTimeToWord(*moment + kClearSignal) == TGxUnionDate::Today()) {
    record.ClearDate = 0;
    TGxDEBUG::LogExcept("Receive ClearMktMsg of SrvResend");
  }
  return true;
}

bool DecodeMsgJ_81(KernelState& kernel, ByteView frame, bool sets_clock) {
  const auto* packet = As<TrTimePacket>(frame);
  const auto moment = packet ? MomentOf(packet->Date, packet->Time) : std::nullopt;
  if (!moment) return false;
  KernelRecord& record = kernel.context.record;
  const TrDateW before = record.DateJ;
  const bool taken = record.TakeDate(packet->Date, sets_clock);
  if (taken && sets_clock && (packet->Date != before || packet->Time > record.PacketTime))
    AcceptTime(record, packet->Time, *moment);
  return true;
}

bool DecodeMsgO(KernelState& kernel, ByteView frame) {
  const auto* news = As<TrNewsPacket>(frame);
  if (!news) return false;
  if (news->Line == TrNewsPacket::kHeadline) {
    kernel.side.DecodeNewsHeadline(*news);
    kernel.PostEvent(Format("O,%d", int{news->Number}));
  } else {
    kernel.side.DecodeNewsLine(*news);
  }
  return true;
}

bool DecodeAnnouncement(KernelState& kernel, ByteView frame, Board board) {
  const auto* announcement = As<TrAnnouncement>(frame);
  if (announcement && kernel.side.DecodeAnnouncement(board, *announcement))
    kernel.PostEvent(
        Format("%s,%d", board == Board::TSE ? "E" : "F", announcement->Number >= TrAnnouncement::kFirstUrgent));
  return announcement != nullptr;
}

bool DecodeMsgP(KernelState& kernel, ByteView frame) {
  const auto* forex = As<TrForexPacket>(frame);
  const auto* index = As<TrIntlPacket>(frame);
  if (forex && forex->Item <= kLastForexItem)
    kernel.side.DecodeForexItem(*forex);
  else if (index && index->Item <= kLastIntlItem)
    kernel.side.DecodeIntlItem(*index);
  else
    return false;
  kernel.PostEvent(Format("P,%d", forex->Item));
  return true;
}

bool DecodeSeriesRecord(KernelState& kernel, ByteView frame) {
  const auto series = static_cast<PacketId>(PacketIdOf(frame));
  const int latest_minute = kernel.context.record.LatestMinute() + kMostMinutesLate;
  if (!kernel.context.series.Put(series, BodyOf(frame), latest_minute)) return false;
  kernel.PostEvent(std::string(1, LetterOfSeries(series)));
  return true;
}

bool DecodeMainFeed(KernelState& kernel, ByteView frame, bool sets_clock) {
  switch (PacketIdOf(frame)) {
    case kPktStockQuote:
      return DecodeMsgI(kernel, frame);
    case kPktIndexQuote:
      return DecodeMsgQ(kernel, frame);
    case kPktFutureQuote:
      return kernel.futures_on && DecodeMsgU(kernel, frame);
    case kPktOptionQuote:
      return kernel.futures_on && DecodeMsgR(kernel, frame);
    case kPktStockTicks:
      return DecodeMsg13(kernel, frame);
    case kPktIndexTicks:
      return DecodeMsg15(kernel, frame);
    case kPktOptionTicks:
      return kernel.futures_on && DecodeMsg17(kernel, frame);
    case kPktFutureTicks:
      return kernel.futures_on && DecodeMsg19(kernel, frame);
    case kPktEmergingTicks:
      return DecodeMsg21(kernel, frame);
    case kPktEmerging:
      return DecodeMsgS(kernel, frame);
    case kPktBasics:
      return DecodeMsgA(kernel, frame);
    case kPktListPart:
      return DecodeMsgH(kernel, frame);
    case kPktTime:
      return DecodeMsgJ(kernel, frame, sets_clock);
    case kPktNews:
      return DecodeMsgO(kernel, frame);
    case kPktAnnounceTSE:
      return DecodeAnnouncement(kernel, frame, Board::TSE);
    case kPktAnnounceOTC:
      return DecodeAnnouncement(kernel, frame, Board::OTC);
    case kPktAbroad:
      return DecodeMsgP(kernel, frame);
    case kPktTradesTSE:
    case kPktTradesOTC:
    case kPktOrdersTSE:
    case kPktOrdersOTC:
      return DecodeSeriesRecord(kernel, frame);
    default:
      return false;
  }
}

bool DecodeCoBrandFeed(KernelState& kernel, ByteView frame, bool sets_clock) {
  switch (PacketIdOf(frame)) {
    case kPktStockQuote:
      return DecodeMsgI_81(kernel, frame);
    case kPktStockTicks:
      return DecodeMsg13_81(kernel, frame);
    case kPktBasics:
      return DecodeMsgA_81(kernel, frame);
    case kPktListPart:
      return DecodeMsgH(kernel, frame);
    case kPktTime:
      return DecodeMsgJ_81(kernel, frame, sets_clock);
    default:
      return false;
  }
}

}  // namespace

void KernelState::Dispatch(ByteView frame, const ToDCodeThrd& from) {
  if (frame.size() <= kFrameHead + kFrameTail || context.during_clear) return;
  const std::lock_guard market_lock(market);
  if (from.Interrupted()) return;  // a packet that has waited through the market clear is yesterday's
  // The leading set changes only under the market lock, so it may be read here without its own.
  if (!leading[frame[0]] || !(frame[0] == kMainFeed || IsCoBrand(frame[0]))) return;
  decoded.store(true, std::memory_order_relaxed);
  const std::uint8_t id = PacketIdOf(frame);
  Guard("DecodeMessage: <cPktID=", [&](std::string& step) {
    step = {static_cast<char>(id >= ' ' && id <= '~' ? id : '?'), '>', '['};
    (step += std::to_string(id)) += ']';
    if ((frame[0] == kMainFeed ? DecodeMainFeed : DecodeCoBrandFeed)(*this, frame, from.runs_clear_check))
      ++packet_counts[id];
  });
}
