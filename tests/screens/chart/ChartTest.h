#pragma once
// A chart on the sample market, in a layout with a name.
#include <gtest/gtest.h>

#include "dialogs/DialogTest.h"
#include "dialogs/layouts/layout_list.h"
#include "indicators/catalogue/ToParamMgr.h"
#include "screens/chart/TfrmFunc0108.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/drawing/DrawingTools.h"
#include "screens/chart/panes/ChartPane.h"
#include "support/OneScreen.h"
#include "support/SampleMarket.h"
#include "toolkit/testing/Testing.h"

class OpenChart : public OneScreen<TfrmFunc0108> {
 public:
  static constexpr int kTwoPanes = 1;  // candles over volume, of days
  explicit OpenChart(int arrangement = kTwoPanes, int screen = kChartScreen, std::string_view id = sample::kBlueChip) {
    LayoutList list = LayoutList::OfChart(screen);
    list.entries = {{0, arrangement, "試"}};
    list.Save();
    child.Record.ModeNames = {"GT000", "GT000"};
    child.Record.KLineWidth = 8;
    child.SetStkID(std::string(id));
    Open(screen);
  }

  Tlo0108& Layout() const { return Screen().Chart(); }
  ChartPane& Pane(int index = 0) const { return Layout().Pane(index); }
  const ChartWindow& Window() const { return Layout().Window(); }
  void Press(int key, unsigned shift = 0, int times = 1) {
    for (int i = 0; i < times; ++i) ui::Press(child, key, shift);
    Settle();
  }
  void ShowIndicator(int pane, int indicator, int period = 0) {
    Pane(pane).LoadIndicator(period, indicator);
    Layout().ResetAllPanes();
    Settle();
  }
  void Keep(const std::string& name) { SavePicture(name); }  // for people to look at
};

inline int PixelsNotOf(const ui::Canvas& canvas, std::initializer_list<ui::Color> colors) {
  std::vector<std::uint32_t> pixels;
  for (const ui::Color color : colors) pixels.push_back(ui::PixelOf(color));
  return static_cast<int>(
      std::ranges::count_if(canvas.Pixels(), [&](std::uint32_t pixel) { return !std::ranges::count(pixels, pixel); }));
}
