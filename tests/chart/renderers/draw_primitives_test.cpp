#include "chart/renderers/draw_primitives.h"

#include <gtest/gtest.h>

#include "chart/PaneForm.h"
#include "chart/panes/ToCharts.h"
#include "chart/renderers/draw_text.h"
#include "indicators/catalogue/ToChartTypeMgr.h"

TEST(BarWindow, Places) {
  const BarWindow bars{7, 3, 10};
  EXPECT_EQ(bars.SlotToX(0, 300), 227);
  EXPECT_EQ(bars.SlotToX(9, 300), 290);
  EXPECT_EQ(bars.BarToX(3, 300), 290);  // the newest
  EXPECT_EQ(bars.BarToX(12, 300), 227);
  EXPECT_EQ((BarWindow{7, 0, -1}).LeftMargin(300), 5);
  for (int x = 224; x <= 230; ++x) EXPECT_EQ(bars.XToBar(x, 300), 12) << "the slot of a bar: " << x;
  EXPECT_EQ(bars.XToBar(231, 300), 11);
  EXPECT_EQ(bars.XToBar(298, 300), 2) << "right of the newest";

  const BarWindow shared{0, 0, 1000};  // ten for each of the 100 pixels between the margins
  EXPECT_EQ(shared.SlotToX(0, 110), 4);
  EXPECT_EQ(shared.SlotToX(9, 110), 4);
  EXPECT_EQ(shared.SlotToX(10, 110), 5);
  EXPECT_EQ(shared.SlotToX(999, 110), 103);
}

TEST(TGxDRAW, RangeMinMax) {
  const float _ = kNoValue;
  const struct {
    const char* what;
    TArrayOfSingle series;
    int first, last;
    bool with_zeros, found;
    float max, min;
  } cases[] = {
      {"zeros and gaps only", {0, _, 0}, 0, 2, false, false, 7, 8},
      {"zeros count", {0, _, 4}, 0, 2, true, true, 4, 0},
      {"one value moves apart", {12}, 0, 0, false, true, 12.5f, 11.5f},
      {"only the range asked for", {9, 1, 2, 3, 9}, 1, 3, true, true, 3, 1},
      {"a range beyond the series", {2, 3}, -5, 50, true, true, 3, 2},
      {"below zero", {-2, -3}, 0, 1, true, true, -2, -3},
  };
  for (const auto& c : cases) {
    float max = 7, min = 8;
    EXPECT_EQ(TGxDRAW::GetRangeMinMax(max, min, c.series, c.first, c.last, c.with_zeros, 0.5f), c.found) << c.what;
    EXPECT_EQ(max, c.max) << c.what;
    EXPECT_EQ(min, c.min) << c.what;
  }
}

TEST(TGxDRAW, Rectangles) {
  const ui::Rect empty{5, 5, 5, 90}, a{10, 10, 20, 20}, b{30, 0, 40, 15};
  EXPECT_EQ(TGxDRAW::UnionRect3(empty, a, b), (ui::Rect{10, 0, 40, 20}));
  EXPECT_EQ(TGxDRAW::UnionRect2(a, empty), a);
  EXPECT_EQ(TGxDRAW::UnionRects({}), ui::Rect{});
}

TEST(TGxDRAW, FramesAndLines) {
  ui::Canvas canvas(8, 6);
  const auto drawn = [&] { return std::ranges::count(canvas.Pixels(), ui::PixelOf(ui::kRed)); };
  canvas.pen = {ui::kRed, 5};
  TGxDRAW::PolyFrame(canvas, 3, 1, 3, 5, 1);
  EXPECT_EQ(drawn(), 4);  // one vertical line
  TGxDRAW::FrameRect(canvas, {0, 0, 8, 6});
  EXPECT_EQ(drawn(), 24 + 4);
  canvas.pen.width = 3;
  canvas.brush = {ui::kRed};
  TGxDRAW::FrameRect1(canvas, {0, 0, 8, 6});
  EXPECT_EQ(drawn(), 48);
  EXPECT_EQ(canvas.pen.width, 3);
}

TEST(TGxDRAW, PicturesFromFiles) {
  ui::Canvas canvas(8, 6);
  TGxDRAW::DrawJpeg(canvas, {0, 0, 8, 6}, Bytes{1, 2, 3});  // no picture: nothing
  TGxDRAW::DrawPicture(canvas, {0, 0, 8, 6}, nullptr);
  EXPECT_EQ(canvas.Pixel(4, 3), ui::kBlack);
  TGxDRAW::DrawJpeg(canvas, {2, 0, 8, 6}, ui::Canvas(3, 3, ui::kWhite).Encode("JPG"));
  EXPECT_EQ(canvas.Pixel(1, 3), ui::kBlack);
  EXPECT_EQ(canvas.Pixel(7, 5), ui::kWhite);
}

TEST(TGxDRAW, WhatPanesUse) {
  EXPECT_EQ(TGxDRAW::GetModePaneCount(0), 1);
  EXPECT_EQ(TGxDRAW::GetModePaneCount(17), 15);
  EXPECT_EQ(TGxDRAW::GetModePaneCount(18), 1);

  TAOfDisplayParamRec panes(3);
  for (auto& pane : panes)
    for (auto& type : pane.IdxChartTypes) type = -1;
  panes[0].IdxNumber = 7, panes[0].MainChartType = GT_KLINE + 10, panes[0].IdxChartTypes[8] = 100;
  panes[1].IdxNumber = 30, panes[1].MainChartType = GT_VOLUME, panes[1].IdxChartTypes[9] = 256;
  panes[2].IdxNumber = 99;  // not in use
  EXPECT_EQ(TGxDRAW::ListUsedItems(1, panes, ","), "100,43");
  EXPECT_EQ(TGxDRAW::ListUsedItemNumbers(1, panes, "?"), "30?7");
}

TEST(TGxDRAW, PlacesPanesByARow) {
  PaneForm window;
  ToCharts layout(&window.form);
  layout.SetBounds(ui::Rect::Box(0, 0, 402, 252));
  layout.Border.SetBorder(ui::kGreen, TQDBorder::Single, true);
  layout.Grid.SetSize(40, 25);
  TGxDRAW::PlacePane(layout, window.pane, {12.5f, 10, 15, 4, 15, 2.5f}, true, true, ui::kRed);
  EXPECT_EQ(window.pane.Bounds(), layout.Grid.GetBoxRect(12.5f, 10, 15, 4));
  EXPECT_EQ(window.pane.Grid.Cols(), 15);
  EXPECT_EQ(window.pane.Grid.Rows(), 3);
  EXPECT_TRUE(window.pane.VertLine.Visible());
  EXPECT_EQ(window.pane.Border.Color(), ui::kRed);

  TGxDRAW::SetColumnWidths(window.pane, "股票名稱,成交");
  EXPECT_EQ(window.pane.Tabular.Widths(), (TArrayOfSingle{4, 2}));
}
