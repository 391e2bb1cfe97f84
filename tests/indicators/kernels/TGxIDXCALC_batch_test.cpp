// The indicators that compute all their lines at once, and what they keep.
#include <gtest/gtest.h>

#include <thread>

#include "foundation/time/Clock.h"
#include "foundation/time/TGxDTU.h"
#include "indicators/kernels/TGxIDXCALC.h"
#include "indicators/series/TGxCALC.h"
#include "indicators/series_checks.h"

using namespace TGxIDXCALC;

namespace {

constexpr float _ = kNoValue;

using Indicator = bool(const BatchCall&, TArraysOfSingle&, TArrayOfSingle&);

struct Result {
  bool done;
  TArraysOfSingle lines;
  TArrayOfSingle extra;
};

// Without `shown`, lines as long as the series.
Result LinesOf(Indicator* indicator, const TArraysOfSingle& in, std::vector<float> par, int shown = -1) {
  Result result;
  const int length = shown >= 0 ? shown : static_cast<int>(in[0].size());
  result.done = indicator({{"2330", 0, 0, length - 1}, in, par, false}, result.lines, result.extra);
  return result;
}

void CheckLines(const char* what, const TArraysOfSingle& got, const TArraysOfSingle& want) {
  ASSERT_EQ(got.size(), want.size()) << what;
  for (std::size_t k = 0; k < got.size(); ++k) EXPECT_TRUE(Near(got[k], want[k])) << what << ", line " << k;
}

// Begins after two missing bars, loses one, stands still for a while and moves on. The bars before the lost one widen
// by the same amount on both sides.
const TArrayOfSingle kHigh = {_,    _,    10.2, 10.6, 10.5, 11, 11.6, 11.8, _,    11.2,
                              10.5, 10.1, 10.4, 10,   10,   10, 10,   10,   10.9, 10.9};
const TArrayOfSingle kLow = {_,  _,   9.8, 10, 10.1, 10.3, 10.9, 10.7, _,    10.5,
                             10, 9.6, 9.8, 10, 10,   10,   10,   10,   10.1, 10.4};
const TArrayOfSingle kClose = {_,    _,   10,   10.4, 10.2, 10.9, 11.5, 11.1, _,    10.6,
                               10.1, 9.7, 10.3, 10,   10,   10,   10,   10,   10.8, 10.5};

TArrayOfSingle Turned(TArrayOfSingle x) {
  std::reverse(x.begin(), x.end());
  return x;
}

}  // namespace

