#pragma once
// Which bars the panes of a chart show, and which of them is under the cursor. Bars count back from the newest (0);
// below 0 lie the free places right of it. Every move answers the next window and changes nothing.
#include "chart/renderers/bar_window.h"

struct ChartWindow {
  static constexpr int kNarrowest = 2, kWidest = 70;  // pixels of a bar

  int pixels = 0;               // the width of a pane
  int bar_width = 2, days = 0;  // as the user chose them; a number of days holds over the width
  int length = 0;               // bars of the active pane's security
  int first = 0, cursor = 0;    // the bar at the right edge, and that under the cursor
  bool operator==(const ChartWindow&) const = default;

  int Count() const;  // at least 1
  int BarWidth() const;
  int CountForWidth(int width) const;
  bool AllowsDays(int count) const { return count >= CountForWidth(kWidest) && count <= CountForWidth(kNarrowest); }
  int Oldest() const { return first + Count() - 1; }
  int MinFirst() const;
  int MaxFirst() const;
  BarWindow Bars() const { return {BarWidth(), first, Count()}; }
  int BarAt(int x, int pane_width) const;  // for the mouse; also beyond the edges
  bool CursorInOlderHalf() const { return cursor > first + Count() / 2; }

  ChartWindow Limited() const;  // inside the data, with the cursor in view
  // With Ctrl a step is a page, with Alt an eighth of one. Home and End with Ctrl stay on the page.
  ChartWindow Left(unsigned shift) const;
  ChartWindow Right(unsigned shift) const;
  ChartWindow Home(unsigned shift) const;
  ChartWindow End(unsigned shift) const;
  ChartWindow CursorAt(int bar) const;  // a bar beyond an edge scrolls by one
  ChartWindow Zoomed(int step) const;   // until another number of bars fits; centred on the cursor
  ChartWindow Showing(int older, int newer) const;
};
