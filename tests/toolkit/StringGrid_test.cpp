#include "toolkit/StringGrid.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "foundation/text/Text.h"
#include "toolkit/Application.h"
#include "toolkit/Form.h"
#include "toolkit/testing/Testing.h"

using namespace ui;

namespace {

struct Grids {  // 3 columns of 80, rows of 20
  Form form{nullptr, "Grids"};
  StringGrid grid{&form, "g0"};
  explicit Grids(int rows = 4) {
    form.Build({{Edit("before")}, {grid}, {Edit("behind")}});
    form.SetClientSize(300, 150);
    grid.SetBounds({0, 0, 262, 107});
    grid.BringToFront();
    grid.SetSize(3, rows);
    grid.SetFixed(0, 1);
    grid.SetWidths({80, 80, 80});
    grid.SetRowHeight(20);
    for (int row = 0; row < rows; ++row)
      for (int column = 0; column < 3; ++column)
        grid.Set(column, row, std::string(1, char('a' + column)) + std::to_string(row));
    form.Show();
    grid.SetFocus();
  }
  std::string Column(int column) const {
    std::string texts;
    for (int row = 1; row < grid.RowCount(); ++row) texts += grid.At(column, row) + " ";
    return texts;
  }
};

constexpr Point At(int column, int row) { return {column * 81 + 20, row * 21 + 10}; }

}  // namespace

TEST(StringGrid, EditsInItsCells) {
  Grids g;
  g.grid.OnEdit = [](Cell c) {
    if (c.column == 0) return CellEditor{};
    if (c.column == 1) return CellEditor{CellEditor::Number, {}};
    return CellEditor{CellEditor::List, {"0", "1", "2"}};
  };
  std::string log;
  g.grid.OnEdited = [&](Cell c, std::string& text) {
    log += Format("%d,%d=%s ", c.column, c.row, text);
    if (text == "7") text = "7.00";
  };
  int elsewhere = 0;
  g.form["before"].OnEnter = [&] { ++elsewhere; };
  MouseClick(g.grid, At(1, 1));
  Type(g.form, "x12.5");
  Press(g.form, kEnter);
  EXPECT_EQ(elsewhere, 0);             // the focus comes straight back
  EXPECT_EQ(g.grid.At(1, 1), "12.5");  // letters don't get in
  Press(g.form, kDown);
  Type(g.form, "7");             // typing begins an edit
  MouseClick(g.grid, At(0, 3));  // and leaving the cell ends it
  EXPECT_EQ(g.grid.At(1, 2), "7.00");
  Type(g.form, "9");
  EXPECT_EQ(g.grid.At(0, 3), "a3");
  MouseClick(g.grid, At(1, 3));
  Type(g.form, "5");
  Press(g.form, kEscape);
  EXPECT_EQ(g.grid.At(1, 3), "b3");
  EXPECT_EQ(log, "1,1=12.5 1,2=7 ");
  MouseClick(g.grid, At(1, 3));
  Type(g.form, "8");
  g.grid.InsertRow(1);  // the edit goes along with its row
  Press(g.form, kEnter);
  EXPECT_EQ(g.Column(1), " 12.5 7.00 8 ");
  g.grid.DeleteRow(1);

  // A column is filled in by typing and Enter, where the grid's handler goes on to the next row.
  g.grid.OnKeyDown = [&](int& key, unsigned) {
    if (key == kEnter) g.grid.Select({1, g.grid.Current().row + 1}), key = kNoKey;
  };
  g.grid.Select({1, 1});
  for (const char* text : {"1", "2"}) {
    Type(g.form, text);
    Press(g.form, kEnter);
  }
  Type(g.form, "3");
  Press(g.form, kUp);
  EXPECT_EQ(g.Column(1), "1 2 3 ");
  EXPECT_EQ(g.grid.Current(), (Cell{1, 2}));
}

TEST(StringGrid, TypingComesToItsCellWhereverTheGridIsScrolled) {
  Grids g(40);
  g.grid.OnEdit = [](Cell) { return CellEditor{CellEditor::Number, {}}; };
  g.grid.Select({1, 1});
  g.grid.SetTop(30);
  g.grid.Repaint();
  bool painted = false;
  g.grid.OnLook = [&](Cell c, CellLook&) { painted |= c == Cell{1, 1}; };
  Type(g.form, "x5");  // letters don't get in, and begin an edit all the same
  EXPECT_TRUE(painted);
  Press(g.form, kEnter);
  EXPECT_EQ(g.grid.At(1, 1), "5");
}

TEST(StringGrid, ADoubleClickOnACellMeetsTheEditorThatItsFirstClickOpened) {
  Grids g(40);
  g.grid.OnEdit = [](Cell) { return CellEditor{CellEditor::Text, {}}; };
  g.grid.OnCellDblClick = [&](Cell c) { g.grid.Set(c.column, c.row, "chosen"); };
  MouseClick(g.grid, At(1, 2));
  MouseClickAgain(g.form);
  Press(g.form, kEnter);  // and what was there before does not come back
  EXPECT_EQ(g.grid.At(1, 2), "chosen");
}

