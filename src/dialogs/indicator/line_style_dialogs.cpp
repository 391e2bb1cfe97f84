// The styles of lines, bars, dots and arrows. Their previews are sine waves.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "application/ToKOVA.h"
#include "chart/renderers/draw_series.h"
#include "dialogs/indicator/StyleDialog.h"
#include "dialogs/indicator/shared_controls.h"
#include "dialogs/indicator/style_dialogs.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/ToParamMgr.h"

namespace {

using TGxDRAW::ThreeColors;
using enum StyleField::Kind;

double Sine(double degrees) { return std::sin(degrees * std::numbers::pi / 180); }
ThreeColors All(ui::Color color) { return {color, color, color}; }
ThreeColors ColorsOf(const ChartStyle& style) { return {style.Color(0), style.Color(1), style.Color(2)}; }
ui::Color OfMove(const ThreeColors& colors, double move) { return colors[move > 0 ? 0 : move < 0 ? 1 : 2]; }

void DrawWave(ToPict& pane, const ThreeColors& colors, int width, int degrees = 360) {
  pane.Coord.SetWorldRect(-5, -1.05f, static_cast<float>(degrees + 5), 1.05f);
  for (int i = 1; i <= degrees; ++i) {
    pane.canvas.pen = {OfMove(colors, Sine(i) - Sine(i - 1)), std::max(1, width)};
    pane.Coord.DrawLine(i - 1, Sine(i - 1), i, Sine(i));
  }
}

enum class Columns { AroundZero, AboveZero };
void DrawColumns(ToPict& pane, Columns shape, int bar_width, const TGxDRAW::ColumnStyle& style) {
  const int count = pane.ClientRect().Width() / std::max(2, bar_width);
  const bool above = shape == Columns::AboveZero;
  TArrayOfSingle values;
  for (int i = 0; i < count; ++i)
    values.push_back(static_cast<float>(100 * (above ? std::fabs(Sine(12 * i)) : Sine(18 * i))));
  pane.Coord.SetWorldRect(0, above ? 0 : -105, static_cast<float>(count), 105);
  TGxDRAW::DrawSeriesColumns(pane, {std::max(2, bar_width), 0, count}, style, values);
}

void DrawDots(ToPict& pane, int bar_width, const TGxDRAW::DotStyle& style) {
  const int radius = std::min(bar_width / 2, style.size);
  pane.Coord.SetWorldRect(-5, -1.05f, 365, 1.05f);
  for (int x = 0, before = 0; x <= 360; x += 2 * std::max(1, radius)) {
    const int y = pane.Coord.YToPixel(Sine(x));
    const ui::Color color = OfMove(style.colors, x == 0 ? 0 : before - y);
    pane.canvas.pen = {color};
    pane.canvas.brush = {style.hollow ? pane.BackColor() : color};
    pane.Coord.DrawDot(radius, x, Sine(x));
    before = y;
  }
}

void DrawArrows(ToPict& pane, const ChartStyle& style, ui::Color) {
  DrawWave(pane, All(ui::kYellow), 1, 720);
  pane.Coord.DrawLineColor(ui::kWhite, 1, 0, 724, 0);
  for (const int degrees : {180, 360, 540}) {
    const bool buy = degrees != 360;
    const int x = pane.Coord.XToPixel(degrees), down = buy ? 1 : -1;
    const int tip = pane.Coord.YToPixel(0) + 4 * down, head = tip + 21 * down, end = tip + 42 * down;
    const ui::Point corners[] = {{x, tip},     {x + 14, head}, {x + 5, head}, {x + 5, end},
                                 {x - 5, end}, {x - 5, head},  {x - 14, head}};
    pane.canvas.pen = {style.Color(buy ? 0 : 1)};
    pane.canvas.brush = {pane.canvas.pen.color};
    pane.canvas.Polygon(corners);
  }
}

std::vector<StyleField> ByMove(const char* third, std::vector<StyleField> rest) {
  rest.insert(rest.begin(), {{Color, 0, "C0", "向上"}, {Color, 1, "C1", "向下"}, {Color, 2, "C2", third}});
  return rest;
}

std::optional<StyleDescription> Describe(int type, int bar_width) {
  constexpr int kOfLine = StyleField::kOfLine;
  constexpr auto kDefaults = StyleDescription::Defaults;
  if (type == GT_LINE)
    return {{"TfrmSetupLineChart0",
             "設定",
             {{Color, kOfLine, "C0", "折線顏色"}, {Pixels, 0, "E0", "線形粗細"}},
             [](ToPict& pane, const ChartStyle& s, ui::Color own) { DrawWave(pane, All(own), s.Pixels(0)); },
             kDefaults}};
  if (IsInFamily(type, GT_LINE))
    return {{"TfrmSetupLineChart10", "設定", ByMove("走平", {{Pixels, 3, "E0", "柱狀圖粗細"}}),
             [](ToPict& pane, const ChartStyle& s, ui::Color) { DrawWave(pane, ColorsOf(s), s.Pixels(3)); },
             kDefaults}};
  if (type == GT_BAR)
    return {{"TfrmSetupBarChart11",
             "設定",
             {{Color, kOfLine, "C0", "顏色"}, {Pixels, 0, "E0", "柱狀圖粗細"}, {Flag, 1, "Check0", "空心柱狀圖"}},
             [=](ToPict& pane, const ChartStyle& s, ui::Color own) {
               DrawColumns(pane, Columns::AboveZero, bar_width,
                           {.colors = All(own), .width = s.Pixels(0), .hollow = s.Flag(1)});
             },
             kDefaults}};
  if (IsInFamily(type, GT_BAR))
    return {{"TfrmSetupBarChart21", "設定柱狀圖",
             ByMove("基準", {{Number, 3, "E0", "基準軸線"},
                             {Pixels, 4, "E1", "柱狀圖粗細"},
                             {Flag, 5, "check0", "空心柱狀圖"},
                             {Flag, 6, "check1", "軸線置中"}}),
             [=](ToPict& pane, const ChartStyle& s, ui::Color) {
               DrawColumns(pane, Columns::AroundZero, bar_width,
                           {.colors = ColorsOf(s), .width = s.Pixels(4), .hollow = s.Flag(5)});
             },
             kDefaults}};
  if (type == GT_DOT)
    return {{"TfrmSetupDotLine22",
             "設定",
             {{Color, kOfLine, "C0", "點的顏色"}, {Pixels, 0, "E0", "點的大小"}, {Flag, 1, "check0", "空心點狀圖"}},
             [=](ToPict& pane, const ChartStyle& s, ui::Color own) {
               DrawDots(pane, bar_width, {.colors = All(own), .size = s.Pixels(0), .hollow = s.Flag(1)});
             },
             kDefaults}};
  if (IsInFamily(type, GT_DOT))
    return {{"TfrmSetupDotLine32", "設定",
             ByMove("走平", {{Pixels, 3, "E0", "點的大小"}, {Flag, 4, "check0", "空心點狀圖"}}),
             [=](ToPict& pane, const ChartStyle& s, ui::Color) {
               DrawDots(pane, bar_width, {.colors = ColorsOf(s), .size = s.Pixels(3), .hollow = s.Flag(4)});
             },
             kDefaults}};
  if (!IsInFamily(type, GT_ARROW)) return {};
  return {{"TfrmDlgSetupBSFlag",
           "設定",
           {{Color, 0, "lblColor0", "買進訊號"},
            {Color, 1, "lblColor1", "賣出訊號"},
            {Formula, 2, "lblP0", "買進訊號位置"},
            {Formula, 4, "lblP1", "賣出訊號位置"}},
           DrawArrows,
           StyleDescription::Help,
           "INSERT",
           type == GT_ARROW ? StyleDescription::Fixed : StyleDescription::Editable}};
}

}  // namespace

bool EditLineStyle(ui::Form* owner, int chart_type, int bar_width, ui::Color& of_line) {
  auto description = Describe(chart_type, bar_width);
  ChartStyle style = ChartStyle::Of(chart_type);
  if (!description || style.Count() < (IsInFamily(chart_type, GT_ARROW) ? 6 : 1)) return false;
  StyleDialog dialog(owner, std::move(*description), std::move(style), of_line);
  if (dialog.ShowModal() != ui::kOk) return false;
  style = dialog.Style();
  if (chart_type == GT_DOT) style.SetField(0, std::to_string(style.Pixels(0)));
  of_line = dialog.LineColor();
  TellUnlessSaved(owner, KOVA().Params().SaveChartColours(chart_type, style.Text()), "圖形型態");
  return true;
}
