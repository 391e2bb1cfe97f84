#include "foundation/files/utility_files.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "foundation/files/Files.h"
#include "foundation/files/StartProgram.h"
#include "foundation/text/TGxSLU.h"
#include "foundation/text/Text.h"
#include "support/Lines.h"
#include "support/TestFolder.h"
#include "support/WaitUntil.h"

TEST(TGxU, VersionedTextIsReplacedOnlyByANewerOne) {
  const TestFolder folder;
  const std::string built_in = "20240531\r\n新\r\n";
  const struct {
    const char* what;
    const char* on_disk;
    const char* tag;
    const char* after;
  } cases[] = {{"missing", nullptr, "20240531", "20240531\r\n新\r\n"},
               {"empty", "", "", "20240531\r\n新\r\n"},
               {"older", "20230101\r\nmine\r\n", "20240531", "20240531\r\n新\r\n"},
               {"edited by the user", "20240531\r\nmine\r\n", "20240531", "20240531\r\nmine\r\n"},
               {"any version", "20230101\r\nmine\r\n", "", "20230101\r\nmine\r\n"}};
  for (const auto& c : cases) {
    Files::Delete("V.TXT");
    ASSERT_TRUE(!c.on_disk || Files::Save("V.TXT", ToBig5(c.on_disk)));
    StringList lines;
    TGxU::LoadVersionedText(lines, "V.TXT", built_in, c.tag);
    EXPECT_EQ(lines.Text(), c.after) << c.what;
    EXPECT_EQ(LinesOf("V.TXT").Text(), c.after) << c.what;
  }
}

TEST(TGxU, ATextWithAMarkIsOneInUtf8) {
  const TestFolder folder;
  const std::string text =
      "\xEF\xBB\xBF"
      "2330\r\n觀察\r\n";
  ASSERT_TRUE(Files::Save("list.txt", Bytes(text.begin(), text.end())));
  StringList lines;
  ASSERT_TRUE(TGxU::LoadLines(lines, "list.txt"));
  EXPECT_EQ(lines.Text(), "2330\r\n觀察\r\n");
}

TEST(TGxU, TreesAreListedAndDeletedWithoutLeavingThem) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Save("outside\\keep", {}));
  for (const char* file : {"T\\a", "T\\B\\b", "T\\B\\.hidden", "T\\C\\D\\d"}) ASSERT_TRUE(Files::Save(file, {}));
  ASSERT_TRUE(Files::MakeFolder("T\\E\\F"));
#ifndef _WIN32  // its C++ library knows no links
  std::filesystem::create_directory_symlink(folder.Path("outside"), folder.Path("T/link"));
#endif
  StringList files;
  EXPECT_TRUE(TGxU::ListFolderFiles("T\\", files));
  EXPECT_EQ(files.Count(), 4);
  TGxU::RemoveEmptyFolders("T");
  EXPECT_FALSE(Files::FolderExists("T\\E"));
  EXPECT_TRUE(Files::FolderExists("T\\C\\D"));
  TGxU::DeleteTree("T", false);
  EXPECT_TRUE(Files::FolderExists("T\\C\\D"));
  EXPECT_FALSE(TGxU::ListFolderFiles("T", files));
  TGxU::DeleteTree("T", true);
  EXPECT_FALSE(Files::FolderExists("T"));
  EXPECT_TRUE(Files::Exists("outside\\keep"));
}

TEST(TGxU, SavesSayWhetherTheyWorked) {
  const TestFolder folder;
  ASSERT_TRUE(Files::MakeFolder("F"));
  const Bytes bytes = {1};
  EXPECT_FALSE(TGxU::SaveBufferToFile("F", bytes));
  EXPECT_TRUE(LinesOf("EXCEPT.ERR").Text().ends_with("TGxU.SaveToFile Error: _sFN=F\r\n"));
  StringList lines;
  lines.SetText("b\r\na");
  EXPECT_FALSE(TGxSLU::SaveAndFree(lines, "F"));
  EXPECT_EQ(lines.Count(), 2) << "not lost with the failure";
  EXPECT_TRUE(TGxSLU::SaveAndFree(lines, "L", true));
  EXPECT_EQ(LinesOf("L").Text(), "a\r\nb\r\n");
  EXPECT_TRUE(TGxSLU::SaveAndFree(lines, "L"));
  EXPECT_FALSE(Files::Exists("L")) << "an empty list deletes its file";
  EXPECT_THROW(TGxU::CheckFileExists("L", true), std::runtime_error);
}

#ifndef _WIN32
TEST(TGxU, ProgramsStartWithoutAShellReadingTheirNames) {
  const TestFolder folder;
  const std::string name = "a $(touch bad) b.BAT", script = "#!/bin/sh\ntouch started\n";
  ASSERT_TRUE(Files::Save(name, Bytes(script.begin(), script.end())));
  EXPECT_FALSE(TGxU::RunHidden(name)) << "not a program";
  std::filesystem::permissions(folder.Path(name), std::filesystem::perms::owner_all);
  EXPECT_TRUE(TGxU::RunHidden(name));
  EXPECT_TRUE(WaitUntil([] { return Files::Exists("started"); }));
  EXPECT_FALSE(Files::Exists("bad"));
}

TEST(TGxU, AProgramOfAnotherSystemDoesNotCountAsStarted) {
  const TestFolder folder;
  const std::filesystem::perms may_run = std::filesystem::perms::owner_all;
  Files::Save("FTPEDIT.EXE", Bytes{'M', 'Z', 0, 1});
  std::filesystem::permissions(folder.Path("FTPEDIT.EXE"), may_run);
  EXPECT_FALSE(StartProgram("FTPEDIT.EXE"));
  Files::Save("BATCH.BAT", ToBig5("touch started\r\n"));
  std::filesystem::permissions(folder.Path("BATCH.BAT"), may_run);
  EXPECT_TRUE(StartProgram("BATCH.BAT")) << "the shell runs a text without a line that names its interpreter";
}

TEST(StartProgram, WhatRunsOnceIsGoneAfterwards) {
  const TestFolder folder;
  Files::Save("once", ToBig5("sleep 0.1; echo x >>ran\n"));
  EXPECT_FALSE(StartOnce("once") || !Files::Exists("once")) << "it cannot be run";
  std::filesystem::permissions(folder.Path("once"), std::filesystem::perms::owner_all);
  EXPECT_TRUE(StartOnce("once"));
  EXPECT_TRUE(WaitUntil([] { return !Files::Exists("once"); }));
  EXPECT_EQ(Files::Size("ran"), 2);
}

TEST(StartProgram, ArgumentsArriveAsTheyAre) {
  const TestFolder folder;
  Files::Save("tool", ToBig5("#!/bin/sh\nprintf '%s|' \"$@\" >got.new; mv got.new got\n"));
  std::filesystem::permissions(folder.Path("tool"), std::filesystem::perms::owner_all);
  EXPECT_TRUE(StartProgram("tool", {"two words", "; touch bad", ""}));
  EXPECT_TRUE(WaitUntil([] { return Files::Exists("got"); }));
  Bytes got;
  Files::Load("got", got);
  EXPECT_EQ(FromBig5(got), "two words|; touch bad||");
}
#endif