TEST(StringGrid, ADoubleClickSelectsAWholeNumber) {
  Grids g;
  g.grid.OnEdit = [](Cell) { return CellEditor{CellEditor::Number, {}}; };
  g.grid.Set(1, 1, "12.50");
  MouseClick(g.grid, {111, 31});  // on its decimals
  MouseClickAgain(g.form);
  Type(g.form, "7");
  Press(g.form, kEnter);
  EXPECT_EQ(g.grid.At(1, 1), "7");
}

TEST(StringGrid, SelectsAndScrolls) {
  Grids g(40);
  std::string log;
  g.grid.OnSelecting = [](Cell c) { return c.row != 2; };
  g.grid.OnSelect = [&](Cell c) { log += Format("s%d,%d ", c.column, c.row); };
  g.grid.OnCellClick = [&](Cell c) { log += Format("c%d,%d ", c.column, c.row); };
  g.grid.Select({1, 3});
  MouseClick(g.grid, At(0, 2));  // refused
  EXPECT_EQ(g.grid.Current(), (Cell{1, 3}));
  MouseClick(g.grid, At(2, 0));  // a fixed cell is clicked, not selected
  MousePress(g.grid, At(1, 1), kRightButton);
  MouseRelease(g.grid, At(1, 1), kRightButton);
  EXPECT_EQ(log, "c0,2 c2,0 s1,1 ");
  Press(g.form, kEnd);
  EXPECT_EQ(g.grid.Current(), (Cell{1, 39}));
  EXPECT_EQ(g.grid.CellRect({0, 1}), Rect{});
  const Rect last = g.grid.CellRect({1, 39});
  EXPECT_LE(last.bottom, 106);
  EXPECT_EQ(g.grid.CellAt({last.left + 5, last.top + 5}), (Cell{1, 39}));
  EXPECT_EQ(g.grid.CellAt(At(0, 0)), (Cell{0, 0}));  // the heading stays
  Press(g.form, kHome);
  EXPECT_EQ(g.grid.Top(), 1);
}

TEST(StringGrid, SortsWholeRows) {
  Grids g(6);
  const char* numbers[] = {"數量", "1,200", "-3.5%", "", "90", "<FONT COLOR=\"clRed\">7</FONT>"};
  int objects[6];
  for (int row = 0; row < 6; ++row) g.grid.Set(1, row, numbers[row]), g.grid.SetObject(0, row, &objects[row]);
  g.grid.SetCheck(2, 4, true);
  g.grid.Select({0, 4});
  g.grid.SortBy(1, true, false);
  EXPECT_EQ(g.Column(0), "a2 a5 a4 a1 a3 ");
  g.grid.SortBy(1, true, true);
  EXPECT_EQ(g.Column(0), "a1 a4 a5 a2 a3 ");
  EXPECT_EQ(g.grid.Object<int>(0, 2), &objects[4]);
  EXPECT_TRUE(g.grid.Checked(2, 2));
  EXPECT_EQ(g.grid.Current(), (Cell{0, 2}));
  g.grid.SortBy(0, false, true);
  EXPECT_EQ(g.Column(0), "a5 a4 a3 a2 a1 ");
}

TEST(StringGrid, RowsComeAndGo) {
  Grids g(5);
  g.grid.Merge({0, 1}, 1, 2);
  g.grid.Select({1, 4});
  g.grid.InsertRow(2);
  EXPECT_EQ(g.Column(1), "b1  b2 b3 b4 ");
  EXPECT_EQ(g.grid.CellAt(At(0, 3)), (Cell{0, 1}));  // the merged cell has grown
  EXPECT_EQ(g.grid.Current(), (Cell{1, 5}));
  g.grid.MoveRow(5, 4);
  EXPECT_EQ(g.Column(1), "b1  b2 b4 b3 ");
  EXPECT_EQ(g.grid.Current(), (Cell{1, 4}));
  g.grid.DeleteRow(2);
  EXPECT_EQ(g.grid.Current(), (Cell{1, 3}));  // still b4
  g.grid.DeleteRow(4);
  EXPECT_EQ(g.Column(1), "b1 b2 b4 ");
  g.grid.DeleteColumn(0);
  EXPECT_EQ(g.Column(0), "b1 b2 b4 ");
  g.grid.SetSize(1, 1);
  EXPECT_EQ(g.grid.Current(), Cell{});
  g.grid.SetSize(1, 0);  // without the heading that is to be fixed
  g.grid.Repaint();
  EXPECT_EQ(g.grid.canvas.Pixel(5, 15), kWhite);
}

