#include "screens/chart/panes/ChartPane.h"

#include <numeric>

#include "application/TolStkGrpMgr.h"
#include "application/series/bar_search.h"
#include "chart/renderers/TGxDRAW.h"
#include "chart/renderers/bar_dates.h"
#include "chart/renderers/bar_plot.h"
#include "dialogs/ToDlgUtil.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxPRD.h"
#include "indicators/catalogue/TGxKOVAU.h"
#include "indicators/catalogue/ToParamMgr.h"
#include "indicators/catalogue/TolIdxInfo.h"
#include "screens/base/Screen.h"
#include "screens/base/cells/cell_text.h"
#include "screens/base/securities.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/drawing/DrawingTools.h"
#include "screens/chart/panes/pane_paint.h"
#include "screens/chart/series/pane_series.h"

ChartPane::ChartPane(Tlo0108& layout, int index, const TrDispInfo& record)
    : Index(index),
      Chart(*layout.GetPane(3 * index + 2)),
      Scale(*layout.GetPane(3 * index + 3)),
      Values(*layout.GetPane(3 * index + 4)),
      Record(record),
      layout_(layout),
      drawings_(Chart.Graphs, *this) {
  Record.NeedsCalculation = true;
  DrawingTools& tools = layout.Tools();
  Chart.events[PaneEvent::OnDrawContent] = [this](PaneEvent&) { DrawPane(); };
  Chart.events[PaneEvent::OnAfterPaint] = [this, &tools](PaneEvent&) { tools.PaneRepainted(*this); };
  Chart.events[PaneEvent::OnMouseDown] = [this, &tools](PaneEvent& e) { tools.PaneMouseDown(*this, e.Mouse); };
  Chart.events[PaneEvent::OnMouseMove] = [this, &tools](PaneEvent& e) { tools.PaneMouseMove(*this, e.Mouse); };
  Chart.events[PaneEvent::OnMouseUp] = [this, &tools](PaneEvent& e) { tools.PaneMouseUp(*this, e.Mouse); };
  Chart.events[PaneEvent::OnDblClick] = [&tools](PaneEvent&) { tools.SetCursorMode(!tools.IsCursorMode()); };
  Scale.events[PaneEvent::OnDrawContent] = [this](PaneEvent&) { DrawScale(); };
  Scale.events[PaneEvent::OnMouseDown] = [this](PaneEvent&) { layout_.SetActiveChart(Index); };
  // The value window lies over the chart, and lets the drawing tools through.
  const auto on_chart = [this, &tools](void (DrawingTools::*handle)(ChartPane&, const ui::Mouse&)) {
    return [this, &tools, handle](PaneEvent& e) {
      if (!tools.HasTool()) return;
      ui::Mouse mouse = e.Mouse;
      mouse.x += Values.Bounds().left - Chart.Bounds().left;
      mouse.y += Values.Bounds().top - Chart.Bounds().top;
      (tools.*handle)(*this, mouse);
    };
  };
  Values.events[PaneEvent::OnMouseDown] = on_chart(&DrawingTools::PaneMouseDown);
  Values.events[PaneEvent::OnMouseMove] = on_chart(&DrawingTools::PaneMouseMove);
  Values.events[PaneEvent::OnMouseUp] = on_chart(&DrawingTools::PaneMouseUp);
  Values.events[PaneEvent::OnDrawContent] = [this](PaneEvent&) { DrawValueWindow(); };
  Values.events[PaneEvent::OnCellText] = [this](PaneEvent& e) { FillValueCell(e, *e.Info); };
  Values.BringToFront();
}

// The elements stay for the next layout.
ChartPane::~ChartPane() {
  for (ToPict* element : {&Chart, &Scale, &Values}) element->events = {};
  slots_ = {};  // drawings that find no bar are not erased, and so ask for nothing
  Chart.Graphs.Clear();
  Chart.OverlayGraphs.Clear();
}

// ---- What it shows

std::string ChartPane::Code() const { return Trim(Record.Id()); }

