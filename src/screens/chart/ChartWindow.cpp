#include "screens/chart/ChartWindow.h"

#include <algorithm>
#include <utility>

#include "toolkit/Types.h"

namespace {

constexpr int kMostFreePlaces = 70, kFreePlacesOfMouse = 30;

int Room(const ChartWindow& w) { return std::max(0, w.pixels - 2 * BarWindow::kMargin); }

int StepOf(const ChartWindow& w, unsigned shift) {
  return shift & ui::kCtrl ? w.Count() : shift & ui::kAlt ? std::max(10, w.Count() / 8) : 1;
}

ChartWindow Moved(ChartWindow w, int first, int cursor) {
  w.first = first;
  w.cursor = cursor;
  return w.Limited();
}

}  // namespace

int ChartWindow::CountForWidth(int width) const {
  return std::max(1, Room(*this) / std::clamp(width, kNarrowest, kWidest));
}

int ChartWindow::Count() const {
  return days >= 1 ? std::min(days, CountForWidth(kNarrowest)) : CountForWidth(bar_width);
}

int ChartWindow::BarWidth() const {
  return std::clamp(days >= 1 ? Room(*this) / Count() : bar_width, kNarrowest, kWidest);
}

int ChartWindow::MinFirst() const { return -std::min(kMostFreePlaces, Count() / 4); }
int ChartWindow::MaxFirst() const { return std::max(0, length - Count()); }

int ChartWindow::BarAt(int x, int pane_width) const {
  return std::clamp(Bars().XToBar(x, pane_width), -kFreePlacesOfMouse, std::max(length, Count()) - 1);
}

ChartWindow ChartWindow::Limited() const {
  ChartWindow next = *this;
  next.first = std::clamp(first, MinFirst(), MaxFirst());
  next.cursor = std::clamp(cursor, next.first, next.Oldest());
  return next;
}

ChartWindow ChartWindow::Left(unsigned shift) const {
  const int step = StepOf(*this, shift);
  return Moved(*this, cursor >= Oldest() ? first + step : first, cursor + step);
}

ChartWindow ChartWindow::Right(unsigned shift) const {
  const int step = StepOf(*this, shift);
  return Moved(*this, cursor <= first ? first - step : first, cursor - step);
}

ChartWindow ChartWindow::Home(unsigned shift) const {
  const int next = shift & ui::kCtrl ? first : MaxFirst();
  return Moved(*this, next, next + Count() - 1);
}

ChartWindow ChartWindow::End(unsigned shift) const {
  const int next = shift & ui::kCtrl ? first : 0;
  return Moved(*this, next, next);
}

ChartWindow ChartWindow::CursorAt(int bar) const { return Moved(*this, first + (bar > Oldest()) - (bar < first), bar); }

ChartWindow ChartWindow::Zoomed(int step) const {
  ChartWindow next = *this;
  next.bar_width = BarWidth();
  for (int width; (width = std::clamp(next.bar_width + step, kNarrowest, kWidest)) != next.bar_width;) {
    next.days = 0;
    const int before = std::exchange(next.bar_width, width);
    if (next.Count() != CountForWidth(before))
      return Moved(next, std::max(0, cursor - next.Count() / 2), std::max(0, cursor));
  }
  return next.Limited();
}

ChartWindow ChartWindow::Showing(int older, int newer) const {
  ChartWindow next = *this;
  next.days = older - newer + 1;
  next = Moved(next, newer, newer);
  next.cursor = (next.Oldest() + next.first) / 2;
  return next;
}
