#include "foundation/files/Files.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <thread>

#include "support/TestFolder.h"
#ifdef _WIN32
#include "foundation/files/StartProgram.h"
#else
#include <sys/resource.h>

#include <csignal>
#endif

namespace fs = std::filesystem;

namespace {

Bytes Content(const std::string& text) { return {text.begin(), text.end()}; }
std::string Loaded(const std::string& path) {
  Bytes bytes;
  return Files::Load(path, bytes) == Files::Loaded::Yes ? std::string(bytes.begin(), bytes.end()) : "(none)";
}

}  // namespace

#ifndef _WIN32
class SizeLimit {  // what a full disk looks like
 public:
  explicit SizeLimit(rlim_t size) : handler_(std::signal(SIGXFSZ, SIG_IGN)) {
    getrlimit(RLIMIT_FSIZE, &before_);
    const rlimit limit{size, before_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
  }
  ~SizeLimit() {
    setrlimit(RLIMIT_FSIZE, &before_);
    std::signal(SIGXFSZ, handler_);
  }

 private:
  void (*handler_)(int);
  rlimit before_{};
};

TEST(Files, AFailedSaveLeavesTheOldFileWholeAndNothingElse) {
  const TestFolder folder;
  const std::string file = folder.Path("a.txt");
  ASSERT_TRUE(Files::Save(file, Content("old")));
  {
    const SizeLimit limit(100'000);
    EXPECT_FALSE(Files::Save(file, Bytes(200'000)));
    EXPECT_FALSE(Files::Save(folder.Path("new.txt"), Bytes(200'000)));
    EXPECT_FALSE(Files::Append(file, Bytes(200'000)));
    EXPECT_FALSE(Files::Append(folder.Path("new.log"), Bytes(200'000)));
  }
  EXPECT_EQ(Loaded(file), "old");
  fs::permissions(file, fs::perms::owner_read);
  EXPECT_FALSE(Files::Save(file, Content("new"))) << "write-protected";
  EXPECT_FALSE(Files::Append(file, Content("new")));
  EXPECT_FALSE(Files::Delete(file));
  EXPECT_EQ(Loaded(file), "old");
  ASSERT_TRUE(Files::MakeFolder(folder.Path("b.txt")));
  EXPECT_FALSE(Files::Save(folder.Path("b.txt"), Content("new"))) << "a folder in its place";
  EXPECT_FALSE(Files::Save(file + "/c.txt", Content("new"))) << "a file where its folder should be";
  EXPECT_FALSE(Files::Save(folder.Path("d/"), Content("new"))) << "no name";
  EXPECT_EQ(Files::List(folder.Path()).size(), 2u);
  Bytes bytes;
  EXPECT_EQ(Files::Load(folder.Path("b.txt"), bytes), Files::Loaded::Unreadable);
  EXPECT_EQ(Files::Load(folder.Path("c.txt"), bytes), Files::Loaded::Missing);
}

TEST(Files, NothingIsMadeWhereTheStartFolderWas) {
  const TestFolder outer;
  ASSERT_TRUE(Files::MakeFolder("share/data"));
  Files::SetStartFolder(outer.Path("share/data"));
  ASSERT_TRUE(Files::Save("USER/a.txt", Content("old")));
  fs::rename(outer.Path("share"), outer.Path("away"));
  EXPECT_FALSE(Files::Save("USER/b.txt", Content("new")));
  EXPECT_FALSE(Files::MakeFolder("USER"));
  EXPECT_FALSE(fs::exists(outer.Path("share")));
  fs::rename(outer.Path("away"), outer.Path("share"));
  EXPECT_TRUE(Files::Save("OTHER/b.txt", Content("new"))) << "it is back";
}

TEST(Files, PrivateFilesStayPrivate) {
  const TestFolder folder;
  const auto mode = [&](const char* name) { return fs::status(folder.Path(name)).permissions(); };
  const fs::perms owner = fs::perms::owner_read | fs::perms::owner_write;
  ASSERT_TRUE(Files::Save("a", Content("1"), true));
  EXPECT_EQ(mode("a"), owner);
  ASSERT_TRUE(Files::Save("a", Content("2")));
  EXPECT_EQ(mode("a"), owner) << "saved again";
  ASSERT_TRUE(Files::Copy("a", "b"));
  EXPECT_EQ(mode("b"), owner) << "copied";
}
#endif

TEST(Files, NamesFromOtherSystemsAreFound) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Save("KovaFile\\User\\Abc.txt", Content("1")));
  for (const char* name : {"KOVAFILE\\USER\\ABC.TXT", "kovafile/user/abc.txt", "KOVAFILE\\user\\..\\USER\\ABC.txt"})
    EXPECT_EQ(Loaded(name), "1") << name;
#ifndef _WIN32
  EXPECT_EQ(Loaded("D:\\KOVAFILE\\USER\\ABC.TXT"), "1") << "a drive means nothing here";
#endif
  EXPECT_TRUE(Files::FolderExists("KOVAFILE\\USER\\"));
  ASSERT_TRUE(Files::Save("KOVAFILE\\USER\\ABC.TXT", Content("2")));
  ASSERT_TRUE(Files::Save("KOVAFILE\\USER\\NEW.TXT", Content("3")));
  EXPECT_EQ(Files::List("KOVAFILE\\USER").size(), 2u) << "the file in its old case, and one beside it";
  ASSERT_TRUE(Files::Rename("KOVAFILE\\USER\\abc.txt", "KOVAFILE\\USER\\ABC.TXT"));
#ifndef _WIN32  // where nobody minds
  EXPECT_EQ(Files::List("KOVAFILE\\USER")[0].name, "ABC.TXT") << "renamed to another case";
#endif
}

#ifdef _WIN32
TEST(Files, AShareIsAFolderLikeAnother) {
  const TestFolder folder;
  const std::string top = "\\\\localhost\\C$\\", share = top + folder.Path().substr(3);
  if (!fs::exists(share)) GTEST_SKIP() << "Only an administrator has this share";
  for (const char* content : {"1", "2"}) {
    ASSERT_TRUE(Files::Save(share + "NEW\\2026\\A1.TXT", Content(content)));
    EXPECT_EQ(Loaded(folder.Path("NEW/2026/A1.TXT")), content);
  }
  ASSERT_TRUE(Files::Append("//localhost/C$/" + folder.Path().substr(3) + "NEW/2026/../A.LOG", Content("3")));
  EXPECT_EQ(Loaded(folder.Path("NEW/A.LOG")), "3");
  const std::string at_top = top + "kova test.txt";
  ASSERT_TRUE(Files::Save(at_top, Content("4")));
  EXPECT_EQ(Loaded("C:\\kova test.txt"), "4");
  EXPECT_TRUE(Files::Delete(at_top));
  EXPECT_GT(Files::FreeSpace(top), 0);

  Files::SetStartFolder(share);
  EXPECT_EQ(Loaded("NEW\\A.LOG"), "3") << "data on a share";
  ASSERT_TRUE(Files::Rename("NEW\\A.LOG", "B.LOG"));
  ASSERT_EQ(Files::List("").size(), 2u);
  EXPECT_EQ(Files::List("")[0].name, "B.LOG");
  EXPECT_NE(Files::ChangeStamp("NEW"), 0u);
}

// A link of the system below Wine has the mark that folders in OneDrive have too, and like them names no other place.
TEST(Files, AFolderInOneDriveIsNoLink) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Save("kept\\2330.A", Content("x")));
  ASSERT_TRUE(Files::MakeFolder("STKDATA"));
  if (!StartProgram("Z:\\bin\\ln", {"-s", "../kept", "STKDATA/day"})) GTEST_SKIP() << "This is Windows itself";
  for (int i = 0; i < 100 && !Files::FolderExists("STKDATA\\day"); ++i)
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
  EXPECT_NE(Files::ChangeStamp("STKDATA"), 0u);
}
#endif

TEST(Files, WhatAnotherReadsForAMomentIsStillReplaced) {
  const TestFolder folder;
  for (const char* name : {"a", "b"}) {
    ASSERT_TRUE(Files::Save("a", Content("old")));
    ASSERT_TRUE(Files::Save("b", Content("new")));
    std::ifstream reader(folder.Path(name));
    std::thread other([&] {
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
      reader.close();
    });
    EXPECT_TRUE(Files::Rename("b", "a")) << name;
    other.join();
    EXPECT_EQ(Loaded("a"), "new") << name;
  }
}

TEST(Files, TimesTellOneSaveFromTheNext) {
  const TestFolder folder;
  Files::SetStartFolder(folder.Path() + "/看盤 資料");
  std::set<DateTime> written;
  std::set<std::uint64_t> stamps;
  for (int i = 0; i < 3; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    ASSERT_TRUE(Files::Save("STKDATA\\2330.A", Content("x")));
    written.insert(Files::FileTimes("STKDATA\\2330.A").value().written);
    stamps.insert(Files::ChangeStamp("STKDATA"));
  }
  EXPECT_EQ(written.size(), 3u);
  EXPECT_EQ(stamps.size(), 3u);
}

TEST(Files, AnyOtherByteIsAnotherContent) {
  const TestFolder folder;
  std::string program(100'003, 'x');
  std::set<std::uint64_t> stamps;
  const auto stamp = [&] { return Files::Save("kova", Content(program)) ? Files::ContentStamp("kova") : 0; };
  const std::uint64_t first = stamp();
  EXPECT_EQ(stamp(), first) << "written anew";
  for (const std::size_t at : {0u, 50'001u, 100'002u}) ++program[at], stamps.insert(stamp());
  EXPECT_EQ(stamps.size(), 3u);
  EXPECT_FALSE(stamps.contains(first));
  EXPECT_NE(Files::ProgramStamp(), 0u) << "this program's own file is found";
}

TEST(Files, MasksMatchWholeCharacters) {
  const TestFolder folder;
  for (const char* name : {"IXPA_001.TXT", "ixpa_002.txt", "台積.TXT", "A"}) ASSERT_TRUE(Files::Save(name, {}));
  const struct {
    const char* mask;
    std::size_t count;
  } cases[] = {{"*.*", 4}, {"IXPA_*.txt", 2}, {"??.TXT", 1}, {"?", 1}, {"*2*", 1}, {"", 0}};
  for (const auto& c : cases) EXPECT_EQ(Files::List(folder.Path(), c.mask).size(), c.count) << c.mask;
}

TEST(Files, ARetiredFileIsKeptWhenItIsWrittenAnew) {
  const TestFolder folder;
  for (const char* name : {"A.TMP", "B.TMP", "C.TMP", "D.TMP"}) {
    ASSERT_TRUE(Files::Save(name, Content("old")));
    Files::Retire(name);
  }
  ASSERT_TRUE(Files::Save(folder.Path("a.tmp"), Content("new")));
  ASSERT_TRUE(Files::Rename("D.TMP", "B.TMP"));
  EXPECT_EQ(Files::RetiredCount(), 2);
  Files::DeleteRetired(10);
  EXPECT_EQ(Loaded("A.TMP"), "new");
  EXPECT_EQ(Loaded("B.TMP"), "old");
  EXPECT_FALSE(Files::Exists("C.TMP"));
}

TEST(Files, WhatAKilledSaveLeftIsCleared) {
  const TestFolder folder;
  for (const char* name : {"a.txt.77-1.new", "a.txt.77-2.new", "STOCK.new"}) std::ofstream(folder.Path(name)) << "x";
  for (const char* name : {"a.txt.77-1.new", "STOCK.new"})
    fs::last_write_time(folder.Path(name), fs::file_time_type::clock::now() - std::chrono::hours(1));
  ASSERT_TRUE(Files::Save("b.txt", Content("new")));
  EXPECT_FALSE(Files::Exists("a.txt.77-1.new"));
  EXPECT_TRUE(Files::Exists("a.txt.77-2.new")) << "another program may be writing it";
  EXPECT_TRUE(Files::Exists("STOCK.new"));
}

TEST(Files, NewFilesOfABigFolderAreFoundInAnyCase) {
  const TestFolder folder;
  for (int i = 0; i < 300; ++i) {
    const std::string number = std::to_string(i);
    ASSERT_TRUE(i % 2 ? Files::Rewrite("a" + number, Content(number)) : Files::Append("a" + number, Content(number)));
    ASSERT_EQ(Loaded("A" + number), number);
  }
}
