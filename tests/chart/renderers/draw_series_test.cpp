#include "chart/renderers/draw_series.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <set>
#include <string>

#include "chart/PaneForm.h"
#include "chart/renderers/TGxDRAW.h"

namespace {

constexpr float _ = kNoValue;
constexpr TGxDRAW::ThreeColors kUpDown{ui::kRed, ui::kAqua, ui::kLime};
constexpr TGxDRAW::ThreeColors kYellowLine{ui::kYellow, ui::kYellow, ui::kYellow};

// A pane without frame in which values are pixel rows counted from the bottom.
class SeriesTest : public testing::Test, protected PaneForm {
 protected:
  TrDispInfo record{};

  void Size(int width, int height) {
    pane.SetBounds(ui::Rect::Box(0, 0, width, height));
    ui::Application::ProcessMessages();
    pane.Coord.SetWorldRect(0, 0, 1, static_cast<float>(height));
    Clear();
  }
  void Clear() {
    pane.canvas.brush = {ui::kBlack};
    pane.canvas.FillRect({0, 0, pane.canvas.Width(), pane.canvas.Height()});
  }
  // The picture in letters, without the empty margins of 5 columns.
  std::string Sketch() const {
    std::string rows;
    for (int y = 0; y < pane.canvas.Height(); ++y) {
      for (int x = 3; x < pane.canvas.Width() - 6; ++x) {
        const ui::Color c = pane.canvas.Pixel(x, y);
        rows += c == ui::kBlack ? '.' : c == ui::kRed ? 'r' : c == ui::kAqua ? 'a' : c == ui::kLime ? 'l' : 'w';
      }
      rows += '\n';
    }
    return rows;
  }
};

}  // namespace

TEST_F(SeriesTest, Candles) {
  Size(31, 8);
  const BarWindow bars{7, 0, 3};
  const TArrayOfSingle open{4, 6, 2}, high{7, 7, 7}, low{1, 1, 1}, close{4, 3, 5};  // unchanged, falling, rising
  TGxDRAW::DrawSeriesK(pane, bars, {.hollow_rising = true}, open, high, low, close);
  EXPECT_EQ(Sketch(),
            "......................\n"
            "...w......w......w....\n"
            "...w....aaaaa....w....\n"
            ".rrrrr..aaaaa....w....\n"
            ".r...r..aaaaa..lllll..\n"
            ".rrrrr....w......w....\n"
            "...w......w......w....\n"
            "......................\n");

  // Each body in its own colour. The bold wick ends a pixel higher.
  Clear();
  TGxDRAW::display.bold = true;
  TGxDRAW::DrawSeriesK(pane, bars, {}, open, high, low, close, std::array{ui::kAqua, ui::kLime, ui::kLime});
  TGxDRAW::display.bold = false;
  EXPECT_EQ(Sketch(),
            "......................\n"
            "..ww.....ww.....ww....\n"
            "..ww....lllll...ww....\n"
            ".lllll..lllll...ww....\n"
            ".lllll..lllll..aaaaa..\n"
            ".lllll...ww.....ww....\n"
            "......................\n"
            "......................\n");
}

TEST_F(SeriesTest, ColumnsVolumesAndTowers) {
  Size(31, 8);
  const BarWindow bars{7, 0, 3};
  pane.Coord.SetWorldRect(0, -4, 1, 4);
  TGxDRAW::DrawSeriesColumns(pane, bars, {.colors = kUpDown, .width = 40}, {-2, 0, 3});
  EXPECT_EQ(Sketch(),
            "......................\n"
            ".rrrrr................\n"
            ".rrrrr................\n"
            ".rrrrr................\n"
            "........lllll..aaaaa..\n"
            "...............aaaaa..\n"
            "......................\n"
            "......................\n");

  Clear();  // no trade is a line at the bottom
  pane.Coord.SetWorldRect(0, 0, 1, 8);
  TGxDRAW::DrawVolumeBars(pane, bars, {2, 1, 1}, {1, 1, 2}, {3, 0, 2}, ui::kRed);
  EXPECT_EQ(Sketch(),
            "......................\n"
            "......................\n"
            "......................\n"
            "......................\n"
            "......................\n"
            "...............aaaaa..\n"
            ".rrrrr.........aaaaa..\n"
            ".rrrrr..lllll..aaaaa..\n");

  Clear();  // up from 2 to 6, further to 7, then down to 1: what was built since 6 is taken back in its colour
  TGxDRAW::DrawTowerLine(pane, bars, {1, 7, 6}, {7, 7, 6}, {1, 6, 2}, {_, _, 2});
  EXPECT_EQ(Sketch(),
            "......................\n"
            "........rrrrr..rrrrr..\n"
            ".rrrrr.........aaaaa..\n"
            ".rrrrr.........aaaaa..\n"
            ".rrrrr.........aaaaa..\n"
            ".rrrrr.........aaaaa..\n"
            "...............aaaaa..\n"
            "......................\n");
}

