#include "chart/panes/ToPict.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "chart/panes/color_scheme.h"
#include "chart/renderers/draw_text.h"
#include "foundation/Guard.h"

ToPict::ToPict(ui::Component* owner, std::string name) : DrawingControl(owner, std::move(name)) {
  CreatedWidth = ClientRect().Width();
  Border.SetBorder(0, TQDBorder::None, false);
  Marker.SetTop(-100);  // out of sight
  SetFont({"新細明體", 8, ui::kWhite});
  SetBackColor(SchemeBackColor());
}

ToPict::~ToPict() {
  graphs_shown_ = false;  // objects that go are not erased any more: what they ask for their place may be gone
  Graphs.Clear();
  OverlayGraphs.Clear();
}

void ToPict::Fire(PaneEvent event) {
  const ui::Handling running(this);
  event.PaneIndex = tag;
  if (const auto call = events[event.kind]) call(event);  // a copy: it may replace itself
  if (relay) relay(event);
}
void ToPict::Fire(PaneEvent::Kind kind, const ui::Mouse& mouse, ToGraph* graph) {
  PaneEvent event{{*this}, kind};
  event.Mouse = mouse;
  event.Graph = graph;
  Fire(event);
}

// ---- Painting

void ToPict::Paint() {
  // The cross-hair is away while the pane paints, and comes back also when a stage fails.
  struct Running {
    ToPict& pane;
    const bool vert = pane.VertLine.Visible(), horz = pane.HorzLine.Visible();
    explicit Running(ToPict& p) : pane(p) { pane.painting_ = true; }
    ~Running() {
      pane.graphs_shown_ = true;
      Guard("ToPict.Paint: ", [this] {
        pane.VertLine.SetVisible(vert);
        pane.HorzLine.SetVisible(horz);
      });
      pane.painting_ = false;
    }
  };
  const Running running(*this);

  Fire(PaneEvent::OnBeforePaint);
  VertLine.SetVisible(false);
  HorzLine.SetVisible(false);
  graphs_shown_ = false;
  canvas.pen = {BackColor()};
  ClearArea(ClientRect());
  Labels.Forget();
  Fire(PaneEvent::OnBackground);
  DrawContent();
  Fire(PaneEvent::OnAfterDraw);
  graphs_shown_ = true;
  Graphs.PaintAll();
  OverlayGraphs.PaintAll();
  Border.Paint();
  Fire(PaneEvent::OnAfterPaint);
}

void ToPict::DrawContent() { Fire(PaneEvent::OnDrawContent); }

void ToPict::SetCrossX(double x) { VertLine.SetPosition(Coord.XToPixel(x)); }

void ToPict::ClearArea(const ui::Rect& area) {
  canvas.brush = {BackColor()};
  canvas.FillRect(area);
}

void ToPict::SetCanvasFontHeight(float factor) {
  const float cell = Grid.GetCellSize();
  float height = factor > 0 ? factor * cell : cell + factor;
  // In a small window a margin gives way to the text, and a label that is bound to no cell stops shrinking.
  if (factor <= 0) height = std::max(height, std::min<float>(cell, TGxDRAW::kReadableFont));
  if (factor > 1) height = std::max<float>(height, TGxDRAW::kReadableFont);
  canvas.font = GetFont();
  canvas.font.height = std::max(1, ToInteger(height));
}

void ToPict::FitTextRect(int margin, TrTextRectInfo& info) {
  const int room = std::max(2, std::abs(margin));
  SetCanvasFontHeight(static_cast<float>(-room));
  ui::Rect& r = info.F_rRect;
  const int aside = info.F_bHAlign == 0 ? room - 2 : info.F_bHAlign == 1 ? 2 - room : 0;
  const int above = r.Height() > TGxDRAW::kReadableFont + 1 ? 1 : 0;
  r = {r.left + room + aside, r.top + above, r.right - room + aside, r.bottom - above};
}

TrTextRectInfo ToPict::MakePaneTextRectInfo(const ui::Rect& rect, std::string text, ui::Color font_color) const {
  return SetTextRectInfo(rect, std::move(text), font_color, BackColor(), 2, 1, false, {}, BackColor());
}