// The expected values were computed bar by bar from the definitions, outside this program.
TEST(TGxIDXCALC, TextbookValues) {
  const struct {
    const char* what;
    Indicator* indicator;
    TArraysOfSingle in;
    std::vector<float> par;
    TArraysOfSingle lines;
  } cases[] = {
      {"MACD",
       CalcMACD,
       {kHigh, kLow, kClose},
       {3, 2, 4},
       {{_,          _,          0,          0.0933333,  0.0604444, 0.177748,  0.313809,
         0.204006,   _,          0.00764353, -0.180334,  -0.276507, -0.108673, -0.0994601,
         -0.0710948, -0.0464632, -0.0291467, -0.0179109, 0.162446,  0.135198},
        {_,          _,         0,          0.0466667,  0.0535556, 0.115652,  0.214731,
         0.209368,   _,         0.108506,   -0.035914,  -0.15621,  -0.132442, -0.115951,
         -0.0935229, -0.069993, -0.0495698, -0.0337404, 0.0643527, 0.0997755},
        {_,           _,         0,         0.0466667, 0.00688889, 0.0620963, 0.0990788,
         -0.00536241, _,         -0.100862, -0.14442,  -0.120296,  0.0237687, 0.0164908,
         0.0224281,   0.0235299, 0.0204232, 0.0158295, 0.0980931,  0.0354228}}},
      {"KD",
       DO_CALC_D2_BATCH_faIDX0006ABCD,
       {kHigh, kLow, kClose},
       {3, 3, 2},
       {{_,       _,    50,      75, 50,      90, 93.3333, 53.3333, 53.3333, 7.69231,
         8.33333, 6.25, 77.7778, 50, 33.3333, 50, 50,      50,      88.8889, 55.5556},
        {_,       _,       50,     58.3333, 55.5556, 67.037,  75.8025, 68.3128, 68.3128, 48.1059,
         34.8484, 25.3156, 42.803, 45.202,  41.2458, 44.1639, 46.1092, 47.4062, 61.2337, 59.341},
        {_,       _,       50,      54.1667, 54.8611, 60.9491, 68.3758, 68.3443, 68.3443, 58.2251,
         46.5368, 35.9262, 39.3646, 42.2833, 41.7645, 42.9642, 44.5367, 45.9714, 53.6026, 56.4718},
        {_,       _,       50,      66.6667, 56.9444, 79.213,  90.6559, 68.2497, 68.2497, 27.8676,
         11.4717, 4.09445, 49.6798, 51.0394, 40.2083, 46.5632, 49.2543, 50.2756, 76.496,  65.0794}}},
      {"DMI",
       CalcDMI,
       {kHigh, kLow, kClose},
       {3},
       {{_,       _,       _,       66.6667, 33.3333, 50.8333, 66.2005, 32.4757, _,       _,
         22.9217, 16.7589, 26.1768, 21.2477, 21.2477, 21.2477, 21.2477, 21.2477, 85.1123, 50.7892},
        {_,       _,       _,       0,       0,       0,       0,       0,       _,       _,
         24.5157, 39.4335, 25.2033, 20.4575, 20.4575, 20.4575, 20.4575, 20.4575, 3.86738, 2.30779},
        {_,       _,      _,       33.3333, 55.5556, 70.3704, 80.2469, 86.8313, _,       _,
         59.0076, 52.789, 35.8243, 24.5144, 16.9745, 11.9479, 8.59688, 6.36284, 34.6776, 53.5542},
        {_,       _,       _,       0,      27.7778, 35.1852, 56.7901, 71.1934, _,       _,
         72.9194, 69.8101, 61.3278, 41.761, 34.8818, 23.8861, 16.5557, 11.6687, 23.3128, 31.0755}}},
      {"channel",
       DO_CALC_D2_BATCH_faIDX0034ABC,
       {kClose},
       {3, 2},
       {{_, _,       _,       _,    10.6,    11.2211, 12.1679, 11.7777, _,       _,
         _, 11.0352, 10.6443, 10.6, 10.4464, 10,      10,      10,      11.1904, 11.2416},
        {_, _, _, _, 10.2, 10.5, 10.8667, 11.1667, _, _, _, 10.1333, 10.0333, 10, 10.1, 10, 10, 10, 10.2667, 10.4333},
        {_, _,       _,       _,   9.8,     9.77889, 9.56539, 10.5557, _,       _,
         _, 9.23148, 9.42232, 9.4, 9.75359, 10,      10,      10,      9.34291, 9.62504}}},
      {"channel of the weighted price",
       CalcIDX0509,
       {kHigh, kLow, kClose},
       {3, 2},
       {{_, _,       _,      _,       10.5606, 11.0159, 11.9258, 11.7193, _,       _,
         _, 11.1789, 10.527, 10.4169, 10.2976, 10,      10,      10,      10.9672, 11.1196},
        {_, _,      _,     _,       10.2,    10.4583, 10.8, 11.1083, _,       _,
         _, 10.225, 10.05, 9.99167, 10.0667, 10,      10,   10,      10.2167, 10.4083},
        {_, _,       _,       _,       9.83944, 9.90081, 9.67417, 10.4973, _,       _,
         _, 9.27106, 9.57303, 9.56642, 9.83573, 10,      10,      10,      9.46611, 9.69711}}},
  };
  for (const auto& c : cases) CheckLines(c.what, LinesOf(c.indicator, c.in, c.par).lines, c.lines);

  const float n3[] = {3}, sar[] = {2, 0.1f, 0.25f};
  EXPECT_TRUE(Near(Turned(RunKernel({0x259, TArraysOfSingle{kHigh, kLow, kClose}, n3})),
                   {_, _, _, _, 33.3333, 100, 100, 31.25, _, _, _, -89.1304, 43.4783, 5.88235, -50, 0, 0, 0, 100, 50}));
  EXPECT_TRUE(Near(Turned(RunKernel({0x226, TArraysOfSingle{Turned(kHigh), Turned(kLow), Turned(kClose)}, sar})),
                   {_,    _,     _,      9.84,    9.992,   10.1136, 10.3352, 10.6514, _,  _,
                    11.2, 11.08, 10.784, 10.5472, 10.3978, 10.3182, 10.2546, 10.2037, 10, 10.09}));
}

