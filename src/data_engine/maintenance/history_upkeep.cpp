#include "calc_manager/stored/TolFileBuff.h"
#include "data_engine/maintenance/Maintenance.h"
#include "data_engine/service_settings.h"
#include "foundation/Guard.h"
#include "foundation/time/TGxPRD.h"
#include "records/layouts/history_records.h"

namespace {

using namespace history;

constexpr int kFewestDays = 15;
struct RetentionRule {
  std::string_view key;
  int most;  // also the default, so that nothing is cut unasked
  std::vector<HistoryKind> kinds;
};

const RetentionRule& RuleOf(Maintenance::Retention which) {
  static const RetentionRule kRules[] = {
      {"STKDAY", 10000, {kDayBars}},
      {"WEEKDAY", 10000, {kWeekBars, kMonthBars}},
      {"REALDAY", 150, {kFiveMinuteBars, kOneMinuteBars}},
      {"BRKDAY", 10000, {kEachBroker, kEachDealer}},
      {"PQLDAY", 10000, {kPriceVolume}},
      {"MARDAY", 10000, {kMargin, kMarketMargin}},
  };
  return kRules[which];
}

bool IsRecordDate(TrDateW date) { return date != 0 && TGxUnionDate::IsValidDate(date); }

std::string BarFileName(int period, std::string_view id) {
  return TGxPRD::IsDayWeekMonth(period) ? FileName(Bars(period), id) : "";
}

// Whatever its header says, a file cannot hold more records than this.
int RoomOf(const ToDatedFile& file) { return file.BufferSize() / file.RecordSize(); }

}  // namespace

bool Maintenance::PutBar(int period, std::string_view id, const TrSTKDATA& bar) {
  const std::string path = BarFileName(period, id);
  const std::unique_lock lock(changing_, std::try_to_lock);
  if (!lock || path.empty() || !IsRecordDate(bar.Date)) return false;
  const auto file = files_.Open(Bars(period), path);
  // A full file would drop its oldest record for the new one, even when that is the new one.
  file->SetRecordLimit(std::max(RoomOf(*file) + 1, DaysKept(TGxPRD::IsDaily(period) ? kSTKDAY : kWEEKDAY)));
  if (!file->PutRecord(BytesOf(bar))) return false;
  listener_.history_changed(id);
  return true;
}

bool Maintenance::DeleteBar(int period, std::string_view id, TrDateW date) {
  const std::string path = BarFileName(period, id);
  const std::unique_lock lock(changing_, std::try_to_lock);
  if (!lock || path.empty()) return false;
  const auto file = files_.Open(Bars(period), path);
  file->SetRecordLimit(RoomOf(*file));
  if (!file->DeleteRecord(date)) return false;
  listener_.history_changed(id);
  return true;
}

// Goes on after a file that fails, and answers the first of them.
std::string Maintenance::ChangeFiles(std::span<const HistoryKind> kinds,
                                     const std::function<bool(ToDatedFile&)>& change) {
  const std::lock_guard lock(changing_);
  stopped_ = false;
  std::string failed;
  for (const HistoryKind kind : kinds)
    for (const std::string& path : ExistingFiles(kind)) {
      if (stopped_) {
        failed = path;
        break;
      }
      const auto open_and_change = [&] { return change(*files_.Open(kind, path)); };
      if (!Guard("Maintenance.ChangeFiles: " + path, false, open_and_change) && failed.empty()) failed = path;
    }
  listener_.history_changed("");
  return failed;
}

Maintenance::Outcome Maintenance::Recheck(std::initializer_list<HistoryKind> kinds) {
  int damaged = 0;
  const std::string failed = ChangeFiles(kinds, [&](ToDatedFile& file) {
    const std::optional<int> dropped = file.Repair(IsRecordDate);
    damaged += dropped.value_or(0) > 0;
    return dropped.has_value();
  });
  if (!failed.empty()) return {Outcome::kFileFailed, failed};
  if (damaged > 0) return {Outcome::kDoneWithLosses, Format("%d個檔案有損毀的資料,原檔已保留為 .BAD", damaged)};
  return {};
}

int Maintenance::DaysKept(Retention which) const {
  if (const int set = days_kept_[which]) return set;
  const RetentionRule& rule = RuleOf(which);
  return std::clamp(ParseInt(ReadSetting(rule.key), rule.most), kFewestDays, rule.most);
}

bool Maintenance::KeepDays(Retention which, int count) {
  const RetentionRule& rule = RuleOf(which);
  count = std::clamp(count, kFewestDays, rule.most);
  const auto cut = [count](ToDatedFile& file) { return file.KeepNewest(count); };
  if (count < DaysKept(which) && !ChangeFiles(rule.kinds, cut).empty()) return false;
  days_kept_[which] = count;
  return true;
}
