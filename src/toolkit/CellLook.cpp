#include "toolkit/CellLook.h"

#include <algorithm>
#include <array>

#include "toolkit/Canvas.h"

namespace ui {
namespace {

constexpr Color kShadow = 0x80000010;

void DrawCheck(Canvas& canvas, const Rect& box, bool checked) {
  canvas.pen = {kShadow};
  canvas.brush = {kWhite};
  canvas.Rectangle(box);
  if (!checked) return;
  canvas.pen = {kBlack, 2};
  const auto at = [&](int x, int y) { return Point{box.left + box.Width() * x / 12, box.top + box.Height() * y / 12}; };
  canvas.Polyline(std::array{at(3, 6), at(5, 9), at(10, 3)});
}

}  // namespace

Rect CheckPlace(const Rect& cell, int h_align) {
  const int side = std::clamp(cell.Height() * 2 / 3, 5, std::max(5, cell.Height() - 2));
  const int left = h_align == 2 ? cell.left + (cell.Width() - side) / 2 : cell.left + kPadding;
  return Rect::Box(left, cell.top + (cell.Height() - side) / 2, side, side);
}

std::optional<Rect> DrawCell(Canvas& canvas, Rect cell, const CellLook& look, std::optional<bool> check,
                             int check_align) {
  canvas.brush = {look.back};
  canvas.FillRect(cell);
  if (check) {
    const Rect box = CheckPlace(cell, check_align);
    DrawCheck(canvas, box, *check);
    cell.left = box.right;
  }
  canvas.font = look.font;
  canvas.brush = {look.back, BrushStyle::Clear};
  if (look.draw) return look.draw(canvas, cell), std::nullopt;
  return Rect{cell.left + kPadding, cell.top, cell.right - kPadding, cell.bottom};
}

void DrawFrame(Canvas& canvas, const Rect& r) {
  canvas.pen = {kShadow};
  canvas.brush = {kBlack, BrushStyle::Clear};
  canvas.Rectangle(r);
}

std::optional<Point> StepOf(int key, int page) {
  constexpr int kFar = 1 << 28;
  const std::pair<int, Point> steps[] = {{kLeft, {-1, 0}},    {kRight, {1, 0}},      {kUp, {0, -1}},
                                         {kDown, {0, 1}},     {kPageUp, {0, -page}}, {kPageDown, {0, page}},
                                         {kHome, {0, -kFar}}, {kEnd, {0, kFar}}};
  const auto found = std::ranges::find(steps, key, &std::pair<int, Point>::first);
  return found == std::end(steps) ? std::nullopt : std::optional(found->second);
}

}  // namespace ui
