#pragma once
// The base of what a pane consists of: frame, grid, cross-hair, coordinates and table.
#include "toolkit/Canvas.h"

class ToPict;

// How everything drawn changes a property: with exclusive-or, painting once more with the old value takes the old image
// away (`erase`), and painting with the new one shows it. An unchanged value does nothing.
template <class T, class Paint>
void SetAndRepaint(T& stored, const T& value, bool repaint, bool erase, Paint paint) {
  if (stored == value) return;
  if (repaint && erase) paint();
  stored = value;
  if (repaint) paint();
}

class ToGraphic {
 public:
  explicit ToGraphic(ToPict& pane);
  virtual ~ToGraphic() = default;
  ToGraphic(const ToGraphic&) = delete;
  ToGraphic& operator=(const ToGraphic&) = delete;

  ToPict& Pane;
  ui::Canvas& Canvas;  // the pane's

  bool Visible() const { return visible_; }
  ui::Color Color() const { return color_; }
  virtual void SetVisible(bool visible);
  virtual void SetColor(ui::Color color);
  virtual ui::Rect GetRect() const;  // where it draws
  virtual void Paint() {}
  virtual void Invalidate();  // the whole pane

 protected:
  template <class T>
  void Set(T& stored, const T& value) {  // for setters: another value repaints the pane
    SetAndRepaint(stored, value, true, false, [this] { Invalidate(); });
  }
  bool visible_ = true;
  ui::Color color_ = ui::kWhite;
};
