// The conditions behind the pattern screens, a first criteria group, the columns of the lists, and stored patterns.
#include <algorithm>
#include <map>

#include "indicators/likeness/TGxLIKE.h"
#include "sample/folder/Output.h"
#include "sample/folder/candle_patterns.h"
#include "sample/folder/candle_sheets.h"
#include "sample/folder/formulas.h"

namespace sample {
namespace {

using namespace formulas;

constexpr char kVersionLine[] = "VERSION=20091016_01\n";
constexpr int kLevels = 10;

class CriteriaFile {
 public:
  // Answers the token by which others name it.
  F Add(char kind, const std::string& name, const std::string& body, int period = -1) {
    const std::string id = Format("%6.6d", count_++);
    const int order = orders_[kind]++;
    text_ += Format("%s;%s;%s;%d;0;%d;X;%s;%s\n", id, has_active_ && kind == 'C' && order == 0 ? "A" : "N",
                    std::string(1, kind), order, period, name, body);
    return F(TGxSOC::BuildCode(kind == 'C' ? TGxSOC::kCondition : TGxSOC::kFormula, period, "X", {id}));
  }
  F Condition(const std::string& name, const F& formula, int period = -1) {
    return Add('C', name, formula.text, period);
  }
  void FirstIsActive() { has_active_ = true; }
  const std::string& Text() const { return text_; }