TEST(TGxIDXCALC, OneBarAndOtherLengths) {
  const TArraysOfSingle bar = {{12}, {8}, {11}}, bars = {{12, 13, 14}, {8, 9, 10}, {11, 10, 13}};
  const struct {
    const char* what;
    Indicator* indicator;
    TArraysOfSingle in;
    std::vector<float> par;
    int shown;
    TArraysOfSingle lines;
  } cases[] = {
      {"MACD of one bar", CalcMACD, bar, {9, 12, 26}, 1, {{0}, {0}, {0}}},
      {"MACD: a shorter history comes first", CalcMACD, bar, {9, 12, 26}, 2, {{0, _}, {0, _}, {0, _}}},
      {"MACD without a newest close", CalcMACD, {{12, 12}, {8, 8}, {11, _}}, {9, 12, 26}, 2, {}},
      {"MACD of a newest close of 0", CalcMACD, {{12, 12}, {8, 8}, {11, 0}}, {9, 12, 26}, 2, {}},
      {"MACD with a signal over -1 bars", CalcMACD, bar, {-1, 12, 26}, 1, {}},
      {"KD of one bar", DO_CALC_D2_BATCH_faIDX0006ABCD, bar, {1, 1, 1}, 1, {{75}, {75}, {75}, {75}}},
      {"KD: a shorter history comes last",
       DO_CALC_D2_BATCH_faIDX0006ABCD,
       bar,
       {1, 2, 1},
       2,
       {{_, 75}, {_, 62.5f}, {_, 62.5f}, {_, 62.5f}}},
      {"KD over no range", DO_CALC_D2_BATCH_faIDX0006ABCD, bar, {0, 3, 3}, 1, {{50}, {50}, {50}, {50}}},
      {"KD without a period", DO_CALC_D2_BATCH_faIDX0006ABCD, bar, {9, 0, 3}, 1, {}},
      {"DMI of one bar", CalcDMI, bar, {1}, 1, {{_}, {_}, {_}, {_}}},
      {"DMI: the end of a longer history", CalcDMI, bars, {1}, 1, {{25}, {0}, {100}, {0}}},
      {"DMI over no bars", CalcDMI, bars, {0}, 3, {}},
      {"channel of one bar is its price", DO_CALC_D2_BATCH_faIDX0034ABC, {{5, 7}}, {1, 2}, 1, {{7}, {7}, {7}}},
      {"channel: only the bars shown", DO_CALC_D2_BATCH_faIDX0034ABC, {{5, 7, 7}}, {2, 2}, 2, {{_, 7}, {_, 7}, {_, 7}}},
      {"channel without a width", DO_CALC_D2_BATCH_faIDX0034ABC, {{5, 7}}, {1}, 1, {}},
      {"two series for three", CalcDMI, {{1}, {1}}, {1}, 1, {}},
  };
  for (const auto& c : cases) {
    const Result result = LinesOf(c.indicator, c.in, c.par, c.shown);
    EXPECT_EQ(result.done, !c.lines.empty()) << c.what;
    CheckLines(c.what, result.lines, c.lines);
  }
}

