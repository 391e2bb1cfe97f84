// What the chart computes without a window.
#include <gtest/gtest.h>

#include "screens/chart/ChartWindow.h"
#include "screens/chart/drawing/text_marks.h"
#include "screens/chart/panes/chart_cells.h"
#include "screens/chart/panes/pane_range.h"
#include "screens/chart/series/pane_series.h"
#include "screens/chart/series/swing_series.h"

namespace {

constexpr ChartWindow kHundred{.pixels = 710, .bar_width = 7, .length = 600};

ChartWindow Placed(int first, int cursor) {
  ChartWindow window = kHundred;
  window.first = first;
  window.cursor = cursor;
  return window;
}

TEST(ChartWindow, Moves) {
  const struct {
    const char* what;
    ChartWindow moved;
    int first, cursor;
  } cases[] = {
      {"inside the window only the cursor moves", Placed(0, 0).Left(ui::kAlt), 0, 12},
      {"a page stops at the edge first", Placed(0, 0).Left(ui::kCtrl), 0, 99},
      {"then it turns", Placed(0, 99).Left(ui::kCtrl), 100, 199},
      {"not beyond the oldest bar", Placed(500, 599).Left(0), 500, 599},
      {"into the free places", Placed(0, 0).Right(0), -1, -1},
      {"a quarter of the window at most", Placed(0, 0).Right(ui::kCtrl), -25, -25},
      {"home", kHundred.Home(0), 500, 599},
      {"end with Ctrl stays on the page", Placed(50, 70).End(ui::kCtrl), 50, 50},
      {"the mouse beyond an edge scrolls by one", Placed(0, 0).CursorAt(130), 1, 100},
      {"zoom centres on the cursor", Placed(200, 290).Zoomed(3), 255, 290},
      {"a marked range", kHundred.Showing(59, 20), 20, 39},
  };
  for (const auto& c : cases)
    EXPECT_EQ(std::pair(c.moved.first, c.moved.cursor), std::pair(c.first, c.cursor)) << c.what;
  EXPECT_FALSE(Placed(300, 310).CursorInOlderHalf());
  EXPECT_TRUE(Placed(300, 390).CursorInOlderHalf());
}

TEST(ChartWindow, AlwaysHoldsABar) {
  for (const int pixels : {0, 9, 13, 200})
    for (const int days : {0, 1, 500}) {
      const ChartWindow window{.pixels = pixels, .bar_width = 30, .days = days};
      EXPECT_GE(window.Count(), 1);
      EXPECT_TRUE(window.BarWidth() >= 2 && window.BarWidth() <= 70);
      EXPECT_EQ(window.Limited().days, days);
    }
  EXPECT_TRUE(kHundred.AllowsDays(10) && kHundred.AllowsDays(350));
  EXPECT_FALSE(kHundred.AllowsDays(9) || kHundred.AllowsDays(351));
  const ChartWindow wide{.pixels = 710, .bar_width = 60, .length = 600};
  EXPECT_EQ(wide.Zoomed(2).BarWidth(), 64);  // 62 shows the same eleven bars
}

TrDateW Day(int day) { return TGxUnionDate::Encode(113, 7, day); }
TArrayOfSingle Days(std::initializer_list<int> days) {
  TArrayOfSingle dates;
  for (const int day : days) dates.push_back(AsElement(PackedDateTime{Day(day)} << 16));
  return dates;
}

TEST(SwingSeries, BoxesTurnAfterFour) {
  const TArrayOfSingle highs{9, 15.5f, 15, 14, 12, 11}, lows{8, 14, 13, 12, 9, 10};
  EXPECT_EQ(CalcSwingBoxes(Days({6, 5, 4, 3, 2, 1}), highs, lows, 1),
            (std::vector<Swing>{
                {Day(6), Day(6), false, 9, 8}, {Day(3), Day(5), true, 15, 12}, {Day(1), Day(2), false, 11, 9}}));
}

TEST(SwingSeries, ThreePriceLines) {
  const TArrayOfSingle closes{99, 101, kNoValue, 102, 101, 100};
  EXPECT_EQ(CalcThreePriceLines(Days({6, 5, 4, 3, 2, 1}), closes),
            (std::vector<Swing>{{Day(5), Day(6), false, 101, 99},
                                {Day(3), Day(3), true, 102, 101},
                                {Day(2), Day(2), true, 101, 100},
                                {Day(1), Day(1), true, 100, 100}}));
  EXPECT_TRUE(CalcThreePriceLines(Days({1}), TArrayOfSingle{kNoValue}).empty());
}

TEST(PaneSeries, DatedTotalsRunBackwards) {
  const TArrayOfSingle totals = TotalByDates(Days({9, 8, 5, 4, 3}), Days({8, 7, 4}), TArrayOfSingle{10, 99, 5});
  EXPECT_EQ(TArrayOfSingle(totals.begin(), totals.end() - 1), (TArrayOfSingle{0, 10, 10, 15}));
  EXPECT_FALSE(HasValue(totals.back()));
}

struct OneLine {
  TrDispInfo record{};
  PaneSlots slots;
  PaneLook look;
  RangeInput in{slots, look, {7, 0, 2}, 208, 30};
  OneLine(int indicator, float a, float b) {
    record.IdxNumber = indicator;
    record.MainChartType = -1;
    record.ItemCount = kFirstLine + 1;
    record.IdxItemIds[kFirstLine] = 258;
    record.ScaleItems.Add(kFirstLine);
    slots[kFirstLine] = {a, b};
  }
};

TEST(PaneRange, ByIndicator) {
  const struct {
    int indicator;
    float a, b, high, low;
  } cases[] = {{2, 20, 60, 60, 20},   {4, 20, 60, 100, 0},
               {804, 40, 70, 70, 30}, {2, 5, 5, 6, 5},
               {108, 0, 7, 8, 7},     {300, kNoValue, kNoValue, 1, 0},
               {314, 3, 9, 9, 0},     {2, kNoValue, kNoValue, 0.01f, -0.01f}};
  for (const auto& c : cases) {
    OneLine pane(c.indicator, c.a, c.b);
    CalcPaneRange(pane.record, pane.in);
    EXPECT_EQ((ValueRange{pane.record.RangeHigh, pane.record.RangeLow}), (ValueRange{c.high, c.low})) << c.indicator;
    EXPECT_EQ(pane.record.GridCount, c.high == 0.01f ? 0 : 11);
  }
  OneLine candles(0, kNoValue, kNoValue);
  candles.record.MainVisible = true;
  candles.record.MainChartType = GT_KLINE;
  candles.slots[kHighSlot] = {12, 0}, candles.slots[kLowSlot] = {11, 0};
  CalcPaneRange(candles.record, candles.in);
  EXPECT_EQ((ValueRange{candles.record.RangeHigh, candles.record.RangeLow}), (ValueRange{12, 11}))
      << "of a day without a price";
  candles.slots[kHighSlot] = {135000, 132000}, candles.slots[kLowSlot] = {128000, 129000};
  CalcPaneRange(candles.record, candles.in);
  EXPECT_EQ(candles.record.GridCount, 11) << "beyond the price steps";
  candles.slots[kHighSlot] = {180.3f, 180.25f}, candles.slots[kLowSlot] = {180, 180.1f};
  candles.in.grid = TGxSTKPRC::Grid::kBeneficiaries;
  CalcPaneRange(candles.record, candles.in);
  EXPECT_EQ(TArrayOfSingle(candles.record.GridValues, candles.record.GridValues + candles.record.GridCount),
            (TArrayOfSingle{180.3f, 180.25f, 180.2f, 180.15f, 180.1f, 180.05f, 180}))
      << "a fund moves by less than a stock";
  OneLine own(2, 5, 5);
  own.record.IdxItemIds[kFirstLine] = 4112;
  EXPECT_EQ(OwnScaleOfLine(own.record, own.in, kFirstLine), (ValueRange{104, -4}));
}

TEST(ChartCells, ScalesRoundAwayOnlyDecimals) {
  const OneLine pane(0, 0, 0);
  for (const auto& [value, text] : {std::pair(1234567.0f, "1234567"),
                                    {-12345.6f, "-12346"},
                                    {-123.47f, "-123.5"},
                                    {52.5f, "52.50"},
                                    {1000.0f, "1000"},
                                    {999.998f, "1000"},
                                    {999.98f, "999.98"}})
    EXPECT_EQ(ScaleText(pane.record, value), text);
  EXPECT_EQ(ScaleText(OneLine(8, 0, 0).record, 80), "20") << "Williams' %R begins at the top";
}

TEST(TextMarks, Placeholders) {
  for (const auto& [placeholder, formula] : {std::pair("HX5", "[594,0,2330,5]"),
                                             {"HA1", "[2,0,2330]"},
                                             {"LX3I4", "[595,0,2330,4]"},
                                             {"CX3I4", "[592,0,2330,3]"},
                                             {"HI5", "[917505,0,2330,5,[2,0,2330]]"},
                                             {"CN2", "[917539,-1,X,2,[4,0,2330]]"},
                                             {"Q", ""}})
    EXPECT_EQ(PlaceholderFormula(placeholder, "2330"), formula);
}

TEST(TolRealDataBuffList_F8, ATickEmptiesOneValue) {
  TolRealDataBuffList_F8 known;
  const SeriesKey key{"2330", 3, "[4,-1,X]"};
  TArrayOfSingle& values = known.Values(key);
  values[1] = values[2] = 12.5f;
  for (const char* code : {"2317", "2330", "2330"}) known.ClearLastValue(code);
  EXPECT_TRUE(HasValue(values[1]) && !HasValue(values[2]));
}

}  // namespace
