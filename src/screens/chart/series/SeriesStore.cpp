#include "screens/chart/series/SeriesStore.h"

#include <algorithm>
#include <utility>

#include "application/ToKOVA.h"
#include "records/service/operations.h"

namespace {

std::uint64_t StampOf(const std::string& code) {
  return KOVA().Service() ? razo::HistoryStamp(*KOVA().Service(), code).value_or(0) : 0;
}

}  // namespace

SeriesStore::SeriesStore() : adjusted_(KOVA().ExRightsAdjustSwitch) {}

const TArrayOfSingle& SeriesStore::Dates(const std::string& code, int period) {
  const auto [place, is_new] = axes_.try_emplace({code, period});
  if (is_new) {
    ++requests_;
    const std::uint64_t stamp = StampOf(code);
    DateAxis axis = KOVA().GetSeriesRange(0, period, code);
    while (!axis.dates.empty() && !HasValue(axis.dates.back())) axis.dates.pop_back();
    place->second = {std::move(axis.dates), axis.total, stamp};
  }
  return place->second.dates;
}

std::span<const float> SeriesStore::Get(const SeriesKey& key, int oldest, Pace pace, const Fetch& fetch) {
  constexpr int kLeastBars = 256;
  // A fetch may come back here, so nothing is held on to while it runs.
  const auto load = [&](int from, int end) {
    const TArrayOfSingle& dates = Dates(key.code, key.period);
    const TArrayOfSingle bars(dates.begin() + from, dates.begin() + end);
    ++requests_;
    TArrayOfSingle answer = fetch(bars, from);
    answer.resize(bars.size(), kNoValue);
    TArrayOfSingle& values = series_[key].values;
    if (std::ssize(values) < end) values.resize(end, kNoValue);
    std::ranges::copy(answer, values.begin() + from);
  };
  const int total = static_cast<int>(Dates(key.code, key.period).size());
  const int held = static_cast<int>(series_[key].values.size());
  if (pace == Pace::Live && std::exchange(series_[key].ticked, false) && held > 0) load(0, 1);
  if (held <= oldest && held < total) load(held, std::min(total, std::max(oldest + kLeastBars, 2 * held)));
  return series_[key].values;
}

void SeriesStore::Tick(const std::string& code) {
  Known.ClearLastValue(code);
  for (auto& [key, axis] : axes_) axis.doubted |= key.first == code;
  for (auto& [key, held] : series_) held.ticked |= key.code == code;
}

void SeriesStore::Drop(const std::string& code) {
  std::erase_if(axes_, [&](const auto& axis) { return code.empty() || axis.first.first == code; });
  std::erase_if(series_, [&](const auto& held) { return code.empty() || held.first.code == code; });
}

void SeriesStore::Forget(const std::string& code) {
  Drop(code);
  Known.Remove(code);
}

void SeriesStore::KeepOnly(const TArrayOfString& codes) {
  TArrayOfString others;
  for (const auto& [key, axis] : axes_)
    if (!key.first.empty() && std::ranges::find(codes, key.first) == codes.end()) others.push_back(key.first);
  for (const std::string& code : others) Forget(code);
}

bool SeriesStore::Outdated() const {
  return adjusted_ != KOVA().ExRightsAdjustSwitch ||
         std::ranges::any_of(axes_, [](const auto& axis) { return axis.second.stamp != StampOf(axis.first.first); });
}

bool SeriesStore::Verify() {
  if (adjusted_ != KOVA().ExRightsAdjustSwitch) {
    adjusted_ = !adjusted_;
    Forget("");
    return true;
  }
  const auto newest = [](const TArrayOfSingle& dates) { return dates.empty() ? kNoValueBits : AsDateTime(dates[0]); };
  TArrayOfString changed, corrected;
  for (auto& [key, axis] : axes_) {
    if (axis.stamp != StampOf(key.first)) corrected.push_back(key.first);
    if (!std::exchange(axis.doubted, false)) continue;
    const DateAxis now = KOVA().GetSeriesRange(0, key.second, key.first, 0, 0);
    if (now.total != axis.total || newest(now.dates) != newest(axis.dates)) changed.push_back(key.first);
  }
  for (const std::string& code : changed) Drop(code);
  for (const std::string& code : corrected) Forget(code);
  return !changed.empty() || !corrected.empty();
}
