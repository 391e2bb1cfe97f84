#include "security_calc/Formula.h"

#include "feed/ToSecu.h"
#include "foundation/text/Text.h"
#include "records/files/file_types.h"
#include "security_calc/Market.h"
#include "security_calc/expect.h"
#include "security_calc/formulas/formula_web.h"

namespace {

// "N3" stands for the number 3.
std::string Spelled(std::string_view term) { return Replace(term, "N", "978961_"); }

TArrayOfSingle Values(Evaluation& evaluation, std::string_view term, std::optional<BarSpan> window = {},
                      Formula::Missing missing = Formula::kAsZero) {
  const auto formula = Formula::Parse(Spelled(term));
  if (!formula) return {};
  return formula->Run(evaluation, window.value_or(evaluation.bars().all()), {.missing = missing}).values;
}

TEST(Formula, ValuesByHand) {
  MemoryMarket market;
  Evaluation evaluation(market.With(Closes({10, 12, 12, 9, 15})), Period::kDay);
  const struct {
    const char *what, *term;
    TArrayOfSingle values;
  } cases[] = {
      {"a bare code", "[4]", {10, 12, 12, 9, 15}},
      {"percent forms", "978947_[N#5][978947_[N%5][N&5]]", {2.05f, 2.05f, 2.05f, 2.05f, 2.05f}},
      {"no number", "Nx", {0, 0, 0, 0, 0}},
      {"a plain parameter", "258_2", {_, 11, 12, 10.5f, 12}},
      {"plain operands are terms", "978948_4^258_2", {10, 1, 0, -1.5f, 3}},
      {"one bar ago", "917539_[N1][4]", {_, 10, 12, 12, 9}},
      {"ago, beyond the history", "917539_[N5][4]", {}},
      {"ahead ends in zeros", "921088_[N2][4]", {12, 9, 15, 0, 0}},
      {"at a western date that a single cannot hold", "917566_[N20150107][4]", {10, 12, 12, 12, 12}},
      {"at a date before all bars", "917566_[N1031231][4]", {}},
      {"division by 0", "978950_[4][978948_[4][N12]]", {-5, 0, 0, -3, 5}},
      {"a third operand is ignored", "978949_[4][N2][N9]", {20, 24, 24, 18, 30}},
      {"one operand is too few", "978949_[4]", {}},
      {"choice", "979097_[978956_[4][N11]][4][N-1]", {-1, 12, 12, -1, 15}},
      {"remainder, by 0 once rounded", "978947_[917529_[4][N4]][917529_[4][N0.3]]", {2, 0, 0, 1, 3}},
      {"highest", "917504_[N3][4]", {10, 12, 12, 12, 15}},
      {"lowest with each bar's own length", "917505_[978948_[4][N9]][4]", {10, 10, 10, 0, 9}},
      {"average leaves gaps out", "917510_[N2][917539_[N1][4]]", {0, 10, 11, 12, 10.5f}},
      {"sum over a billion bars", "917506_[N1000000000][4]", {10, 22, 34, 43, 58}},
      {"range of 2 bars", "917607_[N2][4]", {0, 2, 0, 3, 6}},
      {"date of the highest high, of equals the newer", "606_[N3]", {1040105, 1040106, 1040107, 1040107, 1040109}},
      {"date of the last bar that is not 0", "611_[N2][978951_[4][N12]]", {0, 1040106, 1040107, 1040107, 0}},
      {"bars between dates", "612_[N20150106][608]", {2, 1, 2, 3, 4}},
      {"change", "917587_[4]", {0, 2, 0, -3, 6}},
      {"a cross passes over equal bars", "921648_[917506_[N9][N1]][N3]", {0, 0, 0, 1, 0}},
      {"cross down", "921649_[4][N11]", {0, 0, 0, 1, 0}},
      {"rising for one bar", "921637_[4][N1]", {0, 1, 0, 0, 1}},
      {"cross of its own average", "921641_[4][N2]", {_, 0, 0, 0, 1}},
      {"buying and selling by turns", "921673_[978956_[4][N11]][978955_[4][N10]]", {0, 1, 0, -1, 1}},
      {"signed total", "917608_[978956_[4][N11]][4][978955_[4][N10]][N1]", {0, 12, 24, 23, 38}},
      {"deviation of terms without the missing one",
       "917540_[N8][4][917539_[N4][4]]",
       {1.414214f, 2.828427f, 2.828427f, 0.707107f, 3.605551f}},
      {"within one percent", "921665_[N100][978947_[4][N89]]", {0, 1, 1, 0, 0}},
      {"a list holds where all do", "4;978956_[4][N9];978955_[4][N15]", {10, 12, 12, 0, 0}},
      {"a power beyond all numbers", "917509_[N2][4][N1000]", {}},
      {"a line of a billion bars", "258_[N1000000000]", {}},
      {"how often in the last 2 bars", "917605_[N2][N0][978956_[4][N11]][N1]", {0, 1, 2, 1, 1}},
      {"bought at 12 and turned at 9, since a date",
       "917601_[N20150106][N1][978956_[4][N11]][978955_[4][N10]][4][4]",
       {0, 0, 0, -25, -91.66667f}},
      {"unclosed", "978947_[4][917539_[N1][4]", {}},
      {"unknown code", "978947_[4][555555]", {}},
  };
  for (const auto& c : cases) EXPECT_TRUE(Near(Values(evaluation, c.term), c.values)) << c.what;
}

TEST(Formula, AWindowHasTheValuesOfTheWholeHistory) {
  MemoryMarket market;
  market.With(RandomWalk(280, 2), "0000");
  Evaluation evaluation(market.With(RandomWalk(300, 1)), Period::kDay);
  for (const char* term :
       {"917510_[N5][541]", "917511_[N4][5]", "917545_[N9][4][N2]", "917541_[N20][4]", "917504_[N30][917539_[N3][2]]",
        "921648_[258_5][258_20]", "921673_[921648_[4][258_9]][921649_[4][258_9]]", "917563_[N2][4]", "917562_[N1][4]",
        "917588_[1][258_3]", "917591_[0000][258_3]", "609_[N7][6]", "917603_[N9][917590,50,60,1,2,3,4,5]",
        "917609_[N50][N0][978956_[4][258_9]][978955_[4][258_9]][4][4]"}) {
    const TArrayOfSingle all = Values(evaluation, term);
    ASSERT_EQ(all.size(), 300u) << term;
    for (const BarSpan window : {BarSpan{299, 299}, {150, 154}, {-3, 99}})
      EXPECT_TRUE(Near(Values(evaluation, term, window), Slice(all, window), 0)) << term << " from " << window.first;
  }
}

TEST(Formula, OtherTimesPeriodsAndSecurities) {
  MemoryMarket market;
  TArrayOfSingle numbers;
  for (int i = 0; i < 300; ++i) numbers.push_back(static_cast<float>(i));
  TarStkData other = Days(Closes(numbers));
  other.erase(other.begin(), other.begin() + 100);
  market.Put("0050", 100, other);
  Evaluation evaluation(market.With(Closes(numbers)), Period::kDay);
  const auto at = [&](int bar, const char* term) { return Values(evaluation, term, BarSpan{bar, bar}); };
  // Bar 282 is Wednesday 2016-02-03.
  EXPECT_TRUE(Near(at(282, "917561_[N2][608]"), {1050201}));
  EXPECT_TRUE(Near(at(282, "917562_[N1][608]"), {1050129}));
  EXPECT_TRUE(Near(at(282, "917563_[N2][608]"), {1041231}));
  EXPECT_TRUE(Near(at(282, "917564_[N2][608]"), {1040930}));
  EXPECT_TRUE(Near(at(282, "917565_[N0][608]"), {1050203}));
  EXPECT_TRUE(Near(at(282, "917565_[N2][608]"), {}));
  EXPECT_TRUE(Near(at(282, "917539_[N20150200][608]"), {1040227})) << "day 00 is the whole month";
  EXPECT_TRUE(Near(at(299, "917588_[1][1]"), {295})) << "one bar alone has the value of its week";
  EXPECT_TRUE(Near(at(298, "917588_[1][1]"), {_})) << "only the week's last day has";
  const auto of_user = [&](int bar, const char* term) {
    return Values(evaluation, term, BarSpan{bar, bar}, Formula::kAsUnknown);
  };
  EXPECT_TRUE(Near(of_user(298, "917588_[1][1]"), {_}));
  EXPECT_TRUE(Near(of_user(298, "978947_[917588_[1][1]][N0]"), {290})) << "among others, the last week that has ended";
  EXPECT_TRUE(Near(of_user(299, "978947_[917588_[1][1]][N0]"), {295}));
  EXPECT_TRUE(Near(at(200, "917591_[0050][4]"), {200})) << "by date, and the id keeps its zeros";
  EXPECT_TRUE(Near(at(50, "917591_[0050][4]"), {}));
  EXPECT_TRUE(Near(at(200, "917591_[9999][4]"), {}));
}

// 2330 loses a third of its price on the second Wednesday, 0050 half of it on the second Monday.
TEST(Formula, AdjustedDaysMeetAdjustedPricesEverywhere) {
  MemoryMarket market;
  const auto put = [&](const char* id, int paid, float before, float after) {
    TArrayOfSingle closes(10, after);
    std::fill_n(closes.begin(), paid, before);
    closes[0] = std::round(before / 0.11f) / 10;  // then the next close is at the limit
    TarStkData days = Days(Closes(closes));
    days[paid].Change = 0;
    market.Put(id, 100, days);
  };
  put("2330", 7, 58.5f, 39), put("0050", 5, 100, 50);
  Evaluation days(*market.FindSecuData("2330"), Period::kAdjustedDay);
  const struct {
    const char *what, *term;
    int bar;
    float value;
  } cases[] = {
      {"a week", "978947_[917588_[1][4]][N0]", 4, 39},
      {"days named as such", "917588_[0][4]", 4, 39},
      {"another security", "917591_[0050][4]", 4, 50},
      {"the last close of the week before", "917562_[N1][4]", 8, 39},
      {"the average of a week", "917588_[1][258_2]", 9, 39},
      {"a close at the limit stays there", "978951_[4][11]", 1, 1},
      {"steps are those of real prices", "917532_[4][978948_[4][N0.4]]", 4, 6},
      {"money is real", "14", 1, 5850},
  };
  for (const auto& c : cases)
    EXPECT_TRUE(Near(Values(days, c.term, BarSpan{c.bar, c.bar}, Formula::kAsUnknown), {c.value})) << c.what;
  EXPECT_EQ(days.Traded().bars().close[1], 58.5f);
}

// Holdings of foreign investors on all days but the third of five, which only their file lacks.
TEST(Formula, WhatIsComputedFromAMissingValueCanStayMissing) {
  MemoryMarket market;
  std::vector<TrFORDATA> holdings(4);
  for (int i = 0; i < 4; ++i) holdings[i].Date = Weekday(i < 2 ? i : i + 1), holdings[i].Holding = i + 1;
  market.Put("2330", file_type::kForeignTrades, holdings);
  Evaluation evaluation(market.With(Closes({10, 12, 12, 9, 15})), Period::kDay);
  const struct {
    const char *what, *term;
    TArrayOfSingle values;
  } cases[] = {
      {"holdings", "4100", {1, 2, _, 3, 4}},
      {"arithmetic", "978947_[4][4100]", {11, 14, _, 12, 19}},
      {"comparison", "978956_[4][4100]", {1, 1, _, 1, 1}},
      {"not equal", "978952_[4][4100]", {1, 1, _, 1, 1}},
      {"mathematics", "917531_[4100]", {-1, -2, _, -3, -4}},
      {"of two", "917527_[N2][4100]", {2, 4, _, 8, 16}},
      {"a division by 0", "978950_[N6][978948_[4][N12]]", {-3, _, _, -2, 2}},
      {"its remainder", "917529_[N7][978948_[4][N12]]", {1, _, _, 1, 1}},
      {"highest of several", "917524_[4100][N2]", {2, 2, _, 3, 4}},
      {"change", "917587_[4100]", {_, 1, _, _, 1}},
      {"a test that is unknown", "979097_[978956_[4100][N1]][N7][N8]", {8, 7, _, 7, 7}},
      {"only the chosen branch counts", "979097_[978956_[4][N11]][4][4100]", {1, 12, 12, 3, 15}},
      {"a branch without an answer", "979097_[978956_[4][N11]][4][555555]", {_, 12, 12, _, 15}},
      {"unknown and false", "978959_[978956_[4100][N0]][978956_[4][N12]]", {0, 0, 0, 0, 1}},
      {"unknown and true", "978959_[978956_[4100][N0]][978956_[4][N1]]", {1, 1, _, 1, 1}},
      {"unknown or true", "978960_[978956_[4100][N9]][978956_[4][N10]]", {0, 1, 1, 0, 1}},
      {"unknown or false", "978960_[978956_[4100][N9]][978956_[4][N99]]", {0, 0, _, 0, 0}},
      {"no answer or true", "978960_[555555][978956_[4][N10]]", {_, 1, 1, _, 1}},
      {"sums skip a gap", "917506_[N2][4100]", {1, 3, 2, 3, 7}},
      {"with only gaps there is none", "917506_[N1][4100]", {1, 2, _, 3, 4}},
      {"nor a highest", "917504_[N1][4100]", {1, 2, _, 3, 4}},
      {"nor a range", "917607_[N1][4100]", {0, 0, _, 0, 0}},
      {"a run ends at a gap", "921637_[4100][N1]", {0, 1, 0, 0, 1}},
      {"nothing crosses where one side is missing", "921648_[4][978947_[4100][N9]]", {0, 0, _, 0, 1}},
      {"tomorrow is unknown", "921088_[N1][4]", {12, 12, 9, 15, _}},
      {"plain numbers", "978947_[N1][N2]", {3, 3, 3, 3, 3}},
  };
  for (const auto& c : cases)
    EXPECT_TRUE(Near(Values(evaluation, c.term, {}, Formula::kAsUnknown), c.values)) << c.what;
}

TEST(Formula, WhoDidNotTradeIsNotUnknown) {
  MemoryMarket market;
  std::vector<TrFORDATA> foreign(3);
  for (int i = 0; i < 3; ++i) foreign[i].Date = Weekday(i), foreign[i].BuyVolume = 100 * i + 100;
  std::vector<TrTRUDATA> trusts(1);
  trusts[0].Date = Weekday(1), trusts[0].NetBuy = 50;
  market.Put("2330", file_type::kForeignTrades, foreign);
  market.Put("2330", file_type::kTrustTrades, trusts);
  Evaluation evaluation(market.With(Closes({10, 12, 12, 9})), Period::kDay);
  const auto run = [](Evaluation& of, const char* term) { return Values(of, term, {}, Formula::kAsUnknown); };
  EXPECT_TRUE(Near(run(evaluation, "978947_[4102][28673]"), {100, 250, 300, _}))
      << "on the last day nobody is known yet";
  EXPECT_TRUE(Near(run(evaluation, "978947_[4102][16385]"), {100, 200, 300, _})) << "without a file of day trades";
  EXPECT_TRUE(Near(run(evaluation, "978947_[45096][N0]"), {100, 100, 100, _}));
  EXPECT_TRUE(Near(run(evaluation, "28673"), {_, 50, _, _})) << "alone it stays blank";
  const struct {
    const char* what;
    std::vector<TrDateW> lacking;
    TArrayOfSingle net, two_days, holdings;  // of the trusts
  } cases[] = {
      {"all is there", {}, {0, 50, 0, _}, {_, 50, 50, 0}, {0, 50, 50, 50}},
      {"the third day's file is yet to come", {Weekday(2), Weekday(3)}, {0, 50, _, _}, {_, 50, 50, _}, {0, 50, 50, 50}},
      {"such files begin on the second day", {Weekday(0)}, {_, 50, 0, _}, {_, 50, 50, 0}, {_, 50, 50, 50}},
      {"one day has none", {Weekday(2)}, {0, 50, _, _}, {_, 50, 50, 0}, {0, 50, 50, 50}},
  };
  for (const auto& c : cases) {
    market.lacking[family::kTrusts] = c.lacking;
    Evaluation days(*market.FindSecuData("2330"), Period::kDay);
    EXPECT_TRUE(Near(run(days, "978947_[28673][N0]"), c.net)) << c.what;
    EXPECT_TRUE(Near(run(days, "978947_[28673_[N2]][N0]"), c.two_days)) << c.what;
    for (const char* formula : {"28677", "978947_[28677][N0]"})
      EXPECT_TRUE(Near(run(days, formula), c.holdings)) << c.what << ' ' << formula;
    EXPECT_TRUE(Near(run(days.InPeriod(Period::kWeek), "978947_[4102][28673]"), {650})) << c.what;
  }

  for (const auto& [family, net] : {std::pair(family::kDealers, code::kDealerNet),
                                    {family::kTrusts, code::kTrustNet},
                                    {family::kMainForce, code::kMainNet},
                                    {family::kDayTrades, code::kDayTrades}}) {
    market.lacking = {{family, {Weekday(2)}}};
    Evaluation days(*market.FindSecuData("2330"), Period::kDay);
    EXPECT_FALSE(HasValue(run(days, Format("978947_[%d][N0]", net).c_str()).at(2))) << net;
  }
  market.lacking.clear();

  market.listing.type = kIndexSecu;
  market.Put("0000", file_type::kForeignTrades, foreign);
  Evaluation index(market.With(Closes({10, 12, 12, 9}), "0000"), Period::kDay);
  EXPECT_TRUE(Near(run(index, "978947_[16385][N0]"), {0, 0, 0, _}));
  EXPECT_TRUE(Near(run(index, "978947_[4][16387]"), {})) << "its volume is money";
}

TEST(Formula, ASampleIsMostLikeTheBarsItWasTakenFrom) {
  MemoryMarket market;
  Evaluation evaluation(market.With(RandomWalk(200, 3)), Period::kDay);
  std::string term = "917589,0,0,0,50,99.0";
  const Bars& bars = evaluation.bars();
  for (const auto* line : {&bars.open, &bars.high, &bars.low, &bars.close})
    for (int i = 91; i <= 100; ++i) term += Format(",%f", (*line)[i]);
  const TArrayOfSingle scores = Values(evaluation, term + ",[1],[2],[3],[4]");
  ASSERT_EQ(scores.size(), 200u);
  EXPECT_FLOAT_EQ(scores[100], 100);
  EXPECT_TRUE(Near(Values(evaluation, "917603_[N3][" + term + "]", BarSpan{99, 103}), {0, 1, 1, 1, 0}));
}

TEST(Formula, AnyTextGivesASeriesOrNone) {
  MemoryMarket market;
  Evaluation evaluation(market.With(RandomWalk(90, 4)), Period::kDay);
  std::vector<int> codes = {1, 4, 6, 258, 524, 529, 541, 582, 4095, 4091, 131074, 196658, 86017, 198616};
  for (const auto& [first, last] :
       {std::pair(0x25B, 0x264), {0x303B6, 0x303B8}, {0xE0000, 0xE1049}, {0xEF000, 0xEF099}})
    for (int code = first; code <= last; ++code)
      if (IsFormulaFunction(code)) codes.push_back(code);
  const char* numbers[] = {"0",     "1",   "2",    "5",    "-1",    "-70",      "0.5",    "89",
                           "99999", "1e9", "-1e9", "3e38", "1e300", "20150301", "1049999"};
  std::mt19937 random(5);
  const std::function<std::string(int)> make = [&](int depth) {
    if (depth == 0 || random() % 3 == 0)
      return random() % 3 ? Format("[N%s]", numbers[random() % std::size(numbers)]) : "[4]";
    std::string term = Format("[%d_", codes[random() % codes.size()]);
    for (int i = random() % 5 ? 2 + random() % 2 : random() % 8; i > 0; --i) term += make(depth - 1);
    return term + "]";
  };
  for (int round = 0; round < 30000; ++round) {
    std::string term = make(1 + round % 3);
    if (round % 10 == 0) term[random() % term.size()] = "[]_,;^ 9"[random() % 8];
    const int last = random() % 90;
    for (const float value : Values(evaluation, term, BarSpan{last - static_cast<int>(random() % 9), last},
                                    round % 2 ? Formula::kAsUnknown : Formula::kAsZero))
      if (term.find("582") == term.npos) {
        ASSERT_TRUE(std::isfinite(value) || !HasValue(value)) << term;
      }
  }
  std::string opening, closing;
  for (int i = 0; i < 1000; ++i) opening += "[978947_[N1]", closing += "]";
  EXPECT_TRUE(Near(Values(evaluation, opening + "[N0]" + closing, BarSpan{5, 5}), {1000}));
  EXPECT_FALSE(Formula::Parse(Spelled(opening + opening + "[N0]" + closing + closing)));

  std::string trials = "[4]";  // each level is worked out once, or this would never end
  for (int i = 0; i < 60; ++i) trials = "[917601_[N2][N0]" + trials + "[4][4]]";
  EXPECT_EQ(Values(evaluation, trials, BarSpan{89, 89}).size(), 1u);
}

TEST(FormulaWeb, Judgements) {
  MemoryMarket market;
  Evaluation evaluation(market.With(Closes({1, 1, 3, 4, 2})), Period::kDay);
  const struct {
    const char *what, *condition;
    TArrayOfSingle values;
  } cases[] = {
      {"cross up", "197108,0,0,1,[4][N2]", {0, 0, 1, 0, 0}},
      {"peak", "197109,0,1,1,[4]", {0, 0, 0, 0, 1}},
      {"above on two bars", "197110,0,0,2,[4][N2]", {0, 0, 0, 1, 0}},
      {"at least", "197110,0,3,1,[4][N2]", {0, 0, 1, 1, 1}},
      {"an average of 0 bars is left out", "197110,0,0,1,[4][258_0][258_2]", {0, 0, 1, 1, 0}},
      {"a term without an answer", "197110,0,0,1,[4][258_9]", {}},
      {"too few terms", "197110,0,0,1,[4]", {0, 0, 0, 0, 0}},
      {"within a third", "197111,0,1,1,[N0.34][4][N3]", {0, 0, 1, 1, 1}},
      {"above the two bars before", "197112,0,0,1,[4][4][N2]", {1, 0, 1, 1, 0}},
      {"products", "197113,0,0,1,[4][4][N2][N3]", {0, 0, 1, 1, 0}},
      {"sums", "197114,0,2,1,[4][4][N1][N3]", {0, 0, 0, 0, 1}},
      {"fall", "197115,0,1,1,[4]", {0, 0, 0, 0, 1}},
      {"value", "197116,0,0,1,[258_2]", {0, 1, 2, 3.5f, 3}},
      {"one term", "197207,0,0,1,[258_2]", {_, 1, 2, 3.5f, 3}},
      {"three falling trades", "197159,0,1,3,60,0", {703}},
  };
  for (const auto& c : cases) {
    const ToRawDataBuff buffer{ParseStoredFormula(Spelled(c.condition)), {}};
    const CalcRequest request{buffer.rParInfo.iCode, 0, "", Moment(Weekday(0)), Moment(Weekday(4)), 0, &buffer};
    EXPECT_TRUE(Near(evaluation.security().CalcValue(request), c.values)) << c.what;
  }
}

}  // namespace
