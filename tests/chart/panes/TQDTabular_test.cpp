#include "chart/panes/TQDTabular.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "chart/PaneForm.h"

namespace {

class TQDTabularTest : public testing::Test, protected PaneForm {
 protected:
  TQDTabularTest() {
    pane.Grid.SetSize(20, 10);
    pane.events[PaneEvent::OnCellText] = [this](PaneEvent& e) {
      cells += std::to_string(e.Item) + '/' + std::to_string(e.Column) + ' ';
      e.Info->F_sText = e.Column == 2 ? "OwnerDraw" : "1";
      e.Info->F_iBackColor = ui::kNavy;
    };
    pane.events[PaneEvent::OnCurrentChanged] = [this](PaneEvent& e) { position = e.Position; };
  }
  TQDTabular& table = pane.Tabular;
  std::string cells;
  int position = -1;
};

TEST_F(TQDTabularTest, ColumnsOfBlocksStandSideBySide) {
  table.SetColumns({3, 5, 2}, 2, false, 45);
  EXPECT_EQ(pane.Grid.Cols(), 20);
  EXPECT_EQ(table.GetCellRect(10, 1), (ui::Rect{196, 2, 271, 20})) << "cells 13 to 18, two pixels less in height";
  EXPECT_EQ(table.GetCellRect(10, 3), ui::Rect{});
  EXPECT_EQ(table.HitTest(50, 10), 1);
  EXPECT_EQ(table.HitTest(50, 30), -1);
  table.SetColumns({}, 1, false, 3);
  EXPECT_EQ(table.GetItemCount(), 45) << "no columns: nothing changes";
  table.SetColumns({1, 1}, 3, true, 99);
  EXPECT_EQ(table.GetItemCount(), 3) << "one item for each block";
}

TEST_F(TQDTabularTest, AChangeOfTheItemPaintsTwoItems) {
  table.SetColumns({3, 5, 2}, 1, false, 45);
  cells.clear();
  table.KeyDown(ui::kDown);
  EXPECT_EQ(cells, "0/0 0/1 0/2 1/0 1/1 1/2 ");
  EXPECT_EQ(position, 1);
  EXPECT_EQ(pane.Marker.Bounds().top, table.GetItemRect(1).bottom - 1);
  cells.clear();
  table.SilentMove = true;
  table.KeyDown(ui::kDown);
  EXPECT_EQ(cells, "");
  EXPECT_EQ(position, 2);
  EXPECT_FALSE(table.KeyDown(ui::kF1));
}

TEST_F(TQDTabularTest, MovesAndPagesLeaveTheFrameWhole) {
  pane.Border.SetBorder(ui::kGreen, TQDBorder::Double, true);
  pane.events[PaneEvent::OnDrawContent] = [this](PaneEvent&) { table.SetColumns({20}, 1, false, 15); };
  pane.Repaint();
  const auto frame = [this] { return std::ranges::count(pane.canvas.Pixels(), ui::PixelOf(ui::kGreen)); };
  const auto painted = frame();
  for (const int key : {ui::kDown, ui::kPageDown}) table.KeyDown(key);
  EXPECT_EQ(frame(), painted);
}

TEST_F(TQDTabularTest, PagesAndFewerItems) {
  table.SetColumns({1}, 1, false, 45, TQDTabular::ToLastItem);
  EXPECT_EQ(table.GetItemIndex(), 44);
  EXPECT_EQ(pane.canvas.Pixel(7, 70), ui::kNavy);
  EXPECT_EQ(pane.canvas.Pixel(7, 130), ui::kBlack) << "behind the last item";
  ui::Point p = pane.ToScreen({200, 70});
  int item = 0, column = 0;
  EXPECT_TRUE(table.ItemAtPoint(p, item));
  EXPECT_EQ(item, 43) << "of this page";
  p = pane.ToScreen({7, 70});
  EXPECT_TRUE(table.HitTestPoint(p, item, column));
  EXPECT_EQ(item, 43);

  table.SetColumns({1}, 1, false, 12);
  EXPECT_EQ(table.GetTopIndex(), 10) << "the last page there still is";
  EXPECT_EQ(table.GetItemIndex(), 11);
  table.SetColumns({1}, 1, false, 45, TQDTabular::ToPage, 2, 3);
  EXPECT_EQ(table.GetItemIndex(), 23);
  table.SetItemIndex(7);
  EXPECT_EQ(table.GetTopIndex(), 0);
}

TEST_F(TQDTabularTest, ACellThatFailsLeavesTheOthers) {
  pane.events[PaneEvent::OnCellText] = [this](PaneEvent& e) {
    if (e.Item == 1) throw std::runtime_error("cell");
    cells += std::to_string(e.Item);
  };
  table.SetColumns({1}, 1, false, 3);
  EXPECT_EQ(cells, "02");
}

}  // namespace