void ChartPane::SetSecurity(const std::string& code) {
  if (code != Code()) DataChanged();
  Record.SecuId.set(code);
  Record.ShownId.set(code);
  Record.SecuName.set(KOVA().Groups().GetStkName(code));
  Record.ShortSecuName.set("");  // it would stand in for a code without a name
  Record.IsStock = KOVA().Groups().IsStock(code);
}

void ChartPane::LoadIndicator(int period, int indicator) {
  const std::string code = Code();
  const TrDispInfo before = std::exchange(Record, KOVA().Params().GetParam(period, indicator));
  Record.BrokerId = before.BrokerId;
  Record.BrokerName = before.BrokerName;
  SetSecurity(code);
  RecordChanged();
}

void ChartPane::RecordChanged() {
  std::ranges::copy(KOVA().Params().GetColours(Record.IdxNumber), Record.Colors);
  look_ = PaneLook::Of(Record);
  quick_lines_ = {};
  DataChanged();
}

void ChartPane::DataChanged() {
  marks_.Forget();
  drawings_.Doubt();
  distribution_.reset();
  NeedsCalculation();
}

void ChartPane::NeedsCalculation() {
  Record.NeedsCalculation = true;
  NeedsRange();
}

void ChartPane::NeedsRange() {
  has_range_ = false;
  for (ToPict* element : {&Chart, &Scale, &Values}) element->Invalidate();
}

std::string_view ChartPane::Refusal() const {
  const int period = Record.PeriodIndex;
  const bool index = Code() == kWeightIndexId, stock = Record.IsStock;
  enum { kIndexOnly, kStocksOnly, kFuturesOnly, kWeeksOnly, kNotForIndex, kIndexAndStocks, kMinutesOnly = 8 };
  switch (Record.IdxNumber == 16 ? kIndexAndStocks : KOVA().IdxInfos().GetCheckType(Record.IdxNumber)) {
    case kIndexOnly:
      return index ? "" : " 僅提供加權指數使用";
    case kStocksOnly:
      return stock ? "" : " 僅提供個股使用";
    case kFuturesOnly:
      return KOVA().Groups().IsFutures(Code()) ? "" : " 僅提供期貨商品使用";
    case kWeeksOnly:
      return period == 1 ? "" : " 僅提供週線分析";
    case kNotForIndex:
      return index ? " 不提供加權指數使用" : "";
    case kIndexAndStocks:
      return index || stock ? "" : " 僅提供加權及個股使用";
    case kMinutesOnly:
      return TGxPRD::IsDayWeekMonth(period) ? " 僅提供分線分析" : "";
    default:
      return "";
  }
}

bool ChartPane::DrawsLine(int item) const {
  return !Record.HiddenItems.Has(item) && (layout_.Child.Record.F0108_ONOFF_F5 || !Record.AverageItems.Has(item));
}

// ---- Numbers

// The notice is a window and takes the keys, so a line that has proved quick goes without it.
bool ChartPane::CalculateWithNotice(int item, const std::function<void()>& work) {
  constexpr int kNoticeable = 100;  // milliseconds
  std::optional<ToDlgUtil::ProgressMessage> notice;
  if (!quick_lines_.Has(item) && !ToDlgUtil::IsProgressMessageShown() &&
      KOVA().settings.user.GetBool("F8CalcProgress", true))
    notice.emplace(look_.names[item] + " 計算中...", &layout_.Child);
  const std::int64_t start = Clock::Ticks();
  work();
  Clock::Ticks() - start < kNoticeable ? quick_lines_.Add(item) : quick_lines_.Remove(item);
  return notice.has_value();
}

const PaneSlots& ChartPane::Slots() {
  if (!std::exchange(Record.NeedsCalculation, false)) return slots_;
  TrDispInfo asked = Record;
  if (!Refusal().empty()) asked.ItemCount = kFirstLine;  // the title line still needs the bars
  bool interrupted = false;
  CalcPaneSeries(slots_, layout_.Store, asked, look_, layout_.Window().Bars(),
                 [&](int item, const std::function<void()>& work) { interrupted |= CalculateWithNotice(item, work); });
  // While a notice comes up, scale, value window and title line are painted from slots that are only half filled.
  if (interrupted) layout_.RepaintPanes();
  return slots_;
}