// Far more bars than pixels give the picture that drawing every single one gives.
TEST_F(SeriesTest, MergedBarsLookLikeAll) {
  Size(210, 120);
  constexpr int kCount = 12345;
  const BarWindow bars{0, 0, kCount};
  TArrayOfSingle high, low, close;
  for (int i = 0; i < kCount; ++i) {
    const double v = 60 + 40 * std::sin(i * 0.0013) + 12 * std::sin(i * 0.37) * std::cos(i * 0.011);
    close.push_back(static_cast<float>(v));
    high.push_back(static_cast<float>(v + 2));
    low.push_back(static_cast<float>(v - 2));
  }
  TGxDRAW::DrawSeriesLine(pane, bars, {.colors = kYellowLine, .width = 1}, record, close);
  const std::string merged = Sketch();
  Clear();
  std::vector<ui::Point> points;
  const auto x_of = [&](int i) { return bars.SlotToX(kCount - 1 - i, pane.canvas.Width()) - 1; };
  for (int i = kCount - 1; i >= 0; --i) points.push_back({x_of(i), pane.Coord.YToPixel(close[i])});
  points.push_back({points.back().x + 1, points.back().y});  // so that the last one counts
  pane.canvas.pen = {ui::kYellow};
  pane.canvas.Polyline(points);
  EXPECT_EQ(merged, Sketch());

  Clear();
  TGxDRAW::DrawSeriesOHLC(pane, bars, {.range = ui::kRed, .close = ui::kRed}, high, low, close);
  const std::string columns = Sketch();
  Clear();
  pane.canvas.pen = {ui::kRed};
  for (int i = 0; i < kCount; ++i)
    pane.canvas.Line(x_of(i), pane.Coord.YToPixel(high[i]), x_of(i), pane.Coord.YToPixel(low[i]));
  EXPECT_EQ(columns, Sketch());
}

