#include "foundation/files/TGxDirMgr.h"

#include <gtest/gtest.h>

#include "foundation/files/Files.h"
#include "foundation/files/TGxDELFILE.h"
#include "foundation/files/TGxPATH.h"
#include "support/TestFolder.h"

TEST(TGxDirMgr, PathsLieInTheirFoldersAndMakeThem) {
  const TestFolder folder;
  EXPECT_EQ(TGxDirMgr::ParamsFilePath("A.TXT"), folder.Path("KOVAFILE/USER/PARAMS/A.TXT"));
  EXPECT_TRUE(Files::FolderExists("KOVAFILE\\USER\\PARAMS"));
  EXPECT_EQ(TGxDirMgr::GroupFilePath(""), folder.Path("KOVAFILE/USER/GROUP/"));
  EXPECT_TRUE(Files::FolderExists("KOVAFILE\\USER\\GROUP"));
  const std::string temp = TGxDirMgr::TempFilePath("VALBUFF\\2330\\A.TMP");
  EXPECT_EQ(temp, folder.Path("KOVATEMP/VALBUFF/2330/A.TMP"));
  EXPECT_EQ(TGxDirMgr::TempFilePath(temp), temp) << "not twice";
  EXPECT_EQ(TGxDirMgr::AppFilePath("KOVADOC\\SHORTCUT.TXT"), folder.Path("KOVADOC/SHORTCUT.TXT"));
  EXPECT_FALSE(Files::FolderExists("KOVADOC"));
  const int row = TGxDirMgr::Folders().IndexOf("00002842");
  ASSERT_GE(row, 0);
  EXPECT_EQ(TGxDirMgr::Folders().Object<ToDirINFO>(row)->path, "KOVAFILE\\USER\\BROKER");
}

TEST(TGxPATH, MakesFoldersAndSaysWhetherTheyExist) {
  const TestFolder folder;
  EXPECT_TRUE(TGxPATH::DO_CHECK_DIRECTORY("", false));
  EXPECT_FALSE(TGxPATH::DO_CHECK_DIRECTORY("a\\b\\c", false));
  EXPECT_TRUE(TGxPATH::DO_CHECK_DIRECTORY("a\\b\\c\\", true));
  ASSERT_TRUE(Files::Save("file", {}));
  EXPECT_FALSE(TGxPATH::CheckFileFolder("file\\x\\y.txt", true));
  EXPECT_TRUE(Files::Exists("EXCEPT.ERR"));
  std::string name;
  ASSERT_TRUE(Files::Save("NEWS\\1.TXT", {}));
  EXPECT_TRUE(TGxPATH::NewsFileName("1", name));
  EXPECT_FALSE(TGxPATH::NewsFileName("..\\NEWS\\1", name)) << "an id from outside names no other folder";
}

TEST(TGxDELFILE, FoldersStay) {
  const TestFolder folder;
  for (const char* file : {"T\\a.TMP", "T\\b.TXT", "T\\U\\c.TMP"}) ASSERT_TRUE(Files::Save(file, {}));
  TGxDELFILE::DeleteMatching("T\\*.TMP");
  EXPECT_EQ(Files::List("T").size(), 2u);
  TGxDELFILE::DeleteTree("T");
  EXPECT_EQ(Files::List("T").size(), 1u);
  EXPECT_EQ(Files::List("T\\U").size(), 0u);
}
