#include "chart/panes/table_pages.h"

#include <algorithm>

#include "toolkit/Types.h"

int TablePages::Size() const { return std::max(1, rows * blocks); }
int TablePages::Count() const { return (std::max(0, items) + Size() - 1) / Size(); }
int TablePages::Index() const { return top / Size(); }
int TablePages::LastTop() const {
  const int last = std::max(0, Count() - 1) * Size();
  return last - last % std::max(1, step);
}
int TablePages::Filled(int from) const { return cyclic ? Size() : std::clamp(items - from, 1, Size()); }
int TablePages::LastVisible() const { return std::min(top + Size(), items) - 1; }
int TablePages::OnPage(int item) const { return Wrapped(item - top, Size()); }

TablePages::Cell TablePages::CellAt(int place) const {
  const int line = across ? blocks : rows;
  if (line <= 0) return {};
  return across ? Cell{place % line, place / line} : Cell{place / line, place % line};
}

int TablePages::TopFor(int wanted) const {
  if (items < 1) return top;
  const int last = LastTop();
  if (top == last && wanted >= items) return 0;
  if (top == 0 && wanted < 0) return last;
  wanted = std::clamp(wanted, 0, last);
  return wanted - wanted % std::max(1, step);
}

int TablePages::PositionFor(int wanted, int from) const {
  const int filled = Filled(from);
  if (filled < Size()) wanted = std::min(wanted, filled - 1);
  return Wrapped(wanted % Size(), filled);
}
int TablePages::PositionFor(int wanted) const { return PositionFor(wanted, top); }

TablePages::Place TablePages::ForTop(int wanted) const {
  const int new_top = TopFor(wanted);
  return {new_top, std::min(position, Filled(new_top) - 1)};
}

TablePages::Place TablePages::ForItem(int item) const {
  if (items < 1) return {0, 0};
  if (!cyclic) item = std::clamp(item, 0, items - 1);
  TablePages there = *this;
  if (item < top || item >= top + Size()) there.top = TopFor(item / Size() * Size());
  return {there.top, there.PositionFor(there.OnPage(item))};
}

// Sideways between the blocks, or by rows of blocks: over the places without an item, once around at most.
int TablePages::Jump(int by) const {
  int place = position;
  for (int i = 0; i < Size(); ++i) {
    place = Wrapped(place + by, Size());
    if (place < Filled(top)) return place;
  }
  return position;
}

// Down a block and beyond the page, which then scrolls by a step.
TablePages::Place TablePages::ByLine(int by) const {
  const int to = position + by, line = std::max(1, step);
  if (to < 0) {
    const int new_top = TopFor(std::max(0, top - line));
    return {new_top, PositionFor(top > 0 ? to + line : Size() - 1, new_top)};
  }
  if (to >= Size()) {
    const int new_top = TopFor(top + line);
    return {new_top, PositionFor(Size() - line, new_top)};
  }
  return {top, !cyclic && top + to >= items ? 0 : to};
}

std::optional<TablePages::Place> TablePages::Key(int key) const {
  const auto move = [this](int place) { return Place{top, PositionFor(place)}; };
  if (key < ui::kPageUp || key > ui::kDown) return {};
  if (items < 1) return Place{top, position};
  switch (key) {
    case ui::kPageUp:
      return ForTop(top - Size());
    case ui::kPageDown:
      return ForTop(top + Size());
    case ui::kEnd:
      return top == LastTop() ? ForItem(items - 1) : ForTop(LastTop());
    case ui::kHome:
      return top != 0 ? ForTop(0) : ForItem(0);
    case ui::kLeft:
    case ui::kRight: {
      const int by = key == ui::kLeft ? -1 : 1;
      return move(across ? position + by : Jump(by * rows));
    }
    default: {
      const int by = key == ui::kUp ? -1 : 1;
      return across ? move(Jump(by * blocks)) : ByLine(by);
    }
  }
}
