#include "security_calc/conditions/cursor.h"

namespace secu_calc {

const Series& RuleLines::Get(int code, std::initializer_list<int> periods) {
  std::array<float, 3> par{};
  std::copy(periods.begin(), periods.end(), par.begin());
  if (const Series* line = Find(code, par)) return *line;
  return Add(code, par, evaluation_.Get(code, std::span(par).first(periods.size())));
}

RuleLines& RuleLines::Days() {
  if (evaluation_.period() == Period::kDay) return *this;
  if (!days_) days_ = std::make_unique<RuleLines>(evaluation_.InPeriod(Period::kDay));
  return *days_;
}

std::optional<Cursor> Cursor::its_day() const {
  RuleLines& days = lines.Days();
  if (&days == &lines) return *this;
  const int day = days.evaluation().bars().NotLaterThan(bars().when[i]);
  if (day < 0 || days.evaluation().bars().date(day) != bars().date(i)) return {};
  return Cursor{days, day};
}

Series RunRule(const Call& call, Rule* rule, const Par& par) {
  RuleLines lines(call.evaluation);
  return PerBar(call.window, [&](int i) { return rule({lines, i}, par); });
}

bool IsWithinBand(Cursor at, Num up, Num down, int count, Num price) {
  return All(1, count - 1, [&](int k) { return at.low(k) >= price * Down(down) && at.high(k) <= price * Up(up); });
}

}  // namespace secu_calc
