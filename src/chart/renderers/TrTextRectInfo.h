#pragma once
// A text in a box: what every table cell, price tag and label of a drawing object is drawn from.
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "toolkit/Types.h"

namespace align {
enum Horizontal : std::uint8_t { kLeft, kRight, kCentre };
}

struct TrTextRectInfo {
  ui::Rect F_rRect{-1, -1, -1, -1};  // not placed yet
  std::string F_sText;               // a last character of code 1 to 4 is a mark beside the text
  ui::Color F_iFontColor = ui::kWhite, F_iBackColor = ui::kBlack;
  std::uint8_t F_bHAlign = align::kCentre;  // so is any other value
  std::uint8_t F_bVAlign = 1;               // 0 top, 2 bottom, else in the middle
  std::uint8_t F_bNoFill = 0;               // 1: the box keeps what is behind the text
  std::string F_sWidthText;                 // if given, the text keeps to a box as wide as this one ...
  ui::Color F_iWidthColor = 0;              // ... and the whole box is filled with this colour
  std::string F_sFontName;                  // none: chosen by the characters
};
using TTextRectInfos = std::vector<TrTextRectInfo>;

inline TrTextRectInfo SetTextRectInfo(const ui::Rect& rect, std::string text, ui::Color font_color,
                                      ui::Color back_color, int h_align = 2, int v_align = 1, bool no_fill = false,
                                      std::string width_text = {}, ui::Color width_color = 0,
                                      std::string font_name = {}) {
  return {rect,
          std::move(text),
          font_color,
          back_color,
          static_cast<std::uint8_t>(h_align),
          static_cast<std::uint8_t>(v_align),
          no_fill,
          std::move(width_text),
          width_color,
          std::move(font_name)};
}
// The same arguments; the text takes the whole box.
inline TrTextRectInfo SetTextRectInfoNoWidth(const ui::Rect& rect, std::string text, ui::Color font_color,
                                             ui::Color back_color, int h_align = 2, int v_align = 1,
                                             bool no_fill = false, std::string_view = {}, ui::Color width_color = 0,
                                             std::string font_name = {}) {
  return SetTextRectInfo(rect, std::move(text), font_color, back_color, h_align, v_align, no_fill, {}, width_color,
                         std::move(font_name));
}
inline void ClearTextRectInfo(TrTextRectInfo& info) { info = {}; }
