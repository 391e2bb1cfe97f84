#pragma once
// The cells of a pane: the unit in which layouts place panes, tables size columns and texts get their height.
#include "chart/panes/ToGraphic.h"
#include "chart/panes/cell_grid.h"

class TQDGrid : public ToGraphic {
 public:
  using ToGraphic::ToGraphic;
  int Cols() const { return cols_; }
  int Rows() const { return rows_; }
  void SetSize(int cols, int rows) { cols_ = cols, rows_ = rows; }  // without a repaint
  void SetColCount(int cols) { Set(cols_, cols); }
  void SetRowCount(int rows) { Set(rows_, rows); }

  CellGrid Cells() const { return {GetRect(), cols_, rows_}; }
  ui::Rect GetRect() const override;  // the pane without its frame
  int GetWidth() const { return Cells().Width(); }
  int GetHeight() const { return Cells().Height(); }
  float GetCellWidth() const { return Cells().CellWidth(); }
  float GetCellHeight() const { return Cells().CellHeight(); }
  float GetCellSize() const;  // the smaller of both

  ui::Rect GetBoxRect(float left, float top, float width, float height) const;
  // The same, grown; with an offset it also counts from the grid's own corner instead of the pane's.
  ui::Rect GetBoxRectEx(int inflate_x, int inflate_y, float left, float top, float width, float height, int offset_x,
                        int offset_y) const;
  ui::Rect GetCellRect(int col, int row) const;
  ui::Rect GetRowRect(int row) const;
  ui::Rect GetColumnRect(int col) const;
  void ClearRow(int row);

 private:
  int cols_ = 1, rows_ = 1;
};
