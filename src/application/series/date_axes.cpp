// The dates of a security's bars, and of the records of its families of data.
#include "application/Gateway.h"
#include "application/State.h"
#include "application/series/bar_search.h"
#include "foundation/market/calc_codes.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/TGxPRD.h"
#include "records/layouts/history_records.h"

int ToKOVA::GetDateCodeOfField(int field, std::string_view id) {
  // Figures of one report that are computed from, and dated by, another.
  static constexpr struct {
    int first, last, date_code;
  } kBorrowed[] = {{code::kPretaxEps, code::kPretaxEps, family::kEarnings},
                   {code::kReportedPretaxEps, code::kReportedPretaxEps, family::kEarnings},
                   {code::kEps, code::kEps, family::kStatements},
                   {code::kTrustNetTotal, code::kTrustNetTotal, 0},
                   {code::kEpsOfFourQuarters, code::kPriceToEarnings, 0},
                   {code::kPriceToNetValue, code::kPriceToNetValue, 0}};
  for (const auto& [first, last, date_code] : kBorrowed)
    if (field >= first && field <= last) return date_code;
  switch (field >> 12) {
    case 0x0B:  // the margin figures of the weighted index are those of the market
      return Trim(id) == kWeightIndexId ? family::kMarketMargin : family::kMargin;
    case 0x11:
    case 0x12:
    case 0x19:
    case 0xE0:
      return 0;
    default:
      return field & ~0xFFF;
  }
}

DateAxis ToKOVA::GetSeriesRange(int field, int period, std::string_view id, PackedDateTime from,
                                PackedDateTime to) const {
  BarRange bars{static_cast<int>(std::min(from, to)), static_cast<int>(std::max(from, to))};
  if (from > kOldestBar || to > kOldestBar) {
    const auto found = BarsBetween(*this, field, period, id, from, to);
    if (!found) return {};
    bars = *found;
  }
  Bytes dates;
  int total = 0;
  if (!state_->service.Ask(&IKovadata::GetFamilyDataArray, GetDateCodeOfField(field, id), period, Trim(id), bars.newest,
                           bars.oldest, dates, total))
    return {};
  return {TGxVAR::VariantToSingles(dates), total};
}

const TArrayOfSingle& ToKOVA::GetCachedSeries(int period) {
  static const TArrayOfSingle kNone{0};
  if (period < 0 || period >= std::ssize(state_->index_axes)) return kNone;
  TArrayOfSingle& axis = state_->index_axes[period];
  if (axis.empty()) axis = GetSeriesRange(0, period, kWeightIndexId).dates;
  return axis.empty() ? kNone : axis;
}

void ToKOVA::ClearCachedSeries(int first_period, int last_period) {
  for (int period = 0; TArrayOfSingle & axis : state_->index_axes) {
    if (period >= first_period && period <= last_period) axis.clear();
    ++period;
  }
}

PackedDateTime ToKOVA::NewestTradedBar(int period, std::string_view id) {
  const Bytes newest = GetKovaData(code::kStoredBars, Period::kDay, id);
  const auto stored = RecordsIn<TrSTKDATA>(newest);
  for (const float date : GetSeriesRange(0, period, id).dates) {
    const PackedDateTime bar = AsDateTime(date);
    if (!stored.empty() && TGxDTU::DateWordOf(bar) <= stored[0].Date) return bar;
    const auto value = [&](int code) {
      return GetValueAt({.code = code, .id = std::string(id), .period = period, .bar = bar});
    };
    if (value(code::kVolume) > 0 || value(code::kHigh) > value(code::kLow)) return bar;  // some indices have no volume
  }
  return 0;
}

int ToKOVA::FindDateIndex(int field, int period, std::string_view id, PackedDateTime date, Nearest nearest, int lowest,
                          int highest) const {
  if (highest < lowest || date == kNoValueBits || field < 0) return -1;
  if (TGxDTU::DateWordOf(date) <= 20000) return static_cast<int>(date);
  lowest = std::clamp(lowest, 0, kOldestBar);
  highest = std::clamp(highest, 0, kOldestBar);
  // Most dates are among the newest few: the whole axis is fetched only for the others.
  TArrayOfSingle dates = GetSeriesRange(field, period, id, lowest, std::min(lowest + 4, highest)).dates;
  if (!dates.empty() && IsLater(dates.back(), date)) dates = GetSeriesRange(field, period, id, lowest, highest).dates;
  const int found = FindDate(dates, date, nearest);
  return found < 0 ? -1 : lowest + found;
}

std::optional<BarRange> ToKOVA::DateRangeToIndexRange(int field, int period, std::string_view id, PackedDateTime start,
                                                      PackedDateTime end) const {
  if (start == kNoValueBits || TGxDTU::DateWordOf(end) == kNoDate) return {};
  if (TGxDTU::DateWordOf(start) == kNoDate) start = end;
  if (!TGxDTU::IsTimeValue(start) && !TGxDTU::IsTimeValue(end)) std::swap(start, end);
  const BarRange bars{FindDateIndex(field, period, id, start, Nearest::Older),
                      FindDateIndex(field, period, id, end, Nearest::Newer)};
  return bars.newest >= 0 && bars.oldest >= bars.newest ? std::optional(bars) : std::nullopt;
}

DateChoices ToKOVA::GetDateAxisTexts(int field, int period, std::string_view id, int date_style) const {
  const TArrayOfSingle axis = GetSeriesRange(field, period, id).dates;
  if (TGxPRD::MinutesPerStep(period) > 0) date_style = Gateway::GetRangeDateFormat();
  DateChoices choices;
  for (auto date = axis.rbegin(); date != axis.rend(); ++date) {
    if (!HasValue(*date)) continue;
    choices.dates.push_back(*date);
    choices.texts.push_back(Gateway::BarDateTimeText(id, period, AsDateTime(*date), date_style));
  }
  return choices;
}

// Asked anew each time: minute bars, and the day's first trade, change it while a chart is open.
int ToKOVA::GetRecordCount(int field, int period, std::string_view id) {
  return GetSeriesRange(field, period, id, 0, 0).total;
}

void ToKOVA::EraseBeyondServerCount(TArrayOfSingle& series, std::string_view id, int field, int period, int count,
                                    int first, int last) {
  if (std::ssize(series) < last - first) return;
  const int from = std::max(first, GetRecordCount(field, period, id) - count + 1);
  for (int bar = from; bar <= last && bar - first < std::ssize(series); ++bar) series[bar - first] = kNoValue;
}