PaneSlots ChartPane::SlotsBetween(int newer, int older) {
  const BarWindow view = layout_.Window().Bars();
  PaneSlots slots = Slots();
  BarWindow bars = view;  // a total begins at the oldest of them
  bars.start = std::min(view.start, newer);
  bars.count = std::max(view.Last(), older) - bars.start + 1;
  if (bars.count > view.count) CalcPaneSeries(slots, layout_.Store, Record, look_, bars);
  for (TArrayOfSingle& slot : slots) {
    slot.resize(older - bars.start + 1, kNoValue);
    slot.erase(slot.begin(), slot.begin() + (newer - bars.start));
  }
  return slots;
}

BarInView ChartPane::CursorBar() { return {Record, Slots(), layout_.Window().cursor - layout_.Window().first}; }
const TArrayOfSingle& ChartPane::Dates() const { return layout_.Store.Dates(Code(), Record.PeriodIndex); }

RangeInput ChartPane::Input() {
  return {Slots(),
          look_,
          layout_.Window().Bars(),
          Chart.ClientRect().Height(),
          Chart.Grid.Rows(),
          GetScaleMode(),
          layout_.Child.Record.Chart.ScaleStep,
          GetPriceGrid()};
}

void ChartPane::Measure() {
  if (IsReady()) return;
  CalcPaneRange(Record, Input());
  SetWorld(Chart, Record, GetScaleMode());
  has_range_ = true;
}

bool ChartPane::IsLogScale() const { return TGxKOVAU::IsValidRecord(Record, GetScaleMode()); }
int ChartPane::BarToX(int bar) const { return layout_.Window().Bars().BarToX(bar, Chart.ClientRect().Width()); }

int ChartPane::PriceToY(float price) {
  Measure();
  return Chart.Coord.YToPixel(price, IsLogScale());
}

float ChartPane::YToPrice(int y) {
  Measure();
  return Chart.Coord.GetYScale() > 0 ? static_cast<float>(Chart.Coord.PixelToY(y, IsLogScale())) : kNoValue;
}

float ChartPane::StepPrice(float price, int steps) {
  const bool prices = Record.MainVisible && !Record.MainOwnScale && IsPriceScaled(Record.MainChartType);
  const std::optional<float> next = prices ? ::StepPrice(Code(), price, steps) : std::nullopt;
  return next ? *next : YToPrice(PriceToY(price) - steps);
}

PaneDrawings& ChartPane::Drawings() {
  Measure();
  drawings_.Follow(DrawingFileName(Record), ReferenceSlots());
  return drawings_;
}

// ---- For the drawings

int ChartPane::XToBar(int x) const { return layout_.Window().Bars().XToBar(x, Chart.ClientRect().Width()); }
int ChartPane::GetBarWidth() const { return layout_.Window().BarWidth(); }
int ChartPane::GetLeftPosition() const { return layout_.Window().Oldest(); }
int ChartPane::GetShownCount() const { return layout_.Window().Count(); }
int ChartPane::GetFirstIndex() const { return layout_.Window().first; }
bool ChartPane::GetScaleMode() const { return layout_.Child.Record.IsLnK; }
TGxSTKPRC::Grid ChartPane::GetPriceGrid() const { return PriceGridOf(Code()); }

std::optional<int> ChartPane::FindBar(PackedDateTime when) const {
  if (slots_[kDateSlot].empty()) return {};
  const TArrayOfSingle& dates = Dates();
  if (dates.empty() || IsLater(dates.back(), when)) return {};  // its bar has left the history
  const int bar = FindDate(dates, when, Nearest::Newer);
  return bar < 0 ? std::nullopt : std::optional(bar);
}

PackedDateTime ChartPane::DateOfBar(int position) const {
  return slots_[kDateSlot].empty() ? kNoValueBits : BarDates{Dates()}.At(position);
}

bool ChartPane::CalcSeries(TArrayOfSingle& series, const TrCalcParam& request) const {
  series = Gateway::GetArrayOfData(request);
  return !series.empty();
}

