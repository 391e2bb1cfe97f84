#pragma once
// The places of child windows that share the work area.
#include <vector>

#include "toolkit/Types.h"

inline constexpr int kSideBySide = 0, kOneAboveTheOther = 1;  // for any number of windows
inline constexpr int kFirstPattern = 100, kPatterns = 21;     // those of the picture sheet, each for one number

int PatternChildCount(int pattern);                                             // of the sheet; 0 for any other
std::vector<ui::Rect> ArrangementRects(int pattern, int count, ui::Size area);  // none: it is not for that many

enum class Tiling { Vertical, Horizontal };  // tall windows, wide windows; from four on in several rows and columns
std::vector<ui::Rect> TileRects(Tiling tiling, int count, ui::Size area);
std::vector<ui::Rect> CascadeRects(int count, ui::Size area, int step);  // the first window is the front one
