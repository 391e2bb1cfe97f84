#include "screens/tables/closing/TfrmFunc010107.h"

#include "foundation/text/utility_text.h"
#include "screens/base/Screen.h"
#include "screens/tables/base/looks.h"
#include "screens/tables/base/table_rules.h"

using namespace tables;
using ui::kAqua, ui::kLime, ui::kRed, ui::kSilver, ui::kYellow;

namespace {

constexpr int kMarginBalance = 3, kShortBalance = 7, kDate = 12;  // slots

// The summary is made of stacks of three cells, which are numbered through for their places in the header.
struct Labels {
  float left, width;
  int align;
  ui::Color color;
  const char* texts[3];
};
constexpr Labels kLabels[] = {
    {1.5, 2, 1, kYellow, {"買進", "賣出", "現償"}},  {7, 2, 0, kYellow, {"億元", "億元", "億元"}},
    {12.5, 2, 0, kYellow, {"萬張", "萬張", "萬張"}}, {14.5, 2, 1, kLime, {"餘額", "增量", "增率"}},
    {20, 2, 0, kLime, {"億元", "億元", "%"}},        {25.5, 2, 0, kLime, {"萬張", "萬張", "%"}},
    {29.5, 2, 1, kYellow, {"賣出", "買進", "現償"}}, {34.5, 1, 0, kYellow, {"張", "張", "張"}},
    {35.5, 2, 1, kAqua, {"餘額", "增量", "增率"}},   {41, 2, 0, kAqua, {"萬張", "張", "%"}},
};

constexpr ui::Color kBySign = 1;
struct Figure {
  int code, format;
  ui::Color color;
  double factor = 1;
  const char* parameter = "";
};
struct Figures {
  int first_cell;
  float left, width;
  Figure rows[3];
};
constexpr Figures kFigures[] = {
    {5,
     3.5,
     3.5,
     {{0xA001, kFourDecimals, kRed, 0.1}, {0xA002, kFourDecimals, kAqua, 0.1}, {0xA003, kFourDecimals, kLime, 0.1}}},
    {11, 9, 3.5, {{0xA005, kThreeDecimals, kRed}, {0xA006, kThreeDecimals, kAqua}, {0xA007, kThreeDecimals, kLime}}},
    {20,
     16.5,
     3.5,
     {{code::kMarginBalance, kTwoDecimals, ui::kWhite},
      {code::kMarginBalance, Signed(kFourDecimals), kBySign, 1, "-2"},
      {code::kMarginChangePercent, Signed(kFourDecimals), kBySign, 1, "-10002"}}},
    {26,
     22,
     3.5,
     {{0xA008, kTwoDecimals, ui::kWhite},
      {0xA00F, Signed(kFourDecimals), kBySign},
      {0xA010, Signed(kFourDecimals), kBySign}}},
    {37,
     31.5,
     3,
     {{0xA00C, kNoDecimals, kAqua, 1e4}, {0xA00B, kNoDecimals, kRed, 1e4}, {0xA00D, kNoDecimals, kLime, 1e4}}},
    {46,
     37.5,
     3.5,
     {{code::kShortBalance, kTwoDecimals, ui::kWhite},
      {code::kShortBalance, Signed(kNoDecimals), kBySign, 1e4, "-2"},
      {code::kShortChangePercent, Signed(kFourDecimals), kBySign, 1, "-10002"}}},
};

F32& SummaryCell(TrResultHeader& header, int cell) { return header.At<F32>(224 + sizeof(F32) * cell); }

void Summarize(TrResultHeader& header, const TrFuncParam& par) {
  const auto ask = [&](int code, const char* parameter) {
    return TfrmFunc::GetCodeValues({code}, {parameter}, Gateway::GetWeightIndexID(), par).front();
  };
  const bool known = IsOfDay(ask(family::kMarketMargin, ""), par.DateEnd);
  for (const Figures& stack : kFigures)
    for (int cell = stack.first_cell; const Figure& figure : stack.rows) {
      const float value = known ? ask(figure.code, figure.parameter) : kNoValue;
      SummaryCell(header, cell++) = HasValue(value) ? static_cast<float>(value * figure.factor) : kNoValue;
    }
}

class Tleh010107 : public Tleh010400 {
 public:
  using Tleh010400::Tleh010400;

