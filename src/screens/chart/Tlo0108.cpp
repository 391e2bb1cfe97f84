#include "screens/chart/Tlo0108.h"

#include "chart/pane_arrangements.h"
#include "chart/renderers/draw_primitives.h"
#include "foundation/market/indicator_ids.h"
#include "screens/base/Screen.h"
#include "screens/chart/drawing/DrawingTools.h"
#include "screens/chart/panes/ChartPane.h"

namespace {

constexpr int kTitleElement = 0, kCornerElement = 1;
constexpr int kValueModes = 4;
constexpr ui::Color kMultiChartTitle = 0x3F0000;

}  // namespace

Tlo0108::Tlo0108(TfrmFunc& screen) : ToLO(screen), tools_(std::make_unique<DrawingTools>(*this)) {
  Child.Record.Chart.ScaleStep = 0;
}

Tlo0108::~Tlo0108() {
  OnPaneEvent = nullptr;
  panes_.clear();  // while their elements and the window are still there
}

// ---- Panes and their places

int Tlo0108::GetPaneCount() const { return TGxU::MarkSizeOf(arrangement_); }
TarDIMRC Tlo0108::GetLayoutTable() const { return ArrangementTable(arrangement_); }

void Tlo0108::SetPanes(int arrangement, const PaneRecords& records) {
  if (!panes_.empty()) Tools().SetDrawTool(DrawingTools::kNoTool);
  panes_.clear();
  arrangement_ = arrangement;
  FreePanesFrom(GetPaneCount());
  for (int i = 0; i < TGxDRAW::GetModePaneCount(arrangement); ++i)
    panes_.push_back(std::make_unique<ChartPane>(*this, i, records[i]));
  active_chart_ =
      Wrapped(Screen.FuncType == kMultiChartScreen ? Child.Record.Chart.ActivePane : active_chart_, ChartCount());
}

PaneRecords Tlo0108::Records() const {
  PaneRecords records{};
  for (const auto& pane : panes_) records[pane->Index] = pane->Record;
  return records;
}

void Tlo0108::ArrangePanes() {
  if (panes_.empty()) return;
  ToParam& user = KOVA().settings.user;
  const float caption_size = user.GetFloat("IdxNameSize", 1.5f);
  caption_size_ = HasValue(caption_size) ? std::clamp(caption_size, 0.5f, 10.0f) : 1.5f;
  const ui::Color back = user.GetBool("F8ColorDisplay") ? ui::kNavy : ui::kBlack;

  SetGridAndBorder(kArrangementColumns, kArrangementRows, ui::kGreen, TQDBorder::Double, true);
  const TarDIMRC table = GetLayoutTable();
  const auto place = [&](int element) {
    const TrDIMRC& row = table[element];
    const ui::Rect box = Grid.GetBoxRect(row.Left, row.Top, row.Width, row.Height);
    return ui::Rect::Box(box.left + 1, box.top + 1, std::max(1, box.Width() - 2), std::max(1, box.Height() - 2));
  };
  const auto put = [&](ToPict& element, const ui::Rect& bounds) {
    element.SetBounds(bounds);
    element.Grid.SetSize(ToInteger(table[element.tag].Cols + 0.5), ToInteger(table[element.tag].Rows + 0.5));
  };
  for (int i = 0; i < GetPaneCount(); ++i) {
    GetPane(i)->SetBackColor(i == kTitleElement && Screen.FuncType == kMultiChartScreen ? kMultiChartTitle : back);
    GetPane(i)->Border.SetBorder(ui::kGreen, TQDBorder::Single, true);
  }
  for (const int i : {kTitleElement, kCornerElement}) put(*GetPane(i), place(i));
  for (const auto& pane : panes_) {
    const bool whole = HasNoTimeAxis(pane->Record.IdxNumber);
    const ui::Rect chart = place(pane->Chart.tag), scale = place(pane->Scale.tag);
    put(pane->Chart, whole ? TGxDRAW::UnionRect2(chart, scale) : chart);
    put(pane->Scale, scale);
    pane->Scale.SetVisible(!whole);
    pane->Values.Border.SetColor(ui::kFuchsia);
    pane->SizeValueWindow();
  }
  Active().ShowActive(true);
  MeasureWindow();
  Show(window_);
  RepaintPanes();
}

