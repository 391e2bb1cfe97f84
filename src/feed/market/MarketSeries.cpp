#include "feed/market/MarketSeries.h"

#include <utility>

#include "feed/kernel/DayFiles.h"
#include "feed/wire/TGxRSNDREQ.h"
#include "foundation/files/TGxDEBUG.h"
#include "indicators/series/TGxCALC.h"

namespace {

constexpr struct Kind {
  char letter;
  std::size_t record_size;
  std::string_view file, size_message;
} kKinds[] = {  // in the order of kAllSeries
    {'B', sizeof(TrTradeStats), "TRADINFO.TSE", "M.Size mod SizeOf(TTradeInfoRec102)<>0"},
    {'C', sizeof(TrIndexStats), "INDICES.TSE", "M.Size mod SizeOf(TIndices103)<>0"},
    {'D', sizeof(TrOrderStats), "ENTRUSTS.TSE", "M.Size mod iRecSize<>0"},
    {'K', sizeof(TrTradeStats), "TRADINFO.OTC", "M.Size mod SizeOf(F_OtcTradeInfoList102)<>0"},
    {'M', sizeof(TrIndexStats), "INDICES.OTC", "M.Size mod SizeOf(TIndices103)<>0"},
    {'L', sizeof(TrOrderStats), "ENTRUSTS.OTC", "M.Size mod SizeOf(TrEntrusts104)<>0"}};

constexpr int kLastMinute = 1330;

std::size_t PlaceOf(PacketId series) { return std::ranges::find(kAllSeries, series) - kAllSeries; }

struct Head {  // of every record
  U16 Slot;
  TrClockTime Time;
};
const Head& HeadAt(const Bytes& records, std::size_t record_size, int slot) {
  return *RecordIn<Head>(ByteView(records).subspan(slot * record_size));
}

}  // namespace

std::optional<PacketId> SeriesOfLetter(char letter) {
  const auto found = std::ranges::find(kKinds, letter, &Kind::letter);
  if (found == std::end(kKinds)) return {};
  return kAllSeries[found - kKinds];
}

char LetterOfSeries(PacketId series) { return kKinds[PlaceOf(series)].letter; }

bool MarketSeries::Put(PacketId id, ByteView record, int latest_minute) {
  const std::size_t size = kKinds[PlaceOf(id)].record_size;
  if (record.size() < size) return false;
  const auto& head = *RecordIn<Head>(record);
  if (head.Time.Hour == 0 || head.Slot >= kSeriesSlots) return false;
  if (std::min(head.Time.Minutes(), kOpeningMinute + kSessionMinutes) > latest_minute) return false;
  const std::lock_guard lock(mutex_);
  Series& series = series_[PlaceOf(id)];
  series.records.resize(std::max(series.records.size(), (head.Slot + 1) * size));
  std::ranges::copy(record.first(size), series.records.data() + head.Slot * size);
  series.changed = true;
  return true;
}

int MarketSeries::Count(PacketId id) const {
  const std::lock_guard lock(mutex_);
  return static_cast<int>(series_[PlaceOf(id)].records.size() / kKinds[PlaceOf(id)].record_size);
}

Bytes MarketSeries::RecordBytes(PacketId id, int first, int count) const {
  const std::size_t size = kKinds[PlaceOf(id)].record_size;
  const std::lock_guard lock(mutex_);
  const ByteView all = series_[PlaceOf(id)].records;
  if (first < 0 || count < 1 || first * size >= all.size()) return {};
  const ByteView wanted = all.subspan(first * size, std::min(count * size, all.size() - first * size));
  return {wanted.begin(), wanted.end()};
}

TArrayOfSingle MarketSeries::Turnovers(PacketId trades) const {
  TArrayOfSingle turnovers;
  for (const TrTradeStats& record : Records<TrTradeStats>(trades)) {
    const auto turnover = static_cast<float>(record.Groups[0].Turnover / kTurnoverUnit);
    turnovers.push_back(turnover > 0 || turnovers.empty() ? turnover : turnovers.back());
  }
  return turnovers;
}

