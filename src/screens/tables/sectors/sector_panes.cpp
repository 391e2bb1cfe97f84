#include "screens/tables/sectors/sector_panes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "chart/renderers/draw_primitives.h"
#include "foundation/text/utility_text.h"
#include "screens/base/Screen.h"
#include "screens/base/cells/cell_text.h"
#include "screens/tables/sectors/sector_shares.h"

namespace {

using enum align::Horizontal;

std::string TwoDecimals(float value) { return HasValue(value) ? TGxU::FormatByCode(kTwoDecimals, value) : ""; }
std::string Amount(float value) { return HasValue(value) ? TwoDecimals(std::abs(value)) : ""; }

struct SectorLayout : ToLO {
  SectorLayout(TfrmFunc& screen, int sectors) : ToLO(screen), lines(static_cast<float>(std::max(1, sectors))) {}
  const float lines;
};

// What both screens do with a list of sectors and the bar charts beside it.
class SectorHandler : public Tleh010400 {
 public:
  SectorHandler(TfrmFunc010400& screen, int list, std::vector<int> charts)
      : Tleh010400(screen, *screen.Layout), list_(list), charts_(std::move(charts)) {}

  // None of the panes is what it is in a plain table.
  ToPict* GetMainPane() override { return nullptr; }
  TGxCIS::Set GetHeaderPanes() override { return {}; }
  TGxCIS::Set GetGridLinePanes() override { return {}; }
  void DrawPane1(ToPict&) override {}
  void DrawPane2(ToPict&) override {}
  void DoCellText(PaneEvent& event) override {
    if (HasCells(event.PaneIndex)) Tleh010400::DoCellText(event);
  }
  virtual bool HasCells(int pane) const = 0;

  void DoCurrentChanged(PaneEvent& event) override {
    if (event.PaneIndex == list_) MarkCurrentRow();
  }
  void DoAfterPaint(PaneEvent&) override { MarkCurrentRow(); }
  void DoMouseDown(PaneEvent& event) override {
    ToLEH::DoMouseDown(event);
    const int count = Screen.RecordCount();
    if (count < 1 || std::ranges::count(charts_, event.PaneIndex) == 0) return;
    const int row = count - RoundToInteger(event.Pane.Coord.PixelToY(event.Mouse.y) + 0.5);
    DoCellClick(List(), std::clamp(row, 0, count - 1));
  }

 protected:
  ToPict& List() const { return *Layout.GetPane(list_); }
  int CurrentRow() const { return List().Tabular.GetItemIndex(); }
  float MarketValue(int slot) const {
    TrResultHeader* const header = HeaderOf(Screen.Result);
    return header ? static_cast<float>(header->At<F32>(kMarketValuesAt + sizeof(F32) * slot)) : kNoValue;
  }

  void SetUpList(ToPict& pane, const TArrayOfSingle& widths) {
    const int count = Screen.RecordCount();
    int row = CurrentRow();
    if (&pane == &List() && count > 0 && Screen.CFR_ItemIndex >= 0) row = std::exchange(Screen.CFR_ItemIndex, -1);
    pane.Tabular.SetColumns(widths, 1, false, count, TQDTabular::ToPage, 0, row < count ? row : 0);
  }

  virtual void MarkCurrentRow() {
    const int count = Screen.RecordCount();
    for (const int chart : charts_) {
      ToPict& pane = *Layout.GetPane(chart);
      const ui::Rect area = pane.Grid.GetRect();
      if (count > 0) pane.HorzLine.SetPosition(area.top + area.Height() * (CurrentRow() + 1) / count - 1);
      pane.HorzLine.SetVisible(count > 0);
    }
  }

