#include "foundation/files/TGxlFileMgr.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "foundation/TellUser.h"
#include "foundation/files/Files.h"
#include "foundation/text/Text.h"
#include "foundation/time/Clock.h"
#include "support/Lines.h"
#include "support/TestFolder.h"
#include "support/UnreadableFile.h"

namespace {
const Bytes kText = {'x', '\r', '\n'};
}

TEST(TGxlFileMgr, MarkedFilesGoWhenTheyAreAskedForOrInBatches) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Save("A", kText));
  TGxlFileMgr::MarkTemp("A");
  TGxlFileMgr::MarkTemp("missing");
  EXPECT_FALSE(TGxlFileMgr::FileExists("a"));
  EXPECT_FALSE(Files::Exists("A"));
  const auto mark = [](int count) {
    for (int i = 0; i < count; ++i) {
      ASSERT_TRUE(Files::Rewrite(Format("T\\%d", i), kText));
      TGxlFileMgr::MarkTemp(Format("T\\%d", i));
    }
  };
  for (const auto& [marked, left] : {std::pair{5, 0}, {40, 29}, {500, 449}}) {
    mark(marked);
    TGxlFileMgr::DeleteSomeMarkedFiles();
    EXPECT_EQ(Files::List("T").size(), static_cast<std::size_t>(left)) << marked;
    TGxlFileMgr::DeleteMarkedFiles();
  }
  EXPECT_EQ(Files::List("T").size(), 0u);
}

TEST(TGxlFileMgr, MissingFilesAreTold) {
  const TestFolder folder;
  std::string told;
  SetTellUser([&](const std::string& text) { told += text; });
  StringList lines;
  EXPECT_FALSE(TGxlFileMgr::LoadStringList(lines, "N.TXT"));
  EXPECT_EQ(told, "");
  EXPECT_FALSE(TGxlFileMgr::LoadFromFile(lines, "N.TXT"));
  EXPECT_EQ(told, "載入失敗: N.TXT");
  told.clear();
  EXPECT_TRUE(TGxU::CheckNameChars("我的版面 1"));
  EXPECT_FALSE(TGxU::CheckNameChars("a?"));
  EXPECT_EQ(told, "名稱不可包含下列任何字元:\r\n\\/:*?\"<>|");
  SetTellUser({});
}

TEST(TGxlFileMgr, ASourceIsDeletedOnlyAfterAWholeCopy) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Save("A", kText) && Files::MakeFolder("B"));
  EXPECT_FALSE(TGxlFileMgr::CopyFile("A", "B", true));
  EXPECT_TRUE(TGxlFileMgr::CopyFile("A", "a", true));
  EXPECT_TRUE(Files::Exists("A")) << "onto itself";
  EXPECT_TRUE(TGxlFileMgr::CopyFile("A", "C", true));
  EXPECT_FALSE(Files::Exists("A"));
  EXPECT_TRUE(TGxlFileMgr::AppendToFile("C", kText));
  EXPECT_FALSE(TGxlFileMgr::AppendToFile("A", kText));
  EXPECT_EQ(LinesOf("C").Count(), 2);
}

TEST(TGxlFileMgr, ByteLines) {
  const TestFolder folder;
  const TArraysOfByte lines = {ToBig5("台積電 "), {}, {'b'}, {}, {}};
  TArraysOfByte loaded;
  ASSERT_TRUE(SaveByteLines("L", lines));
  EXPECT_TRUE(LoadByteLines("L", loaded));
  EXPECT_EQ(loaded, (TArraysOfByte{ToBig5("台積電"), {}, {'b'}}));
  EXPECT_FALSE(LoadByteLines("M", loaded));
  EXPECT_TRUE(loaded.empty());
}

TEST(TGxlFileMgr, TheDailyBackupIsWholeOrNotThere) {
  const TestFolder folder;
  Clock::Set(Clock::Join({2024, 3, 5, 8}));
  for (const char* file : {"KOVAFILE\\USER\\A.TXT", "KOVAFILE\\USER\\PARAMS\\B.TXT", "KOVAFILE\\USER.20240214\\A.TXT",
                           "KOVAFILE\\USER.20240220\\A.TXT", "KOVAFILE\\USER.20240224\\A.TXT"})
    ASSERT_TRUE(Files::Save(file, kText));
  {
    const UnreadableFile unreadable(folder.Path("KOVAFILE/USER/PARAMS/C.TXT"));
    EXPECT_FALSE(TGxlFileMgr::BackupUserFolder());
  }
  EXPECT_FALSE(Files::FolderExists("KOVAFILE\\USER.20240305"));
  EXPECT_EQ(Files::List("KOVAFILE").size(), 4u) << "nothing half made, and the old ones stay";
  EXPECT_TRUE(TGxlFileMgr::BackupUserFolder());
  EXPECT_TRUE(Files::Exists("KOVAFILE\\USER.20240305\\PARAMS\\B.TXT"));
  EXPECT_FALSE(Files::FolderExists("KOVAFILE\\USER.20240214"));
  EXPECT_TRUE(Files::FolderExists("KOVAFILE\\USER.20240220")) << "14 days old";
  EXPECT_FALSE(TGxlFileMgr::BackupUserFolder()) << "once a day";
  Clock::UseSystem();
}

#ifndef _WIN32  // its C++ library knows no links
TEST(TGxlFileMgr, AFileThatIsMovedOntoItselfStays) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Save("USER/a.txt", Bytes{1}));
  std::filesystem::create_directory_symlink(folder.Path("USER"), folder.Path("LINK"));
  EXPECT_TRUE(TGxlFileMgr::CopyFile("USER/a.txt", "LINK/a.txt", true));
  EXPECT_EQ(Files::Size("USER/a.txt"), 1);
}
#endif
