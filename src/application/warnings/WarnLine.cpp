#include "application/warnings/WarnLine.h"

#include <algorithm>

#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxPRD.h"

namespace {
constexpr std::string_view kWatchListMark = "GRP";
}  // namespace

WarnLine::WarnLine(std::string group_id, std::string cri_id, std::string stocks)
    : fields_{std::move(group_id), std::move(cri_id), "N", "1", std::move(stocks)} {
  SetPeriodCode(0);
}

std::optional<WarnLine> WarnLine::Parse(std::string_view text) {
  WarnLine line;
  line.text_ = text;
  for (const std::string& field : TGxU::SplitFields(text, ';')) line.fields_.push_back(Trim(field));
  if (line.fields_.size() < 4) return {};
  return line;
}

int WarnLine::PeriodCode() const { return ParseInt(Field(5), 0); }

std::optional<std::string> WarnLine::WatchList() const {
  if (!Field(4).starts_with(kWatchListMark)) return {};
  return Field(4).substr(kWatchListMark.size());
}

TArrayOfString WarnLine::Stocks() const {
  TArrayOfString ids = TGxU::SplitFields(WatchList() ? "" : Field(4), ',');
  for (std::string& id : ids) id = Trim(id);
  std::erase(ids, "");
  return ids;
}

void WarnLine::SetWatchList(std::string_view id) { SetField(4, Format("%s%s", kWatchListMark, id)); }

void WarnLine::SetField(std::size_t i, std::string text) {
  fields_.resize(std::max(fields_.size(), i + 1));
  fields_[i] = std::move(text);
  text_ = Join(fields_, ";");
}

int MinutesOfPeriodCode(int code) {  // they are the minute periods of bars, in the same order
  return code > 0 && code < WarnLine::kPeriodCodes ? TGxPRD::MinutesPerBar(code + 2) : 0;
}

std::optional<int> DueMinute(int period_minutes, int last, int now, bool trading_day, int last_of_day) {
  constexpr int kLateness = 11;  // the last check may have to wait for the one before
  const bool trading_time = trading_day && now >= kFuturesOpeningMinute && now <= last_of_day + kLateness;
  if (last >= last_of_day || (last > 0 && !trading_time)) return {};
  if (now >= last_of_day) return now;
  if (now < last + period_minutes) return {};
  return period_minutes > 0 ? now - now % period_minutes : now;
}

std::optional<int> BarBefore(int minute, int period, int opening_minute) {
  const int length = TGxPRD::MinutesPerBar(period);
  if (length == 0 || minute <= opening_minute) return {};
  return ((minute - 1 - opening_minute) / length + 1) * length / TGxPRD::MinutesPerStep(period);
}