TEST(StringGrid, ChecksAndControlsInCells) {
  Grids g(12);
  int checks = 0;
  g.grid.OnCheck = [&](Cell) { ++checks; };
  g.grid.SetCheck(0, 1, false);
  MouseClick(g.grid, At(0, 1));
  EXPECT_TRUE(g.grid.Checked(0, 1));
  Press(g.form, kSpace);
  EXPECT_FALSE(g.grid.Checked(0, 1));
  EXPECT_EQ(checks, 2);

  Control& box = g.grid.Add(ComboBox("cb", {"每筆", "日線"}));
  g.grid.Put(2, 2, &box);
  g.grid.Repaint();
  EXPECT_EQ(box.Bounds(), g.grid.CellRect({2, 2}));
  g.grid.SetTop(5);
  g.grid.Repaint();
  EXPECT_FALSE(box.Visible());
  g.grid.SetTop(1);
  g.grid.Repaint();
  box.SetValue(1);
  MouseWheel(box, {5, 5}, 1);  // at the top already
  EXPECT_EQ(box.Value(), 1);
  MouseWheel(box, {5, 5}, -1);
  EXPECT_EQ(g.grid.Top(), 4);
  EXPECT_EQ(box.Value(), 1);
  g.grid.SetTop(1);
  g.grid.MoveRow(2, 1);
  g.grid.Repaint();
  EXPECT_TRUE(box.Visible());
  EXPECT_EQ(box.Bounds(), g.grid.CellRect({2, 1}));
  g.grid.SetSize(3, 1);
  EXPECT_FALSE(box.Visible());
}

TEST(StringGrid, FittedRowsHoldTheirText) {
  Grids g(3);
  g.grid.Set(1, 1, "天數:5<BR>收盤價大於五日平均線而且成交量放大");
  g.grid.FitRow(1);
  const int narrow = g.grid.RowHeight(1);
  EXPECT_GE(narrow, 4 * g.grid.GetFont().height);
  g.grid.SetWidths({40, 0, 40});  // the rest
  EXPECT_EQ(g.grid.Width(1), 262 - 2 - 80 - 3);
  EXPECT_LT(g.grid.RowHeight(1), narrow);
  g.grid.Set(1, 1, "短");
  EXPECT_EQ(g.grid.RowHeight(1), 20);
  g.grid.SetFont({"細明體", 32});
  EXPECT_GE(g.grid.RowHeight(1), 32);
}

TEST(StringGrid, Exports) {
  Grids g(3);
  g.grid.SetRowTexts(0, {"代碼", "名稱", "差額"});
  g.grid.SetRowTexts(1, {"0050", "台灣<FONT COLOR=\"clRed\">50</FONT>", "1<2"});
  g.grid.SetRowTexts(2, {"合計", "", "3"});
  g.grid.Merge({0, 2}, 2, 1);
  EXPECT_EQ(g.grid.Lines(), "代碼 名稱   差額\r\n0050 台灣50 1<2\r\n合計        3\r\n");
  const std::string html = g.grid.Html();
  for (const char* part : {"'\\@'\" sdnum=\"1033;1033;@\">0050</td>", "台灣<font color=\"#FF0000\">50</font>", "1&lt;2",
                           "<td colspan=\"2\">合計</td><td>3"})
    EXPECT_NE(html.find(part), std::string::npos) << part;

  const struct {
    const char *what, *text;
    bool is_text;
  } cells[] = {{"a code", "011000", true},     {"a formula", " =1+1", true}, {"another", "@SUM(A1)", true},
               {"no number", "-1+cmd", true},  {"a dash", "-", true},        {"a change", "+3.08%", false},
               {"thousands", "-1,234", false}, {"a price", "0.05", false}};
  for (const auto& cell : cells) {
    g.grid.Set(0, 1, cell.text);
    EXPECT_EQ(g.grid.Html().find("sdnum=\"1033;1033;@\"") != std::string::npos, cell.is_text) << cell.what;
  }

  Grids many(101);
  const auto pages = many.grid.Pages({"細明體", 16}, {400, 300});
  const int per_page = 300 / 21 - 1;  // the heading is on each
  EXPECT_EQ(std::ssize(pages), (100 + per_page - 1) / per_page);

  for (int column = 0; column < many.grid.Columns(); ++column) many.grid.Set(column, 0, "兩千三百三十檔股票的成交量");
  const auto printed = [&](int letters) { return many.grid.Pages({"細明體", letters}, {400, 300}).at(0).font.height; };
  EXPECT_GE(printed(60), printed(16)) << "larger letters never make smaller ones";
}

TEST(StringGrid, AnOpenEditorDoesNotSurviveClear) {
  Form form(nullptr, "form");
  StringGrid grid(&form, "grid");
  form.Build({{grid}, {Edit("edit")}});
  grid.OnEdit = [](Cell) { return CellEditor{CellEditor::Text, {}}; };
  grid.Select({0, 0});
  form.Show();
  Type(form, "old");
  grid.Clear();
  grid.Set(0, 0, "new");
  form["edit"].SetFocus();
  Application::ProcessMessages();
  EXPECT_EQ(grid.At(0, 0), "new");
}