  void DrawPane7(ToPict& pane) override {
    constexpr float kShortSide = 28;
    const auto draw = [&](const ui::Rect& box, std::string text, ui::Color color, int align, float size = -1) {
      pane.SetCanvasFontHeight(size);
      pane.Coord.DrawTextRect(SetTextRectInfo(box, std::move(text), color, pane.BackColor(), align));
    };
    const auto large = [&](float left, float top, const char* text, ui::Color color) {
      draw(pane.Grid.GetBoxRect(left, top, 1.5, 1.5), text, color, 2, 1.5);
    };
    large(0, 0, "融", kLime), large(0, 1.5, "資", kLime);
    large(kShortSide, 0, "融", kAqua), large(kShortSide, 1.5, "券", kAqua);
    for (const Labels& stack : kLabels)
      for (float row = 0; const char* text : stack.texts)
        draw(pane.Grid.GetBoxRect(stack.left, row++, stack.width, 1), text, stack.color, stack.align);

    TrResultHeader* const header = HeaderOf(Screen.Result);
    for (const Figures& stack : kFigures)
      for (int row = 0; header && row < 3; ++row) {
        const Figure& figure = stack.rows[row];
        if (const float value = SummaryCell(*header, stack.first_cell + row); HasValue(value))
          draw(pane.Grid.GetBoxRect(stack.left, static_cast<float>(row), stack.width, 1),
               TGxU::FormatByCode(figure.format, value),
               figure.color == kBySign ? TGxU::ColorOfChange(value) : figure.color, 1);
      }

    const int x = pane.Grid.GetBoxRect(kShortSide, 0, 1, 1).left - 1;
    pane.canvas.pen = {pane.Border.Color(), 2};
    pane.canvas.Line(x, 0, x, pane.ClientRect().bottom);
    pane.canvas.pen.width = 1;
  }
};

}  // namespace

TableDescription TfrmFunc010107::Describe(const TableArgs& args) {
  const auto lots = [](const char* caption, float width, int slot, Ink ink = {}) {
    return Column{caption, width, slot, kNoDecimals, std::move(ink)};
  };
  return {
      .setup = {.date_family = family::kMarketMargin},
      .period = 0,
      .stocks = AllStocks,
      .slots = {{code::kMarginBought},
                {code::kMarginSold},
                {code::kMarginRepaid},
                {code::kMarginBalance},
                {code::kShortSold},
                {code::kShortBought},
                {code::kShortRepaid},
                {code::kShortBalance},
                {code::kMarginBalance, ChangeOver(2)},
                {code::kShortBalance, ChangeOver(2)},
                {code::kDayTrades},
                {code::kMarginMarks},
                {family::kMarketMargin}},
      .derive =
          [day = args.par.DateEnd](TrKovaFile& row) {
            if (!IsOfDay(row.Values[kDate], day)) KeepOnlySlots(row, {kMarginBalance, kShortBalance});
          },
      .needed_slots = {kMarginBalance, kShortBalance},
      .finish =
          [par = args.par](TableResult& result) {
            std::erase_if(result.rows, [](const TrKovaFile& row) {
              return row.Values[kMarginBalance] <= 0 && row.Values[kShortBalance] <= 0;
            });
            Summarize(result.header, par);
          },
      .frame = Frame::Summary,
      .summary_grid = {43, 3},
      .title = "融資融券餘額表",
      .lead = NameOnlyColumns(),
      .columns = {lots("資買", 3, 0, Fixed(kRed)), lots("資賣", 3, 1, Fixed(kAqua)), lots("資償", 3, 2, Fixed(kYellow)),
                  lots("資餘額", 4, 3, Fixed(kSilver)), lots("券賣", 3, 4, Fixed(kAqua)),
                  lots("券買", 3, 5, Fixed(kRed)), lots("券償", 3, 6, Fixed(kYellow)),
                  lots("券餘額", 4, 7, Fixed(kSilver)), lots("資增量", 3, 8), lots("券增量", 3, 9),
                  lots("當沖", 3, 10, Fixed(kSilver)), lots("信用別", 4, 11)},
  };
}

std::unique_ptr<ToLEH> TfrmFunc010107::CreateLEH() { return std::make_unique<Tleh010107>(*this, *Layout); }
TrDateW TfrmFunc010107::GetDataDate() { return KOVA().LastMarginDate(); }
