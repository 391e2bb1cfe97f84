// The panes of the options board.
#include <algorithm>

#include "foundation/text/utility_text.h"
#include "screens/base/Screen.h"
#include "screens/realtime/base/minute_chart.h"
#include "screens/realtime/options/TfrmFunc011120.h"

using namespace option_chain;
using enum TfrmFunc011120::Pane;

namespace {

constexpr float kLastX = 322;  // minutes from 08:45, and room for the prices
constexpr TitleBox kEnlargeBox{15, 3};

const std::vector<PaneRow> kPanes{{{0, 0, 36, 1, kTitleColumns, 1}},
                                  {{0, 1, 36, 1, 41, 1}, PaneRole::Own, TQDBorder::Single, kBarColor},
                                  {{0, 2, 36, 15, 41, 15}},
                                  {.place = {0, 17, 18, 6.3f, 34, 8}, .hand = true},
                                  {.place = {18, 17, 18, 6.3f, 34, 8}, .hand = true},
                                  {{0, 23.3f, 18, 0.7f, 18, 1}},
                                  {{18, 23.3f, 18, 0.7f, 18, 1}},
                                  {{0, 24, 18, 5, 21, 5}},
                                  {{18, 24, 18, 5, 21, 5}}};

class Tlo011120 : public TloWithStatusLine {
 public:
  explicit Tlo011120(TfrmFunc& screen) : TloWithStatusLine(screen, {36, 30}, kPanes, PaneRole::Own) {}

  void SetTableBorders() override {
    TLo0110::SetTableBorders();
    GetPane(kTable)->Marker.SetVisible(true);
  }
};

void DrawPriceLevels(ToPict& pane, const PriceRange& range) {
  constexpr int kSteps = 4;
  pane.SetCanvasFontHeight(1);
  const int height = pane.canvas.font.height;
  const ui::Rect area = pane.Grid.GetRect();
  for (int i = 0; i <= kSteps; ++i) {
    const float price = range.high - static_cast<float>(i) * (range.high - range.low) / kSteps;
    pane.Coord.SetPen(kGridColor, 1, ui::PenStyle::Solid, ui::Mode::Copy);
    pane.Coord.DrawLine(0, price, kLastX, price);
    const int top = std::max(area.top, std::min(pane.Coord.YToPixel(price) - height / 2, area.bottom - height));
    TrTextRectInfo label =
        SetTextRectInfo({pane.Coord.XToPixel(298), top, area.right, top + height},
                        TGxU::FloatToText(3, true, price, false, -6), ui::kWhite, pane.BackColor(), Cell::kRight);
    label.F_sFontName = "Arial";
    pane.SetCanvasFontHeight(1);
    pane.Coord.DrawTextRect(label);
  }
}

void DrawDay(ToPict& pane, const Quote& quote) {
  pane.Coord.SetWorldRect(0, 0, kLastX, 1);
  DrawMinuteGrid(pane, {.last = 300, .solid_phase = 15});
  MinuteSeries minutes = LoadMinuteSeries(quote.symbol);
  if (const float highest = VolumeScaleOf(minutes.volumes).highest; highest > 0) {
    pane.Coord.SetWorldRect(0, 0, kLastX, 3 * highest);
    DrawSidedVolumes(pane, minutes, ui::kAqua);
  }

  TArrayOfSingle& closes = minutes.closes;
  const PriceRange range = ChartRange(quote, closes);
  if (range.Empty()) return;
  const float margin = (range.high - range.low) / 30;
  pane.Coord.SetWorldRect(0, range.low - 4 * margin, kLastX, range.high + margin);
  DrawPriceLevels(pane, range);
  const float reference = HasValue(quote.reference) && quote.reference > 0 ? quote.reference : kNoValue;
  for (float last = reference; float& close : closes) last = close = HasValue(close) && close > 0 ? close : last;
  DrawLineByMoves(pane, 1, reference, closes);
  DrawLevelLines(pane, {&reference, 1}, ui::kLime);
}

void DrawAxis(ToPict& pane) {
  pane.Coord.SetWorldRect(0, 0, kLastX, 1);
  pane.SetCanvasFontHeight(1);
  int& font = pane.canvas.font.height;
  font = std::min(font, ToInteger(0.6 * pane.Grid.GetCellWidth()));  // the last hour ends before the button
  DrawTimeLabels(pane, {.first = 15, .last = 255, .step = 60, .opening = 8 * 60 + 45});
  const Cell box{kEnlargeBox.left, 0, kEnlargeBox.width, "放大圖\3", ui::kWhite, ui::kNavy, Cell::kCentre};
  DrawCells(pane, {&box, 1});
}

bool Hits(const PaneEvent& event, const TitleBox& box) {
  return event.Pane.Grid.GetBoxRect(box.left, 0, box.width, 1).Contains({event.Mouse.x, event.Mouse.y});
}

}  // namespace

class Tleh011120 : public Tleh0110 {
 public:
  explicit Tleh011120(TfrmFunc011120& board) : Tleh0110(board, *board.Layout), board_(board) {}
  TGxCIS::Set GetLinkColumns() override { return {}; }

