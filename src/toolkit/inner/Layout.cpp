#include "toolkit/inner/Layout.h"

#include <algorithm>
#include <numeric>

#include "toolkit/inner/Inside.h"

namespace ui {
namespace {

int Gap() { return Scaled(6); }

int Total(const std::vector<int>& sizes) {
  return std::accumulate(sizes.begin(), sizes.end(), 0) + Gap() * std::max(0, static_cast<int>(sizes.size()) - 1);
}

}  // namespace

Size Table::Natural(const Control& control) {
  if (control.inside_->natural) return control.inside_->natural();
  const QSize hint = control.Widget()->sizeHint();
  return {hint.width(), hint.height()};
}

void Table::Build(Control& host, Component& owner, const Rows& rows) {
  for (const Row& row : rows) {
    std::vector<Slot> line;
    for (const Item& item : row) {
      const Item::Recipe& recipe = *item.recipe;
      Control* const control = recipe.make ? recipe.make(owner, host) : nullptr;
      if (control)
        for (const auto& dress : recipe.dress) dress(*control);
      line.push_back({control, recipe.kind, recipe.width < 0 ? -1 : Scaled(recipe.width),
                      recipe.height < 0 ? -1 : Scaled(recipe.height)});
    }
    lines.push_back(std::move(line));
  }
}

std::vector<Table::Line> Table::Measure() const {
  std::vector<Line> measured;
  std::vector<std::vector<std::string>> kinds;
  for (const auto& cells : lines) {
    Line line;
    std::vector<std::string> line_kinds;
    for (const Slot& cell : cells) {
      if (cell.control && !cell.control->Visible()) continue;
      Box box{&cell, 0, 0, !cell.control, !cell.control && cells.size() == 1};
      if (cell.control) {
        Control::Inside& inside = *cell.control->inside_;
        const Size natural = Natural(*cell.control);
        box = {box.cell, cell.width < 0 ? natural.width : cell.width, cell.height < 0 ? natural.height : cell.height,
               inside.wide && cell.width < 0, inside.tall && cell.height < 0};
      }
      line.boxes.push_back(box);
      line_kinds.push_back(cell.kind);
    }
    if (line.boxes.empty()) continue;
    measured.push_back(std::move(line));
    kinds.push_back(std::move(line_kinds));
  }

  int label = 0;
  const auto labelled = [&](std::size_t i) { return kinds[i].size() > 1 && kinds[i][0] == "label"; };
  for (std::size_t first = 0, last; first < measured.size(); first = last) {
    for (last = first + 1; last < measured.size() && kinds[last] == kinds[first];) ++last;
    for (std::size_t column = 0; column < kinds[first].size(); ++column) {
      int width = 0;
      for (std::size_t i = first; i < last; ++i) width = std::max(width, measured[i].boxes[column].width);
      for (std::size_t i = first; i < last; ++i)
        if (measured[i].boxes[column].cell->width < 0) measured[i].boxes[column].width = width;
    }
    if (labelled(first)) label = std::max(label, measured[first].boxes[0].width);
  }
  for (std::size_t i = 0; i < measured.size(); ++i) {
    Line& line = measured[i];
    if (labelled(i) && line.boxes[0].cell->width < 0) line.boxes[0].width = label;
    std::vector<int> widths;
    for (const Box& box : line.boxes) {
      widths.push_back(box.width);
      line.height = std::max(line.height, box.height);
      line.tall |= box.tall;
    }
    line.width = Total(widths);
    line.centred =
        i + 1 == measured.size() && std::ranges::all_of(kinds[i], [](const auto& kind) { return kind == "button"; });
  }
  return measured;
}

Size Table::Needed() const {
  Size size;
  if (stacked) {  // also for the pages that are not in view
    for (const auto& line : lines)
      for (const Slot& cell : line) {
        const Size page = Natural(*cell.control);
        size = {std::max(size.width, page.width), std::max(size.height, page.height)};
      }
    return size;
  }
  std::vector<int> heights;
  for (const Line& line : Measure()) {
    size.width = std::max(size.width, line.width);
    heights.push_back(line.height);
  }
  return {size.width + 2 * Scaled(margin), Total(heights) + 2 * Scaled(margin) + Scaled(title)};
}

void Table::Place(const Rect& area) {
  if (lines.empty()) return;
  if (stacked) {
    for (const auto& line : lines)
      for (const Slot& cell : line) cell.control->SetBounds(area);
    return;
  }
  std::vector<Line> measured = Measure();
  std::vector<int> heights;
  for (const Line& line : measured) heights.push_back(line.height);
  int room = area.Height() - 2 * Scaled(margin) - Scaled(title) - Total(heights);
  // Tall lines share what is left evenly, and what is missing by their heights.
  int tall = 0, tall_height = 0;
  for (const Line& line : measured)
    if (line.tall) ++tall, tall_height += line.height;
  int y = area.top + Scaled(margin + title);
  for (Line& line : measured) {
    if (line.tall) {
      const int share = room >= 0 ? room / tall : std::max(-line.height, room * line.height / std::max(1, tall_height));
      --tall;
      tall_height -= line.height;
      line.height += share;
      room -= share;
    }
    int spare = area.Width() - 2 * Scaled(margin) - line.width;
    int x = area.left + Scaled(margin);
    if (line.centred) x += std::max(0, spare / 2);
    // A space takes all that is left; without one the wide controls share it. A label alone has its whole line.
    const bool spaced = std::ranges::any_of(line.boxes, [](const Box& box) { return !box.cell->control; });
    if (line.boxes.size() == 1 && line.boxes[0].cell->kind == "label") line.boxes[0].wide = true;
    const auto grows = [&](const Box& box) { return spaced ? !box.cell->control : box.wide; };
    int wide = static_cast<int>(std::ranges::count_if(line.boxes, grows));
    for (Box& box : line.boxes) {
      if (grows(box)) {
        const int share = spare / wide--;
        box.width = std::max(0, box.width + share);
        spare -= share;
      }
      if (Control* const control = box.cell->control) {
        const int height = box.tall ? line.height : std::min(box.height, line.height);
        const int top = line.tall ? y : y + (line.height - height) / 2;
        control->SetBounds(Rect::Box(x, top, box.width, height));
      }
      x += box.width + Gap();
    }
    y += line.height + Gap();
  }
}

std::pair<bool, bool> Table::Grows() const {
  bool wide = false, tall = false;
  for (const auto& line : lines)
    for (const Slot& cell : line) {
      wide |= !cell.control || (cell.control->inside_->wide && cell.width < 0);
      tall |= cell.control ? cell.control->inside_->tall && cell.height < 0 : line.size() == 1;
    }
  return {wide, tall};
}

bool Table::Holds(const Control* control) const {
  return std::ranges::any_of(lines,
                             [&](const auto& line) { return std::ranges::count(line, control, &Slot::control); });
}

void Table::Remove(const Control* control) {
  for (auto& line : lines) std::erase_if(line, [&](const Slot& cell) { return cell.control == control; });
}

// The control before a splitter keeps the width that the user gives it; the one behind it takes the rest.
void Table::Drag(const Control* splitter, int dx) {
  for (auto& line : lines)
    for (std::size_t i = 1; i + 1 < line.size(); ++i)
      if (line[i].control == splitter) {
        const int before = line[i - 1].control->Bounds().Width(), behind = line[i + 1].control->Bounds().Width();
        const int least = Scaled(40);
        line[i - 1].width = std::clamp(before + dx, least, std::max(least, before + behind - least));
        line[i + 1].width = -1;
      }
}

std::vector<Control*> Table::InOrder() const {
  std::vector<Control*> order;
  for (const auto& line : lines)
    for (const Slot& cell : line) {
      if (!cell.control) continue;
      order.push_back(cell.control);
      const auto inner = cell.control->inside_->table.InOrder();
      order.insert(order.end(), inner.begin(), inner.end());
    }
  return order;
}

}  // namespace ui