// What forecasts of the next bar start from.
TEST(TGxIDXCALC, StateAfterTheNewestBar) {
  const TArraysOfSingle in = {{12, 13, 14}, {8, 9, 10}, {11, 10, 13}};
  EXPECT_TRUE(Near(LinesOf(CalcMACD, in, {9, 1, 3}).extra, {12.5f, 11.5f}));
  EXPECT_TRUE(Near(LinesOf(DO_CALC_D2_BATCH_faIDX0006ABCD, in, {3, 1, 1}).extra, {14, 9, 250 / 3.0f, 250 / 3.0f}));
  EXPECT_TRUE(Near(LinesOf(CalcDMI, in, {2}).extra, {0.75f, 0}));
  EXPECT_TRUE(Near(LinesOf(DO_CALC_D2_BATCH_faIDX0034ABC, {{1, 2, 3}}, {3, 2}).extra, {5, 13}));
  EXPECT_TRUE(Near(LinesOf(CalcIDX0509, in, {2, 0}).extra, {13, 11.5f, 11.5f, 12.5f}));
}

TEST(TGxIDXCALC, AveragesAndWindowFunctions) {
  const struct {
    const char* what;
    int code;
    TArrayOfSingle in;
    std::vector<float> par;
    TArrayOfSingle out;
    int warm = 0;
    bool newest_first = true;
  } cases[] = {
      {"average to four decimals, turned", 0x102, {1.23456f, 1.23464f}, {2}, {1.2346f, _}},
      {"average without the bars fetched in front", 0x102, {1, 3, 5}, {2}, {4, 2}, 1},
      {"sum", 0xE0002, {5, 4, _, 2}, {2}, {9, 4, 2, 2}},
      {"sum since a bar", 0xE0002, {5, 4, 3, 2}, {-3}, {12, 7, 3, _}},
      {"sum over nothing", 0xE0002, {5, 4, 3, 2}, {0}, {}},
      {"squares", 0xE0003, {3, 2}, {2}, {13, 4}},
      {"roots", 0xE0004, {9, 4}, {2}, {5, 2}},
      {"powers", 0xE0005, {3, 2}, {2, 3}, {35, 8}},
      {"powers without a power", 0xE0005, {3, 2}, {2}, {}},
      {"average", 0xE0006, {3, 2}, {2}, {2.5f, 2}},
      {"average of sums of squares", 0xE0007, {3, 2}, {2}, {8.5f, 4}},
      {"deviation", 0xE0025, {5, 1, 3, 3}, {2}, {std::sqrt(8.0f), std::sqrt(2.0f), 0, _}},
      {"deviation since a bar", 0xE0025, {5, 1, 3}, {-2}, {std::sqrt(8.0f), 0, _}},
      {"slope", 0xE0027, {5, 3, 1, 0}, {3}, {2, _, _, _}},
      {"weighted", 0xE0029, {4, 2, _}, {2, 1}, {3, 2, 0}},
      {"weights that add up to nothing", 0xE0029, {4, 2}, {2, -1}, {}},
      {"range in percent", 0xE0066, {6, 4, 5, 5}, {2}, {50, 25, 0, 0}},
      {"range, oldest first", 0xE0067, {6, 4, 5}, {2}, {0, 2, 1}, 0, false},
  };
  for (const auto& c : cases)
    EXPECT_TRUE(Near(RunKernel({c.code, {&c.in, 1}, c.par, c.warm, c.newest_first}), c.out)) << c.what;
}

