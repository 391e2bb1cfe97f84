// Each pattern is given as its example, and its condition is read from that: so the picture shows what is searched for.
#include "sample/folder/candle_sheets.h"

#include <algorithm>
#include <cmath>

#include "foundation/text/Text.h"
#include "sample/folder/formulas.h"

namespace sample {
namespace {

using namespace formulas;

enum class Before { Anything, Fall, Rise };  // the five days that lead up to the pattern

struct Shape {
  int screen;
  const char* name;
  const char* candles;    // open, high, low and close of each in a digit, oldest first
  int mirror_screen = 0;  // of the same upside down
  const char* mirror_name = "";
};
struct Group {
  int picture, any_screen;
  const char* name;
  Before before;
  std::vector<Shape> shapes;
  int mirror_picture = 0, mirror_any_screen = 0;
  const char* mirror_name = "";
};

// clang-format off
const Group kGroups[] = {
    {1537, 10572, "單根K線轉多", Before::Fall, {
        {10518, "低檔長下影", "7909", 10519, "高檔長上影"},
        {10523, "倒狀鎚子", "0902", 10553, "吊人線"},
        {10524, "多頭執帶", "0908", 10554, "空頭執帶"}}, 1544, 10579, "單根K線轉空"},
    {1538, 10573, "雙根K線轉多", Before::Fall, {
        {10499, "陽包陰", "5623 1908", 10505, "陰包陽"},
        {10488, "多頭母子", "8901 3625", 10509, "空頭母子"},
        {10492, "多頭十字母子", "8901 4634", 10507, "空頭十字母子"},
        {10520, "曙光初現", "8912 1706", 10550, "烏雲蔽日"},
        {10527, "多頭遭遇", "8945 1605", 10557, "空頭遭遇"},
        {10528, "多頭星十字", "8923 1201", 10558, "空頭星十字"},
        {10529, "多頭反撲", "3401 5948", 10559, "空頭反撲"},
        {10533, "平頭底部", "8902 2605", 10567, "平頭頂部"},
        {10534, "飛鴿歸巢", "8901 6734"},
        {10568, "低價配", "8912 5602"}}, 1545, 10580, "雙根K線轉空"},
    {1539, 10574, "三根K線轉多", Before::Fall, {
        {10521, "跳空晨星", "8934 1302 4938", 10551, "跳空夜星"},
        {10495, "晨星十字", "8934 2412 3928", 10502, "夜星十字"},
        {10493, "多頭棄嬰", "8934 1201 4938", 10506, "空頭棄嬰"},
        {10525, "內困三日翻紅", "6701 2514 4938", 10555, "內困三日翻黑"},
        {10526, "外側三日翻紅", "4512 1706 6958", 10556, "外側三日翻黑"},
        {10489, "三白兵", "1403 2615 5948", 10510, "三烏鴉"},
        {10494, "多頭三星", "6856 2302 6856", 10511, "空頭三星"},
        {10496, "多頭夾擊", "6701 3726 8901", 10500, "空頭夾擊"},
        {10530, "南方三星", "8924 5613 3412", 10501, "大敵當前"},
        {10508, "獨特三河底", "8923 7805 2413", 10490, "獨特三河頂"},
        {0, "", "8934 2413 1504", 10491, "雙鴉躍空"},
        {0, "", "8956 6723 2301", 10531, "步步為營"}}, 1546, 10581, "三根K線轉空"},
    {1540, 10575, "多根K線轉多", Before::Fall, {
        {10532, "多頭脫離", "8956 5623 3401 1706", 10566, "空頭脫離"},
        {10565, "梯形底", "8956 6734 4512 2402 5948", 10590, "梯形頂"},
        {10503, "塔形底", "8934 3412 2413 3928", 10592, "塔形頂"},
        {10589, "閨中乳燕", "8956 6734 3412 4501"},
        {10591, "圓形底", "8956 5623 3524 5847"}}, 1547, 10582, "多根K線轉空"},
    {1541, 10576, "雙根K線持續多頭", Before::Rise, {
        {10498, "向上跳空", "1403 6958", 10513, "向下跳空"},
        {10543, "多頭分離", "4512 4938", 10546, "空頭分離"},
        {10542, "多頭頸上線", "1605 8945", 10545, "空頭頸上線"},
        {10541, "多頭戳入", "1706 8945", 10544, "空頭戳入"}}, 1548, 10583, "雙根K線續空"},
    {1542, 10577, "三根K線持續多頭", Before::Rise, {
        {10549, "上肩帶缺口", "1403 6958 7834", 10560, "下肩帶缺口"},
        {10561, "向上並列陽線", "1403 6958 6958", 10562, "向下並列陰線"},
        {10547, "兩紅夾一黑", "1605 5623 3928", 10548, "兩黑夾一紅"}}, 1549, 10584, "三根K線續空"},
    {1543, 10578, "多根K線持續多頭", Before::Rise, {
        {10535, "上升三法", "1706 6745 5634 4523 3928", 10514, "下降三法"},
        {10504, "多頭三線反擊", "2514 4736 6958 8901", 10487, "空頭三線反擊"},
        {10563, "多頭鋪墊", "1605 7856 6745 5948", 10564, "空頭鋪墊"}}, 1550, 10585, "多根K線續空"},
    {1551, 0, "長陰陽線", Before::Anything, {{10497, "大陽線", "1908"}, {10512, "大陰線", "8901"}}},
    {1552, 10587, "十字K線", Before::Anything, {
        {10536, "長腳十字", "4904"}, {10537, "蜻蜓十字", "9909"}, {10538, "墓碑十字", "0900"},
        {10539, "小十字", "4624"}, {10540, "一字線", "4444"}}},
    {1553, 10588, "長影線", Before::Anything, {
        {10570, "長上影線", "1903"}, {10571, "長下影線", "6908"}, {10569, "高浪線", "4905"}}},
    {1554, 0, "其他", Before::Anything, {{10522, "紅紡錘", "4725"}, {10552, "黑紡錘", "5724"}}},
};
// clang-format on

std::vector<Candle> Parse(const char* text, bool upside_down) {
  std::vector<Candle> candles;
  for (const std::string& digits : Split(text, " ")) {
    const auto at = [&](std::size_t i) { return static_cast<float>(digits[i] - '0'); };
    candles.push_back(upside_down ? Candle{9 - at(0), 9 - at(2), 9 - at(1), 9 - at(3)}
                                  : Candle{at(0), at(1), at(2), at(3)});
  }
  return candles;
}

F At(int ago, const F& f) { return ago == 0 ? f : Ago(ago, f); }

class Terms {
 public:
  void Add(const F& term) { text = text.empty() ? term.text : (F(text) && term).text; }
  // `a` stands to `b` as `x` does to `y`.
  void Like(float x, float y, const F& a, const F& b) {
    Add(x > y ? a > b : x < y ? a < b : Abs(a - b) < Close() * 0.003);
  }
  std::string text;
};

void DescribeCandle(Terms& terms, const Candle& c, int ago) {
  const F body = At(ago, Abs(Close() - Open()));
  const float size = std::abs(c.close - c.open);
  terms.Like(c.close, c.open, At(ago, Close()), At(ago, Open()));
  if (size >= 4) terms.Add(body > Close() * (size >= 7 ? 0.02 : 0.01));
  if (size == 1) terms.Add(body < Close() * 0.01);
  const std::pair<float, F> shadows[] = {{c.high - std::max(c.open, c.close), At(ago, Code(0x148))},
                                         {std::min(c.open, c.close) - c.low, At(ago, Code(0x149))}};
  for (const auto& [length, shadow] : shadows) {
    if (length == 0) terms.Add(shadow < Close() * 0.002);
    if (length >= 2 && length > size) terms.Add(shadow > body);
    if (length >= 4) terms.Add(shadow > Close() * 0.008);
  }
}

void DescribeStep(Terms& terms, const Candle& was, const Candle& c, int ago) {
  const F open = At(ago, Open()), close = At(ago, Close()), was_open = Ago(ago + 1, Open()),
          was_close = Ago(ago + 1, Close());
  if (c.low > was.high) return terms.Add(At(ago, Low()) > Ago(ago + 1, High()));
  if (c.high < was.low) return terms.Add(At(ago, High()) < Ago(ago + 1, Low()));
  if (c.open != was.close) terms.Add(c.open > was.close ? open >= was_close : open <= was_close);
  if (c.open == was.open) terms.Like(0, 0, open, was_open);
  if (c.low == 0 && was.low == 0) terms.Like(0, 0, At(ago, Low()), Ago(ago + 1, Low()));
  if (c.high == 9 && was.high == 9) terms.Like(0, 0, At(ago, High()), Ago(ago + 1, High()));
  terms.Like(c.close, was.close, close, was_close);
  terms.Like(c.close, was.open, close, was_open);
}

CandlePattern Describe(const char* name, std::vector<Candle> candles, Before before) {
  Terms terms;
  const int count = static_cast<int>(candles.size());
  if (before != Before::Anything) terms.Like(before == Before::Rise, 0.5, Ago(count, Close()), Ago(count + 5, Close()));
  for (std::size_t i = 0; i < candles.size(); ++i) {
    const int ago = count - 1 - static_cast<int>(i);
    DescribeCandle(terms, candles[i], ago);
    if (i > 0) DescribeStep(terms, candles[i - 1], candles[i], ago);
  }
  if (count > 2) terms.Like(candles.back().close, candles.front().close, Close(), Ago(count - 1, Close()));
  return {name, terms.text, std::move(candles)};
}

std::vector<CandleSheet> MakeSheets() {
  std::vector<CandleSheet> sheets;
  for (const Group& group : kGroups) {
    CandleSheet sheet{group.picture, group.name, group.any_screen, {}},
        mirror{group.mirror_picture, group.mirror_name, group.mirror_any_screen, {}};
    const Before opposite = group.before == Before::Fall ? Before::Rise : Before::Fall;
    for (const Shape& s : group.shapes) {
      if (s.screen) sheet.cells.emplace_back(s.screen, Describe(s.name, Parse(s.candles, false), group.before));
      if (s.mirror_screen)
        mirror.cells.emplace_back(s.mirror_screen, Describe(s.mirror_name, Parse(s.candles, true), opposite));
    }
    sheets.push_back(std::move(sheet));
    if (mirror.picture) sheets.push_back(std::move(mirror));
  }
  return sheets;
}

}  // namespace

const std::vector<CandleSheet>& CandleSheets() {
  static const std::vector<CandleSheet> sheets = MakeSheets();
  return sheets;
}

}  // namespace sample