 private:
  std::string text_ = kVersionLine;
  std::map<char, int> orders_;
  int count_ = 0;
  bool has_active_ = false;
};

// `values`: series after series, each oldest first.
std::string Pattern(TGxLIKE::Kind kind, TArrayOfSingle values, int bars) {
  for (auto series = values.begin(); series != values.end(); series += bars) std::reverse(series, series + bars);
  const char* options = kind == TGxLIKE::kCandles ? "0,0,0" : "0";
  const TrLikePar like = TGxLIKE::CalcLikeness(kind, values, options, kLevels, bars);
  return Format("[[%s],%d,%d,%d,%d,%s]", options, bars, kLevels, like.iGridCols, like.iGridRows,
                TGxLIKE::IntListToText(like.abGrid));
}

std::string CandleSample(const CandlePattern& pattern) {
  TArrayOfSingle values;
  for (const auto field : {&Candle::open, &Candle::high, &Candle::low, &Candle::close})
    for (const Candle& candle : pattern.candles) values.push_back(100 + candle.*field);
  return Pattern(TGxLIKE::kCandles, values, static_cast<int>(pattern.candles.size()));
}

struct Shape {
  const char *name, *heights;  // a digit for each bar
};
constexpr Shape kShapes[] = {
    {"Ｗ底", "98642013454310246789"},     {"Ｍ頭", "01357986545689753210"},     {"頭肩底", "97534542002454356789"},
    {"頭肩頂", "02465457997545643210"},   {"Ｖ型反轉", "98765432100123456789"}, {"圓弧底", "96432110000001123469"},
    {"盤整突破", "12121021201212135799"}, {"盤整跌破", "87878978798787864200"},
};

std::string ShapeSample(TGxLIKE::Kind kind, std::string_view heights) {
  TArrayOfSingle values;
  for (const char digit : heights)
    values.push_back(static_cast<float>((kind == TGxLIKE::kBars ? 1 : 100) + digit - '0'));
  return Pattern(kind, values, static_cast<int>(values.size()));
}

void AddIndicatorPatterns(CriteriaFile& file) {
  const struct {
    const char *up, *down;
    F fast, slow;
  } crosses[] = {
      {"晴川BS交叉向上", "晴川BS交叉向下", Code(0x11000, {12, 26, 9}), Code(0x11001, {12, 26, 9})},
      {"站上晴川線", "跌破晴川線", Close(), Code(0x11002)},
      {"嵐價交叉向上", "嵐價交叉向下", Code(0x1102B, {13, 3}), Code(0x1102C, {13, 3})},
      {"KD交叉向上", "KD交叉向下", Code(0x20C, {9, 3, 3}), Code(0x20D, {9, 3, 3})},
      {"MACD交叉向上", "MACD交叉向下", Code(0x211, {9, 12, 26}), Code(0x212, {9, 12, 26})},
      {"RSI向上突破", "RSI向下跌破", Code(0x201, {5}), Code(0x201, {10})},
      // It is 0 at the top of its range: the fast one falls when a stock strengthens.
      {"威廉向下跌破", "威廉向上突破", Code(0x214, {5}), Code(0x214, {10})},
      {"均價交叉向上", "均價交叉向下", AverageClose(5), AverageClose(10)},
  };
  for (const auto& cross : crosses) {
    file.Condition(cross.up, CrossesUp(cross.fast, cross.slow));
    file.Condition(cross.down, CrossesDown(cross.fast, cross.slow));
  }
}

void AddMarginAndVolumePatterns(CriteriaFile& file) {
  using Moves = std::initializer_list<std::pair<std::string, F>>;
  const auto each_pair = [&](Moves firsts, Moves seconds) {
    for (const auto& [first, a] : firsts)
      for (const auto& [second, b] : seconds) file.Condition(first + second, a && b);
  };
  const F margin = Code(0xB004), shorts = Code(0xB009);
  const F more = Change(margin) > 0, less = Change(margin) < 0;
  each_pair({{"資增", more}, {"資減", less}}, {{"券增", Change(shorts) > 0}, {"券減", Change(shorts) < 0}});
  each_pair({{"資增", more}}, {{"外資賣", ForeignNet() < 0}, {"投信賣", TrustNet() < 0}});
  each_pair({{"資減", less}}, {{"外資買", ForeignNet() > 0}, {"投信買", TrustNet() > 0}});
  file.Condition("券資比過熱", Code(0xB00D) > 30);
  file.Condition("資使用率太高", Code(0xB00B) > 70);
  file.Condition("當沖量過熱", Code(0x4003) > 30);

  const F before = Ago(1, Volume());  // volumes are never quite the same
  each_pair({{"價漲", Change(Close()) > 0}, {"價跌", Change(Close()) < 0}, {"價平", Abs(Change(Close())) < 0.005}},
            {{"量增", Volume() > before * 1.05},
             {"量縮", Volume() < before * 0.95},
             {"量平", Abs(Change(Volume())) <= before * 0.05}});
  const std::tuple<const char*, const char*, F> runs[] = {
      {"資增", "資減", margin}, {"券增", "券減", shorts}, {"量增", "量縮", Volume()}};
  for (const auto& [up, down, series] : runs) {
    file.Condition(std::string("連續３日") + up, Code(0xE1025, {series, 3}));
    file.Condition(std::string("連續３日") + down, Code(0xE1026, {series, 3}));
  }
  file.Condition("創５日大量", Code(0xE1027, {Volume(), 5}));
  file.Condition("創５日低量", Code(0xE1028, {Volume(), 5}));
}

std::string FirstGroup() {
  CriteriaFile file;
  file.FirstIsActive();
  const F above = file.Condition("站上月線", Close() > AverageClose(20));
  file.Condition("KD黃金交叉", CrossesUp(Code(0x20C, {9, 3, 3}), Code(0x20D, {9, 3, 3})));
  file.Condition("均線多頭排列", Code(0xF0001, {AverageClose(5), AverageClose(10), AverageClose(20)}));
  file.Condition("週線收紅", Close() > Open(), 1);
  const F ratio = file.Add('F', "量比", (Volume() / AverageVolume(5)).text);
  file.Add('F', "法人買超", (ForeignNet() + TrustNet() + Code(0x6003)).text);
  file.Condition("帶量站上月線", above && ratio > 1.2);
  const std::string drawn = "0;AAAA;0;";
  file.Add('K', CandlePatterns()[9].name, drawn + CandleSample(CandlePatterns()[9]) + ";");
  const F bottom = file.Add('L', kShapes[0].name, drawn + ShapeSample(TGxLIKE::kLines, kShapes[0].heights) + ";");
  file.Add('B', "量能遞增", drawn + ShapeSample(TGxLIKE::kBars, "1213245679") + ";");
  file.Condition("形似Ｗ底", Code(TGxSOC::kLikeLine, {bottom, Close()}) >= 50);
  file.Condition("KD死亡交叉", CrossesDown(Code(0x20C, {9, 3, 3}), Code(0x20D, {9, 3, 3})));
  return file.Text();
}

struct Column {
  F formula;
  int decimals;
};
std::string Columns(std::initializer_list<Column> columns) {
  std::string text = kVersionLine;
  for (int i = 0; const Column& column : columns)
    text += Format("000000;%6.6d;999999;%s;%d\n", i++, column.formula.text, column.decimals);
  return text;
}

// As many as a table has at least, each with a value for the running day.
std::string FirstGroupColumns() {
  return Columns({{Close(), 2},
                  {Code(0x123), 2},
                  {Volume(), 0},
                  {AverageClose(20), 2},
                  {Code(0x20C, {9, 3, 3}), 2},
                  {Code(0x201, {5}), 2}});
}

}  // namespace

void WriteCriteria(Output& out) {
  CriteriaFile patterns;
  AddIndicatorPatterns(patterns);
  AddMarginAndVolumePatterns(patterns);
  std::string titles, candles, shapes;
  for (int i = 0; const CandlePattern& pattern : CandlePatterns()) {
    patterns.Add('C', pattern.name, pattern.formula);
    titles += Format("fft%6.6d,%s,-3\n", kFirstCandleScreen + i, pattern.name);
    candles += Format("%4.4d=%s;%s\n", i++, pattern.name, CandleSample(pattern));
  }
  for (const CandleSheet& sheet : CandleSheets()) {
    std::string any;
    for (const auto& [screen, pattern] : sheet.cells) {
      patterns.Add('C', pattern.name, pattern.formula);
      const F one = Parens(F(pattern.formula));
      any = any.empty() ? one.text : (F(any) || one).text;
      titles += Format("fft%6.6d,%s,-3\n", screen, pattern.name);
    }
    if (sheet.any_screen == 0) continue;
    patterns.Add('C', sheet.name, any);
    titles += Format("fft%6.6d,%s,-3\n", sheet.any_screen, sheet.name);
  }
  for (int i = 0; const Shape& shape : kShapes)
    shapes += Format("%4.4d=%s;%s\n", i++, shape.name, ShapeSample(TGxLIKE::kLines, shape.heights));
  out.Text("KOVADOC/KTYPES.CRI", patterns.Text());
  out.Text("KOVADOC/FUNCINFO.TXT", titles);
  out.Text("LIKE_K.DEF", candles);
  out.Text("LIKE_CP.DEF", shapes);
  out.Text("KOVAFILE/USER/CRITERIA/000000_DEF.CRI", FirstGroup());
  out.Text("KOVAFILE/USER/CRITERIA/000000_DEF.FLD", FirstGroupColumns());

  // Bid, ask, last, change, in percent, last volume, volume, open, high, low, reference.
  out.Text("011000.DEF", Columns({{Code(0x1A000), 2},
                                  {Code(0x1A001), 2},
                                  {Code(0x1A004), 2},
                                  {Code(0x1A00E), 2},
                                  {Code(0x1A00F), 2},
                                  {Code(0x1A009), 0},
                                  {Code(0x1A005), 0},
                                  {Code(0x1A00A), 2},
                                  {Code(0x1A00B), 2},
                                  {Code(0x1A00C), 2},
                                  {Code(0x1A006), 2}}));
  const std::string daily = Columns({{Close(), 2},
                                     {Code(5), 2},
                                     {Code(0x123), 2},
                                     {Volume(), 0},
                                     {AverageClose(5), 2},
                                     {AverageClose(20), 2},
                                     {Code(0x20C, {9, 3, 3}), 2},
                                     {Code(0x201, {5}), 2},
                                     {ForeignNet(), 0},
                                     {TrustNet(), 0},
                                     {Code(0xB004), 0}});
  out.Text("010516.DEF", daily);
  out.Text("010517.DEF", daily);
}

void WriteUserCriteria(Output& out) {
  const std::string folder = "KOVAFILE/USER/CRITERIA/";
  out.Text(folder + "CRIGROUP.TXT", kVersionLine + std::string("000000;A;0;0;範例條件\n"));
  out.Text(folder + "000000.CRI", FirstGroup());
  out.Text(folder + "000000.FLD", FirstGroupColumns());
  out.Text(folder + "010601.LST",
           kVersionLine + std::string("000000,000000,A,0\n000000,000001,N,1\n000000,000002,N,2\n"));
}

}  // namespace sample
