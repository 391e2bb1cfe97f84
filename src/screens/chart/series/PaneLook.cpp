#include "screens/chart/series/PaneLook.h"

#include "application/ToKOVA.h"
#include "foundation/market/calc_codes.h"
#include "foundation/market/indicator_ids.h"
#include "indicators/catalogue/ToCustIdxMgr.h"
#include "indicators/catalogue/by_indicator.h"
#include "indicators/formulas/TGxSOC.h"

namespace {

using Formulas = std::vector<ChartStyle::Formula>;

constexpr bool HasStyleFormulas(int type) { return type > GT_KLINE && type < GT_VOLUME; }

// Four tokens: `count` of codes that follow each other, then the plain prices.
Formulas CandleFormulas(int first_code = 0, int count = 0, int argument = 0) {
  Formulas formulas(4);
  for (int part = 0; part < 4; ++part)
    formulas[part].text = part < count ? TGxSOC::BuildCode(first_code + part, -1, "X", {std::to_string(argument)})
                                       : TGxSOC::BuildCode(kOpenSlot + part, -1, "X");
  return formulas;
}

Formulas GetStyleFormulas(const TrDispInfo& record, const ChartStyle& style) {
  const int type = record.MainChartType;
  if (type == GT_PACK_KLINE) return CandleFormulas(0x11003, 4, 1);
  if (type == GT_KLINE) {
    switch (record.IdxNumber) {
      case 501:
        return CandleFormulas(code::kSongtaoOpen, 3, record.IdxParams[0][kFirstLine]);
      case 507:
        return CandleFormulas(0x11030, 3, 13);
      case 612:
        return CandleFormulas(0x19023, 3, 1);
      default:
        return CandleFormulas();
    }
  }
  if (!HasStyleFormulas(type)) return {};
  const std::vector<int> places = ChartStyle::FormulaPlaces(type);
  if (places.empty() || style.Count() != places.back() + 2) return {};
  Formulas formulas;
  for (const int place : places) {
    ChartStyle::Formula& formula = formulas.emplace_back(style.FormulaAt(place));
    TGxU::FormulaIdOfCode(formula.text, formula.group_id);
  }
  return formulas;
}

}  // namespace

PaneLook PaneLook::Of(const TrDispInfo& record) {
  static constexpr ByIndicator kOwnCandles[] = {{true, {501, 507, 612, 809, 819}}};
  const int type = record.MainChartType;
  PaneLook look;
  look.caption = KOVA().CustIdxs().IndicatorName(record.IdxNumber);
  if (type >= 0) look.main = ChartStyle::Of(type);
  look.marks = ChartStyle::Of(GT_ARROW);
  for (int item = kFirstLine; item < LinesEnd(record); ++item) {
    look.lines[item] = ChartStyle::Of(record.IdxChartTypes[item]);
    look.names[item] = KOVA().GetIdxLineName(record, item);
  }

  look.formulas = GetStyleFormulas(record, look.main);
  look.formulas_fill_slots = !look.formulas.empty() && type != GT_KLINE;
  const bool plain = type == GT_KLINE ? !ValueFor(record.IdxNumber, kOwnCandles, false) : HasStyleFormulas(type);
  if (!plain)
    for (int part = 0; part < TrDispInfo::kBaseItems; ++part)
      look.sources[part] = std::clamp<int>(record.IdxParams[0][part], 0, TrDispInfo::kItems - 1);
  if (look.formulas_fill_slots)
    for (int part = 0; part < std::ssize(look.formulas); ++part) look.sources[part + 1] = kFirstStyleSlot + part;
  return look;
}

std::optional<float> PaneLook::CentreOf(const TrDispInfo& record, int item) const {
  constexpr int kBase = 3, kCentred = 6;
  const int type = record.IdxChartTypes[item];
  if (type == GT_BAR || !IsInFamily(type, GT_BAR) || !lines[item].Flag(kCentred)) return {};
  const float base = lines[item].Number(kBase);
  return HasValue(base) ? base : 0;
}

std::array<int, 2> PaneLook::GetReferenceSeries(const TrDispInfo& record) const {
  static constexpr ByIndicator kFirst[] = {{6, {1}}, {8, {33}}, {9, {306, 307}}};
  static constexpr ByIndicator kSecond[] = {
      {6, {1}}, {7, {109, 300, 301, 302, 303, 315, 411, 810}}, {9, {33, 306, 307}}};
  const int type = record.MainChartType;
  if (record.MainVisible && IsInFamily(type, GT_OHLC)) return {kHighSlot, kLowSlot};
  if (record.MainVisible && IsPriceLike(type)) return {sources[kHighSlot], sources[kLowSlot]};
  const auto usable = [&](int item, int otherwise) {
    return item < 1 || item > record.Count() || IsInFamily(record.IdxChartTypes[item], GT_ARROW) ? otherwise : item;
  };
  return {usable(ValueFor(record.IdxNumber, kFirst, kFirstLine), kHighSlot),
          usable(ValueFor(record.IdxNumber, kSecond, std::min(kFirstLine + 1, record.Count() - 1)), kLowSlot)};
}