  void DrawBars(ToPict& pane, int slot, float market, int margin_pixels) {
    const int count = Screen.RecordCount();
    if (count < 1) return;
    TArrayOfSingle values;
    for (int i = 0; i < count; ++i) values.push_back(Screen.RecordAt(i)->Values[slot]);
    values.push_back(market);
    const int room = std::max(1, pane.ClientRect().Width() - margin_pixels);
    const ValueRange range = RangeOfBars(values, static_cast<float>(margin_pixels) / static_cast<float>(room));
    TQDCoord& world = pane.Coord;
    world.SetWorldRect(range.low, 0, range.high, static_cast<float>(count));
    const double gap = world.YPixelsToUnits(2);
    for (int i = 0; i < count; ++i)
      if (const float value = values[static_cast<std::size_t>(i)]; HasValue(value))
        world.FillRectWorld(TGxU::ColorOfChange(value), 1, 0, count - i - 1 + gap, value, count - i - gap);
    world.SetPen(ui::kSilver, 1, ui::PenStyle::Solid, ui::Mode::Copy);
    world.DrawLine(0, 0, 0, count);
    if (!HasValue(market)) return;
    world.SetPenBrush(ui::kYellow, 1, ui::PenStyle::Dot, ui::Mode::Xor, pane.BackColor(), ui::BrushStyle::Clear);
    world.DrawLine(market, 0, market, count);
    world.SetPenBrush(ui::kSilver, 1, ui::PenStyle::Solid, ui::Mode::Copy, pane.BackColor(), ui::BrushStyle::Solid);
  }

  struct Cell {
    std::string text;
    ui::Color color;
    int align;
  };
  static void Show(Cell cell, TrTextRectInfo& info) {
    info.F_sText = std::move(cell.text);
    info.F_iFontColor = cell.color;
    info.F_bHAlign = static_cast<std::uint8_t>(cell.align);
  }

 private:
  const int list_;
  const std::vector<int> charts_;
};

// ---- Comparison

struct TLo010103 : SectorLayout {
  using SectorLayout::SectorLayout;
  TarDIMRC GetLayoutTable() const override {
    return {{14, 0, 12, 1, 10, 1}, {14, 1, 12, 24, 10, lines}, {0, 0, 14, 1, 14, 1}, {0, 1, 14, 24, 14, lines},
            {26, 0, 14, 1, 14, 1}, {26, 1, 14, 24, 14, lines}, kProgressPlace};
  }
  void SetTableBorders() override {
    for (const int pane : {kComparisonList, 3, 4, 5}) GetPane(pane)->Border.SetStyle(TQDBorder::Double);
    for (const int pane : {2, 4}) GetPane(pane)->SetBackColor(ui::kSilver);
    GetPane(0)->SetBackColor(ui::kMaroon);
    for (const int pane : {0, kComparisonList}) GetPane(pane)->Border.SetColor(GetPane(pane)->BackColor());
    GetPane(kComparisonList)->Marker.SetVisible(true);
    GetPane(kComparisonList)->SetCursor(ui::Cursor::Hand);
  }
};

class Tleh010103 : public SectorHandler {
 public:
  explicit Tleh010103(TfrmFunc010400& screen) : SectorHandler(screen, kComparisonList, {3, 5}) {}
  bool HasCells(int pane) const override { return pane == kComparisonList; }

  void DrawPane0(ToPict& pane) override { DrawHeading(pane, pane.Grid.GetRect(), "　類股比較圖　", ui::kWhite); }
  void DrawPane1(ToPict& pane) override { SetUpList(pane, {2.5, 0.5, 4, 2.5, 0.5}); }
  void DrawPane2(ToPict& pane) override { DrawHeading(pane, pane.Grid.GetRect(), "成交價增減幅度", kBarColor); }
  void DrawPane3(ToPict& pane) override { DrawBars(pane, 0, MarketValue(0), kMargin); }
  void DrawPane4(ToPict& pane) override {
    DrawHeading(pane, pane.Grid.GetRect(), "成交值增減幅度", kBarColor);
    if (const TrDateW day = TGxDTU::DateWordOf(Screen.Param.DateEnd); TGxUnionDate::IsValidDate(day))
      DrawHeading(pane, pane.Grid.GetBoxRect(11, 0, 3, 1), TGxUnionDate::FormatDate(day, Gateway::GetRangeDateFormat()),
                  kBarColor);
  }
  void DrawPane5(ToPict& pane) override { DrawBars(pane, 1, MarketValue(1), kMargin); }

