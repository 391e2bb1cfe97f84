#pragma once
// The eighteen ways in which the technical-analysis chart shares its window among panes.
#include <string_view>

#include "chart/panes/TrDIMRC.h"

inline constexpr int kArrangementCount = 18;
inline constexpr int kArrangementColumns = 80, kArrangementRows = 61;  // the grid in whose cells places are given

// The title line and the corner box, then for each pane its chart, its scale and its value window, which has no size
// yet. Empty for any other number.
TarDIMRC ArrangementTable(int arrangement);
std::string_view ArrangementName(int arrangement);  // "２圖Ａ"; "" for any other number
