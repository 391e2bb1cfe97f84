#pragma once
// The table of a pane: items in one or more blocks side by side, each cut into columns, turned in pages. It holds no
// data: every cell asks OnCellText for its text.
#include <span>
#include <vector>

#include "chart/panes/ToGraphic.h"
#include "chart/panes/table_pages.h"
#include "chart/renderers/TrTextRectInfo.h"
#include "foundation/Series.h"

class TQDTabular : public ToGraphic {
 public:
  explicit TQDTabular(ToPict& pane);

  // Widths are in grid cells, one for each Chinese character: texts are no higher than a cell is wide. What is shown:
  // the given page and item, the first page, the last one, or the last item.
  enum Scroll { ToPage = 0, ToFirst = -1, ToLast = 1, ToLastItem = 2 };
  void SetColumns(const TArrayOfSingle& widths, int blocks, bool block_mode, int item_count, int scroll = ToPage,
                  int page = -1, int item = -1, bool repaint = true);  // no widths: nothing changes
  const TArrayOfSingle& Widths() const { return widths_; }
  bool SilentMove = false;  // a change of the current item moves the marker only

  int GetColCount() const { return static_cast<int>(widths_.size()); }
  int GetRowCount() const;
  int GetItemCount() const;
  int GetPageSize() const { return Pages().Size(); }
  int GetPageCount() const { return Pages().Count(); }
  int GetPageIndex() const { return Pages().Index(); }
  int GetTopIndex() const { return state_.top; }
  int GetItemIndex() const { return state_.top + state_.position; }
  int GetLastOnPage() const { return state_.top + GetPageSize() - 1; }
  int GetLastVisible() const { return Pages().LastVisible(); }
  float GetTotalWidth() const { return Offset(GetColCount()); }
  bool IsItemCurrent(int item) const { return item == GetItemIndex(); }
  bool IsOnPage(int item) const { return item >= state_.top && item <= GetLastOnPage(); }
  int PageToItem(int position) const { return state_.top + position; }
  int ItemToPage(int item, bool wrapped) const { return wrapped ? Pages().OnPage(item) : item - state_.top; }
  TablePages::Cell CellOf(int item) const;  // off the page: where it would stand on its own
  TablePages Pages() const;

  bool Cyclic() const { return state_.cyclic; }
  void SetCyclic(bool cyclic) { Set(state_.cyclic, cyclic); }
  int ModeByte() const { return mode_byte_; }
  void SetModeByte(int mode) { Set(mode_byte_, mode); }  // the screen's own
  void SetItemCount(int count) { Set(state_.items, count); }
  void SetItemCountQuiet(int count) { state_.items = count; }

  void SetTopIndex(int top);
  void SetPagePosition(int position);
  void SetItemIndex(int item);
  void NextPage() { SetTopIndex(state_.top + GetPageSize()); }
  void PrevPage() { SetTopIndex(state_.top - GetPageSize()); }
  void ResetScroll(bool select_first);
  virtual bool KeyDown(int key);  // true: a key of tables
  void UpdateIndicator();         // puts the marker under the current item and tells it

  // Pixels of the pane; empty for what does not exist.
  ui::Rect GetItemRect(int item) const;
  ui::Rect GetCellRect(int item, int column) const;
  int HitTest(int x, int y) const;      // the column whose cell in the first line is there, -1: none
  int ItemOnPageAt(ui::Point p) const;  // -1: none
  bool PointInCell(ui::Point screen, int item, int column) const;
  bool HitTestPoint(ui::Point screen, int& item, int& column) const;
  bool ItemAtPoint(ui::Point screen, int& item) const;  // the whole line counts

  void PaintAll();
  void PaintItem(int item);
  void PaintCell(int item, int block, int column, int row);
  void PaintCells(int item, std::span<const int> columns);
  void DrawCellText(const TrTextRectInfo& info);
  void DrawColumnLines(ui::Color color, bool last_only);
  void DrawBlockColumnLines(int block, ui::Color color, bool last_only);

 private:
  float Offset(int column) const;
  ui::Rect BoxInLine(float left, int row, float width) const;
  ui::Rect CellBox(const TablePages::Cell& cell, int column) const;
  void Show(const TablePages::Place& place);
  TArrayOfSingle widths_{1.0f};
  bool block_mode_ = false;
  int mode_byte_ = 0;
  TablePages state_;  // its rows and items are asked for when they are needed: Pages()
};
