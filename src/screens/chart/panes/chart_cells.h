#pragma once
// The texts of a chart: its title line, the value windows and the scales. Nothing here needs a window.
#include "chart/renderers/TrTextRectInfo.h"
#include "foundation/time/TGxUnionDate.h"
#include "screens/chart/series/PaneLook.h"

struct ChartCell {
  using Align = align::Horizontal;
  using enum align::Horizontal;
  std::string text = {};
  ui::Color color = ui::kWhite;
  Align align = kCentre;
  std::optional<ui::Color> back = {};  // none: the pane's
};

struct BarInView {  // the bar under the cursor
  const TrDispInfo& record;
  const PaneSlots& slots;
  int element;  // of the slots
  float operator[](int slot) const;
  PackedDateTime Date() const;  // kNoValueBits: there is no bar
};

// ---- The title line. Its first three columns name period and security, and are the screen's.
inline constexpr int kTitlePeriod = 0, kTitleCode = 1, kTitleName = 2;
std::string TitleTemplate(bool with_broker);  // a text as wide as each column, with commas
ChartCell TitleCell(const BarInView& bar, int column);

// ---- Value windows: a row for each line
enum class ValueMode { Hidden, Values, Changes, ValuesWithArrows };  // as the settings store it
enum ValueColumn { kParameterColumn = 1, kSampleColumn, kLineNameColumn, kDirectionColumn, kValueColumn };
TArrayOfSingle ValueWindowWidths(int indicator);  // in cells
bool IsWideNameCode(int field);                   // the line's name also takes the two columns before it
// A first row that is one text across all columns; it may be empty. None: the row has cells like the others.
std::optional<std::string> ValueWindowHeading(const BarInView& bar);
ChartCell ValueCell(const BarInView& bar, const PaneLook& look, ValueMode mode, int item, int column);

// ---- Scales and alert lines
float ScaleValue(const TrDispInfo& record, float value);  // as it is written: one indicator counts downwards
std::string ScaleText(const TrDispInfo& record, float value);
