#include "screens/realtime/world/TfrmFunc011121.h"

#include <algorithm>

#include "indicators/series/TGxCALC.h"
#include "screens/base/Screen.h"
#include "screens/realtime/base/TlehWithCursor.h"
#include "screens/realtime/base/minute_chart.h"
#include "screens/realtime/world/world_cells.h"

using namespace world;

namespace {

ToLO* NewLayout(TfrmFunc& screen, std::vector<PaneRow> own) {
  return ui::New<TloWithStatusLine>(screen, ui::Size{36, 30}, std::move(own), std::nullopt);
}

}  // namespace

TfrmFuncWorld::TfrmFuncWorld(TfrmBaseChild& child, int number) : TfrmFunc0110(child, number) {
  ScreenCycle = {11121, 11122, 11123};
}

void TfrmFuncWorld::DoReload(Reload) { RefreshAllButInformation(); }

TArrayOfString TfrmFuncWorld::GetSubscribeList() {
  TArrayOfString keys;
  for (int item = 1; item <= kLastItem; ++item)
    if (Shows(item)) keys.push_back(Format("@P,%d", item));
  return keys;
}

void TfrmFuncWorld::DoEvent(char letter, const TArrayOfString& fields) {
  if (letter != 'P' || fields.empty()) return;
  if (const int item = ParseInt(fields[0], -1); Shows(item)) ItemChanged(item);
}

// ---- Cross rates

namespace {

struct Tleh011121 : Tleh0110 {
  using Tleh0110::Tleh0110;

  void DrawPane0(ToPict& pane) override {
    DrawCells(pane, CrossRateCells());
    const ui::Rect area = pane.Grid.GetRect();
    pane.canvas.pen = {ui::kGreen};
    for (float i = 0; i < kCrossBoxes - 1; ++i) {
      const ui::Rect box = pane.Grid.GetBoxRect(kCrossBoxWidth * i, i, kCrossBoxWidth, 1);
      pane.canvas.Line(box.right, area.top, box.right, area.bottom);
      pane.canvas.Line(area.left, box.bottom, area.right, box.bottom);
    }
  }
};

}  // namespace

ToLO* TfrmFunc011121::CreateLO() {
  return NewLayout(*this, {{{0, 0, 36, 29, kCrossBoxes * kCrossBoxWidth, kCrossBoxes}}});
}
std::unique_ptr<ToLEH> TfrmFunc011121::CreateLEH() { return std::make_unique<Tleh011121>(*this, *Layout); }
bool TfrmFunc011121::Shows(int item) const { return IsCurrency(item); }

// ---- Rates, indices and metals

namespace {

struct Tleh011122 : Tleh0110 {
  enum Pane { kDollarRates = 1, kTaiwanDollarRates = 2, kDollarLine = 3, kIndices = 6, kMetals = 7 };
  using Tleh0110::Tleh0110;

  void DrawPane0(ToPict& pane) override { DrawBanner(pane, "國 際 主 要 貨 幣 參 考 匯 率"); }
  void DrawPane1(ToPict& pane) override { DrawCells(pane, DollarRateCells()); }
  void DrawPane2(ToPict& pane) override { DrawCells(pane, TaiwanDollarRateCells()); }
  void DrawPane3(ToPict& pane) override { DrawCells(pane, DollarLineCells()); }
  void DrawPane4(ToPict& pane) override { DrawBanner(pane, "國 際 股 市 指 數"); }
  void DrawPane5(ToPict& pane) override { DrawBanner(pane, "現 貨 市 場"); }
  void DrawPane6(ToPict& pane) override { DrawCells(pane, IndexCells()); }
  void DrawPane7(ToPict& pane) override { DrawCells(pane, MetalCells()); }

  static void DrawBanner(ToPict& pane, const char* text) {
    pane.SetCanvasFontHeight(1);
    pane.Coord.DrawTextRect(SetTextRectInfo(pane.Grid.GetRect(), text, ui::kWhite, ui::kNavy));
  }
};

}  // namespace

ToLO* TfrmFunc011122::CreateLO() {
  constexpr float u = 29.0f / 19, kSplit = 171.0f / 7, kRest = 36 - kSplit;
  return NewLayout(*this, {{{0, 0, 36, u, 36, 1}},
                           {{0, u, 18, 9 * u, 18, 9}},
                           {{18, u, 18, 9 * u, 18, 9}},
                           {{0, 10 * u, 36, u, 36, 1}},
                           {{0, 11 * u, kSplit, u, 19, 1}},
                           {{kSplit, 11 * u, kRest, u, 9, 1}},
                           {{0, 12 * u, kSplit, 7 * u, 22, 6}},
                           {{kSplit, 12 * u, kRest, 7 * u, 13, 7}}});
}
std::unique_ptr<ToLEH> TfrmFunc011122::CreateLEH() { return std::make_unique<Tleh011122>(*this, *Layout); }
bool TfrmFunc011122::Shows(int item) const { return IsCurrency(item) || IsMetal(item) || IsIndex(item); }

