#include "security_calc/CalcRequest.h"
#include "security_calc/Market.h"
#include "security_calc/conditions/condition_list.h"
#include "security_calc/expect.h"

namespace {

using Candles = std::vector<Candle>;

Candles operator+(Candles a, const Candles& b) {
  a.insert(a.end(), b.begin(), b.end());
  return a;
}
Candles Flat(int count, float price = 100) { return Closes(TArrayOfSingle(count, price)); }
// From each price to the next in six even steps.
Candles Zigzag(const TArrayOfSingle& corners) {
  TArrayOfSingle closes = {corners[0]};
  for (std::size_t i = 1; i < corners.size(); ++i)
    for (int step = 1; step <= 6; ++step) closes.push_back(corners[i - 1] + (corners[i] - corners[i - 1]) * step / 6);
  return Closes(closes);
}
Candles Volumes(const TArrayOfSingle& volumes) {
  Candles candles;
  for (const float volume : volumes) candles.push_back({10, 11, 10, 10 + 0.01f * candles.size(), volume});
  return candles;
}

// Each pattern, and beside it the nearest one that must not count.
TEST(Conditions, AtTheNewestBar) {
  const Candles rise = Flat(40) + Closes({115, 125, 128, 130}), gap = Flat(3) + Closes({105, 104});
  const struct {
    int code, condition;
    TArrayOfSingle par;
    Candles holds, fails;
  } cases[] = {
      {0x20014, 1037, {}, Flat(1) + Candles{{100, 101, 99, 100}}, Flat(1) + Candles{{100, 100.5f, 99, 100}}},
      {0x20014,
       1042,
       {},
       Flat(1) + Candles{{20.1f, 20.2f, 19.9f, 20.2f}},
       Flat(1) + Candles{{20.1f, 20.2f, 19.95f, 20.2f}}},
      {0x20014, 1045, {}, Flat(1) + Candles{{100, 100, 99, 100}}, Flat(1) + Candles{{100, 101, 99, 100}}},
      {0x20018, 1004, {3}, Closes({1, 9, 8, 7}), Closes({1, 7, 8, 7})},
      {0x20018, 1010, {3}, Closes({100, 95, 90, 85, 89}), Closes({100, 95, 93, 85, 89})},
      {0x20018, 1030, {}, rise + Candles(3, {128, 128, 124, 125}), rise + Candles(3, {128, 128, 110, 125})},
      {0x20018,
       1031,
       {},
       Flat(40) + Closes({88, 84, 82, 80}) + Candles(3, {81, 84, 81, 83}),
       Flat(40) + Closes({94, 90, 89, 88}) + Candles(3, {89, 91, 89, 90})},
      {0x20018, 1166, {}, Zigzag({10, 20, 30, 40}), Zigzag({10, 20, 30, 30})},
      {0x20002, 1179, {1, 3, 0}, Flat(1) + Candles{{100, 102, 100, 102}}, Flat(1) + Candles{{100, 104, 100, 104}}},
      {0x20002, 1181, {2}, Closes({10, 9, 11}), Closes({9, 10, 11})},
      {0x2000B,
       1180,
       {1, 9, 3, 0},
       Flat(2) + Candles{{100, 106, 100, 106}, {106, 106, 103, 103}},
       Flat(2) + Candles{{100, 106, 100, 106}, {106, 106, 102, 102}}},
      {0x20004, 1104, {2}, Closes({12, 11, 10, 13}), Closes({12, 11, 10, 11})},
      {0x20008, 1067, {3, 2, 1}, Closes({90, 90, 96, 104, 101}), Closes({90, 99, 100, 101, 101})},
      {0x20009,
       1071,
       {2},
       Closes({90, 90, 96, 100, 104, 110, 104}) + Candles{{104, 106, 104, 106}},
       Closes({90, 90, 96, 100, 104, 110, 104, 106})},
      {0x2000A, 1265, {1, 2, 3, 4}, Closes({80, 90, 100}), Closes({90, 95, 100})},
      {0x2000C, 1231, {3, 1}, Closes({50, 101, 99, 100}), Closes({50, 102, 99, 100})},
      {0x2000D,
       1168,
       {},
       Flat(3) + Candles{{100, 100, 97, 97, 301}, {98, 98, 98, 98}},
       Flat(3) + Candles{{100, 100, 97, 97, 300}, {98, 98, 98, 98}}},
      {0x2000E, 1169, {}, Flat(20) + Closes({99, 101, 102}), Flat(20) + Closes({100, 101, 102})},
      {0x2000F, 1171, {}, Flat(20) + Candles{{100, 103, 100, 103}}, Flat(19) + Candles{{100, 103, 100, 103}}},
      {0x20010, 1155, {2, 10, 3}, Closes({100, 100, 95, 89, 92}), Closes({100, 100, 95, 90, 93})},
      {0x20011, 1174, {60, 1, 0, 1}, gap + Closes({100, 99.5f}), gap + Closes({99.9f, 99.5f})},
      {0x20012, 1057, {}, Flat(20) + Flat(1, 88), Flat(20) + Flat(1, 89)},
      {0x20013, 1021, {20, 3}, rise + Closes({124, 121, 123}), rise + Closes({124, 114, 120})},
      {0x20016, 1099, {1, 3}, Closes({10, 10, 10, 11, 9}), Closes({10, 10, 10, 10, 9})},
      {0x20017, 1108, {1, 2, 3, 0, 0, 1}, Closes({99, 100, 101}), Closes({98, 100, 102})},
      {0x20019, 1013, {3, 2}, Flat(4, 33.3f) + Flat(1, 36.6f), Flat(4, 33.3f) + Flat(1, 36.55f)},
      {0x20019, 1023, {2, 98, 102, 2}, Closes({50, 99, 101}), Closes({50, 97, 103})},
      {0x20019, 1121, {}, Closes({20, 19, 18, 17, 21, 20.5f}), Closes({20, 19, 18, 17, 20})},
      {0x20019,
       1271,
       {},
       Flat(11) + Candles(3, {100, 103, 100, 102}),
       Flat(9) + Flat(1, 102) + Flat(1) + Candles(3, {100, 103, 100, 102})},
      {0x20023, 1091, {}, Flat(9, 200) + Flat(30) + Flat(1, 110), Flat(9, 200) + Flat(30) + Flat(1, 109)},
      {0x20023, 1092, {}, Flat(9, 200) + Flat(40) + Closes({99, 101}), Flat(9, 200) + Flat(40) + Closes({99, 99})},
      {0x20019, 1128, {3}, Closes({9, 10, 11, 12}), Closes({9, 10, 9, 12})},
      {0x20019, 1145, {3, 0.02f, 0}, Zigzag({100, 70}) + Closes({99, 100}), Zigzag({100, 70}) + Closes({99, 100, 101})},
      {0x20019, 1145, {3, 0.02f, 1}, Zigzag({100, 70}) + Closes({99, 100, 101}), Zigzag({100, 70})},
      {0x20019, 1172, {3, 45, 55, 1}, Closes({10, 10, 20, 15}), Closes({10, 20, 10, 15})},
      {0x2001A, 2052, {3, 100}, Volumes({900, 100, 0, 100, 201}), Volumes({900, 100, 0, 100, 200})},
      {0x2001A,
       1164,
       {},
       Volumes(TArrayOfSingle(22, 10)) + Candles{{1, 1, 1, 11, 90}, {1, 1, 1, 12, 90}},
       Volumes(TArrayOfSingle(22, 10)) + Candles{{1, 1, 1, 11, 90}, {1, 1, 1, 12, 90}, {1, 1, 1, 13, 90}}},
      {0x2001B, 1259, {3, 10}, Closes({1, 80, 100, 90}), Closes({1, 80, 100, 91})},
      {0x2001C, 1086, {}, Flat(51) + Closes({200, 181}), Flat(51) + Closes({200, 180})},
      {0x20020, 1100, {1, 2, 3}, Closes({10, 10, 10, 11}), Closes({10, 10, 11, 12})},
      {0x20024, 1001, {}, Zigzag({80, 100, 95, 101}), Zigzag({80, 100, 97, 102})},
      {0x20024, 1002, {}, Zigzag({120, 100, 105, 99}), Zigzag({120, 100, 105, 100})},
      {0x20024, 1024, {}, Zigzag({90, 120, 90, 100, 92, 101}), Zigzag({90, 120, 80, 100, 92, 101})},
      {0x20024,
       1027,
       {},
       Zigzag({100, 80, 110, 100, 111, 101, 109, 99}),
       Zigzag({100, 80, 120, 100, 111, 101, 109, 99})},
      {0x20024, 1032, {}, Zigzag({100, 80, 100, 90, 101}), Zigzag({100, 88, 100, 90, 101})},
      {0x20025, 1095, {}, Flat(11) + Flat(1, 110), Flat(5) + Flat(1, 97) + Flat(5) + Flat(1, 110)},
  };
  for (const auto& c : cases) {
    TArrayOfSingle par = c.par;
    par.resize(6);
    par.push_back(static_cast<float>(c.condition));
    MemoryMarket market;
    EXPECT_TRUE(Near(market.With(c.holds).CalcValue({c.code, 0, PackParameters(par)}), {1})) << c.condition;
    EXPECT_TRUE(Near(market.With(c.fails).CalcValue({c.code, 0, PackParameters(par)}), {0})) << "not " << c.condition;
  }
}

TEST(Conditions, AListLeavesItsLabels) {
  MemoryMarket market;
  ToSecuRawData& security = market.With(Flat(5) + Candles{{100, 104, 96, 100}, {105, 105, 100, 100}});
  const char* list =
      "4002==CD1039=a cross of the week\r\n"
      "3001==CD1037=but none of the day\n"
      "2001=3, 5,拉回接近=CD1231\r"
      "2001=3,5=CD1231=the same label\n"
      "9001=1=CD1011=no category\n"
      "1001=2=CD1003=a family that lists do not test\n"
      "2018===no code\n"
      "short=1\n";
  EXPECT_TRUE(Near(security.CalcValue({0x20064, 0, list}), {1}));
  EXPECT_EQ(security.GetConditionLabels().counters, (std::array{0, 1, 0, 1, 0}));
  EXPECT_TRUE(Near(security.CalcValue({0x2001F, 0}), {2001, 4002, 9001}));
  EXPECT_TRUE(Near(security.CalcValue({0x20064, 0, ""}), {0}));
  EXPECT_EQ(security.GetConditionLabels().counters, (std::array<int, 5>{}));
}

TEST(Conditions, TheMarkNamesTheLastOfSixPatterns) {
  MemoryMarket market;
  market.slots[3] = {{7, Weekday(30), 110, 110, 110, 110, 0, 1}};
  ToSecuRawData& security = market.With(Flat(30) + Flat(1, 110));  // a gap out of a band (3), and a new high (5)
  security.CalcValue({0x20258, 0});
  EXPECT_EQ(AsDateTime(security.CalcValue({0x20003, 0})[0]), 5u << 24 | Weekday(30) << 8 | 7);
}

TEST(Signals, BarByBar) {
  const Candles wave = Closes({10, 10, 10, 9, 12, 13, 8});
  const struct {
    const char* what;
    int code;
    TArrayOfSingle par;
    Candles candles;
    TArrayOfSingle fires;
  } cases[] = {
      {"close at least 1.2 times that of two bars back", 196631, {0, 3, 2, 3, 1.2f}, wave, {0, 0, 0, 0, 1, 1, 0}},
      {"change below -5 %", 196641, {1, -5}, wave, {0, 0, 0, 1, 0, 0, 1}},
      {"foreign selling on two days", 196642, {2, 1, 5}, wave, {0, 0, 1, 0, 0, 0, 0}},
      {"golden cross", 196658, {1, 2, 0}, wave, {0, 0, 0, 0, 1, 0, 0}},
      {"death cross", 196658, {1, 2, 1}, wave, {0, 0, 0, 0, 0, 0, 1}},
      {"close crosses the mean of averages", 196665, {0, 2, 0, 3}, wave, {0, 0, 0, 0, 1, 0, 0}},
      {"%R has its sense reversed", 196652, {2, 0, 20}, wave, {0, 0, 0, 0, 1, 1, 0}},
      {"new low", 196678, {2, 1}, wave, {0, 0, 0, 1, 0, 0, 1}},
      {"volume burst", 196679, {2, 0}, Volumes({1, 10, 10, 21, 31, 99}), {0, 0, 0, 1, 0, 1}},
      {"the block turns at its bar",
       196680,
       {1},
       Closes({10, 11, 11, 12, 11.9f, 11.8f, 9, 8}),
       {0, 0, 0, 0, 0, 0, 1, 0}},
      {"tower turns up", 196681, {0}, wave, {0, 0, 0, 0, 1, 0, 0}},
      {"two gaps up of more than 5 %", 196738, {6, 2, 5, 0}, wave, {0, 0, 0, 0, 0, 1, 0}},
      {"a gap down one bar back", 196739, {7, 1, 5, 0}, wave, {0, 0, 0, 0, 1, 0, 0}},
      {"the direction is no period", 196858, {1, 2, 3, 4, 1}, Closes({9, 8, 7, 6, 5, 4}), {0, 0, 0, 0, 0, 1}},
      {"a single average is in order", 196862, {1}, wave, {0, 0, 1, 1, 1, 1, 1}},
      {"average turns down", 197058, {2, 1}, wave, {0, 0, 0, 0, 0, 0, 1}},
      {"down to the average", 197258, {2, 2}, Closes({10, 10, 10, 11, 11.2f}), {0, 0, 0, 0, 1}},
      {"and up from it",
       197208,
       {2, 2},
       Closes({10, 10, 10, 11, 11.2f}) + Candles{{11, 12, 11, 12}},
       {0, 0, 0, 0, 0, 1}},
      {"down out of a band", 197409, {2, 1, 2, 5}, Flat(3) + Candles{{100, 100, 97, 97}}, {0, 0, 0, 1}},
      {"a cross after two rises",
       197410,
       {2, 5},
       Closes({10, 10, 11, 12}) + Candles{{12, 13, 11, 12}},
       {0, 0, 0, 0, 1}},
      {"averages spread", 197458, {1, 0, 2, 0, 10}, wave, {0, 0, 0, 0, 1, 0, 1}},
  };
  MemoryMarket market;
  TarFORDATA foreign(5);
  for (int i = 0; i < 5; ++i) foreign[i].Date = Weekday(i), foreign[i].SellVolume = std::array{5, 6, 7, 1, 9}[i];
  market.Put("2330", 101, foreign);
  for (const auto& c : cases)
    EXPECT_TRUE(Near(Evaluation(market.With(c.candles), Period::kDay).Get(c.code, c.par), c.fires)) << c.what;
}

TEST(Signals, EveryKindOfTrendStateFiresOnItsOwnDays) {
  MemoryMarket market;
  Evaluation e(market.With(RandomWalk(900, 8)), Period::kDay);
  const auto fires = [&](float kind) -> const TArrayOfSingle& { return e.Get(196808, {kind}); };
  for (float kind = 0; kind <= 7; ++kind) EXPECT_GT(std::count(fires(kind).begin(), fires(kind).end(), 1), 3) << kind;
  for (int i = 1; i < 900; ++i) {
    ASSERT_EQ(e.Get(198620)[i], fires(1)[i] + fires(4)[i] - fires(2)[i] - fires(5)[i]) << i;
    if (fires(1)[i] + fires(2)[i] > 0) {
      ASSERT_GE(e.Get(198612, {0})[i], 2) << "the bull side lasts through " << i;
    }
  }
}

}  // namespace
