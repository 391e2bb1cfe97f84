#pragma once
// The drawing objects of a pane, by name. It owns them; an object that goes is erased first and is selected no more.
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "chart/drawings/ToGraph.h"

class TolGraph {
 public:
  explicit TolGraph(ToPict& pane) : Pane(pane) {}
  TolGraph(const TolGraph&) = delete;
  TolGraph& operator=(const TolGraph&) = delete;

  ToPict& Pane;
  bool AutoRepaint = true;
  ToGraph* Current() const { return current_; }  // the one added last

  int Count() const { return static_cast<int>(graphs_.size()); }
  ToGraph* GraphAt(int i) const;  // null outside
  // The oldest first: "10" comes before "2" by name, but the user takes back what was drawn last.
  const std::vector<ToGraph*>& ByAge() const { return by_age_; }
  ToGraph* Newest() const;  // of those that have a place; null: none has
  int IndexOf(std::string_view name) const;
  std::string NextFreeName() const;
  // Its place. No name: the next free number. An object of that name is replaced.
  int AddGraph(std::string name, std::unique_ptr<ToGraph> graph);
  void Delete(int i);
  void RemoveGraph(const ToGraph* graph);
  void Clear();

  bool Visible() const { return visible_; }
  void SetVisible(bool visible);
  void PaintAll();  // from the last to the first, which ends on top

  template <class T, class... Args>
  T& CreateNamed(std::string name, Args&&... args) {  // T(list, args...)
    auto graph = std::make_unique<T>(*this, std::forward<Args>(args)...);
    T& made = *graph;
    AddGraph(std::move(name), std::move(graph));
    return made;
  }
  template <class T, class... Args>
  T& CreateFromText(std::string name, const std::string& line, Args&&... args) {
    auto graph = std::make_unique<T>(*this, std::forward<Args>(args)...);
    graph->LoadFromString(line);
    T& made = *graph;
    AddGraph(std::move(name), std::move(graph));
    return made;
  }

 private:
  void Forget(const ToGraph* graph);
  std::vector<std::unique_ptr<ToGraph>> graphs_;  // by name
  std::vector<ToGraph*> by_age_;
  ToGraph* current_ = nullptr;
  bool visible_ = true;
};
