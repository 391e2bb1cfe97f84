#pragma once
// The cross-hair: two lines in exclusive-or, so that moving one costs two lines and no repaint. A line keeps its pixel:
// when the pane is resized or shows other bars, the chart moves it to its bar again.
#include <functional>

#include "chart/panes/ToGraphic.h"

class TQDLine : public ToGraphic {
 public:
  explicit TQDLine(ToPict& pane);
  int Position() const { return position_; }               // the pixel row or column
  void Init(ui::Color color, bool visible, int position);  // draws nothing
  void SetPosition(int position);
  void SetVisible(bool visible) override;
  void SetColor(ui::Color color) override;
  void Paint() override;
  std::function<void(TQDLine&)> OnPainted;  // after each drawing

 protected:
  virtual void Draw() = 0;

 private:
  int position_ = 0;
};

class TQDHorzLine : public TQDLine {
 public:
  using TQDLine::TQDLine;

 private:
  void Draw() override;
};

class TQDVertLine : public TQDLine {
 public:
  using TQDLine::TQDLine;

 private:
  void Draw() override;
};
