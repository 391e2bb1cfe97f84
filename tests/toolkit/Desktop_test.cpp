#include "toolkit/Desktop.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>

#include "foundation/files/Files.h"
#include "support/Answers.h"
#include "toolkit/testing/Testing.h"

using namespace ui;

TEST(Desktop, PrintsIntoAFileOfTheUsersChoice) {
  const Desktop before = desktop;
  std::string offered;
  desktop.AskFile = [&](Form*, const FileQuestion& question) {
    offered = question.name;
    return "page.pdf";
  };
  const Size size = desktop.PageSize();
  EXPECT_GT(size.height, 1500);
  const std::vector<Canvas> pages(2, Canvas(size.width, size.height, kWhite));
  EXPECT_TRUE(desktop.Print("報表", pages));
  EXPECT_EQ(offered, "報表.PDF");
  Bytes file;
  ASSERT_EQ(Files::Load("page.pdf", file), Files::Loaded::Yes);
  const std::string text(file.begin(), file.end());
  EXPECT_TRUE(text.starts_with("%PDF"));
  EXPECT_NE(text.find("/Count 2"), std::string::npos);

  desktop.AskFile = [](Form*, const FileQuestion&) { return "missing/folder/page.pdf"; };
  const Answers told({{"MessageBox", [](Form& f) { Press(f, kEnter); }}});
  EXPECT_FALSE(desktop.Print("報表", pages));
  desktop.AskFile = [](Form*, const FileQuestion&) { return std::nullopt; };
  EXPECT_FALSE(desktop.Print("報表", pages));
  desktop = before;
}

TEST(Desktop, OpensAddressesOfPagesAndFilesThatExist) {
  for (const char* what : {"javascript:alert(1)", "calc.exe", "file:///etc/passwd", "", "missing.htm"})
    EXPECT_FALSE(desktop.Open(what)) << what;
}

TEST(Desktop, FilesAreChosenInADialogThatKnowsTheirEndings) {
  const auto driver = std::exchange(ModalDriver, nullptr);
  Form above(nullptr, "above");
  above.Show();
  Post(above.Id(), [&] { above.Close(); });  // and the dialog with it
#ifdef _WIN32
  constexpr bool kDesktops = true;
#else
  constexpr bool kDesktops = false;
#endif
  EXPECT_EQ(ShowsDesktopsFileDialog([&] { desktop.AskFile(&above, {true, "", "a", "TXT|*.TXT"}); }), kDesktops);
  ModalDriver = driver;
}

TEST(Desktop, AskTextChangesTheTextOnlyOnOk) {
  std::string text = "舊";
  Answers answers({{"InputBox",
                    [](Form& f) {
                      EXPECT_EQ(f["edValue"].Text(), "舊");
                      f["edValue"].SetText("");
                      Type(f, "new");
                      Press(f, kEscape);
                    }},
                   {"InputBox",
                    [](Form& f) {
                      f["edValue"].SetText("");
                      Type(f, "new");
                      Press(f, kEnter);
                    }},
                   {"MessageBox", [](Form& f) { Press(f, kEscape); }}});
  EXPECT_FALSE(AskText("輸入密碼", "輸入密碼:", text));
  EXPECT_EQ(text, "舊");
  EXPECT_TRUE(AskText("輸入密碼", "輸入密碼:", text));
  EXPECT_EQ(text, "new");
  ShowMessage("程式已執行");
}

TEST(Desktop, AskFontKeepsTheNamesThatSettingsStore) {
  Font font{"標楷體", 16, kBlack, kBold};
  Answers answers({{"FontDialog", [](Form& f) { f["btnOK"].Click(); }}, {"FontDialog", [](Form& f) {
                                                                           EXPECT_EQ(f["lbxName"].Text(), "標楷體");
                                                                           f["lbxName"].SetText("ARIAL");
                                                                           f["斜體"].Click();
                                                                           f["btnOK"].Click();
                                                                         }}});
  EXPECT_TRUE(desktop.AskFont(nullptr, font));
  EXPECT_EQ(font.name, "標楷體");
  EXPECT_EQ(font.style, kBold);
  EXPECT_TRUE(desktop.AskFont(nullptr, font));
  EXPECT_EQ(font.name, "ARIAL");
  EXPECT_EQ(font.style, kBold | kItalic);
}
