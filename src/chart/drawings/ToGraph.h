#pragma once
// Something that the user draws on a chart. Objects paint in exclusive-or, so that painting one twice takes it away.
#include <string>

#include "chart/panes/ToGraphic.h"

class TolGraph;

class ToGraph {
 public:
  explicit ToGraph(TolGraph& list);  // not yet in the list: TolGraph::AddGraph
  virtual ~ToGraph() = default;
  ToGraph(const ToGraph&) = delete;
  ToGraph& operator=(const ToGraph&) = delete;

  TolGraph& List;
  ui::Canvas& Canvas;       // the pane's
  std::string Name;         // in its list
  bool AutoRepaint = true;  // setters take the old image away first

  ToPict& GetPane() const;
  ui::Color GetPaneColor() const;
  bool Selected() const { return selected_; }
  bool Visible() const { return visible_; }
  ui::Color Color() const { return color_; }
  void SetSelected(bool selected);
  virtual void SetVisible(bool visible);
  virtual void SetColor(ui::Color color);
  bool IsListVisible() const;
  bool CanPaint() const;  // it and its list are visible, and on the pane's picture

  virtual void Paint() {}            // draws only when CanPaint()
  virtual ui::Rect GetRect() const;  // in pane pixels; here the whole pane
  ui::Rect GetPaneRect() const;
  virtual bool HitTest(int /*x*/, int /*y*/) const { return false; }
  virtual bool HasPlace() const { return true; }  // false: its bars have left the history, and nobody sees it
  // One line of text, and back. "": the object is not kept. A bad line leaves the values that it lacks at their
  // defaults.
  virtual std::string SaveToString() const { return {}; }
  virtual void LoadFromString(const std::string& /*line*/) {}

 protected:
  template <class T>
  void Set(T& stored, const T& value) {  // for setters: the old image goes, the value changes, the new image comes
    SetAndRepaint(stored, value, true, AutoRepaint, [this] {
      if (CanPaint()) Paint();
    });
  }
  bool selected_ = false, visible_ = true;
  ui::Color color_ = ui::kTeal;
};
