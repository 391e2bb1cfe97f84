#pragma once
// A control with its own picture. Anything may draw on it at any time; to show a changed cell, draw it: no paint is
// needed. Invalidate is for what changes as a whole; many of them make one Paint, which is a step of its own and may
// load data, wait, or open a dialog. A hidden control is painted when it is seen again. Inside its own Paint, Repaint
// and Invalidate mean: once more afterwards. The canvas keeps its size in step with the control, and its content when
// it grows.
#include <functional>
#include <memory>
#include <string>

#include "toolkit/Control.h"

namespace ui {

class DrawingControl : public Control {
 public:
  explicit DrawingControl(Component* owner, std::string name = {});  // placed in its owner, if that is a control
  ~DrawingControl() override;
  Canvas canvas;
  void Invalidate() override;
  void Repaint() override;
  void SetNaturalSize(Size size);  // what it needs in the rows of a form; unlike with Item::Width it still grows
  std::function<void()> OnPaint;

 protected:
  virtual void Paint();  // OnPaint, else the back colour

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace ui
