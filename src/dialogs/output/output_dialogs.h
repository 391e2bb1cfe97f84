#pragma once
// Handing a screen on as a picture, a report or a list of securities. Each dialog asks where it is to go, produces it,
// tells the user how that went, and keeps its own settings.
#include <functional>
#include <string>

#include "foundation/Series.h"

namespace ui {
class Form;
class StringGrid;
}  // namespace ui

namespace TfrmDlgPrintScreen {
void Execute(ui::Form& window);  // to a BMP or JPG file, or to the printer
}

namespace TfrmDlgPrintText {
struct Report {
  std::string title;
  TArrayOfString columns, row_titles;
  // Puts these rows below the header row of a grid that has the size for them.
  std::function<void(ui::StringGrid& grid, int first, int last)> fill;
  TArrayOfInteger hidden_columns = {};
  std::function<int(int column)> align = {};  // on paper: 0 left, 1 right, 2 centre
};
void Execute(ui::Form* owner, const Report& report);  // to a TXT, XLS or DOC file, or to the printer
}  // namespace TfrmDlgPrintText

namespace TfrmPelmarStock {
void Execute(ui::Form* owner, const std::string& strategy, const TArrayOfString& codes);  // for the trading programs
}