// ---- Painting

void ChartPane::ShowActive(bool active) {
  for (ToPict* element : {&Chart, &Scale}) element->Border.SetColor(active ? ui::kYellow : ui::kGreen);
  Scale.Invalidate();
}

void ChartPane::PlacePriceLine() {
  const float price = layout_.CursorPrice();
  Chart.HorzLine.SetPosition(HasValue(price) ? PriceToY(price) : -1);
}

void ChartPane::DrawPane() {
  const TrChildForm& options = layout_.Child.Record;
  Drawings();
  const std::string_view refusal = Refusal();
  const bool with_notes = options.F0108_ONOFF_FX && Record.PeriodIndex == 0 && Record.IdxNumber == 0;
  marks_.Place(Chart.OverlayGraphs, *this, with_notes ? Code() : "", Dates());
  Chart.Graphs.SetVisible(refusal.empty());
  if (!refusal.empty()) return DrawRefusal(Chart, refusal, layout_.CaptionSize());
  if (IsDistribution(Record.IdxNumber)) return DrawDistribution();

  PaintPane(Chart, Record, Input(), {options.F0108_ONOFF_F4, options.F0108_ONOFF_F5});
  const bool by_security = layout_.Screen.FuncType == kMultiChartScreen;
  const bool linear_candles = Record.MainChartType == GT_KLINE && !IsLogScale();
  DrawPaneCaption(
      Chart, layout_.CaptionSize(), Record.PeriodIndex,
      by_security ? ChartCell{Record.Name()} : ChartCell{look_.caption + (linear_candles ? "(等比)" : ""), ui::kAqua},
      layout_.Store.Adjusted() && TGxPRD::IsDaily(Record.PeriodIndex));
  if (this == &layout_.Active() && layout_.Tools().IsCursorMode()) PlacePriceLine();
}

// Of the cursor's day, or of as many bars as the window has up to it.
void ChartPane::DrawDistribution() {
  const TArrayOfSingle& dates = Dates();
  const int newest = layout_.Window().cursor, count = Record.MainChartType == GT_PRESSURE ? GetShownCount() : 1;
  if (newest < 0 || newest >= std::ssize(dates)) return;
  const auto day = [&](int bar) {
    return TGxDTU::DateWordOf(AsDateTime(dates[std::min<std::size_t>(bar, dates.size() - 1)]));
  };
  const TrDateW first = day(newest + count - 1), last = day(newest);
  if (!distribution_ || distribution_->first != first || distribution_->last != last)
    distribution_ = {first, last, KOVA().GetPriceVolume(Code(), first, last)};
  const PriceVolume& traded = distribution_->traded;
  const std::string days =
      TGxUnionDate::DateRangeToText(TGxDTU::PackDateTime(traded.first, 0), TGxDTU::PackDateTime(traded.last, 0), 0);
  DrawPqlChart(Chart, traded, look_.caption + ' ' + days, layout_.CaptionSize());
}

void ChartPane::DrawScale() {
  Measure();
  if (!Refusal().empty()) return;
  const float price = Chart.HorzLine.Visible() ? layout_.CursorPrice() : kNoValue;
  DrawScaleLabels(Scale, Chart, Record, IsLogScale(), price);
}

// ---- The value window

std::string ChartPane::CursorTime() const {
  const float date = At(Dates(), layout_.Window().cursor);
  return HasValue(date) ? Gateway::BarDateTimeText(Code(), Record.PeriodIndex, AsDateTime(date)) : "";
}

void ChartPane::TellOwnTime() {
  const ChartPane& active = layout_.Active();
  const bool same_bars = Code() == active.Code() && Record.PeriodIndex == active.Record.PeriodIndex;
  std::string time = same_bars ? "" : CursorTime();
  if (time == active.CursorTime()) time.clear();
  if (time == own_time_) return;
  std::swap(time, own_time_);
  if (time.empty() != own_time_.empty()) SizeValueWindow();
  Values.Invalidate();
}

