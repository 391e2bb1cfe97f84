#include "chart/panes/ToCharts.h"

#include <algorithm>

ToCharts::ToCharts(ui::Component* owner, std::string name) : ToPict(owner, std::move(name)) { Grid.SetSize(36, 28); }

ToCharts::~ToCharts() {
  OnPaneEvent = nullptr;
  FreeOwned();
}

ToPict* ToCharts::ExistingPane(int index) const {
  return index >= 0 && index < kMaxPanes ? panes_[static_cast<std::size_t>(index)] : nullptr;
}

ToPict* ToCharts::GetPane(int index) {
  if (index < 0 || index >= std::min(GetPaneCount(), kMaxPanes)) return nullptr;
  ToPict* const pane = ExistingPane(index);
  return pane ? pane : CreatePane(index);
}

ToPict* ToCharts::CreatePane(int index) {
  ToPict*& pane = panes_.at(static_cast<std::size_t>(index));
  if (pane) return pane;
  pane = ui::New<ToPict>(this, "Pane" + std::to_string(index));
  pane->tag = index;
  pane->Border.SetBorder(border_color_, TQDBorder::Single, false);
  pane->relay = [this](PaneEvent& event) {
    if (event.kind < PaneEvent::kRelayed && OnPaneEvent) OnPaneEvent(event);
  };
  return pane;
}

void ToCharts::CreatePanes() {
  for (int i = 0; i < GetPaneCount(); ++i) GetPane(i);
  FreePanesFrom(GetPaneCount());
}
void ToCharts::FreePanes() { FreePanesFrom(0); }

void ToCharts::FreePanesFrom(int index) {
  for (int i = std::max(0, index); i < kMaxPanes; ++i)
    if (ToPict* const pane = std::exchange(panes_[static_cast<std::size_t>(i)], nullptr)) {
      pane->relay = nullptr;
      pane->Release();  // the event of a pane may have asked for this
    }
}

ToPict* ToCharts::GetActivePane() { return GetPane(active_); }

void ToCharts::SetActivePane(int index) {
  const int count = GetPaneCount(), next = Wrapped(index, count);
  if (next == active_) return;
  if (ToPict* const before = GetPane(std::clamp(active_, 0, std::max(0, count - 1))))
    before->Border.SetColor(border_color_);
  active_ = next;
  if (ToPict* const pane = GetPane(next)) pane->Border.SetColor(active_color_);
  if (OnActivePaneChanged) OnActivePaneChanged();
}

void ToCharts::SetActiveBorderColor(ui::Color color) {
  if (active_ < 0 || color == active_color_) return;
  active_color_ = color;
  if (ToPict* const pane = GetActivePane()) pane->Border.SetColor(color);
}

void ToCharts::SetBorderColor(ui::Color color) {
  if (color == border_color_) return;
  border_color_ = color;
  for (int i = 0; i < GetPaneCount(); ++i)
    if (ToPict* const pane = GetPane(i)) pane->Border.SetColor(color);
}

void ToCharts::SetArrangeParam(int value) {
  if (value == arrange_param_) return;
  arrange_param_ = value;
  ArrangePanes();
}

void ToCharts::Paint() { ClearArea(ClientRect()); }  // only the panes draw

void ToCharts::Resize() {
  ToPict::Resize();
  ArrangePanes();
}