// Every renderer, on everything that a data source may bring.
TEST_F(SeriesTest, OddDataNeitherFailNorDrawWildly) {
  using Series = TArrayOfSingle;
  const Series up{5, 4, 3, 2, 1, 2, 3, 4, 5, 6};
  const struct {
    const char* what;
    Series series;
    bool visible = true;
  } inputs[] = {
      {"no bar", {}, false},
      {"one bar", {3}, false},
      {"equal prices", Series(10, 5)},
      {"nothing but gaps", Series(10, _), false},
      {"a gap in the middle", {5, 4, _, _, _, 3, 4, 5, 6, 5}},
      {"near the largest float", {5, 4, 3.4e38f, -3.4e38f, 3, 4, 5, 6, 5, 4}},
      {"infinite, and no number", {5, 4, HUGE_VALF, -HUGE_VALF, std::nanf(""), 4, 5, 6, 5, 4}},
      {"zeros", Series(10, 0), false},
  };
  using Draw = std::function<void(const BarWindow&, const Series&)>;
  const std::pair<const char*, Draw> renderers[] = {
      {"K",
       [&](auto& b, auto& s) {
         TGxDRAW::DrawSeriesK(pane, b, {.hollow_rising = true, .hollow_falling = true}, s, s, s, s);
       }},
      {"K, logarithmic",
       [&](auto& b, auto& s) {
         TGxDRAW::DrawSeriesK(pane, b, {.hollow_rising = true, .hollow_falling = true, .log_scale = true}, s, s, s, s);
       }},
      {"OHLC",
       [&](auto& b, auto& s) { TGxDRAW::DrawSeriesOHLC(pane, b, {.range = ui::kRed, .close = ui::kLime}, s, s, s); }},
      {"columns",
       [&](auto& b, auto& s) {
         TGxDRAW::DrawSeriesColumns(pane, b, {.colors = kUpDown, .width = 9, .hollow = true}, s);
       }},
      {"two colours",
       [&](auto& b, auto& s) {
         TGxDRAW::DrawSeriesTwoColourBars(pane, b, {.a = ui::kRed, .b = ui::kLime, .hollow_a = true}, s, up);
       }},
      {"ribbon",
       [&](auto& b, auto& s) {
         TGxDRAW::DrawSeriesRibbon(pane, b, {1, 2, 3, 4}, s, up);
       }},
      {"volume", [&](auto& b, auto& s) { TGxDRAW::DrawVolumeBars(pane, b, up, s, s, ui::kRed); }},
      {"dots",
       [&](auto& b, auto& s) { TGxDRAW::DrawSeriesDots(pane, b, {.colors = kUpDown, .size = 4, .hollow = true}, s); }},
      {"line", [&](auto& b, auto& s) { TGxDRAW::DrawSeriesLine(pane, b, {.colors = kUpDown, .width = 1}, record, s); }},
      {"tower", [&](auto& b, auto& s) { TGxDRAW::DrawTowerLine(pane, b, s, s, s, s); }},
      {"three lines", [&](auto& b, auto& s) { TGxDRAW::DrawThreeLineBreak(pane, b, s, s, s); }},
      {"point and figure",
       [&](auto& b, auto& s) {
         TGxDRAW::DrawPointFigure(pane, b, s, up, up);
         TGxDRAW::DrawPointFigure(pane, b, up, s, Series(10, 0));
       }},
      {"clock", [&](auto& b, auto& s) { TGxDRAW::DrawClockChart(pane, b.start, b.count, s, s); }},
      {"double star",
       [&](auto& b, auto& s) {
         const Series levels[] = {s, s};
         TGxDRAW::DrawDoubleStar(pane, b, record, false, s, up, up, levels);
       }},
      {"marks",
       [&](auto& b, auto& s) {
         const ChartStyle style("$FF,$FF00,999999,[2],999999,[3]");
         for (int kind = 0; kind < 12; kind += 2) TGxDRAW::DrawMarks(pane, b, {kind, kind + 1}, style, false, s, s, s);
       }},
      {"labelled marks",
       [&](auto& b, auto& s) {
         TGxDRAW::DrawMarksLabelled(pane, b, false, s, {1, -1, 1, -1, 1, -1, 1, -1, 1, -1});
       }},
      {"highs and lows", [&](auto&, auto& s) { TGxDRAW::DrawHighLowLabels(pane, s, s, true, false); }},
      {"tag",
       [&](auto& b, auto& s) {
         for (const float v : s) TGxDRAW::DrawPriceTag(pane, b, record, false, 0, ui::kRed, 3, v, v);
         TGxDRAW::DrawPriceTag(pane, b, record, false, 0, ui::kRed, 3, 9, 2);
       }},
      {"dates",
       [&](auto& b, auto& s) {
         TGxDRAW::DrawDateSeparators(pane, b, record, s, true, true);
         TGxDRAW::DrawDateSeparators(pane, b, record, {AsElement(0xE1010000), AsElement(0xDF9F0000)}, true, true);
       }},
  };
  for (const ui::Size size : {ui::Size{90, 60}, ui::Size{90, 1}, ui::Size{1, 60}}) {
    Size(size.width, size.height);
    pane.Grid.SetSize(9, 6);
    for (const auto& input : inputs)
      for (const BarWindow& bars :
           {BarWindow{8, 0, 10}, BarWindow{1, -3, 10}, BarWindow{0, 0, 500}, BarWindow{70, 5, 99}})
        for (const auto& [name, draw] : renderers) {
          SCOPED_TRACE(std::string(name) + ", " + input.what + ", bars of " + std::to_string(bars.width));
          pane.Coord.SetWorldRect(0, 0, 10, 10);
          Clear();
          draw(bars, input.series);
          if (size == ui::Size{90, 60} && bars.width == 8 && input.visible) {
            EXPECT_TRUE(std::ranges::any_of(pane.canvas.Pixels(), [](std::uint32_t p) { return p != 0xFF000000; }));
          }
          pane.Coord.SetWorldRect(0, 5, 10, 5);  // no range
          draw(bars, input.series);
        }
  }
}
