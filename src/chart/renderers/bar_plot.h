#pragma once
// What the renderers of bars share: the walk over the bars in view, where a value stands, and the shapes that bars
// consist of. The cost follows the pixels: what lies left of the pane is passed over, and where there are more bars
// than pixels a renderer may have them merged, so that each pixel column shows one bar made of all that fall on it.
#include <algorithm>
#include <cmath>
#include <span>

#include "chart/panes/ToPict.h"
#include "chart/renderers/bar_window.h"
#include "foundation/values/TGxNAN.h"

class BarPlot {
 public:
  enum Walk { kEveryBar, kMergedBars };
  BarPlot(ToPict& pane, const BarWindow& bars, Walk walk, bool log = false, bool reversed = false);

  ui::Canvas& canvas;
  const ui::Color back;  // of the pane
  const ui::Rect area;   // of the values

  // Calls draw(i, x) for the bars in view, oldest first: i is the element in the series, x the middle of the slot.
  template <class Draw>
  void EachBar(Draw draw) const {
    const int in_view = bars_.width > 0 ? canvas.Width() / bars_.width + 2 : bars_.count;
    for (int i = std::min(bars_.count, in_view) - 1; i >= 0; --i)
      draw(i, bars_.SlotToX(bars_.count - 1 - i, canvas.Width()));
  }

  // The value of bar i, as EachBar counts them. Of merged bars that of the oldest that has one, of the newest, the
  // highest or the lowest.
  float Oldest(const TArrayOfSingle& series, int i) const;
  float Newest(const TArrayOfSingle& series, int i) const;
  float Highest(const TArrayOfSingle& series, int i) const;
  float Lowest(const TArrayOfSingle& series, int i) const;
  bool Merged() const { return bars_.count < all_; }
  int Element(int i) const {  // the newest of the whole series that belongs to bar i
    return Merged() ? static_cast<int>(std::int64_t{i} * all_ / bars_.count) : i;
  }

  int Y(float value) const { return map_.YToPixel(value, log_, reversed_); }

  // A body spans Left(x) to Right(x) and is never narrower than a pixel; right is outside, as in rectangles.
  int Left(int x) const { return x - half_; }
  int Right(int x) const { return x + half_ - 1; }
  void SetBodyWidth(int width) { half_ = std::max(1, width / 2); }
  // Between two heights, without the lower row; a line when they are the same.
  void Body(int x, int y1, int y2, ui::Color color, bool hollow = false) const;
  void Stick(int x, int y1, int y2, ui::Color color) const;  // one pixel wide, at least one high

 private:
  std::span<const float> Values(const TArrayOfSingle& series, int i) const;  // those merged in bar i, newest first
  BarWindow bars_;
  int all_;  // bars before they were merged
  int half_;
  WorldMap map_;
  bool log_, reversed_;
};

inline float At(const TArrayOfSingle& series, int i) {
  return i >= 0 && i < std::ssize(series) ? series[static_cast<std::size_t>(i)] : kNoValue;
}

// Charts take a value beyond this for none.
constexpr float kFarValue = 1073741823.5f;
inline bool IsNear(float value) { return HasValue(value) && std::fabs(value) <= kFarValue; }