std::optional<float> MarketSeries::LatestTurnover(PacketId trades) const {
  const int count = Count(trades);
  for (int slot = count - 1; slot >= 0; --slot)
    for (const TrTradeStats& record : Records<TrTradeStats>(trades, slot, 1))
      if (record.Groups[0].Turnover > 0) return static_cast<float>(record.Groups[0].Turnover / kTurnoverUnit);
  return count > 0 ? std::optional(0.0f) : std::nullopt;
}

std::optional<MarketSeries::Slots> MarketSeries::GetResendCheckBCDKLM(PacketId id, TrDateW trading_date) {
  Series& series = series_[PlaceOf(id)];
  if (!series.check.Take()) return {};
  const int minutes_begun = TGxCALC::BarsOfToday(kOpeningMinute, kSessionMinutes, trading_date, 1);
  const std::size_t size = kKinds[PlaceOf(id)].record_size;

  const std::lock_guard lock(mutex_);
  const int count = static_cast<int>(series.records.size() / size);
  if (count == 0) return Slots{0, TrSeriesCommand::kToTheEnd};
  const auto time_at = [&](int slot) { return HeadAt(series.records, size, slot).Time; };
  int first = 0;
  while (first < count && time_at(first).Hour != 0) ++first;
  const TrClockTime newest = time_at(count - 1);
  if (newest.Minutes() - kOpeningMinute < minutes_begun) return Slots{first, TrSeriesCommand::kToTheEnd};
  for (int slot = count - 1; slot >= first; --slot)
    if (time_at(slot).Hour == 0) return Slots{first, slot + 1};
  if (newest.Hhmm() >= kLastMinute) return Slots{count - 1, count - 1};  // the closing figures may still be revised
  return {};
}

void MarketSeries::AddTrade(int board, int hhmm, int side, int lots, double amount) {
  hhmm = std::min(hhmm, kLastMinute);
  const std::lock_guard lock(mutex_);
  Minute& minute = minutes_[board];
  if (hhmm < minute.hhmm) return;
  if (hhmm > minute.hhmm) minute = {.hhmm = hhmm};
  int& side_lots = side == kSideBid ? minute.bid_lots : minute.ask_lots;
  side_lots = ToInteger(static_cast<double>(side_lots) + lots);
  (side == kSideBid ? minute.bid_amount : minute.ask_amount) += amount;
}

MarketSeries::Minute MarketSeries::NewestMinute(PacketId trades) const {
  const std::lock_guard lock(mutex_);
  return minutes_[trades == kPktTradesOTC];
}

void MarketSeries::Load(DayFiles& files) {
  for (std::size_t i = 0; i < std::size(kKinds); ++i) {
    Bytes bytes = files.Load(kKinds[i].file);
    if (bytes.size() % kKinds[i].record_size != 0) {
      TGxDEBUG::LogExcept(kKinds[i].size_message);
      bytes.clear();
    }
    bytes.resize(std::min(bytes.size(), kSeriesSlots * kKinds[i].record_size));
    const std::lock_guard lock(mutex_);
    series_[i].records = std::move(bytes);
  }
}

void MarketSeries::Save(DayFiles& files) {
  const auto writing = files.Writing();
  for (std::size_t i = 0; i < std::size(kKinds); ++i) {
    std::unique_lock lock(mutex_);
    if (!std::exchange(series_[i].changed, false)) continue;
    const Bytes copy = series_[i].records;
    lock.unlock();
    if (files.Save(kKinds[i].file, copy)) continue;
    lock.lock();
    series_[i].changed = true;
  }
}

void MarketSeries::Clear() {
  const std::lock_guard lock(mutex_);
  for (Series& series : series_) {
    series.records.clear();
    series.changed = false;
    series.check.Reset();
  }
  std::ranges::fill(minutes_, Minute());
}