TEST(TGxIDXCALC, ThreeLineBreak) {
  const auto days = [](int to, int from) {
    return AsElement(static_cast<PackedDateTime>(TGxUnionDate::Encode(113, 5, to)) << 16 |
                     TGxUnionDate::Encode(113, 5, from));
  };
  const struct {
    const char* what;
    TArrayOfSingle close;
    TArrayOfSingle start, end, direction, dates;
  } cases[] = {
      {"a block each day, the newest last",
       {101, 102, 103},
       {_, 100, 101, 102},
       {_, 101, 102, 103},
       {_, 1, 1, 1},
       {_, _, days(2, 1), days(3, 3)}},
      {"a fall into the last three blocks makes none, one below them turns",
       {101, 102, 103, 100.5f, _, 99.5f},
       {100, 101, 102, 102},
       {101, 102, 103, 99.5f},
       {1, 1, 1, -1},
       {_, days(2, 1), days(3, 3), days(6, 4)}},
      {"a fall of 6 % turns at once",
       {101, 94.9f},
       {_, _, 100, 100},
       {_, _, 101, 94.9f},
       {_, _, 1, -1},
       {_, _, _, days(2, 1)}},
      {"down, on, and up by more than 5 %",
       {99, 98, 103},
       {_, 100, 99, 99},
       {_, 99, 98, 103},
       {_, -1, -1, 1},
       {_, _, days(2, 1), days(3, 3)}},
  };
  for (const auto& c : cases) {
    TArraysOfSingle in(4);
    for (std::size_t i = 0; i < c.close.size(); ++i) {
      in[0].push_back(AsElement(TGxDTU::PackDateTime(TGxUnionDate::Encode(113, 5, static_cast<int>(i) + 1), 0)));
      in[1].push_back(100);
      in[3].push_back(c.close[i] - 100);
    }
    in[2] = c.close;
    TArraysOfSingle lines;
    EXPECT_TRUE(CalcThreeLineBreak({{"2330", 0, 0, 3}, in}, lines));
    const TArrayOfSingle dates = std::move(lines.back());
    lines.pop_back();
    CheckLines(c.what, lines, {c.start, c.end, c.direction});
    for (int i = 0; i < 4; ++i) EXPECT_EQ(AsDateTime(dates[i]), AsDateTime(c.dates[i])) << c.what;
  }
}

TEST(TGxIDXCALC, TowerLine) {
  const struct {
    const char* what;
    TArrayOfSingle open, close;
    TArraysOfSingle lines;
  } cases[] = {
      {"nothing moves", {5, 5, 5}, {5, 5, 5}, {{0, 5, 5}, {0, 5, 5}, {0, 0, 0}}},
      {"up, back within the block, below it; a missing bar turns nothing",
       {5, 5, 5, 5, 5},
       {6, 8, 7, _, 5.5f},
       {{0, 8, 8, _, 7}, {0, 6, 7, _, 5.5f}, {1, 1, 1, 1, -1}}},
      {"a fall goes on", {5, 5}, {4, 3}, {{0, 4}, {0, 3}, {-1, -1}}},
      {"begins with the first close", {_, 5}, {_, 6}, {{_, 0}, {_, 0}, {_, 1}}},
  };
  for (const auto& c : cases) {
    TArraysOfSingle lines;
    EXPECT_TRUE(
        CalcTowerLine({{"2330", 0, 0, static_cast<int>(c.close.size()) - 1}, TArraysOfSingle{c.open, c.close}}, lines));
    CheckLines(c.what, lines, c.lines);
  }
}

namespace {

// One bar a column; the price for buying and selling is the close unless told.
struct Market {
  TArrayOfSingle signal, close, high, low;
  TArraysOfSingle in() const {
    return {signal, {}, close, close, high.empty() ? close : high, low.empty() ? close : low, close};
  }
};

TArrayOfSingle Decide(int code, const Market& market, std::vector<float> par, int window = 0, int lead = 0) {
  TArraysOfSingle in = market.in();
  in[1] = in[0];
  return DO_KALC_D2_FAIDX_E0061(code, {{"2330"}, in, par}, window, lead, window == 0);
}

}  // namespace