  void CellTextPane1(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    const TrKovaFile* const row = Screen.RecordAt(cell.Item);
    if (!row) return;
    const float value = row->Values[cell.Column < 2 ? 0 : 1];
    if (cell.Column == 2)
      Show({row->Info.Name.str(), cell.Item == CurrentRow() ? ui::kRed : ui::kYellow, kCentre}, info);
    else if (cell.Column == 0 || cell.Column == 3)
      Show({TwoDecimals(value), TGxU::ColorOfChange(value), kRight}, info);
    else
      Show({HasValue(value) ? "%" : "", ui::kSilver, kCentre}, info);
  }

 private:
  static constexpr int kMargin = 10;
  static void DrawHeading(ToPict& pane, const ui::Rect& box, std::string text, ui::Color color) {
    pane.SetCanvasFontHeight(1);
    pane.Coord.DrawTextRect(pane.MakePaneTextRectInfo(box, std::move(text), color));
  }
};

// ---- Turnover

constexpr int kChangeList = 7;
constexpr ui::Color kRankColors[kNamedSlices + 1] = {ui::kRed, ui::kAqua,   ui::kLime, ui::kFuchsia,
                                                     0xFFCC00, ui::kYellow, kSkyBlue,  ui::kTeal};

struct TLo010104 : SectorLayout {
  using SectorLayout::SectorLayout;
  TarDIMRC GetLayoutTable() const override {
    return {{0, 0, 40, 1, 40, 1},   {0, 1, 28, 24, 28, 28},     {28, 1, 12, 24, 12, 28},
            {0, 1, 15, 1.5, 10, 1}, {0, 2.5, 16, 22.5, 15, 23}, {16, 1, 12, 24, 12, lines},
            {28, 1, 8, 24, 8, 28},  {36, 1, 4, 24, 4, lines},   kProgressPlace};
  }
  void SetTableBorders() override {
    GetPane(0)->SetBackColor(kBarColor);
    for (const int pane : {1, 2}) GetPane(pane)->Border.SetStyle(TQDBorder::Double);
    for (int inner = 3; inner <= kChangeList; ++inner) {
      ToPict& pane = *GetPane(inner);
      pane.Border.SetStyle(TQDBorder::None);
      pane.SetBounds(TGxDRAW::InflateRectCopy(pane.Bounds(), -4, -4));
      pane.BringToFront();
    }
    GetPane(kTurnoverList)->SetCursor(ui::Cursor::Hand);
  }
};

class Tleh010104 : public SectorHandler {
 public:
  explicit Tleh010104(TfrmFunc010400& screen) : SectorHandler(screen, kTurnoverList, {6}) {}
  bool HasCells(int pane) const override {
    return pane == 0 || pane == 3 || pane == kTurnoverList || pane == kChangeList;
  }
  void DoCellMouseDown(PaneEvent& event) override {
    if (event.PaneIndex == kTurnoverList || event.PaneIndex == kChangeList) DoCellClick(List(), event.Item);
  }

  void DrawPane3(ToPict& pane) override { pane.Tabular.SetColumns({4.2f, 3, 2}, 1, false, 1); }
  void CellTextPane3(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    const Cell cells[] = {{"成交總值", ui::kAqua, kRight},
                          {TwoDecimals(MarketValue(turnover_slots::kTurnover)), ui::kLime, kRight},
                          {"億元", ui::kAqua, kLeft}};
    if (cell.Column < std::ssize(cells)) Show(cells[cell.Column], info);
  }

