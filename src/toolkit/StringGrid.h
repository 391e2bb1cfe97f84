#pragma once
// Texts in columns and rows. Cell texts may hold <FONT COLOR="clRed">, </FONT>, <BR>, <E> and </E>; any other < is
// text. A press selects its cell first, so a pop-up acts on it. Fixed cells report clicks.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "toolkit/CellLook.h"
#include "toolkit/DrawingControl.h"

namespace ui {

struct Cell {
  int column = -1, row = -1;
  bool operator==(const Cell&) const = default;
};
struct CellEditor {
  enum Kind { None, Text, Code, Integer, Number, List } kind = None;  // Code: any text, without an input method
  std::vector<std::string> items;
};

class StringGrid : public DrawingControl {
 public:
  explicit StringGrid(Component* owner, std::string name = {});
  ~StringGrid() override;
  int Top() const override;  // without the fixed rows
  void SetTop(int row) override;
  void Click() override;  // of the current cell, unless the mouse pressed another
  void Invalidate() override;
  void SetSize(int columns, int rows);
  void SetFixed(int columns, int rows);
  int Columns() const;
  int RowCount() const;
  void Clear();  // texts, objects, checks, merged cells; not the size
  const std::string& At(int column, int row) const;
  void Set(int column, int row, std::string text);  // also instead of what is being typed there
  void SetRowTexts(int row, const std::vector<std::string>& texts);
  template <class T>
  T* Object(int column, int row) const {
    return static_cast<T*>(ObjectAt(column, row));
  }
  void SetObject(int column, int row, void* object);  // not owned; moves with its row
  void InsertRow(int row);
  void DeleteRow(int row);
  void DeleteColumn(int column);
  void MoveRow(int from, int to);
  void Merge(Cell cell, int columns, int rows);
  void SetCheck(int column, int row, bool checked);  // the cell is a check box
  bool Checked(int column, int row) const;
  void Put(int column, int row, Control* control);  // follows the cell; null: takes it away

  void SetWidths(std::vector<int> widths);  // 0: shares the rest
  int Width(int column) const;
  void SetRowHeight(int height);  // of all rows, and of new ones
  void SetRowHeight(int row, int height);
  int RowHeight(int row) const;
  void FitRow(int row);  // from now on as high as its wrapped texts

  Cell Current() const;
  void Select(Cell cell);  // and scrolls it into view
  Cell CellAt(Point p) const;
  Rect CellRect(Cell cell) const;  // empty when out of view
  void SortBy(int column, bool numbers, bool descending);

  std::function<void(Cell, CellLook&)> OnLook;  // colours, font, alignment, hint, own drawing
  std::function<bool(Cell)> OnSelecting;        // false: the selection stays
  std::function<void(Cell)> OnSelect, OnCellClick, OnCellDblClick, OnCheck;
  std::function<CellEditor(Cell)> OnEdit;  // may it be edited, and how?
  std::function<void(Cell, std::string& text)> OnEdited;

  std::string Lines() const;  // columns padded with blanks
  std::string Html() const;   // for .XLS and .DOC
  std::vector<Canvas> Pages(const Font& font, Size page) const;

 protected:
  void Paint() override;
  void MouseDown(const Mouse& m) override;
  void MouseMove(const Mouse& m) override;
  void DblClick() override;
  bool Wheel(int lines, unsigned shift) override;
  void KeyDown(int& key, unsigned shift) override;
  void KeyPress(char32_t& character) override;

 private:
  void* ObjectAt(int column, int row) const;
  struct Inner;
  std::unique_ptr<Inner> inner_;
};

}  // namespace ui
