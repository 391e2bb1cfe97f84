#include "chart/panes/ToBaseLO.h"

#include <algorithm>

#include "chart/panes/ToBaseLEH.h"
#include "chart/panes/color_scheme.h"
#include "chart/renderers/draw_primitives.h"

ToBaseLO::ToBaseLO(ui::Component* owner, std::string name) : ToCharts(owner, std::move(name)) {
  active_color_ = 0;
  SetGridAndBorder(36, 28, SchemePaneBorderColor(), TQDBorder::Single, false);
}

ToBaseLO::~ToBaseLO() {
  OnPaneEvent = nullptr;
  FreeOwned();  // panes ask their handler for texts as long as they live
}

void ToBaseLO::BindLEH(std::unique_ptr<ToBaseLEH> handler) {
  handler_ = std::move(handler);
  OnPaneEvent = [this](PaneEvent& event) {
    if (const std::shared_ptr<ToBaseLEH> running = handler_) running->Handle(event);
  };
}

void ToBaseLO::SetLayoutIndex(int index) {
  if (index == layout_index_) return;
  const int next = Wrapped(index, GetLayoutCount());
  if (std::exchange(layout_index_, next) != next) ArrangePanes();
  FreePanesFrom(GetPaneCount());
}

void ToBaseLO::SetGridAndBorder(int cols, int rows, ui::Color border_color, TQDBorder::Style style, bool visible) {
  Grid.SetSize(cols, rows);
  Border.SetBorder(border_color, style, visible);
}

void ToBaseLO::ApplyPaneRects(const TarDIMRC& table, int count, bool cross_hair, bool border, ui::Color border_color) {
  for (int i = 0; i < std::min<int>(count, static_cast<int>(table.size())); ++i)
    if (ToPict* const pane = GetPane(i))
      TGxDRAW::PlacePane(*this, *pane, table[static_cast<std::size_t>(i)], cross_hair, border, border_color);
}

TQDTabular* ToBaseLO::GetPaneTabular(int index) {
  ToPict* const pane = GetPane(index);
  return pane ? &pane->Tabular : nullptr;
}

void ToBaseLO::RefreshPanes(const std::vector<int>& panes) {
  if (!handler_) return;
  const auto refresh = [this](int index) {
    if (ToPict* const pane = GetPane(index)) pane->Invalidate();
  };
  if (panes.empty())
    for (int i = 0; i < GetPaneCount(); ++i) refresh(i);
  else
    for (const int i : panes) refresh(i);
}

template <class Act>
void ToBaseLO::ForPanes(const TGxCIS::Set& panes, bool inside, Act act) {
  for (int i = 0; i < GetPaneCount(); ++i)
    if (TGxCIS::InSet(static_cast<std::uint8_t>(i), panes) == inside)
      if (ToPict* const pane = GetPane(i)) act(*pane);
}
void ToBaseLO::NextPagePanes(const TGxCIS::Set& panes) {
  ForPanes(panes, true, [](ToPict& pane) { pane.Tabular.NextPage(); });
}
void ToBaseLO::PrevPagePanes(const TGxCIS::Set& panes) {
  ForPanes(panes, true, [](ToPict& pane) { pane.Tabular.PrevPage(); });
}
void ToBaseLO::InvalidatePanesExcept(const TGxCIS::Set& panes) {
  ForPanes(panes, false, [](ToPict& pane) { pane.Invalidate(); });
}
