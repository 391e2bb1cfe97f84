#include "screens/tables/base/table_rules.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "foundation/market/calc_codes.h"

namespace tables {

ColumnList StockColumns() {
  return {{"編號", 2, kRowNumberColumn}, {"證券名", 3, kNameColumn}, {"代碼", 2.5, kCodeColumn}};
}

Ink Fixed(ui::Color color) {
  return [=](const TrKovaFile&, float) { return CellColors{color}; };
}

Ink Around(float threshold, ui::Color above, ui::Color below, ui::Color equal) {
  return [=](const TrKovaFile&, float value) {
    return CellColors{TGxU::PickBySign({above, below, equal}, HasValue(value) ? value - threshold : value)};
  };
}

Ink BySign(float zero) { return Around(zero, ui::kRed, ui::kAqua, ui::kLime); }
Ink YellowScale() { return Around(0, ui::kYellow, ui::kAqua, ui::kLime); }

Ink Price(int triple) {
  return [=](const TrKovaFile& row, float value) {
    const F32* const prices = row.Values + triple;
    return GetUpDownColors(0, TGxU::CompareState(value, prices[0], prices[1], prices[2]));
  };
}

TrDateW MarketDay(PackedDateTime date, int days_before) {
  const TArrayOfSingle& days = KOVA().GetCachedSeries(0);
  const int day = KOVA().FindDateIndex(0, 0, kWeightIndexId, date, Nearest::Older);
  if (day < 0) return TGxDTU::DateWordOf(date);
  return TGxDTU::DateWordOf(AsDateTime(days[std::min(static_cast<std::size_t>(day + days_before), days.size() - 1)]));
}

TrDateW StartDay(const TrFuncParam& par) {
  const TrDateW start = TGxDTU::DateWordOf(par.DateStart);
  return start == kNoDate ? TGxDTU::DateWordOf(par.DateEnd) : start;
}

void AskLastKnownBalances(TableDescription& table, const TrFuncParam& par) {
  constexpr int kBalances[] = {code::kForeignRoom,     code::kForeignHeld,   code::kForeignHeldRate,
                               code::kForeignRoomRate, code::kMarginBalance, code::kShortBalance,
                               code::kMarginUsage,     code::kShortUsage,    code::kShortToMargin};
  const int last_known = LastKnownOn(TGxDTU::DateWordOf(par.DateEnd));
  for (Slot& slot : table.slots)
    if (slot.parameter == 0 && std::ranges::count(kBalances, slot.code)) slot.parameter = last_known;
}

TArrayOfString AllStocks() { return KOVA().Groups().GetAllStockCodes(); }

bool HasValues(const TrKovaFile& row, std::initializer_list<int> slots) {
  return std::ranges::all_of(slots, [&](int slot) { return HasValue(row.Values[slot]); });
}

float Ratio(float dividend, float divisor, double factor) {
  if (!HasValue(dividend) || !HasValue(divisor) || std::fabs(divisor) <= 1e-6) return 0;
  return static_cast<float>(dividend * factor / divisor);
}

void Compare(TrKovaFile& row, int before, int now, int into) {
  if (!HasValues(row, {before, now})) return;
  row.Values[into] = row.Values[now] - row.Values[before];
  row.Values[into + 1] = Ratio(row.Values[into], row.Values[before], 100);
}

void RankScore(TarKovaFile& rows, const TArrayOfInteger& slots, int into, FirstPlace first) {
  const std::size_t n = rows.size();
  TArrayOfString codes;
  for (const TrKovaFile& row : rows) codes.push_back(row.Info.Code.str());
  std::vector<std::size_t> order(n), points(n);
  std::iota(order.begin(), order.end(), 0);
  for (const int slot : slots) {
    std::ranges::sort(order, [&](std::size_t a, std::size_t b) {
      const auto x = GetRecordValue(rows[a], slot), y = GetRecordValue(rows[b], slot);
      return x != y ? x < y : codes[a] < codes[b];
    });
    for (std::size_t place = 0; place < n; ++place)
      points[order[place]] += first == FirstPlace::Smallest ? n - place : place + 1;
  }
  for (std::size_t i = 0; i < n; ++i)
    rows[i].Values[into] = Ratio(static_cast<float>(points[i]), static_cast<float>(slots.size() * n), 100);
}

std::string CompactDate(PackedDateTime date) {
  const TrDateW day = TGxDTU::DateWordOf(date);
  return TGxUnionDate::IsValidDate(day) ? TGxUnionDate::FormatDate(day, Gateway::GetRangeDateFormat()) : "";
}

}  // namespace tables
