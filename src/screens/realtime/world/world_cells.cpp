#include "screens/realtime/world/world_cells.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "application/Gateway.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/utility_compare.h"
#include "foundation/values/utility_series.h"
#include "screens/realtime/base/security_data.h"

namespace world {
namespace {

using Gateway::ForexKind;

struct Named {
  const char* name;
  int item;
};

float PriceOf(ForexKind kind, int item) {
  const TArrayOfSingle answer = Gateway::zGetForexPer(kind, item);
  return answer.size() == 1 && IsPositive(answer[0]) ? answer[0] : kNoValue;
}
float Bid(int item) { return PriceOf(ForexKind::LowerPrice, item); }
float Ask(int item) { return PriceOf(ForexKind::HigherPrice, item); }

float Quotient(float dividend, float divisor) {
  return IsPositive(dividend) && IsPositive(divisor) ? dividend / divisor : kNoValue;
}
float ChangeOf(float value, float before) {
  return IsPositive(value) && IsPositive(before) ? value - before : kNoValue;
}

std::string RateText(float rate, int width = 7) { return TGxU::FloatToText(4, false, rate, false, width); }

Cells RateTable(const char* title, float (*buying)(int item), float (*selling)(int item)) {
  constexpr Named kRows[] = {{"英　　鎊", kPound},
                             {"日　　圓", kYen},
                             {"澳　　幣", kAustralianDollar},
                             {"港　　幣", kHongKongDollar},
                             {"加　　幣", kCanadianDollar},
                             {"瑞士法郎", kFranc},
                             {"歐　　元", kEuro}};
  Cells cells{{0, 0, 18, title, ui::kAqua, {}, Cell::kCentre},
              {0, 1, 5, "幣　別", ui::kLime, {}, Cell::kCentre},
              {6, 1, 5, "買　進", ui::kLime},
              {12, 1, 5, "賣　出", ui::kLime}};
  for (float top = 2; const Named& row : kRows) {
    cells.push_back({0, top, 5, row.name, ui::kYellow, {}, Cell::kCentre});
    cells.push_back({6, top, 5, RateText(buying(row.item)), ui::kRed});
    cells.push_back({12, top++, 5, RateText(selling(row.item)), ui::kAqua});
  }
  return cells;
}

}  // namespace

Cells CrossRateCells() {
  constexpr int kDollar = 0;
  constexpr Named kCurrencies[] = {
      {"美元", kDollar},         {"日圓", kYen},   {"澳幣", kAustralianDollar}, {"英鎊", kPound},
      {"加幣", kCanadianDollar}, {"瑞郎", kFranc}, {"港幣", kHongKongDollar},   {"歐元", kEuro},
      {"台幣", kTaiwanDollar}};
  constexpr float kLeastRate = 0.001f, kWidth = kCrossBoxWidth, kFont = 0.9258201f, kMargin = 0.1f;
  TArrayOfSingle rates;
  for (const Named& currency : kCurrencies) {
    const float rate = currency.item == kDollar ? 1 : PriceOf(ForexKind::Rate, currency.item);
    rates.push_back(HasValue(rate) && rate > kLeastRate ? rate : kNoValue);
  }

  Cells cells{{0, 0, kWidth, "幣別", ui::kWhite, ui::kNavy, Cell::kCentre}};
  for (std::size_t row = 0; row < rates.size(); ++row) {
    const float top = static_cast<float>(row + 1);
    cells.push_back({kWidth * top, 0, kWidth, kCurrencies[row].name, ui::kWhite, ui::kNavy, Cell::kCentre});
    cells.push_back({0, top, kWidth, kCurrencies[row].name, ui::kWhite, ui::kNavy, Cell::kCentre});
    for (std::size_t column = 0; column < rates.size(); ++column) {
      const float left = kWidth * static_cast<float>(column + 1);
      const std::string rate = TGxU::FloatToText(3, false, Quotient(rates[column], rates[row]), false, 6);
      cells.push_back(row == column ? Cell{left, top, kWidth, "◎", ui::kWhite, {}, Cell::kCentre, kFont}
                                    : Cell{left, top, kWidth - kMargin, rate, ui::kRed, {}, Cell::kRight, kFont});
    }
  }
  return cells;
}

Cells DollarRateCells() { return RateTable("以美元計價(外幣/美元)", Bid, Ask); }

Cells TaiwanDollarRateCells() {
  // Through the US dollar, each at its worse price, so that the buying price stays below the selling one.
  return RateTable(
      "以台幣計價(台幣/外幣)", [](int item) { return Quotient(Bid(kTaiwanDollar), Ask(item)); },
      [](int item) { return Quotient(Ask(kTaiwanDollar), Bid(item)); });
}

Cells DollarLineCells() {
  return WithFont(0.9f, {{0, 0, 17.5, "台幣/美元", ui::kAqua},
                         {17.5, 0, 1, "＝", ui::kAqua, {}, Cell::kCentre},
                         {18.5, 0, 10, RateText(Bid(kTaiwanDollar)), ui::kAqua, {}, Cell::kLeft}});
}

Cells IndexCells() {
  constexpr struct {
    Named index;
    int decimals;
  } kRows[] = {{{"道　瓊", kDow}, 1},
               {{"NASDAQ", kNasdaq}, 2},
               {{"倫　敦", kLondon}, 1},
               {{"日　經", kNikkei}, 0},
               {{"恆　生", kHangSeng}, 0}};
  constexpr float kStep = 3.5f, kNameWidth = 4.25f;

  Cells cells{{0.25, 0, kNameWidth, "指數名稱", ui::kLime, {}, Cell::kLeft}};
  for (float left = 5.1f; const char* caption : {"最新", "漲跌", "最高", "最低", "昨收"}) {
    cells.push_back({left, 0, 3, caption, ui::kLime, {}, Cell::kCentre});
    left += kStep;
  }
  for (float top = 1; const auto& row : kRows) {
    cells.push_back({0.25, top, kNameWidth, row.index.name, ui::kYellow, {}, Cell::kLeft});
    TArrayOfSingle quote = Gateway::zGetForexPer(ForexKind::IndexQuote, row.index.item);
    if (quote.size() != 5) quote.assign(5, kNoValue);
    const float before = quote[0], high = quote[1], low = quote[2], latest = quote[3];
    const auto color = [&](float value) { return TGxU::ColorOfChange(ChangeOf(value, before)); };
    float left = 4.5;
    const auto add = [&](float value, ui::Color font, bool plus = false) {
      const bool shown = HasValue(value) && std::fabs(value) >= 1e-4f;
      cells.push_back({left, top, 3, shown ? TGxU::FloatToText(row.decimals, false, value, plus, 7) : "", font});
      left += kStep;
    };
    add(latest, color(latest));
    add(IsPositive(latest) ? quote[4] : kNoValue, color(latest), true);
    add(high, color(high));
    add(low, color(low));
    add(before, ui::kWhite);
    ++top;
  }
  return WithFont(0.9486833f, std::move(cells));
}

Cells MetalCells() {
  constexpr Named kRows[] = {{"黃　金", kGold}, {"白　銀", kSilver}, {"白　金", kPlatinum}};
  Cells cells{{0.5, 0, 4, "商　品", ui::kLime, {}, Cell::kLeft},
              {4.5, 0, 4, "買　進", ui::kLime},
              {8.5, 0, 4, "賣　出", ui::kLime}};
  for (float top = 0; const Named& row : kRows) {
    top += 1.75f;
    cells.push_back({0.5, top, 4, row.name, ui::kYellow, {}, Cell::kLeft});
    cells.push_back({4.5, top, 4, RateText(Bid(row.item), 8), ui::kRed});
    cells.push_back({8.5, top, 4, RateText(Ask(row.item), 8), ui::kAqua});
  }
  return WithFont(0.9f, std::move(cells));
}

// ---- Trends

std::vector<Trend> LoadTrends() {
  const std::string id = Gateway::GetWeightIndexID();
  TArrayOfSingle weighted{LoadReference(id)};
  for (const float close : Gateway::GetRealValueListOfT(code::kClose, id, Period::kFiveMinutes))
    weighted.push_back(close);

  std::vector<Trend> trends{{"日經指數", 0, Gateway::zGetForexPer(ForexKind::IndexTicks, kNikkei)},
                            {"恆生指數", 18, Gateway::zGetForexPer(ForexKind::IndexTicks, kHangSeng)},
                            {"加權指數", 12, std::move(weighted)}};
  for (Trend& trend : trends) std::ranges::replace_if(trend.values, std::not_fn(IsPositive), kNoValue);
  return trends;
}

std::optional<Trend::Range> Trend::ChartRange() const {
  auto range = TGxU::MinMaxOfArrays({values}, false, 0, -1);
  if (!range || !TGxU::AddRangeMargins(range->max, range->min, 0.01, 0)) return {};
  return Range{range->min, range->max};
}

Cells Trend::ScaleCells() const {
  const auto range = ChartRange();
  if (!range) return {};
  return {{0, 0, 2.5, TGxU::FloatToText(0, false, range->high), ui::kRed},
          {0, 5, 2.5, TGxU::FloatToText(0, false, range->low), ui::kAqua}};
}

Cells Trend::InfoCells(int position) const {
  const int minute = 8 * 60 + std::clamp(5 * position, 0, 500);
  const float before = values.empty() ? kNoValue : values.front();
  const float value =
      values.empty() ? kNoValue
                     : values[std::min(static_cast<std::size_t>(std::max(0, position - offset)), values.size() - 1)];
  const float change = ChangeOf(value, before);
  return {{0.25, 0, 3.25, MinuteText(minute), ui::kWhite, {}, Cell::kLeft},
          {3.5, 0, 4, name, ui::kYellow},
          {0.25, 1, 3.75, "昨收", ui::kYellow, {}, Cell::kLeft},
          {0.25, 2, 3.75, "指數", ui::kYellow, {}, Cell::kLeft},
          {0.25, 3, 3.75, "漲跌", ui::kYellow, {}, Cell::kLeft},
          {4, 1, 3.5, TGxU::FloatToText(0, false, before), ui::kLime},
          {4, 2, 3.5, TGxU::FloatToText(0, false, value), TGxU::ColorOfChange(change)},
          {4, 3, 3.5, TGxU::FloatToText(0, false, change, true), TGxU::ColorOfChange(change)}};
}

}  // namespace world