// ---- The mouse

void ToPict::SetSelectedGraph(ToGraph* graph) {
  if (graph == selected_) return;
  if (ToGraph* const before = std::exchange(selected_, graph)) before->SetSelected(false);
  Invalidate();  // an equal drawing under it may come or go
  if (!graph) return;
  graph->SetSelected(true);
  Fire(PaneEvent::OnSelectedGraphChanged, {}, graph);
}

bool ToPict::HitTestGraphs(int x, int y) {
  hit_ = nullptr;
  for (int i = 0; i < Graphs.Count() && !hit_; ++i)
    if (Graphs.GraphAt(i)->HitTest(x, y)) hit_ = Graphs.GraphAt(i);
  SetSelectedGraph(nullptr);
  if (!hit_) return false;
  Fire(PaneEvent::OnGraphHit, {}, hit_);
  return true;
}

int ToPict::GetCellAt(int x, int y, int& block, int& row) const {
  const int item = Tabular.ItemOnPageAt({x, y}), count = Tabular.GetItemCount();
  const TablePages::Cell cell = item < 0 ? TablePages::Cell{} : Tabular.CellOf(item);
  block = cell.block;
  row = cell.row;
  return count < 1 ? -1 : Tabular.Cyclic() ? item : std::min(item, count - 1);
}

int ToPict::GetTabularCellAtCursor() const {
  const ui::Point p = MousePoint();
  return Tabular.HitTest(p.x, p.y);
}

void ToPict::FireAtCell(PaneEvent::Kind kind, const ui::Mouse& m) {
  PaneEvent event{{*this}, kind};
  event.Mouse = m;
  event.Item = GetCellAt(m.x, m.y, event.Block, event.Row);
  if (event.Item >= 0) Fire(event);
}

bool ToPict::FireAtGraph(PaneEvent::Kind kind, const ui::Mouse& m) {
  if (!HitTestGraphs(m.x, m.y)) return false;
  if (hit_) Fire(kind, m, hit_);  // who was told of the hit may have deleted it
  return true;
}

void ToPict::MouseDown(const ui::Mouse& m) {
  choosing_ = m.shift & (ui::kLeftButton | ui::kRightButton) && !(m.shift & ui::kDouble);
  if (choosing_) FireAtCell(PaneEvent::OnCellMouseDown, m);
  FireAtGraph(PaneEvent::OnGraphMouseDown, m);
  DrawingControl::MouseDown(m);
  Fire(PaneEvent::OnMouseDown, m);
}

void ToPict::MouseMove(const ui::Mouse& m) {
  if (choosing_ && m.shift & (ui::kLeftButton | ui::kRightButton)) FireAtCell(PaneEvent::OnCellMouseMove, m);
  FireAtGraph(PaneEvent::OnGraphMouseMove, m);
  DrawingControl::MouseMove(m);
  Fire(PaneEvent::OnMouseMove, m);
}

void ToPict::MouseUp(const ui::Mouse& m) {
  FireAtCell(PaneEvent::OnCellMouseUp, m);
  if (events[PaneEvent::OnGraphMouseUp]) FireAtGraph(PaneEvent::OnGraphMouseUp, m);  // else the selection stays
  DrawingControl::MouseUp(m);
  Fire(PaneEvent::OnMouseUp, m);
}

void ToPict::Click() {
  const ui::Point p = MousePoint();
  if (HitTestGraphs(p.x, p.y)) return;
  DrawingControl::Click();
  Fire(PaneEvent::OnClick);
}

void ToPict::DblClick() {
  const ui::Point p = MousePoint();
  if (FireAtGraph(PaneEvent::OnGraphDblClick, {p.x, p.y})) return;
  DrawingControl::DblClick();
  Fire(PaneEvent::OnDblClick);
}

void ToPict::MouseEnter() {
  DrawingControl::MouseEnter();
  Fire(PaneEvent::OnMouseEnter);
}
void ToPict::MouseLeave() {
  DrawingControl::MouseLeave();
  Fire(PaneEvent::OnMouseLeave);
}
void ToPict::Resize() {
  DrawingControl::Resize();
  Fire(PaneEvent::OnResize);
}