void Tlo0108::PlaceValueWindows() {
  constexpr int kGap = 2;
  const bool wanted = ValueWindowMode() != ValueMode::Hidden && Tools().Mode() != PointerMode::Zoom;
  for (const auto& pane : panes_) {
    pane->TellOwnTime();
    ui::Rect area = pane->Chart.Bounds();
    const bool scale_tells_price = pane.get() == &Active() && Tools().IsCursorMode();  // at its foot
    if (!scale_tells_price) area.right = std::max(area.right, pane->Scale.Bounds().right);
    const ui::Rect now = pane->Values.Bounds();
    const int left = window_.CursorInOlderHalf() ? area.right - kGap - now.Width() : area.left + kGap;
    const ui::Rect next = ui::Rect::Box(left, area.bottom - kGap - now.Height(), now.Width(), now.Height());
    if (next != now) pane->Values.SetBounds(next);
    const bool shown = wanted && pane->ValueRows() > 0 && pane->Refusal().empty();
    if (shown != pane->Values.Visible()) pane->Values.SetVisible(shown);
    const ui::Point corner{pane->Chart.Bounds().left, pane->Chart.Bounds().top};
    const ui::Rect covered =
        shown ? ui::Rect::Box(next.left - corner.x, next.top - corner.y, next.Width(), next.Height()) : ui::Rect{};
    if (covered == pane->Chart.Covered) continue;
    pane->Chart.Covered = covered;
    pane->Chart.Invalidate();
  }
}

void Tlo0108::SetActiveChart(int index) {
  const int next = Wrapped(index, ChartCount());
  if (next == active_chart_ || Tools().IsMarking()) return;
  Active().ShowActive(false);
  active_chart_ = next;
  Active().ShowActive(true);
  if (Screen.FuncType == kMultiChartScreen) {
    Child.Record.Chart.ActivePane = next;
    Screen.SetStockId(Active().Code());
  }
  cursor_price_ = kNoValue;
  price_follows_bar_ = true;
  MeasureWindow();
  GetPane(kTitleElement)->Invalidate();
  UpdateCursor();
}

TArrayOfString Tlo0108::Codes() const {
  TArrayOfString codes;
  for (const auto& pane : panes_)
    if (std::ranges::find(codes, pane->Code()) == codes.end()) codes.push_back(pane->Code());
  return codes;
}

std::vector<int> Tlo0108::GetVisibleLineIndexes(int lowest_type, int highest_type) const {
  const TrDispInfo& record = Active().Record;
  std::vector<int> items;
  for (int item = kFirstLine; item < LinesEnd(record); ++item)
    if (const int type = record.IdxChartTypes[item];
        type >= lowest_type && type <= highest_type && Active().DrawsLine(item))
      if (TGxU::IsShownIdxId(record.IdxItemIds[item]) || record.IdxParams[0][item] > 0) items.push_back(item);
  return items;
}

// ---- After a change

void Tlo0108::ResetAllPanes() {
  Store.Forget("");
  for (const auto& pane : panes_) pane->RecordChanged();
  ArrangePanes();
  PanesChanged();
}

void Tlo0108::PanesChanged() {
  Store.KeepOnly(Codes());
  price_follows_bar_ = true;
  CutPanes();
  Show(window_);
}

void Tlo0108::ReloadSeries(const std::string& code) {
  Store.Drop(code);
  for (const auto& pane : panes_)
    if (code.empty() || pane->Code() == code) pane->DataChanged();
  CutPanes(code);
}

void Tlo0108::CutPanes(const std::string& code) {
  const bool outdated = Store.Verify();
  for (const auto& pane : panes_)
    if (outdated)
      pane->DataChanged();
    else if (code.empty() || pane->Code() == code)
      pane->NeedsCalculation();
  MeasureWindow();
  PlaceValueWindows();  // which may have to tell of another bar
  GetPane(kTitleElement)->Invalidate();
}

