#include "chart/panes/table_pages.h"

#include <gtest/gtest.h>

#include "toolkit/Types.h"

namespace {

TablePages Board(int top, int position) {  // 45 items, 10 rows, 2 blocks: three pages, 5 items on the last
  TablePages pages;
  pages.rows = 10, pages.blocks = 2, pages.items = 45, pages.top = top, pages.position = position;
  return pages;
}

TEST(TablePages, Keys) {
  using ui::kDown, ui::kEnd, ui::kHome, ui::kLeft, ui::kPageDown, ui::kPageUp, ui::kRight, ui::kUp;
  const struct {
    const char* what;
    int key;
    bool across;
    int top, position;
    TablePages::Place to;
  } cases[] = {
      {"a page on", kPageDown, false, 0, 3, {20, 3}},
      {"behind the last page comes the first", kPageDown, false, 40, 3, {0, 3}},
      {"before the first comes the last", kPageUp, false, 0, 3, {40, 3}},
      {"no place without an item is current", kPageUp, false, 0, 12, {40, 4}},
      {"to the last page", kEnd, false, 0, 3, {40, 3}},
      {"there to the last item", kEnd, false, 40, 3, {40, 4}},
      {"to the first page", kHome, false, 20, 3, {0, 3}},
      {"there to the first item", kHome, false, 0, 3, {0, 0}},
      {"the block beside", kRight, false, 0, 3, {0, 13}},
      {"and back around", kRight, false, 0, 13, {0, 3}},
      {"over the empty block", kRight, false, 40, 3, {40, 3}},
      {"down a block into the next", kDown, false, 0, 9, {0, 10}},
      {"down beyond the page", kDown, false, 0, 19, {1, 19}},
      {"down from the last item", kDown, false, 40, 4, {40, 0}},
      {"up beyond the page", kUp, false, 5, 0, {4, 0}},
      {"up from the first item: the end of the page", kUp, false, 0, 0, {0, 19}},
      {"across: beside", kRight, true, 0, 3, {0, 4}},
      {"across: the last item stays", kRight, true, 40, 4, {40, 4}},
      {"across: the line below", kDown, true, 0, 3, {0, 5}},
      {"across: over the empty lines", kDown, true, 40, 3, {40, 1}},
      {"across: up from the first line", kUp, true, 40, 0, {40, 4}},
  };
  for (const auto& c : cases) {
    TablePages pages = Board(c.top, c.position);
    pages.across = c.across;
    const auto to = pages.Key(c.key);
    ASSERT_TRUE(to) << c.what;
    EXPECT_EQ(*to, c.to) << c.what << ": " << to->top << ", " << to->position;
  }
  EXPECT_FALSE(Board(0, 0).Key(41)) << "no key of a table";
}

TEST(TablePages, TopAndPosition) {
  TablePages pages = Board(40, 0);
  EXPECT_EQ(pages.PositionFor(12), 4);
  EXPECT_EQ(pages.PositionFor(-1), 4);
  pages.step = 3;
  pages.top = 0;
  EXPECT_EQ(pages.TopFor(20), 18);
  EXPECT_EQ(pages.ForItem(44), (TablePages::Place{39, 5})) << "the top is a multiple of the step";
  pages.cyclic = true;
  pages.top = 40;
  EXPECT_EQ(pages.PositionFor(12), 12) << "places behind the last item are valid";
}

// No state and no key may hang, leave the table or make an item current that does not exist.
TEST(TablePages, EveryKeyInEveryStateEndsAtAnItem) {
  for (int rows = 0; rows < 4; ++rows)
    for (int blocks = 0; blocks < 4; ++blocks)
      for (int items = 0; items < 14; ++items)
        for (int step = 0; step < 4; ++step)
          for (int top = 0; top < std::max(1, items); top += std::max(1, step))
            for (int position = -1; position < 12; ++position)
              for (int options = 0; options < 4; ++options)
                for (int key = ui::kPageUp; key <= ui::kDown; ++key) {
                  const TablePages pages{rows, blocks,  items, step, (options & 1) != 0, (options & 2) != 0,
                                         top,  position};
                  const auto to = pages.Key(key);
                  ASSERT_TRUE(to);
                  if (items == 0) continue;
                  ASSERT_TRUE(to->top >= 0 && to->top < items && to->top % std::max(1, step) == 0);
                  if (pages.cyclic || position < 0 || position >= pages.Filled(top)) continue;
                  ASSERT_TRUE(to->position >= 0 && to->top + to->position < items)
                      << rows << "x" << blocks << " items " << items << " step " << step << " top " << top
                      << " position " << position << " key " << key << " across " << pages.across;
                }
}

}  // namespace
