#pragma once
// Axes and bars of charts that span one trading day, and the boxes of the index header.
#include <optional>
#include <string>

#include "foundation/Series.h"
#include "toolkit/Canvas.h"

class ToPict;

void DrawHourScale(ToPict& pane);  // "09:00" to "16:00" under a hundred bars of five minutes from 08:00

struct TimeGrid {
  int bar_minutes = 1;  // 1: the full session of 272 places
  int first = 0, last = 0;
  int least_bars = 0;
  int step = 1;
  ui::Color color = ui::kGray;
  ui::PenStyle style = ui::PenStyle::Solid;
};
void DrawTimeAxis(ToPict& pane, const TimeGrid& grid);  // a vertical line at every step

// Buying and selling of each minute as bars, the larger behind; for the account kinds 10 and 11 their difference.
struct PairedScale {
  float min, max, left, right;
};
void DrawValueScale(ToPict& pane, TArrayOfSingle buying, TArrayOfSingle selling, PairedScale scale);

std::optional<ui::Rect> FundamentalsCell(const ToPict& pane, int index);  // none: that value has no box

// Today's series of these fields of one security; none at all when one of them is missing.
TArraysOfSingle BuildSeriesList(const TArrayOfInteger& fields, int period, const std::string& id);
bool IsTodayDataDay();