TEST(TGxIDXCALC, DecisionReturn) {
  const Market two_wins = {{1, -1, 1, -1, 0}, {100, 110, 100, 110, 110}, {}, {}};
  const Market stopped = {{1, 0}, {100, 90}, {101, 91}, {94, 89}};
  const Market wide = {{1, 0, 0}, {100, 100, 100}, {100, 120, 100}, {100, 80, 100}};
  const Market open = {{1, 0, 0}, {100, 110, 120}, {100, 130, 120}, {}};
  const struct {
    const char* what;
    int code;
    Market market;
    std::vector<float> par;
    TArrayOfSingle out;
    int window = 0, lead = 0;
  } cases[] = {
      {"two wins of 10 % added", 0xE0069, two_wins, {1}, {0, 10, 10, 20, 20}},
      {"and compounded", 0xE0069, two_wins, {4}, {0, 10, 10, 21, 21}},
      {"both ways: the sale goes short", 0xE0061, two_wins, {5}, {1, -1, 1, -1, -2}},
      {"costs of buying and selling",
       0xE0061,
       two_wins,
       {1, 0, 0, 0, 100000},
       {0, -1, -2.010101f, -3.010101f, -3.010101f}},
      {"a stop on the day of the entry", 0xE0061, stopped, {1, 50000}, {-5, -5}},
      {"both levels in one bar: the upper one", 0xE0061, wide, {1, 100000, 100000}, {0, 10, 10}},
      {"an open position counts at the end, but not in the total", 0xE0061, open, {6}, {0, 0, 1}},
      {"its total", 0xE0061, open, {1}, {0, 0, 0}},
      {"its return", 0xE0061, open, {0}, {0, 10, 20}},
      {"its best moment", 0xE0061, open, {3}, {0, 30, 30}},
      {"each result with its own window", 0xE0061, open, {0}, {10, 0}, 2, 1},
      {"a bar without a price", 0xE0061, {{1, 0, 0}, {100, 0, 120}, {}, {}}, {0}, {0, 0, 20}},
      {"no such line", 0xE0061, open, {9}, {}},
      {"no such code", 0xE0064, open, {0}, {}},
      {"nothing behind the lead", 0xE0061, open, {0}, {}, 2, 3},
  };
  for (const auto& c : cases) EXPECT_TRUE(Near(Decide(c.code, c.market, c.par, c.window, c.lead), c.out)) << c.what;

  // Wins of 10 % and 20 %, losses of 10 %, 10 % and 5 %, one even trade.
  const Market runs = {
      {1, -1, 1, -1, 1, -1, 1, -1, 1, -1, 1, -1}, {100, 110, 100, 120, 100, 90, 100, 90, 100, 95, 100, 100}, {}, {}};
  const struct {
    int code;
    float newest;
  } statistics[] = {{0xE006A, 6},  {0xE006B, 2}, {0xE006C, 3},  {0xE006D, 40}, {0xE006F, 15}, {0xE0070, 25 / 3.0f},
                    {0xE0071, 20}, {0xE0072, 2}, {0xE0073, 30}, {0xE0074, 10}, {0xE0075, 3},  {0xE0076, 25}};
  for (const auto& s : statistics) EXPECT_NEAR(Decide(s.code, runs, {1}).back(), s.newest, 1e-4) << std::hex << s.code;
}

TEST(TGxIDXCALC, KeptLines) {
  Clock::Set(Clock::Join({2024, 5, 9, 9, 1, 55}));
  const BatchKey key{"2330", 3, 7, 10};
  const int codes[] = {1, 2}, parameters[] = {9, 3};
  TArraysOfSingle found;
  TArrayOfSingle line;
  const auto read = [&](const char* name) { return ReadStockObjBuffer(key, name, line); };

  PutCachedResult(key, codes, parameters, true, {{1}, {2}, {3}});
  EXPECT_TRUE(GetCachedResult(key, codes, parameters, true, found));
  EXPECT_EQ(found, (TArraysOfSingle{{1}, {2}, {3}}));
  EXPECT_TRUE(read("[2_[978961_9][978961_3]]"));
  line[0] = 5;  // a copy
  EXPECT_TRUE(GetCachedResult(key, codes, parameters, false, found));
  EXPECT_EQ(found, (TArraysOfSingle{{1}, {2}}));
  EXPECT_FALSE(GetCachedResult(key, codes, {}, false, found)) << "other parameters";
  EXPECT_FALSE(GetCachedResult({"2330", 3, 7, 11}, codes, parameters, false, found)) << "another length";
  EXPECT_TRUE(found.empty());

  WriteStockObjBuffer(key, "empty", {});
  EXPECT_FALSE(read("empty"));
  WriteStockObjBuffer(key, "a", {1});
  WriteStockObjBuffer(key, "a", {2});
  WriteStockObjBuffer(key, "b", {3});
  for (int i = 0; i < 98; ++i) WriteStockObjBuffer(key, std::to_string(i), {1});
  EXPECT_TRUE(read("a"));
  EXPECT_EQ(line, TArrayOfSingle{2});
  WriteStockObjBuffer(key, "one more", {1});
  EXPECT_TRUE(read("a")) << "just read";
  EXPECT_FALSE(read("b")) << "the oldest";

  Clock::Set(Clock::Join({2024, 5, 9, 9, 11, 5}));
  EXPECT_FALSE(read("a")) << "ten minutes later";
  Clock::UseSystem();
}

