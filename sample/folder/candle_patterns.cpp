#include "sample/folder/candle_patterns.h"

#include "sample/folder/formulas.h"

namespace sample {
namespace {

std::vector<CandlePattern> MakePatterns() {
  using namespace formulas;
  const F body = Abs(Close() - Open()), upper = Code(0x148), lower = Code(0x149);
  const F red = Close() > Open(), black = Close() < Open();
  const auto open = [](int ago) { return Ago(ago, Open()); };
  const auto close = [](int ago) { return Ago(ago, Close()); };
  const auto was_red = [&](int ago) { return close(ago) > open(ago); };
  const auto was_black = [&](int ago) { return close(ago) < open(ago); };
  const auto middle = [&](int ago) { return Parens(open(ago) + close(ago)) / 2; };
  const F small_before = Ago(1, body) < Ago(2, body) * 0.4;
  return {
      {"長紅線", (Close() > Open() * 1.035).text, {{3, 4.5, 2, 2.5}, {2.5, 3.5, 1, 2}, {2, 9.5, 1.5, 9}}},
      {"長黑線", (Close() < Open() * 0.965).text, {{6.5, 8, 5.5, 7.5}, {7.5, 9, 6.5, 8}, {8, 8.5, 0.5, 1}}},
      {"鎚子線",
       (lower > body * 2 && upper < lower * 0.3 && Close() < AverageClose(10)).text,
       {{9.5, 10, 7.5, 8}, {8, 8.5, 5.5, 6}, {4.5, 5.7, 0, 5.5}}},
      {"流星線",
       (upper > body * 2 && lower < upper * 0.3 && Close() > AverageClose(10)).text,
       {{0.5, 2.5, 0, 2}, {2, 4.5, 1.5, 4}, {5.5, 10, 4.3, 4.5}}},
      {"十字星",
       (body < Close() * 0.002 && upper > 0 && lower > 0).text,
       {{1, 3.5, 0.5, 3}, {3, 6, 2.5, 5.5}, {6.5, 9.5, 3.5, 6.5}}},
      {"多頭吞噬",
       (was_black(1) && Open() <= close(1) && Close() > open(1)).text,
       {{9.5, 10, 6, 6.5}, {5.5, 6, 2.5, 3}, {1.5, 8, 0.5, 7.5}}},
      {"空頭吞噬",
       (was_red(1) && Open() >= close(1) && Close() < open(1)).text,
       {{0.5, 4, 0, 3.5}, {4.5, 7.5, 4, 7}, {8.5, 9.5, 2, 2.5}}},
      {"貫穿線",
       (was_black(1) && Open() <= close(1) && Close() > middle(1) && Close() < open(1)).text,
       {{9.5, 10, 7.5, 8}, {7.5, 8, 2, 2.5}, {1, 6.5, 0.5, 6}}},
      {"烏雲罩頂",
       (was_red(1) && Open() >= close(1) && Close() < middle(1) && Close() > open(1)).text,
       {{0.5, 2.5, 0, 2}, {2.5, 8, 2, 7.5}, {9, 9.5, 3.5, 4}}},
      {"晨星",
       (was_black(2) && small_before && close(1) < close(2) && red && Close() > middle(2)).text,
       {{9, 9.5, 3.5, 4}, {2, 3, 0.5, 1.5}, {3.5, 8.5, 3, 8}}},
      {"夜星",
       (was_red(2) && small_before && close(1) > close(2) && black && Close() < middle(2)).text,
       {{1, 6.5, 0.5, 6}, {8, 9.5, 7, 8.5}, {6.5, 7, 1.5, 2}}},
      {"紅三兵",
       (was_red(2) && was_red(1) && red && Code(0xE1025, {Close(), 3})).text,
       {{0.5, 4, 0, 3.7}, {3, 7, 2.5, 6.7}, {6, 10, 5.5, 9.7}}},
      {"黑三兵",
       (was_black(2) && was_black(1) && black && Code(0xE1026, {Close(), 3})).text,
       {{9.5, 10, 6, 6.3}, {7, 7.5, 3, 3.3}, {4, 4.5, 0, 0.3}}},
  };
}

}  // namespace

const std::vector<CandlePattern>& CandlePatterns() {
  static const std::vector<CandlePattern> patterns = MakePatterns();
  return patterns;
}

}  // namespace sample