int ChartPane::ValueRows() const {
  const int lines = ValueLines();
  return lines > 0 && !own_time_.empty() ? lines + 1 : lines;
}

int ChartPane::ValueLines() const {
  if (IsDistribution(Record.IdxNumber)) return 0;
  return std::min(ToParamMgr::ItemCellCount(Record), LinesEnd(Record) - kFirstLine);
}

// Texts shrink to fit their cells; a long name widens its column before it becomes too small to read.
TArrayOfSingle ChartPane::ValueColumns() const {
  constexpr float kLeastCellsOfACharacter = 0.75f, kWidestName = 8;
  TArrayOfSingle widths = ValueWindowWidths(Record.IdxNumber);
  for (int item = kFirstLine; item < kFirstLine + ValueLines(); ++item) {
    const float needed = kLeastCellsOfACharacter * static_cast<float>(Columns(look_.names[item])) / 2;
    widths[kLineNameColumn] = std::max(widths[kLineNameColumn], std::min(needed, kWidestName));
  }
  return widths;
}

void ChartPane::SizeValueWindow() {
  constexpr float kPadding = 8;  // pixels for each cell
  const TArrayOfSingle widths = ValueColumns();
  const int rows = std::max(1, ValueRows());
  const float columns = std::accumulate(widths.begin(), widths.end(), 0.0f);
  const ui::Rect room = Chart.Bounds();
  const int width = RoundToInteger(columns * (Chart.Grid.GetCellWidth() + kPadding)) + (rows == 1 ? 2 : 0);
  const int height = RoundToInteger(rows * (Chart.Grid.GetCellHeight() + kPadding)) + (rows == 1 ? 2 : 0);
  // It keeps below the pane's caption for as long as its own rows can be read.
  const int below_caption = room.Height() - 6 - CaptionHeight(Chart, layout_.CaptionSize());
  const int highest = std::min(room.Height() - 4, std::max(below_caption, rows * TGxDRAW::kReadableFont));
  Values.SetBounds(ui::Rect::Box(room.left, room.top, std::clamp(room.Width() - 4, 1, std::max(1, width)),
                                 std::clamp(highest, 1, std::max(1, height))));
  Values.Grid.SetSize(Values.Grid.Cols(), rows);
}

void ChartPane::DrawValueWindow() { Values.Tabular.SetColumns(ValueColumns(), 1, false, ValueRows()); }

void ChartPane::FillValueCell(const TrCellTextEvent& cell, TrTextRectInfo& info) {
  const int item = kFirstLine + cell.Item - (own_time_.empty() ? 0 : 1);
  const BarInView bar = CursorBar();
  const auto across = [&](const std::string& text, ui::Color color) {
    info.F_rRect.left = Values.Tabular.GetCellRect(cell.Item, 0).right;
    FillCell(info, {cell.Column == kValueColumn ? text : kOwnerDraw, color, ChartCell::kRight});
  };
  if (item < kFirstLine) return across(own_time_, ui::kYellow);
  if (const auto heading = item == kFirstLine ? ValueWindowHeading(bar) : std::nullopt)
    return across(*heading, LineColor(Record, item));
  constexpr int kGap = 3;  // pixels on both sides of the colour sample, which else reads as a stroke of the texts
  if (cell.Column == kParameterColumn) info.F_rRect.right = std::max(info.F_rRect.left, info.F_rRect.right - kGap);
  if (cell.Column == kLineNameColumn) info.F_rRect.left = std::min(info.F_rRect.right, info.F_rRect.left + kGap);
  if (cell.Column == kLineNameColumn && IsWideNameCode(Record.IdxItemIds[item]))
    info.F_rRect.left = Values.Tabular.GetCellRect(cell.Item, 0).right;
  FillCell(info, ValueCell(bar, look_, layout_.ValueWindowMode(), item, cell.Column));
}

void FillCell(TrTextRectInfo& info, const ChartCell& cell) {
  info.F_sText = cell.text;
  info.F_iFontColor = cell.color;
  info.F_bHAlign = cell.align;
  if (cell.back) info.F_iBackColor = *cell.back;
}
