#include "screens/realtime/boards/board_layout.h"

#include <algorithm>

#include "application/live/TickPage.h"
#include "foundation/text/StringList.h"
#include "foundation/text/Text.h"
#include "screens/realtime/boards/panel_types.h"

namespace {

constexpr int kMostCells = BoardLayout::kMostCells;

float BoxNumber(const std::string& field) {
  const double number = ParseFloat(field).value_or(0);
  return std::isfinite(number) ? static_cast<float>(std::clamp<double>(number, -kMostCells, kMostCells)) : 0;
}

ui::Size GridOf(const BoardPanel& panel, const PanelType& type) {
  const int count = static_cast<int>(panel.arguments.size());
  const auto number = [&](std::size_t index, int otherwise) {
    return std::clamp(ParseInt(panel.Argument(index), otherwise), 1, kMostCells);
  };
  switch (panel.kind) {
    case PanelKind::BarNames:
      return {count, type.grid.height};
    case PanelKind::SectorList:
      return {type.grid.width, count / 2};
    case PanelKind::Ranking:
      return {type.grid.width, number(1, type.grid.height - 1) + 1};
    case PanelKind::QuotedTicks:
    case PanelKind::PagedTicks: {  // one trade more is read than is shown
      const int blocks = number(0, type.grid.width);
      return {blocks, std::min(number(1, type.grid.height), (TickPage::kMostTicks - 1) / blocks)};
    }
    default:
      return type.grid;
  }
}

std::optional<BoardPanel> ParsePanel(std::string_view line) {
  constexpr std::string_view kPrefix = "LO=";
  constexpr int kKindField = 6;
  if (!line.starts_with(kPrefix)) return {};
  StringList fields;
  fields.SetCommaText(line.substr(kPrefix.size()));
  const PanelType* const type = fields.Count() > kKindField ? FindPanelType(fields[kKindField]) : nullptr;
  if (!type) return {};
  BoardPanel panel{
      type->kind, {BoxNumber(fields[0]), BoxNumber(fields[1]), BoxNumber(fields[2]), BoxNumber(fields[3]), 1, 1}, {}};
  for (int i = kKindField + 1; i < fields.Count(); ++i) panel.arguments.push_back(fields[i]);
  const ui::Size grid = GridOf(panel, *type);
  panel.place.Cols = static_cast<float>(std::clamp(grid.width, 1, kMostCells));
  panel.place.Rows = static_cast<float>(std::clamp(grid.height, 1, kMostCells));
  return panel;
}

void ComputeLayoutGrid(BoardLayout& layout) {
  const auto widen = [](int& cells, float edge) { cells = std::clamp(RoundToInteger(edge), cells, kMostCells); };
  const auto resolve = [](float& number, int cells) {
    if (number < 0) number = std::max(0.0f, number + static_cast<float>(cells));
  };
  for (const BoardPanel& panel : layout.panels) {
    widen(layout.grid.width, panel.place.Left + panel.place.Width);
    widen(layout.grid.height, panel.place.Top + panel.place.Height);
  }
  for (BoardPanel& panel : layout.panels) {
    resolve(panel.place.Left, layout.grid.width);
    resolve(panel.place.Width, layout.grid.width);
    resolve(panel.place.Top, layout.grid.height);
    resolve(panel.place.Height, layout.grid.height);
  }
}

}  // namespace

void ListPosition::Turn(int pages, int page_size) {
  last = std::max(page_size - 1, (ShowsNewest() ? total - 1 : last) + pages * page_size);
  if (ShowsNewest()) last = kNewest;
}

const std::string& BoardPanel::Argument(std::size_t index) const {
  static const std::string none;
  return index < arguments.size() ? arguments[index] : none;
}

int BoardPanel::Slot() const { return ParseInt(Argument(0), 0); }

BoardLayout ParseLayout(std::string_view text) {
  BoardLayout layout;
  for (const std::string& line : SplitLines(text)) {
    std::optional<BoardPanel> panel = ParsePanel(line);
    if (panel && std::ssize(layout.panels) < BoardLayout::kMostPanels) layout.panels.push_back(std::move(*panel));
  }
  ComputeLayoutGrid(layout);
  return layout;
}
