#include "chart/renderers/value_line.h"

void PixelLine::Show() {
  if (points_.empty()) return;
  canvas_.Polyline(points_);
  points_.erase(points_.begin(), points_.end() - 1);
}

void PixelLine::To(ui::Point p, ui::Color color) {
  if (color != canvas_.pen.color) {
    Show();
    canvas_.pen.color = color;
  }
  if (points_.empty() || p != points_.back()) points_.push_back(p);
  ended_ = true;
}

void PixelLine::Skip(int x) {
  if (points_.empty()) return;
  Show();
  points_.front().x = x;
  ended_ = false;
}

PixelLine::~PixelLine() {
  Show();
  if (ended_) canvas_.Line(points_.front().x, points_.front().y, points_.front().x + 1, points_.front().y);
}
