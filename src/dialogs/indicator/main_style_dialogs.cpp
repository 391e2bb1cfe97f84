// The styles of the charts behind the lines. Their previews are the newest bars of a security.
#include <algorithm>
#include <optional>

#include "application/ToKOVA.h"
#include "chart/renderers/draw_series.h"
#include "dialogs/indicator/StyleDialog.h"
#include "dialogs/indicator/shared_controls.h"
#include "dialogs/indicator/style_dialogs.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/ToParamMgr.h"

namespace {

using namespace code;
using enum StyleField::Kind;
constexpr int kBarWidth = 16, kMostBars = 80;

using Draw = std::function<void(ToPict&, const BarWindow&, const ChartStyle&, const TArraysOfSingle&)>;

// The bars are fetched once; the range follows those that the pane has room for.
decltype(StyleDescription::preview) PreviewOf(const std::string& id, std::initializer_list<int> fields, Draw draw) {
  TArrayOfString formulas;
  for (const int field : fields) formulas.push_back(Format("[%d,-1,X]", field));
  const TArrayOfSingle dates = KOVA().GetSeriesRange(0, 0, id, 0, kMostBars - 1).dates;
  const TArraysOfSingle series =
      dates.empty() ? TArraysOfSingle() : KOVA().CalcFormulas(formulas, dates, 0, id, kNoCriteriaGroup);
  return [series, draw = std::move(draw)](ToPict& pane, const ChartStyle& style, ui::Color) {
    const int count = pane.ClientRect().Width() / kBarWidth;
    TArrayOfSingle shown;
    for (const TArrayOfSingle& one : series)
      std::copy_if(one.begin(), one.begin() + std::min<std::ptrdiff_t>(count, std::ssize(one)),
                   std::back_inserter(shown), HasValue);
    if (shown.empty()) return;
    const auto [low, high] = std::ranges::minmax(shown);
    const float margin = (high - low) / 20;
    pane.Coord.SetWorldRect(-1, low - margin, static_cast<float>(count + 1), high + margin);
    draw(pane, {kBarWidth, 0, count}, style, series);
  };
}

void DrawCandles(ToPict& pane, const BarWindow& bars, const ChartStyle& s, const TArraysOfSingle& x) {
  TGxDRAW::DrawSeriesK(pane, bars,
                       {.rising = s.Color(0),
                        .falling = s.Color(1),
                        .unchanged = s.Color(2),
                        .wick = s.Color(3),
                        .hollow_rising = s.Flag(4),
                        .hollow_falling = s.Flag(5)},
                       x[0], x[1], x[2], x[3]);
}
void DrawOhlc(ToPict& pane, const BarWindow& bars, const ChartStyle& s, const TArraysOfSingle& x) {
  TGxDRAW::DrawSeriesOHLC(pane, bars, {.range = s.Color(0), .close = s.Color(1)}, x[0], x[1], x[2]);
}
void DrawTwoColours(ToPict& pane, const BarWindow& bars, const ChartStyle& s, const TArraysOfSingle& x) {
  TGxDRAW::DrawSeriesTwoColourBars(
      pane, bars, {.a = s.Color(0), .b = s.Color(1), .hollow_a = s.Flag(2), .hollow_b = s.Flag(3)}, x[0], x[1]);
}
void DrawRibbon(ToPict& pane, const BarWindow& bars, const ChartStyle& s, const TArraysOfSingle& x) {
  TGxDRAW::DrawSeriesRibbon(pane, bars,
                            {.line_a = s.Color(0), .line_b = s.Color(1), .a_above = s.Color(2), .b_above = s.Color(3)},
                            x[0], x[1]);
}

// The caption is that of the family.
std::optional<StyleDescription> Describe(int type, const std::string& id) {
  if (IsInFamily(type, GT_KLINE))
    return {{"TfrmDlgSetupKChart",
             "K線圖",
             {{Color, 0, "lblColor0", "陽Ｋ顏色"},
              {Flag, 4, "cbxFrameK0", "空心"},
              {Color, 1, "lblColor1", "陰Ｋ顏色"},
              {Flag, 5, "cbxFrameK1", "空心"},
              {Color, 2, "lblColor2", "十字線顏色"},
              {Color, 3, "lblColor3", "影線顏色"},
              {Formula, 6, "lblP0", "設定開盤指標"},
              {Formula, 8, "lblP1", "設定最高指標"},
              {Formula, 10, "lblP2", "設定最低指標"},
              {Formula, 12, "lblP3", "設定收盤指標"}},
             PreviewOf(id, {kOpen, kHigh, kLow, kClose}, DrawCandles),
             StyleDescription::Help,
             "SETUP_K"}};
  if (IsInFamily(type, GT_OHLC))
    return {{"TfrmDlgSetupBChart",
             "美國線",
             {{Color, 0, "lblColor0", "高低價線顏色"},
              {Color, 1, "lblColor1", "收盤價線顏色"},
              {Formula, 2, "lblP0", "設定最高指標"},
              {Formula, 4, "lblP1", "設定最低指標"},
              {Formula, 6, "lblP2", "設定收盤指標"}},
             PreviewOf(id, {kHigh, kLow, kClose}, DrawOhlc)}};
  if (IsInFamily(type, GT_DUAL_BAR))  // an index has no inner and outer volume
    return {{"TfrmDlgSetupBAChart",
             "雙色柱狀圖",
             {{Color, 0, "lblColor0", "指標顏色一"},
              {Flag, 2, "cbxFrameK0", "空心"},
              {Color, 1, "lblColor1", "指標顏色二"},
              {Flag, 3, "cbxFrameK1", "空心"},
              {Formula, 4, "lblP0", "指標一"},
              {Formula, 6, "lblP1", "指標二"}},
             PreviewOf("2330", {kInsideVolume, kOutsideVolume}, DrawTwoColours)}};
  if (!IsInFamily(type, GT_DUAL_BAND)) return {};
  return {{"TfrmDlgSetupRBChart",
           "雙色綵帶圖",
           {{Color, 0, "lblColor0", "指標線顏色一"},
            {Color, 1, "lblColor1", "指標線顏色二"},
            {Color, 2, "lblColor2", "指標填充顏色一"},
            {Color, 3, "lblColor3", "指標填充顏色二"},
            {Formula, 4, "lblP0", "指標一"},
            {Formula, 6, "lblP1", "指標二"}},
           PreviewOf(id, {kClose, kOpen}, DrawRibbon)}};
}

}  // namespace

bool EditMainChartStyle(ui::Form* owner, int chart_type, const std::string& id) {
  auto description = Describe(chart_type, id);
  if (!description) return false;
  const bool basic =
      chart_type == GT_KLINE || chart_type == GT_OHLC || chart_type == GT_DUAL_BAR || chart_type == GT_DUAL_BAND;
  description->caption = (basic ? "設定基本" : "設定自訂") + description->caption;
  if (basic) description->formulas = StyleDescription::Hidden;
  StyleDialog dialog(owner, std::move(*description), ChartStyle::Of(chart_type), ui::kBlack);
  if (dialog.ShowModal() != ui::kOk) return false;
  TellUnlessSaved(owner, KOVA().Params().SaveChartColours(chart_type, dialog.Style().Text()), "圖形型態");
  return true;
}
