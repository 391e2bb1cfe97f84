#include "toolkit/ListBox.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "toolkit/Form.h"
#include "toolkit/testing/Testing.h"

using namespace ui;

namespace {

std::vector<std::string> Lines(int count) {
  std::vector<std::string> lines;
  for (int i = 0; i < count; ++i) lines.push_back(std::to_string(1000 + i));
  return lines;
}

struct Lists {
  Form form{nullptr, "Lists"};
  ListBox left{&form, "left"}, right{&form, "right"};
  int clicks = 0;
  Lists() {
    form.Build({{left, right}});
    form.SetClientSize(400, 150);
    left.SetBounds({0, 0, 180, 102});
    right.SetBounds({200, 0, 380, 102});
    left.SetItemHeight(20);
    right.SetItemHeight(20);
    left.OnClick = [this] { ++clicks; };
    form.Show();
  }
};

}  // namespace

TEST(ListBox, MouseAndKeysSelect) {
  Lists lists;
  ListBox& list = lists.left;
  list.SetItems(Lines(50), 3);
  EXPECT_EQ(list.Text(), "1003");
  EXPECT_EQ(lists.clicks, 0);  // by the program
  MouseClick(list, {20, 50});
  EXPECT_EQ(list.Value(), 2);
  Press(lists.form, kDown);
  EXPECT_EQ(list.Text(), "1003");
  EXPECT_EQ(lists.clicks, 2);
  Press(lists.form, kEnd);
  EXPECT_EQ(list.Value(), 49);
  EXPECT_EQ(list.Top(), 45);
  EXPECT_EQ(list.ItemAt({20, 90}), 49);
  EXPECT_EQ(list.ItemAt({175, 90}), -1);  // the scroll bar
  Press(lists.form, kUp);
  EXPECT_EQ(list.Top(), 45);
  list.SetItems(Lines(2));
  EXPECT_EQ(list.Text(), "");
  EXPECT_EQ(list.ItemAt({20, 90}), -1);
}

TEST(ListBox, ADoubleClickIsForTheLineThatItMeets) {
  Lists lists;
  ListBox& list = lists.left;
  list.SetItems(Lines(3));
  std::string chosen;
  list.OnDblClick = [&] {
    chosen += list.Text();
    list.SetItems({list.Text(), "other", "other"}, 0);  // the last one used stands on top
  };
  MouseDblClick(list, {20, 90});  // below the lines
  EXPECT_EQ(chosen, "");
  MouseDblClick(list, {20, 50});
  EXPECT_EQ(chosen, "1002");
  EXPECT_EQ(list.Text(), "1002");
}

TEST(ListBox, LinesRunDownThenIntoTheNextColumn) {
  Lists lists;
  ListBox& list = lists.left;
  list.SetColumns(3);
  list.SetItems(Lines(15));  // just fits
  EXPECT_EQ(list.ItemAt({5, 5}), 0);
  EXPECT_EQ(list.ItemAt({65, 5}), 5);
  EXPECT_EQ(list.ItemAt({175, 95}), 14);
  list.SetItems(Lines(40), 0);  // the bar takes one line of each
  Press(lists.form, kRight);
  EXPECT_EQ(list.Value(), 4);
  Press(lists.form, kEnd);
  EXPECT_EQ(list.ItemAt({175, 5}), 36);
  EXPECT_EQ(list.ItemAt({175, 70}), 39);
}

TEST(ListBox, ChecksAndSeveralSelected) {
  Lists lists;
  ListBox& list = lists.left;
  list.SetItems(Lines(10));
  list.SetChecks(true);
  std::vector<int> checked;
  list.OnCheck = [&](int item) { checked.push_back(item); };
  MouseClick(list, {8, 30});
  MouseClick(list, {60, 50});  // behind the box: selects only
  Press(lists.form, kSpace);
  EXPECT_EQ(checked, (std::vector<int>{1, 2}));
  EXPECT_TRUE(list.Checked(1) && list.Checked(2) && !list.Checked(0));

  list.SetChecks(false);
  list.SetMulti(true);
  MouseClick(list, {60, 10});
  Press(lists.form, kDown, kShift);
  Press(lists.form, kDown, kShift);
  std::string selected;
  for (int i = 0; i < 10; ++i) selected += list.Selected(i) ? '1' : '0';
  EXPECT_EQ(selected, "1110000000");
  MousePress(list, {60, 30}, kRightButton);  // for the pop-up they stay
  MouseRelease(list, {60, 30}, kRightButton);
  EXPECT_TRUE(list.Selected(0) && list.Selected(2));
  MouseClick(list, {60, 30});
  EXPECT_FALSE(list.Selected(0) || list.Selected(2));
  MousePress(list, {60, 30});
  list.SetItems(Lines(1));  // new ones come before the button is up
  MouseRelease(list, {60, 30});
  EXPECT_EQ(list.Value(), -1);
}

TEST(ListBox, DragsToAListThatAccepts) {
  Lists lists;
  lists.left.SetItems(Lines(5));
  lists.right.SetItems({"a"});
  std::string dropped;
  lists.right.OnDrop = [&](ListBox& from, Point at) { dropped = from.Text() + (at.y < 40 ? " above" : " below"); };
  const auto drag = [&] {
    MousePress(lists.left, {20, 30});
    MouseDrag(lists.left, {100, 30});
    MouseDrag(lists.left, {230, 30});
    MouseRelease(lists.left, {230, 30});
  };
  drag();
  EXPECT_EQ(dropped, "");
  lists.right.OnAccept = [&](ListBox& from) { return &from == &lists.left; };
  drag();
  EXPECT_EQ(dropped, "1001 above");
}
