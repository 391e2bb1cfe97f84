#pragma once
// A pane of daily bars, newest first, with what drawings ask of their chart.
#include <algorithm>
#include <cmath>

#include "chart/PaneForm.h"
#include "chart/drawings/user_graphs.h"
#include "chart/renderers/draw_series.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/TrDispInfo.h"
#include "indicators/formulas/TrCalcParam.h"

struct GraphChart : PaneForm, TGenericGraphEnv {
  static constexpr int kDate = 0, kHigh = 1, kLow = 2, kOpen = 3, kClose = 4;
  TArraysOfSingle all = TArraysOfSingle(5), shown;
  TrDispInfo params{};
  int first = 0, bar_width = 8;
  bool log = false, calculates = true;

  explicit GraphChart(int width = 300, int height = 200, int bars = 250) {
    form.SetClientSize(width, height);
    pane.SetBounds(ui::Rect::Box(0, 0, width, height));
    params.MainChartType = GT_KLINE;
    float close = 100;
    for (int i = 0; i < bars; ++i) {  // from the newest bar backwards, without chance
      const float open = close + 3 * std::sin(i * 0.9f) + std::cos(i * 0.13f);
      const int day = bars - i;
      const float bar[] = {AsElement(TGxDTU::PackDateTime(TGxUnionDate::Encode(113, day / 28 + 1, day % 28 + 1), 0)),
                           std::max(open, close) + 1, std::min(open, close) - 1, open, close};
      for (std::size_t s = 0; s < all.size(); ++s) all[s].push_back(bar[s]);
      close = open;
    }
    pane.events[PaneEvent::OnDrawContent] = [this](PaneEvent&) { DrawBars(); };
    ScrollTo(0);
  }

  void ScrollTo(int position) {
    first = position;
    shown.assign(all.size(), {});
    for (std::size_t s = 0; s < all.size(); ++s)
      for (int i = first; i < first + GetShownCount(); ++i)
        shown[s].push_back(i < 0 ? (s == kDate ? AsElement(static_cast<PackedDateTime>(10000 - i)) : kNoValue)
                           : i < std::ssize(all[s]) ? all[s][static_cast<std::size_t>(i)]
                                                    : kNoValue);
    SetPrices(60, 140);
  }
  void SetPrices(float low, float high) {
    params.WorldTop = high, params.WorldBottom = low;
    const auto world = [this](float price) { return log ? std::log(price) : price; };
    const float bars = static_cast<float>(pane.Coord.GetRect().Width()) / static_cast<float>(bar_width);
    pane.Coord.SetWorldRect(0, world(low), bars, world(high));
    pane.Repaint();
  }
  TrDateW DateOf(int position) const {
    return TGxDTU::DateWordOf(AsDateTime(all[kDate][static_cast<std::size_t>(position)]));
  }

  int XToBar(int x) const override {
    return BarWindow{bar_width, first, GetShownCount()}.XToBar(x, pane.ClientRect().Width());
  }
  int GetBarWidth() const override { return bar_width; }
  int GetLeftPosition() const override { return first + GetShownCount() - 1; }
  int GetShownCount() const override { return (pane.ClientRect().Width() - 10) / bar_width; }
  const TrDispInfo* GetPaneParams() const override { return &params; }
  bool GetScaleMode() const override { return log; }
  std::span<const TArrayOfSingle> GetPaneData() const override { return shown; }
  int GetFirstIndex() const override { return first; }
  std::optional<int> FindBar(PackedDateTime when) const override { return BarDates{all[kDate], 0}.Find(when); }
  PackedDateTime DateOfBar(int position) const override { return BarDates{all[kDate], 0}.At(position); }
  bool CalcSeries(TArrayOfSingle& series, const TrCalcParam& request) const override {
    for (auto i = request.Start; calculates && i <= request.End; ++i)
      series.push_back(request.Code == 4 ? all[kClose][i] : 1000000 + static_cast<float>(i));
    return calculates;
  }

 private:
  void DrawBars() {
    if (shown.empty()) return;
    TGxDRAW::DrawSeriesK(pane, {bar_width, 0, GetShownCount()}, {.log_scale = log}, shown[kOpen], shown[kHigh],
                         shown[kLow], shown[kClose]);
  }
};
