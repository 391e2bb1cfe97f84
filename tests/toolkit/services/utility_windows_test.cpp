#include "toolkit/services/utility_windows.h"

#include <gtest/gtest.h>

#include "foundation/files/utility_files.h"
#include "support/Lines.h"

TEST(TGxU, FindsMenuItemsByTheirCaptions) {
  for (const auto& [caption, matches] : {std::pair{"2.設定", true},
                                         {"Ｃ. 設定 ", true},
                                         {"設定", true},
                                         {".設定", false},
                                         {"設定值", false},
                                         {"設定.", false}})
    EXPECT_EQ(TGxU::CaptionMatches("設定", caption), matches) << caption;
  static constexpr ui::MenuRow kRows[] = {{0, "1.主選單"}, {1, "1.視窗"}, {2, "2.重疊"}, {0, "2.系統"}, {1, "1.字型"}};
  ui::MenuItem menu(kRows, {});
  EXPECT_TRUE(TGxU::FindMenuItem(menu, "重疊"));
  EXPECT_EQ(TGxU::FindMenuItemIn(menu.items[0].get(), "重疊")->caption, "2.重疊");
  menu.items[0]->items[0]->visible = false;
  EXPECT_FALSE(TGxU::FindMenuItem(menu, "重疊"));
  EXPECT_TRUE(TGxU::FindMenuItem(menu, "字型"));
}

TEST(TGxU, MovesListItemsWithTheirChecks) {
  ui::Form form(nullptr, "form");
  ui::ListBox list(&form, "list");
  form.Build({{list}});
  list.SetChecks(true);
  list.SetItems({"a", "b", "c"}, 1);
  list.SetChecked(1, true);
  TGxU::MoveListBoxItem(list, -3);
  EXPECT_EQ(list.Items(), (std::vector<std::string>{"b", "a", "c"}));
  TGxU::MoveListBoxItem(list, 2);
  EXPECT_EQ(list.Items(), (std::vector<std::string>{"a", "c", "b"}));
  EXPECT_EQ(list.Value(), 2);
  EXPECT_TRUE(list.Checked(2) && !list.Checked(0) && !list.Checked(1));
}

TEST(TGxU, EnablesTheControlsOfAGroup) {
  ui::Form form(nullptr, "form", "", {{ui::Group("box", "", {{ui::Edit("inside")}})}, {ui::Edit("outside")}});
  TGxU::EnableGroupBox(form["box"], false);
  EXPECT_TRUE(form["box"].Enabled() && !form["inside"].Enabled() && form["outside"].Enabled());
  TGxU::EnablePanel(form["box"], false);
  TGxU::EnableGroupBox(form["box"], true);
  EXPECT_TRUE(!form["box"].Enabled() && form["inside"].Enabled());
}

TEST(TGxU, RecoloursPicturesForPaper) {
  const ui::Color from[] = {ui::kBlack, ui::kWhite, ui::kRed, ui::kYellow, 0x7F7F7F};
  const struct {
    int kind;
    ui::Color to[5];
  } cases[] = {
      {3, {ui::kWhite, ui::kWhite, ui::kRed, ui::kYellow, 0x7F7F7F}},
      {0, {ui::kWhite, ui::kBlack, 0x00003F, 0x005F3F, ui::kWhite}},
      {2, {ui::kWhite, ui::kBlack, ui::kBlack, ui::kBlack, ui::kWhite}},
  };
  for (const auto& c : cases) {
    ui::Canvas picture(5, 1);
    for (int x = 0; x < 5; ++x) picture.SetPixel(x, 0, from[x]);
    TGxU::RecolorBitmap(picture, c.kind, 0x705030);
    for (int x = 0; x < 5; ++x) EXPECT_EQ(picture.Pixel(x, 0), c.to[x]) << c.kind << " " << x;
  }
}

TEST(TGxU, TranslatesCaptionsByAFile) {
  StringList lines;
  lines.SetText("設定=Setup\r\n名稱=\r\n");
  ASSERT_TRUE(TGxU::SaveToFile(lines, "MAP.INI"));
  bool added = false;
  EXPECT_EQ(TGxU::TranslateText("a\r\n　　設定　\r\n名稱", "MAP.INI", true, added), "a\r\n　　Setup　\r\n名稱");
  EXPECT_FALSE(added);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(TGxU::TranslateText("關閉", "MAP.INI", true, added), "關閉");
  EXPECT_EQ(LinesOf("MAP.INI").Text(), "設定=Setup\r\n名稱=\r\n關閉=\r\n");

  ui::Form form(nullptr, "form", "設定",
                {{ui::Label("label", "設定"), ui::Edit("edit", "設定")}, {ui::ComboBox("combo", {"設定", "x"})}});
  form["combo"].SetValue(0);
  TGxU::RemapFormCaptions(form, "MAP.INI");
  EXPECT_EQ(form.Text() + form["label"].Text() + form["edit"].Text() + form["combo"].Text(), "SetupSetup設定Setup");
}