void Tlo0108::RepaintPanes() {
  for (const auto& pane : panes_) pane->NeedsRange();
  RefreshPanes({kTitleElement, kCornerElement});
}

// ---- The bars in view and the cursor

// What the window has to reckon with. Other bars that come of it are cut at once.
void Tlo0108::MeasureWindow() {
  const auto plain =
      std::ranges::find_if(panes_, [](const auto& pane) { return !HasNoTimeAxis(pane->Record.IdxNumber); });
  const int count = window_.Count();
  window_.pixels = (plain == panes_.end() ? Pane(0) : **plain).Chart.ClientRect().Width();
  window_.bar_width = Child.Record.KLineWidth;
  window_.days = Child.Record.DisplayDayCount;
  window_.length = static_cast<int>(Store.Dates(Active().Code(), Active().Record.PeriodIndex).size());
  if (window_.Count() != count)
    for (const auto& pane : panes_) pane->NeedsCalculation();
}

void Tlo0108::Show(ChartWindow next) {
  next = next.Limited();
  const ChartWindow before = std::exchange(window_, next);
  if (next.BarWidth() != Child.Record.KLineWidth || next.days != Child.Record.DisplayDayCount) {
    Child.Record.DisplayDayCount = next.days;
    Screen.SetKLineWidth(window_.bar_width = next.BarWidth());
  }
  if (next.first != before.first || next.Count() != before.Count() || next.BarWidth() != before.BarWidth()) {
    CutPanes();
  } else if (next.cursor != before.cursor) {
    GetPane(kTitleElement)->Invalidate();
    for (const auto& pane : panes_) (IsDistribution(pane->Record.IdxNumber) ? pane->Chart : pane->Values).Invalidate();
  }
  if (next.cursor != before.cursor) price_follows_bar_ = true;
  UpdateCursor();
}

void Tlo0108::UpdateCursor() {
  const bool marking_days = Tools().Mode() == PointerMode::Zoom;
  for (const auto& pane : panes_) {
    const bool has_cursor = !HasNoTimeAxis(pane->Record.IdxNumber), active = pane.get() == &Active();
    pane->Chart.VertLine.SetPosition(pane->BarToX(window_.cursor) - 1);
    pane->Chart.VertLine.SetVisible(has_cursor && price_line_ && !marking_days);
    const bool with_price = has_cursor && active && Tools().IsCursorMode();
    if (with_price || pane->Chart.HorzLine.Visible()) pane->Scale.Invalidate();  // it tells the price
    if (with_price && pane->IsReady()) pane->PlacePriceLine();                   // else its paint does
    pane->Chart.HorzLine.SetVisible(with_price);
  }
  PlaceValueWindows();
  Tools().MoveBand();
}

float Tlo0108::CursorPrice() {
  if (price_follows_bar_) {
    const int slot = Active().ReferenceSlots()[Child.Record.Chart.ReferenceSeries ? 0 : 1];
    if (const float value = Active().CursorBar()[slot]; HasValue(value)) cursor_price_ = value;
  }
  return cursor_price_;
}

void Tlo0108::SetCursorPrice(float price) {
  price_follows_bar_ = !HasValue(price);
  if (HasValue(price)) cursor_price_ = price;
  UpdateCursor();
}

void Tlo0108::StepCursorPrice(int steps) {
  const float price = CursorPrice();
  if (HasValue(price) && !IsDistribution(Active().Record.IdxNumber)) SetCursorPrice(Active().StepPrice(price, steps));
}

void Tlo0108::SetPriceLineOption(bool on) {
  price_line_ = on;
  UpdateCursor();
}

ValueMode Tlo0108::ValueWindowMode() const {
  return static_cast<ValueMode>(Wrapped(Child.Record.F0108_DISPLAY_F6, kValueModes));
}

void Tlo0108::SetValueWindowMode(int mode) {
  Child.Record.F0108_DISPLAY_F6 = Wrapped(mode, kValueModes);
  PlaceValueWindows();
  for (const auto& pane : panes_) pane->Values.Invalidate();
}