  void DrawPane0(ToPict& pane) override {
    DrawCells(pane, TitleCells(board_.underlying_, board_.product_, board_.MonthNumber()));
  }
  void DrawPane1(ToPict& pane) override { pane.Tabular.SetColumns(ColumnWidths(), 1, false, 1); }
  void DrawPane2(ToPict& pane) override {
    RefreshPage();
    pane.Tabular.PaintAll();
  }
  void DrawPane3(ToPict& pane) override { DrawChart(pane, kCall); }
  void DrawPane4(ToPict& pane) override { DrawChart(pane, kPut); }
  void DrawPane5(ToPict& pane) override { DrawAxis(pane); }
  void DrawPane6(ToPict& pane) override { DrawAxis(pane); }
  void DrawPane7(ToPict& pane) override { DrawDepthPane(pane, kCall); }
  void DrawPane8(ToPict& pane) override { DrawDepthPane(pane, kPut); }

  void CellTextPane1(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    info.F_sText = ColumnCaption(cell.Column);
    info.F_iFontColor = cell.Column % 2 ? ui::kLime : ui::kYellow;
    info.F_bHAlign = Cell::kRight;
  }

  void CellTextPane2(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    const Row* const row = board_.RowAt(cell.Item);
    const Entry entry = row ? EntryAt(*row, cell.Column) : Entry{};
    cell.Pane.ClearArea(info.F_rRect);
    info.F_sText = entry.text.empty() ? kOwnerDraw : entry.text;
    info.F_iFontColor = entry.font;
    info.F_iBackColor = entry.back.value_or(cell.Pane.BackColor());
    info.F_bHAlign = cell.Column == kStrikeColumn ? Cell::kCentre : Cell::kRight;
    cell.Pane.SetCanvasFontHeight(0.85f);  // prices of five characters keep a gap between them
  }

  void DoScrolled(PaneEvent& event) override {
    if (event.PaneIndex != kTable) return;
    RefreshPage();
    event.Pane.Tabular.PaintAll();
  }

  void DoCurrentChanged(PaneEvent& event) override {
    if (event.PaneIndex == kTable) Layout.RefreshPanes({kCallChart, kPutChart, kCallDepth, kPutDepth});
  }

  void DoCellMouseDown(PaneEvent& event) override {
    if (event.PaneIndex == kTable) event.Pane.Tabular.SetItemIndex(event.Item);
  }
  void DoCellMouseMove(PaneEvent& event) override { DoCellMouseDown(event); }

  void DoMouseDown(PaneEvent& event) override {
    Tleh0110::DoMouseDown(event);
    if (event.Mouse.button != ui::kLeftButton || !IsOnButton(event)) return;
    if (event.PaneIndex != kTitle)
      board_.OpenTrend(event.PaneIndex == kCallAxis ? kCall : kPut);
    else if (Hits(event, kMonthBox))
      board_.SelectMonth();
    else
      board_.SelectUnderlying();
  }

  void DoMouseMove(PaneEvent& event) override {
    if (event.PaneIndex == kTitle || event.PaneIndex == kCallAxis || event.PaneIndex == kPutAxis)
      event.Pane.SetCursor(IsOnButton(event) ? ui::Cursor::Hand : ui::Cursor::Default);
  }

  void DoDblClick(PaneEvent& event) override {
    if (event.PaneIndex == kCallChart || event.PaneIndex == kPutChart)
      board_.OpenTrend(event.PaneIndex == kCallChart ? kCall : kPut);
    if (event.PaneIndex != kTable) return;
    const int puts = event.Pane.Tabular.GetCellRect(0, FirstColumn(kPut)).left;
    board_.OpenTrend(event.Pane.MousePoint().x < puts ? kCall : kPut);
  }

 private:
  static bool IsOnButton(const PaneEvent& event) {
    if (event.PaneIndex == kTitle) return Hits(event, kMonthBox) || Hits(event, kProductBox);
    return (event.PaneIndex == kCallAxis || event.PaneIndex == kPutAxis) && Hits(event, kEnlargeBox);
  }

  void RefreshPage() {
    const TQDTabular& table = board_.Table();
    for (int item = table.GetTopIndex(); item <= table.GetLastOnPage() && board_.RowAt(item); ++item)
      for (Quote& quote : board_.chain_.rows[static_cast<std::size_t>(item)].sides) quote.Refresh();
  }

  // A copy with the quote of now: the table may be painted after these panes.
  Row FreshRow(Side side) const {
    Row row = board_.CurrentRow() ? *board_.CurrentRow() : Row{};
    row.sides[side].Refresh();
    return row;
  }

  void DrawChart(ToPict& pane, Side side) {
    if (const Row row = FreshRow(side); !row.sides[side].symbol.empty()) DrawDay(pane, row.sides[side]);
  }

  void DrawDepthPane(ToPict& pane, Side side) {
    const Row row = FreshRow(side);
    DrawCells(pane, WithFont(0.9f, DepthCells(row, side, LoadDepth(row.sides[side].symbol), board_.underlying_)));
  }

  TfrmFunc011120& board_;
};

ToLO* TfrmFunc011120::CreateLO() { return ui::New<Tlo011120>(*this); }
std::unique_ptr<ToLEH> TfrmFunc011120::CreateLEH() { return std::make_unique<Tleh011120>(*this); }
