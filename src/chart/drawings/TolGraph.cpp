#include "chart/drawings/TolGraph.h"

#include <algorithm>

#include "chart/panes/ToPict.h"
#include "foundation/text/Text.h"

ToGraph* TolGraph::GraphAt(int i) const {
  return i >= 0 && i < Count() ? graphs_[static_cast<std::size_t>(i)].get() : nullptr;
}

ToGraph* TolGraph::Newest() const {
  const auto found = std::find_if(by_age_.rbegin(), by_age_.rend(), [](const ToGraph* g) { return g->HasPlace(); });
  return found == by_age_.rend() ? nullptr : *found;
}

int TolGraph::IndexOf(std::string_view name) const {
  const auto found = std::ranges::find_if(graphs_, [&](const auto& graph) { return SameText(graph->Name, name); });
  return found == graphs_.end() ? -1 : static_cast<int>(found - graphs_.begin());
}

std::string TolGraph::NextFreeName() const {
  for (int n = 0;; ++n)
    if (std::string name = std::to_string(n); IndexOf(name) < 0) return name;
}

int TolGraph::AddGraph(std::string name, std::unique_ptr<ToGraph> graph) {
  if (name.empty()) name = NextFreeName();
  Delete(IndexOf(name));
  graph->Name = std::move(name);
  current_ = graph.get();
  by_age_.push_back(current_);
  const auto place =
      std::ranges::find_if(graphs_, [&](const auto& other) { return CompareText(other->Name, current_->Name) > 0; });
  return static_cast<int>(graphs_.insert(place, std::move(graph)) - graphs_.begin());
}

void TolGraph::Forget(const ToGraph* graph) {
  std::erase(by_age_, graph);
  if (current_ == graph) current_ = nullptr;
  if (Pane.selected_ == graph) Pane.selected_ = nullptr;
  if (Pane.hit_ == graph) Pane.hit_ = nullptr;
}

void TolGraph::Delete(int i) {
  ToGraph* const graph = GraphAt(i);
  if (!graph) return;
  graph->SetVisible(false);
  Forget(graph);
  graphs_.erase(graphs_.begin() + i);
}

void TolGraph::RemoveGraph(const ToGraph* graph) {
  const auto found = std::ranges::find(graphs_, graph, &std::unique_ptr<ToGraph>::get);
  if (found != graphs_.end()) Delete(static_cast<int>(found - graphs_.begin()));
}

void TolGraph::Clear() {
  while (Count() > 0) Delete(Count() - 1);
}

void TolGraph::SetVisible(bool visible) {
  SetAndRepaint(visible_, visible, true, AutoRepaint, [this] { PaintAll(); });
}

void TolGraph::PaintAll() {
  for (int i = Count() - 1; i >= 0; --i)
    if (ToGraph* const graph = GraphAt(i); graph && graph->CanPaint())
      graph->Paint();  // painting may load data and wait
}
