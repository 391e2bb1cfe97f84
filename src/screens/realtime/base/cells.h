#pragma once
// Nearly all text of the real-time screens is a box, a text and a colour. Plain functions turn values into cells, and
// one routine draws them.
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "toolkit/Types.h"

class ToPict;

struct Cell {
  enum Align { kLeft = 0, kRight = 1, kCentre = 2 };
  float left, top, width;  // in cells of the pane's grid; it is one cell high
  std::string text;        // empty: the box is cleared
  ui::Color font;
  std::optional<ui::Color> back = {};  // none: the pane's colour
  Align align = kRight;
  float font_factor = 1;            // as ToPict::SetCanvasFontHeight takes it
  std::string_view font_name = {};  // empty: by the characters
};
using Cells = std::vector<Cell>;

void DrawCells(ToPict& pane, std::span<const Cell> cells);

// A price-like live field that is missing or 0: its cell stays blank.
bool IsEmptyQuoteValue(int field, float value);
