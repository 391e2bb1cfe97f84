#include "chart/pane_arrangements.h"

namespace {

constexpr float kTitleRows = 3, kPaneRows = kArrangementRows - kTitleRows, kScaleColumns = 5;

// A column of panes from the top down; each takes its share of the sum of the shares.
using Shares = std::vector<int>;
struct Arrangement {
  std::string_view name;
  std::vector<Shares> columns;
};

const Arrangement& At(int arrangement) {
  static const Arrangement none;
  static const Arrangement all[kArrangementCount] = {
      {"１圖　", {{1}}},
      {"２圖　", {{2, 1}}},
      {"２圖Ａ", {{1, 1}}},
      {"３圖　", {{2, 1, 1}}},
      {"３圖Ａ", {{1, 1, 1}}},
      {"３圖Ｂ", {{1}, {1, 1}}},
      {"４圖　", {{2, 1, 1, 1}}},
      {"４圖Ａ", {{1, 1}, {1, 1}}},
      {"４圖Ｂ", {{1}, {1, 1, 1}}},
      {"５圖　", {{2, 1, 1, 1, 1}}},
      {"５圖Ａ", {{2, 1}, {1, 1, 1}}},
      {"５圖Ｂ", {{1, 1, 1, 1}, {1}}},
      {"６圖　", {{2, 1, 1}, {2, 1, 1}}},
      {"６圖Ａ", {{1, 1, 1}, {1, 1, 1}}},
      {"６圖Ｂ", {{3, 1}, {1, 1, 1, 1}}},
      {"７圖　", {{2, 1, 1}, {1, 1, 1, 1}}},
      {"８圖　", {{1, 1, 1, 1}, {1, 1, 1, 1}}},
      {"15圖　", {{2, 1, 1, 1, 1}, {2, 1, 1, 1, 1}, {2, 1, 1, 1, 1}}},
  };
  return arrangement >= 0 && arrangement < kArrangementCount ? all[arrangement] : none;
}

}  // namespace

TarDIMRC ArrangementTable(int arrangement) {
  const std::vector<Shares>& columns = At(arrangement).columns;
  if (columns.empty()) return {};
  constexpr float kTitleColumns = kArrangementColumns - kScaleColumns;
  TarDIMRC table{{0, 0, kTitleColumns, kTitleRows, 42, 1},
                 {kTitleColumns, 0, kScaleColumns, kTitleRows, kScaleColumns, 1}};
  const bool narrow = columns.size() == 3;
  const double width = double{kArrangementColumns} / columns.size();
  const float scale = narrow ? 3.5f : kScaleColumns, chart = static_cast<float>(width - scale);
  for (std::size_t column = 0; column < columns.size(); ++column) {
    int total = 0, above = 0;
    for (const int share : columns[column]) total += share;
    const float left = static_cast<float>(column * width);
    for (const int share : columns[column]) {
      const float top = static_cast<float>(kTitleRows + double{kPaneRows} * above / total);
      const float height = static_cast<float>(double{kPaneRows} * share / total);
      // The lower left charts of seven and eight panes have slightly narrower text cells.
      const bool fine = (arrangement == 15 || arrangement == 16) && column == 0 && above > 0;
      table.push_back({left, top, chart, height, narrow ? static_cast<float>(width) : fine ? 37.5f : chart, height});
      table.push_back({static_cast<float>((column + 1) * width - scale), top, scale, height, scale, height});
      table.push_back(narrow ? TrDIMRC{0, 0, 0, 0, 1, 1} : TrDIMRC{left, top, 0, 0, 10, 6});
      above += share;
    }
  }
  return table;
}

std::string_view ArrangementName(int arrangement) { return At(arrangement).name; }
