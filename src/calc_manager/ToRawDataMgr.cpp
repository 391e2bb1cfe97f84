#include "calc_manager/ToRawDataMgr.h"

#include "calc_manager/DataSources.h"
#include "calc_manager/date_axis.h"
#include "records/layouts/fund_records.h"
#include "security_calc/ToSecuRawData.h"

namespace {

// The day bars of some 700 securities over ten years, or all periods of 15.
constexpr std::size_t kMostWeight = 96 << 20;
constexpr std::size_t kWeightOfAnObject = 16 << 10;
constexpr std::size_t kMinuteCopies = 2;  // the periods that are merged from the slots take about as much again

}  // namespace

void ToRawDataMgr::Reload(Options options) {
  skip_ = options.skip_bars_without_volume, minute_periods_ = options.minute_periods, chips_ = options.chips;
  Drop();
}

std::shared_ptr<ToSecuRawData> ToRawDataMgr::FindSecuData(std::string_view given) {
  const std::string id = Trim(given);
  if (auto security = Loaded(id)) return security;
  std::shared_ptr<const void> lists = sources_.lists.GetStkInfoRecs();
  auto security = Make(id);
  // During the market clear an object learns neither the date nor what kind of security it is.
  if (!security || (Market() && security->TradeDate() == 0)) return security;
  const std::lock_guard lock(mutex_);
  if (const auto meanwhile = by_id_.find(id); meanwhile != by_id_.end()) return meanwhile->second->security;
  kept_.push_front({id, security, std::move(lists)});
  by_id_[id] = kept_.begin();
  Weigh(kept_.front(), kWeightOfAnObject);
  return security;
}

std::shared_ptr<ToSecuRawData> ToRawDataMgr::Borrow(std::string_view given) {
  const std::string id = Trim(given);
  auto security = Loaded(id);
  return security ? security : Make(id);
}

void ToRawDataMgr::RefreshIfLoaded(std::string_view id) { Loaded(std::string(id)); }

std::shared_ptr<ToSecuRawData> ToRawDataMgr::Loaded(const std::string& id) {
  const std::shared_ptr<const void> lists = sources_.lists.GetStkInfoRecs();
  std::unique_lock lock(mutex_);
  const auto found = by_id_.find(id);
  if (found == by_id_.end()) return nullptr;
  const auto kept = found->second;
  if (kept->lists != lists || std::ranges::any_of(kept->files, &FileWatch::Changed)) {
    Erase(kept);
    return nullptr;
  }
  kept_.splice(kept_.begin(), kept_, kept);
  auto security = kept->security;
  lock.unlock();
  security->UpdateLiveBars();
  return security;
}

std::shared_ptr<ToSecuRawData> ToRawDataMgr::Make(const std::string& id) {
  if (!history::IsPlainName(id)) return nullptr;
  ToSecuRawData::Identity identity{id};
  if (const auto listed = sources_.lists.Security(id)) {
    identity.name = listed->ShortName.str(), identity.kind = listed->AttrWord;
    identity.grid = GridOfKind(listed->Kind());
  }
  identity.capital = sources_.lists.GetCapital(id) / 100;
  return std::make_shared<ToSecuRawData>(*this, std::move(identity));
}

void ToRawDataMgr::Drop(std::string_view id) {
  const std::lock_guard lock(mutex_);
  if (id.empty())
    while (!kept_.empty()) Erase(kept_.begin());
  else if (const auto found = by_id_.find(std::string(id)); found != by_id_.end())
    Erase(found->second);
}

Bytes ToRawDataMgr::ReadRecords(std::string_view id, int type, int period) {
  const HistoryKind kind{type, period};
  const bool company = type == history::kCompany.type;
  if (!chips_ && !company && type != history::kDayBars.type) return {};
  FileWatch watch(history::FileName(kind, id));
  Bytes records;
  if (company) {
    if (const auto record = sources_.files.ReadCompany(id, watch))
      records.assign(BytesOf(*record).begin(), BytesOf(*record).end());
  } else if (const auto file = sources_.files.Read(kind, watch); file && file->Count() > 0) {
    // The records lie in a ring: from the oldest to the end, then from the start.
    const std::uint8_t *start = file->Header() + file->HeaderSize(), *oldest = file->Record(0);
    const std::ptrdiff_t size = std::ptrdiff_t{file->Count()} * file->RecordSize();
    records.reserve(static_cast<std::size_t>(size));
    records.insert(records.end(), oldest, start + size);
    records.insert(records.end(), start, oldest);
  }
  NoteRead(id, std::move(watch), records.size() * sizeof(TrZdtStkData) / sizeof(TrSTKDATA));
  return records;
}

TarZdtStkData ToRawDataMgr::ReadSlots(std::string_view id, int period) {
  if (!minute_periods_) return {};
  const bool one_minute = period == history::kOneMinuteBars.period;
  const HistoryKind kind = one_minute ? history::kOneMinuteBars : history::kFiveMinuteBars;
  FileWatch watch(history::FileName(kind, id));
  TarZdtStkData slots;
  if (const auto file = sources_.files.Read(kind, watch))
    for (int i = 0; i < file->Count(); ++i) AppendSlots(slots, DateOfRecord(*file, i), MinuteSlotsOf(*file, i));
  NoteRead(id, std::move(watch), slots.size() * sizeof(TrZdtStkData) * kMinuteCopies);
  return slots;
}

std::shared_ptr<const DaySet> ToRawDataMgr::ChipDays(std::string_view id, int family) {
  const auto listed = sources_.lists.Security(id);
  return sources_.published.Of(*RecordKindOf(family, false), listed ? listed->Market() : TrStkInfoRec::kListed);
}

std::string ToRawDataMgr::WeightIndexId() { return sources_.weight_id; }
LiveMarket* ToRawDataMgr::Market() { return sources_.market; }

float ToRawDataMgr::CapitalTotal(int market) {
  const auto securities = sources_.lists.GetStkInfoRecs();
  double total = 0;
  for (const TrStkInfoRec& security : *securities)
    if (security.Kind == TrStkInfoRec::kStock && security.Market == market) total += security.Capital;
  return static_cast<float>(total / 100);
}

void ToRawDataMgr::NoteRead(std::string_view id, FileWatch file, std::size_t bytes) {
  const std::lock_guard lock(mutex_);
  const auto found = by_id_.find(std::string(id));
  if (found == by_id_.end()) return;
  found->second->files.push_back(std::move(file));
  Weigh(*found->second, bytes);
}

void ToRawDataMgr::Weigh(Kept& kept, std::size_t bytes) {
  kept.weight += bytes;
  weight_ += bytes;
  while (weight_ > kMostWeight && kept_.size() > 1) Erase(std::prev(kept_.end()));
}

void ToRawDataMgr::Erase(std::list<Kept>::iterator kept) {
  weight_ -= kept->weight;
  by_id_.erase(kept->id);
  kept_.erase(kept);
}