// Two strategies on one security, or new prices within the same seconds, never get each other's lines.
TEST(TGxIDXCALC, KeptLinesBelongToTheirSeries) {
  const Market buys = {{1, 0, 0}, {100, 110, 120}, {}, {}}, sells = {{-1, 0, 0}, {100, 110, 120}, {}, {}};
  EXPECT_TRUE(Near(Decide(0xE0061, buys, {0}), {0, 10, 20}));
  EXPECT_TRUE(Near(Decide(0xE0061, sells, {0}), {0, -10, -20}));

  // From several threads at once, each with its own prices under the same key.
  const auto work = [](float price, bool& right) {
    const TArraysOfSingle in(3, TArrayOfSingle(40, price));
    const float par[] = {3, 2};
    TArraysOfSingle lines;
    TArrayOfSingle extra;
    for (int i = 0; i < 2000 && right; ++i) {
      const BatchCall call{{"2330", 0, static_cast<PackedDateTime>(i / 4), 39}, in, par};
      right = CalcIDX0509(call, lines, extra) && lines[1][39] == price && extra.size() == 5 && extra[0] == price;
    }
  };
  bool right[] = {true, true, true};
  std::vector<std::thread> threads;
  for (int i = 0; i < 3; ++i) threads.emplace_back(work, 10.0f + static_cast<float>(i), std::ref(right[i]));
  for (auto& thread : threads) thread.join();
  EXPECT_TRUE(right[0] && right[1] && right[2]);
}

TEST(TGxIDXCALC, NoInputBreaksABatchKernel) {
  const float values[] = {-1, 0, 1, 2, 9, 60, 1e20f, _};
  Indicator* const indicators[] = {CalcMACD, DO_CALC_D2_BATCH_faIDX0006ABCD, CalcDMI, DO_CALC_D2_BATCH_faIDX0034ABC,
                                   CalcIDX0509};
  for (int length : {0, 1, 2, 3, 8, 600}) {
    for (int pattern = 0; pattern < kGapPatterns; ++pattern) {
      const TArraysOfSingle in = PricesWithGaps(7, length, pattern);
      TArraysOfSingle lines;
      TArrayOfSingle extra;
      for (int last : {-5, -1, 0, 1, length - 1, length + 4}) {
        for (float a : values) {
          for (float b : {a, 2.0f}) {
            const float par[] = {a, b, a, b, b};
            const BatchCall call{{"2330", 0, 0, last}, in, par, false};
            for (Indicator* indicator : indicators)
              if (indicator(call, lines, extra)) {
                for (const auto& line : lines) ASSERT_EQ(std::ssize(line), last + 1);
              }
            if (last == 0) DO_KALC_D2_FAIDX_E0061(0xE0069, call, 9, length / 2, a == 2);
          }
        }
        const BatchCall call{{"2330", 0, 0, last}, in, {}, false};
        EXPECT_EQ(CalcThreeLineBreak(call, lines), length > 0 && last >= 0);
        EXPECT_EQ(CalcTowerLine(call, lines), length > 0 && last >= 0);
      }
    }
  }
}

TEST(TGxIDXCALC, RatiosOutlastADayAtTheLimit) {
  TArrayOfSingle price{10, 14, 13};
  price.resize(20000, 13);
  const TArraysOfSingle dmi = LinesOf(CalcDMI, {price, price, price}, {5}).lines;
  for (const int line : {0, 1}) EXPECT_NEAR(dmi[line].back(), dmi[line][10], 0.001);
  const TArrayOfSingle rsi = TGxCALC::WilderRSI(TGxCALC::FirstDifference(price), 5, false);
  EXPECT_NEAR(rsi.back(), rsi[10], 0.001);
}