  void DrawPane4(ToPict& pane) override {
    const ui::Rect disc = TGxDRAW::InflateRectCopy(pane.ClientRect(), -1, -1);
    const auto point = [&](double percent, double radius) {
      const double angle = percent * std::numbers::pi / 50;
      return ui::Point{disc.left + RoundToInteger(disc.Width() * (1 + radius * std::cos(angle)) / 2),
                       disc.top + RoundToInteger(disc.Height() * (1 - radius * std::sin(angle)) / 2)};
    };
    std::vector<PieSlice> slices = PieSlices(RowsOf(Screen.Result));
    // Between two equal points a slice would be the whole disc.
    std::erase_if(slices, [&](const PieSlice& s) { return s.to - s.from < 50 && point(s.from, 1) == point(s.to, 1); });
    ui::Canvas& canvas = pane.canvas;
    canvas.pen = {ui::kSilver, 2};
    for (const PieSlice& slice : slices) {
      canvas.brush = {kRankColors[slice.rank], slice.rank % 2 ? ui::BrushStyle::DiagCross : ui::BrushStyle::Cross};
      canvas.Pie(disc, point(slice.from, 1), point(slice.to, 1));
    }
    canvas.brush = {pane.BackColor(), ui::BrushStyle::Clear};
    canvas.Ellipse(disc);
    pane.SetCanvasFontHeight(1);
    const int half = canvas.font.height / 2 + 1;
    for (const PieSlice& slice : slices) {
      if (slice.rank == kNamedSlices) continue;
      const ui::Point at = point((slice.from + slice.to) / 2, 0.8);
      pane.Coord.DrawTextRect(pane.MakePaneTextRectInfo({at.x - half, at.y - half, at.x + half, at.y + half},
                                                        std::to_string(slice.rank + 1), ui::kWhite));
    }
  }

  void DrawPane5(ToPict& pane) override { SetUpList(pane, {0.5, 4, 2.5, 2, 2.2f, 0.8f}); }
  void CellTextPane5(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    const TrKovaFile* const row = Screen.RecordAt(cell.Item);
    if (!row) return;
    const ui::Color color = kRankColors[std::min(cell.Item, kNamedSlices)];
    const Cell cells[] = {{cell.Item < kNamedSlices ? std::to_string(cell.Item + 1) : "", color, kRight},
                          {row->Info.Name.str(), color, kCentre},
                          {Amount(row->Values[turnover_slots::kTurnover]), ui::kYellow, kRight},
                          {"億元", ui::kTeal, kLeft},
                          {Amount(row->Values[turnover_slots::kShare]), ui::kLime, kRight},
                          {"%", ui::kTeal, kCentre}};
    ShowListCell(cell, cells, info);
  }

  void DrawPane6(ToPict& pane) override { DrawBars(pane, turnover_slots::kTurnover, kNoValue, 0); }

  void DrawPane7(ToPict& pane) override { SetUpList(pane, {0.6f, 2.5, 0.9f}); }
  void CellTextPane7(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    const TrKovaFile* const row = Screen.RecordAt(cell.Item);
    if (!row) return;
    const float change = row->Values[turnover_slots::kChange];
    const ui::Color color = TGxU::ColorOfChange(change);
    const Cell cells[] = {{!HasValue(change) || change == 0 ? ""
                           : change > 0                     ? "↑"
                                                            : "↓",
                           color, kCentre},
                          {Amount(change), color, kRight},
                          {"%", ui::kTeal, kCentre}};
    ShowListCell(cell, cells, info);
  }

 private:
  void MarkCurrentRow() override {
    SectorHandler::MarkCurrentRow();
    TQDTabular& changes = Layout.GetPane(kChangeList)->Tabular;
    if (changes.GetItemIndex() != CurrentRow()) changes.SetItemIndex(CurrentRow());
  }
  void ShowListCell(const TrCellTextEvent& cell, std::span<const Cell> cells, TrTextRectInfo& info) const {
    if (cell.Column >= std::ssize(cells)) return;
    Show(cells[static_cast<std::size_t>(cell.Column)], info);
    if (cell.Item == CurrentRow()) info.F_iFontColor = ui::kWhite;
  }
};

}  // namespace

ToLO* MakeComparisonLayout(TfrmFunc& screen, int sectors) { return ui::New<TLo010103>(screen, sectors); }
ToLO* MakeTurnoverLayout(TfrmFunc& screen, int sectors) { return ui::New<TLo010104>(screen, sectors); }
std::unique_ptr<ToLEH> MakeComparisonHandler(TfrmFunc010400& screen) { return std::make_unique<Tleh010103>(screen); }
std::unique_ptr<ToLEH> MakeTurnoverHandler(TfrmFunc010400& screen) { return std::make_unique<Tleh010104>(screen); }
