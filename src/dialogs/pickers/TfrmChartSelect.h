#pragma once
// Chooses one cell of a picture sheet, with the mouse or the arrow keys. Cells are numbered row by row, counting only
// those that are offered. The caller sets the caption, shows it modally and reads the index after OK.
#include <functional>

#include "foundation/Series.h"
#include "toolkit/DrawingControl.h"
#include "toolkit/Form.h"

class TfrmChartSelect : public ui::Form {
 public:
  // Each row offers its first `counts[row]` cells. The first cell is selected.
  TfrmChartSelect(ui::Form* owner, ui::Canvas sheet, TArrayOfInteger counts, int columns);

  void SetSelectedIndex(int index);  // outside the cells: none
  int GetSelectedIndex() const { return selected_; }
  ui::Rect CellRect(int index) const;  // in the control "sheet"

  // Shows the user's patterns of screen 10602 (candles) or 10603 (prices), with the buttons that change them. A command
  // works on the selected cell and saves its list; then the sheet is drawn anew.
  struct PatternCommands {
    std::function<void()> replace, rename, remove, reset;
  };
  void ShowPatterns(int screen, const PatternCommands& commands);

 private:
  ui::Rect Place(int column, int row) const;
  void Draw();
  void Press(const ui::Mouse& m);
  void Step(int& key);

  ui::DrawingControl face_{this, "sheet"};
  ui::Canvas sheet_;
  int columns_, rows_;
  std::vector<ui::Point> cells_;  // column and row of each
  int selected_ = -1;
  bool hit_ = false;  // the last press was on a cell
};
