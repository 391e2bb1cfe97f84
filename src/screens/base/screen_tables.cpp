#include "screens/base/screen_tables.h"

#include <algorithm>
#include <span>

#include "foundation/market/calc_codes.h"
#include "foundation/values/number_ranges.h"

namespace {

using Range = NumberRange;

template <class Value>
struct Row {
  std::vector<Range> screens;
  Value value;
};
template <class Value, std::size_t N>
Value Lookup(const Row<Value> (&rows)[N], int screen, Value otherwise = {}) {  // the first row that has it
  for (const auto& row : rows)
    if (IsIn(screen, row.screens)) return row.value;
  return otherwise;
}

}  // namespace

bool IsRealTimeScreen(int screen) {
  constexpr NumberRange kScreens[] = {{11000, 11005}, {11101, 11108}, {11111, 11125}};
  return IsIn(screen, kScreens);
}

std::string GetScreenHelpLine(int screen) {
  static const Row<std::string> kLines[] = {
      {{{10210, 10222}, 10600, 20105, {20107, 20113}}, " <ESC>離開"},
      {{Range(10397, 10399)}, " <選擇功能>"},
      {{10515, 10516, 10601}, " <INSERT>選擇條件　<SHIFT+F5>重新計算 <ESC>離開"},
      {{Range(20100, 20102)}, " <INS>新增  <DEL>刪除  <F2>修改  <ESC>離開"},
      {{20103, 20104, 20106}, " <INSERT>選擇日期　<ESC>離開"},
  };
  return Lookup(kLines, screen);
}

std::string PatternGroupName(int screen) {
  // clang-format off
  static const Row<std::string> kGroups[] = {
      {{{10430, 10442}, 10470, 10471}, "指標型態"},
      {{{10443, 10456}, 10468}, "資券型態"},
      {{{10457, 10467}, 10472, 10473}, "價量型態"},
      {{Range(10474, 10486)}, "**常用K線型態"},
      {{10487, 10498, 10535, {10541, 10543}, 10547, 10549, 10561, 10563, {10576, 10578}}, "持續多頭Ｋ線"},
      {{10490, 10491, {10500, 10502}, {10505, 10507}, {10509, 10511}, 10519, 10531, 10550, 10551, {10553, 10559},
        10566, 10567, {10579, 10582}, 10590, 10592}, "轉空頭Ｋ線"},
      {{10497, 10512, 10522, {10536, 10540}, 10552, {10569, 10571}, {10586, 10588}}, "單一K線"},
      {{10504, 10513, 10514, {10544, 10546}, 10548, 10560, 10562, 10564, {10583, 10585}}, "持續空頭Ｋ線"},
      {{10469, 10503, {10515, 10517}, 10534}, ""},
      {{Range(10430, 10592)}, "轉多頭Ｋ線"},
  };
  // clang-format on
  return Lookup(kGroups, screen);
}

TArrayOfInteger DataFamiliesOf(int screen) {
  using namespace family;
  static const Row<TArrayOfInteger> kFamilies[] = {
      {{10100, 10101, 10403, 10404}, {kBars, kForeign}},
      {{10102, 10107, 10409, 10426}, {kBars, kMarketMargin}},
      {{10103, 10104, 10109, 10110, 10301, 10303, {10412, 10425}, 10427, {11000, 11005}, 11101}, {kBars}},
      {{Range(10105, 10106)}, {kBars, kBrokers}},
      {{Range(10300), Range(10302)}, {kBars, kDealers}},
      {{10400}, {kBars, kForeign, kMarketMargin, kTrusts, kDealers, kMainForce}},
      {{10401}, {kBars, kMarketMargin, kMainForce}},
      {{10402}, {kBars, kForeign, kTrusts, kDealers, kMainForce}},
      {{Range(10405, 10406)}, {kBars, kMarketMargin, kTrusts}},
      {{10407}, {kBars, kMarketMargin, kDealers}},
      {{10408}, {kBars, kMarketMargin, kDayTrades}},
      {{10410}, {kMarketMargin, kDayTrades}},
      {{10411}, {kBars, kForeign, kTrusts, kMainForce, kBrokerCounts, kMarketMargin}},
      {{{10429, 10514}, {10518, 10599}, 10602, 10603}, {kBars, kForeign, kTrusts, kDealers, kMainForce, kMarketMargin}},
      {{{10515, 10517}, 10601}, {kBars, kForeign, kBrokerCounts, kDealers, kTrusts, kMarketMargin, kMainForce}},
  };
  return Lookup(kFamilies, screen);
}

int HistoryGroupOf(int screen) {
  static const Row<int> kGroups[] = {
      {{Range(11000, 11005)}, 11000},
      {{Range(11102, 11108)}, 11102},
      {{11111, 11118, 11119}, 11111},
      {{{11112, 11117}, 11124, 11125}, 11112},
  };
  return Lookup(kGroups, screen, screen);
}
