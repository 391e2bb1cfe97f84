#pragma once
// Nearly all text of the real-time screens is a box, a text and a colour. Plain functions turn values into cells, and
// one routine draws them.
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "screens/base/cells/cell_text.h"

class ToPict;

struct Cell {
  using Align = align::Horizontal;
  using enum align::Horizontal;
  float left, top, width;  // in cells of the pane's grid; it is one cell high
  std::string text;        // empty: the box is cleared
  ui::Color font;
  std::optional<ui::Color> back = {};  // none: the pane's colour
  Align align = kRight;
  float font_factor = 1;            // as ToPict::SetCanvasFontHeight takes it
  std::string_view font_name = {};  // empty: by the characters
};
using Cells = std::vector<Cell>;
Cells WithFont(float factor, Cells cells);

void DrawCells(ToPict& pane, std::span<const Cell> cells);
void DrawBlockLines(ToPict& pane, int blocks, ui::Color color);  // between so many blocks of equal width
void DrawGauge(ToPict& pane, float row, float red_percent);      // over the pane's width; the rest of it is cyan

// As TGxU::FloatToText, but a price never loses a digit that counts: where the decimals or the width would make
// 185.35 read "185.3", it is written in full.
std::string FullPriceText(int decimals, bool show_zero, float price, bool plus, int width);
std::string MinuteText(int minute_of_day);  // "09:05"

// Of the volume of a security's last trade, by the side that the feed has given it.
inline constexpr int kSideAtBid = 1, kSideAtAsk = 2;
CellColors SideColors(int side);

// A price-like live field that is missing or 0: its cell stays blank.
bool IsEmptyQuoteValue(int field, float value);
