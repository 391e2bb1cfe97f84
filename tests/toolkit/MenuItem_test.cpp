#include "toolkit/MenuItem.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "toolkit/Form.h"

using namespace ui;

TEST(MenuItem, CommandsReachTheirHandler) {
  static constexpr MenuRow kRows[] = {{0, "主選單"},   {1, "首頁", 10000},
                                      {1, "視窗排列"}, {2, "重疊顯示", 3, "miCascade"},
                                      {1, "-"},        {0, "說明", 5, "miHelp"}};
  std::vector<std::string> log;
  MenuItem menu(kRows, [&](MenuItem& item) { log.push_back(item.caption + std::to_string(item.tag)); });
  ASSERT_EQ(menu.items.size(), 2u);
  MenuItem& first = *menu.items[0];
  ASSERT_EQ(first.items.size(), 3u);

  first.items[0]->Click();
  menu.Find("miCascade")->Click();
  first.Click();  // a menu that only opens
  menu.Find("miHelp")->enabled = false;
  menu.Find("miHelp")->Click();
  EXPECT_EQ(log, (std::vector<std::string>{"首頁10000", "重疊顯示3"}));

  menu.Find("miCascade")->OnClick = [&] { log = {"own"}; };
  menu.Find("miCascade")->Click();
  EXPECT_EQ(log, (std::vector<std::string>{"own"}));
  EXPECT_EQ(menu.Find("miNone"), nullptr);

  static constexpr MenuRow kHole[] = {{0, "a"}, {2, "b"}};
  EXPECT_THROW(MenuItem(kHole, {}), std::logic_error);
}

// The handler of a pop-up prepares it before it is seen.
TEST(MenuItem, PopupPreparesItselfWhenItOpens) {
  MenuItem popup;
  int opened = 0;
  popup.OnClick = [&] { ++opened; };
  popup.Open({10, 10});
  EXPECT_EQ(opened, 1);
}
