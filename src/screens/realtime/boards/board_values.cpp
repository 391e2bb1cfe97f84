#include "screens/realtime/boards/board_values.h"

#include <algorithm>

#include "application/Gateway.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/utility_compare.h"
#include "screens/base/cells/session_scales.h"

TArrayOfSingle LatestValues(const std::string& id, const TArrayOfInteger& codes, float otherwise) {
  TArrayOfSingle values = Gateway::PreGet_RealDataBatch(id, kLatestRecord, codes);
  if (values.size() != codes.size()) values.assign(codes.size(), otherwise);
  return values;
}

DayPrices::DayPrices(const std::string& id, int period)
    : closes(Gateway::GetRealValueListOfT(code::kClose, id, period)) {
  if (const float known = LoadReference(id); HasValue(known)) reference = known;
  for (float& close : closes)
    if (HasValue(close) && close == 0) close = kNoValue;
}

float DayPrices::After(int bars) const { return LastValueOf(closes, bars); }

float DayPrices::AfterOrReference(int bars) const {
  const float price = After(bars);
  return HasValue(price) ? price : reference;
}

float LastValueOf(const TArrayOfSingle& series, int count) {
  for (auto i = std::min<std::ptrdiff_t>(count, std::ssize(series)) - 1; i >= 0; --i)
    if (const float value = series[static_cast<std::size_t>(i)]; HasValue(value)) return value;
  return kNoValue;
}

PriceChange::PriceChange(float price, float reference) {
  if (!HasValue(price) || !HasValue(reference)) return;
  amount = price == 0 || reference == 0 ? 0 : price - reference;
  percent = reference == 0 ? 0 : amount / reference * 100;
}

ui::Color PriceChange::Color() const { return TGxU::ColorOfChange(amount); }

std::string AbsoluteText(int format, float value) {
  return HasValue(value) ? TGxU::FormatByCode(format, std::fabs(value)) : "";
}

std::string PercentText(int format, float percent) {
  const std::string text = AbsoluteText(format, percent);
  return text.empty() ? text : text + "%";
}

int CursorPoint(int position, std::size_t bar_count) {
  return std::clamp(std::min(position, static_cast<int>(bar_count) + !IsTodayDataDay()), 0, kLastMinute);
}
