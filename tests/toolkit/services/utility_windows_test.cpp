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
  constexpr ui::Color kUsual = 0xC040C0;
  const struct {
    const char* what;
    ui::Color ink, ground;
  } texts[] = {
      {"the scale", ui::kSilver, ui::kBlack},         {"its thin strokes", 0x6A6A6A, ui::kBlack},
      {"a rising price", ui::kRed, ui::kBlack},       {"a falling one", ui::kAqua, ui::kBlack},
      {"a price's limit", ui::kYellow, ui::kMaroon},  {"the other one", ui::kAqua, ui::kNavy},
      {"a trade at the bid", ui::kWhite, ui::kGreen}, {"a light bar", ui::kNavy, ui::kSilver},
  };
  const auto luminance = [](ui::Color color) {
    double sum = 0;
    for (const double part : {0.2126, 0.7152, 0.0722}) sum += part * std::pow((color & 255) / 255.0, 2.2), color >>= 8;
    return sum;
  };
  for (const int kind : {0, 2, 3})
    for (const auto& text : texts) {
      ui::Canvas picture(2, 1);
      picture.SetPixel(0, 0, text.ink);
      picture.SetPixel(1, 0, text.ground);
      TGxU::RecolorBitmap(picture, kind, kUsual);
      const double ink = luminance(picture.Pixel(0, 0)), ground = luminance(picture.Pixel(1, 0));
      EXPECT_GE((std::max(ink, ground) + 0.05) / (std::min(ink, ground) + 0.05), 3) << kind << " " << text.what;
      if (text.ground == ui::kBlack) {
        EXPECT_EQ(picture.Pixel(1, 0), ui::kWhite) << kind;
      }
    }
  ui::Canvas dim(1, 1, ui::kRed), bright(1, 1, ui::kRed);
  TGxU::RecolorBitmap(dim, 0, 0x404040);
  TGxU::RecolorBitmap(bright, 0, 0xF0F0F0);
  EXPECT_GT(luminance(bright.Pixel(0, 0)), luminance(dim.Pixel(0, 0)));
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