void TfrmFunc011122::ItemChanged(int item) {
  if (IsMetal(item)) return MarkPane(Tleh011122::kMetals);
  if (IsIndex(item)) return MarkPane(Tleh011122::kIndices);
  MarkPane(Tleh011122::kDollarRates);
  MarkPane(Tleh011122::kTaiwanDollarRates);
  if (item == kTaiwanDollar) MarkPane(Tleh011122::kDollarLine);
}

// ---- Trends

namespace {

constexpr int kOpening = 8 * 60, kBarMinutes = 5, kBars = 100, kBarsPerHour = 12;
constexpr int kTrends = 3, kPanesOfTrend = 3;  // scale, chart, read-out
constexpr int kHourPane = kTrends * kPanesOfTrend;

struct Tleh011123 : TlehWithCursor {
  using TlehWithCursor::TlehWithCursor;
  std::vector<Trend> trends;

  int LastPosition() override {
    return TGxCALC::BarsOfToday(kOpening, kBars * kBarMinutes, KOVA().TradingDate(), kBarMinutes);
  }
  int NewestPosition() override { return LastPosition() - 1; }

  void handler_DrawPicture(PaneEvent& event) override {
    ToPict& pane = event.Pane;
    if (event.PaneIndex > kHourPane) return TlehWithCursor::handler_DrawPicture(event);
    pane.Coord.SetWorldRect(0, 0, kBars, 1);
    pane.SetCanvasFontHeight(0.8f);
    if (event.PaneIndex == kHourPane)
      return DrawTimeLabels(pane, {.first = kBarsPerHour,
                                   .last = kBars,
                                   .step = kBarsPerHour,
                                   .opening = kOpening,
                                   .bar_minutes = kBarMinutes});
    if (trends.empty()) return;
    const Trend& trend = trends[static_cast<std::size_t>(event.PaneIndex / kPanesOfTrend)];
    if (const int part = event.PaneIndex % kPanesOfTrend; part == 1)
      DrawIndexChart(pane, trend);
    else
      DrawCells(pane, part == 0 ? trend.ScaleCells() : trend.InfoCells(Cursor()));
  }

  static void DrawIndexChart(ToPict& pane, const Trend& trend) {
    DrawMinuteGrid(pane, {.first = 3, .last = kBars - 1, .step = 3, .solid_step = kBarsPerHour});
    const auto range = trend.ChartRange();
    if (!range) return;
    pane.Coord.SetWorldRect(0, range->low, kBars, range->high);
    DrawLevelLines(pane, {trend.values.data(), 1}, ui::kSilver);
    pane.Coord.SetPenBrush(ui::kLime, 3, ui::PenStyle::Solid, ui::Mode::Copy, ui::kLime, ui::BrushStyle::Solid);
    const auto first = std::ranges::find_if(trend.values, HasValue);
    for (auto point = first + 1; point != trend.values.end(); ++point) {
      if (!HasValue(*point)) continue;
      const double x = static_cast<double>(trend.offset + (point - first));
      if (HasValue(point[-1])) {
        pane.Coord.DrawLineColor(TGxU::ColorOfChange(*point - point[-1]), x - 1, point[-1], x, *point);
      } else {
        pane.canvas.pen.color = ui::kLime;
        pane.Coord.DrawDot(1, x, *point);
      }
    }
  }
};

}  // namespace

ToLO* TfrmFunc011123::CreateLO() {
  constexpr float kHeight = 28.0f / kTrends;
  std::vector<PaneRow> panes;
  for (const float top : {0.0f, kHeight, 2 * kHeight})
    panes.insert(panes.end(), {{{0, top, 3, kHeight, 3, 6}},
                               {{3, top, 26, kHeight, 26, 7}, PaneRole::Chart},
                               {{29, top, 7, kHeight, 8, 4}, PaneRole::ReadOut}});
  panes.push_back({{3, 28, 26, 1, 26, 1}, PaneRole::Own, TQDBorder::None});
  return NewLayout(*this, std::move(panes));
}
std::unique_ptr<ToLEH> TfrmFunc011123::CreateLEH() { return std::make_unique<Tleh011123>(*this, *Layout); }
bool TfrmFunc011123::Shows(int item) const { return item >= kNikkei && item <= kLastItem; }

void TfrmFunc011123::DoReload(Reload how) {
  auto& handler = static_cast<Tleh011123&>(*Handler);
  handler.trends = LoadTrends();
  handler.KeepCursorInDay();
  TfrmFuncWorld::DoReload(how);
}

void TfrmFunc011123::DoMinute() {
  Leh().SetDisplayOption(Tleh0110::kNewest);
  MarkReload();
}

TArrayOfString TfrmFunc011123::GetSubscribeList() {
  TArrayOfString keys = TfrmFuncWorld::GetSubscribeList();
  keys.push_back(Format("@Q,%s,", kListedMarket.index_id));
  return keys;
}

void TfrmFunc011123::DoEvent(char letter, const TArrayOfString& fields) {
  if (IsEventOf(kListedMarket.index_id, letter, fields)) MarkReload();
  TfrmFuncWorld::DoEvent(letter, fields);
}
