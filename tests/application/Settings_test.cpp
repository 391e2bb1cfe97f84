// What needs no data service: the settings, the records of screens and windows, the catalogue of screens, notes.
#include "application/Settings.h"

#include <gtest/gtest.h>

#include <set>

#include "application/TolFuncInfo.h"
#include "application/TrChildForm.h"
#include "application/TrFuncParam.h"
#include "application/stock_notes.h"
#include "application/texts.h"
#include "foundation/files/TGxPATH.h"
#include "support/Lines.h"
#include "support/TestFolder.h"

TEST(Settings, KeepsOnlySwitchesOfTheCommandLine) {
  Settings settings;
  settings.ReadCommandLine({"exittime13501234", "what", "noedit", " FullScreen", "receiver127.0.0.1:9999"});
  EXPECT_EQ(settings.switches, "EXITTIME1350 NOEDIT RECEIVER127.0.0.1:9999 ");
  EXPECT_EQ(settings.exit_time, "1350");
  EXPECT_EQ(settings.SwitchValue("RECEIVER"), "127.0.0.1:9999");
  EXPECT_TRUE(settings.full_screen && settings.HasSwitch("NOEDIT"));
  EXPECT_FALSE(settings.HasSwitch("NORESEND") || settings.MayEditData());
  settings.ReadCommandLine({});
  EXPECT_EQ(settings.exit_time, "9999");
}

TEST(Settings, FindsTheMainPath) {
  const struct {
    const char *what, *program, *user, *main_path;
  } cases[] = {
      {"a point is the current folder", "MAINPATH=.", "MAINPATH=DATA", ""},
      {"a plain path that has the program's settings", "MAINPATH=DATA\\", "", "DATA"},
      {"one that has not gives way to the user's", "MAINPATH=NOWHERE", "MAINPATH=DATA", "DATA"},
#ifndef _WIN32  // where it is one
      {"a drive", "MAINPATH=D:\\DATA", "", "DATA"},
#endif
      {"a folder of another machine", "MAINPATH=C:\\KOVA", "", ""},
      {"neither is there", "MAINPATH=NOWHERE", "MAINPATH=NOWHERE", ""},
  };
  for (const auto& c : cases) {
    const TestFolder folder;
    Write("CONFIG.VOR", c.program);
    Write("CONFIG.KVA", c.user);
    Write("DATA/CONFIG.VOR", "");
    Write("DATA/CONFIG.KVA", "");
    Settings settings;
    settings.Load();
    EXPECT_EQ(TGxPATH::MainPath(), Files::Native(folder.Path(c.main_path))) << c.what;
    EXPECT_EQ(settings.MayEditData(), *c.main_path == 0) << c.what;
    TGxPATH::SetMainPath("");
  }
}

TEST(Settings, AMainPathThatItsFileCannotHoldStays) {
  const TestFolder folder;
  const std::string start_folder = Files::Combine(folder.Path(), "堃");
  Write("堃/CONFIG.VOR", "MAINPATH=NOWHERE");
  Write("堃/CONFIG.KVA", "MAINPATH=DATA");
  Write("堃/DATA/CONFIG.KVA", "");
  Files::SetStartFolder(start_folder);
  for (int start = 0; start < 2; ++start) {
    Settings().Load();
    EXPECT_EQ(TGxPATH::MainPath(), Files::Combine(start_folder, "DATA")) << start;
  }
  TGxPATH::SetMainPath("");
}

TEST(Settings, ACopiedFolderIsItsOwnMainPath) {
  const TestFolder folder;
  Write("FIRST/CONFIG.VOR", "MAINPATH=NOWHERE");
  for (const char* name : {"FIRST", "COPY"}) {
    Files::SetStartFolder(folder.Path(name));
    Settings().Load();
    EXPECT_EQ(TGxPATH::MainPath(), Files::Native(folder.Path(name)));
    if (!Files::FolderExists(folder.Path("COPY")))
      std::filesystem::copy(folder.Path("FIRST"), folder.Path("COPY"), std::filesystem::copy_options::recursive);
  }
  TGxPATH::SetMainPath("");
}

TEST(Settings, MergesTheUpdateFileAndKeepsTheAccountPrivate) {
  const TestFolder folder;
  Write("CONFIG.VOR", "ID=abcd\nNO=x12\n");
  Write("CONFIG.KVA", "A=1\nB=2\n");
  Write("CONFIG_U.KVA", "B=3\nC=4\n");
  using std::filesystem::perms;
#ifdef _WIN32  // a file has the rights of its folder
  const auto others = [] { return perms::none; };
#else
  const auto others = [&] {
    return std::filesystem::status(folder.Path("CONFIG.VOR")).permissions() & (perms::group_all | perms::others_all);
  };
#endif
  {
    Settings settings;
    settings.Load();
    EXPECT_EQ(others(), perms::none) << "before it is written again";
    EXPECT_EQ(settings.account_no, "X12");
    EXPECT_TRUE(Has(Read("CONFIG.KVA"), "A=1\nB=3\nC=4\n")) << "on disk before the update file goes";
    EXPECT_FALSE(Files::Exists("CONFIG_U.KVA"));
  }
  EXPECT_EQ(others(), perms::none);
  TGxPATH::SetMainPath("");
}

TEST(TrFuncParam, ComesBackFromItsFileAndTellsWhatChanged) {
  ToParam file;
  TrFuncParam first;
  first.Load(file);
  EXPECT_EQ(first.DateEnd, TrFuncParam::kUnsetDate);
  EXPECT_EQ(file.GetValue("MAC2"), "10");

  TrFuncParam changed = first;
  changed.DateEnd = PackedDateTime{TGxUnionDate::Encode(2024, 7, 16)} << 16 | 12;  // negative as a signed number
  changed.MAC1 = 7;
  changed.Save(file);
  file.SetInt("DisplayMode", 5);
  TrFuncParam read;
  read.Load(file);
  EXPECT_EQ(read.DateEnd, changed.DateEnd);
  EXPECT_EQ(read.DisplayMode, 0);
  EXPECT_EQ(read.CompareParams(first), TrFuncParam::kEndChanged | TrFuncParam::kMac1Changed);
  read.DateEnd += 1;
  EXPECT_EQ(read.CompareParams(changed), 0u) << "another time of the same day";
}

TEST(TrChildForm, TakesWhatTheSettingsLackFromTheOlderFile) {
  const TestFolder folder;
  Write("KOVAFILE/USER/PARAMS/1-11.PAR", "LAST_VK_F1_FT=11003\nLAST_VK_F4_FT=11104\nSORT_TYPE_2=9\n");
  ToParam user;
  user.SetInt("LAST_VK_F1_FT", 11002);
  TrChildForm::RealTimeState state;
  state.Load(user, 1);
  EXPECT_EQ(std::tuple(state.LAST_VK_F1_FT, state.LAST_VK_F4_FT, state.LAST_VK_F6_FT), std::tuple(11002, 11104, 11112));
  EXPECT_EQ(state.SortTypes, (std::array{0, 1, 9, 3, 4, 5, 6, 7}));
}

TEST(TolFuncInfo, ReadsTheLinesThatNameAScreen) {
  const TolFuncInfo screens(
      Lines("fft010401, 主力進出分析 ,-3\nfft010402,短\n010403,沒有,1\nfft010401,第二,1\nxfft010100,甲,-999,7"));
  EXPECT_EQ(screens.Count(), 2);
  EXPECT_EQ(screens.GetFuncName(10401), "主力進出分析");
  EXPECT_TRUE(screens.Find(10401)->SortDescending() && screens.Find(10401)->SortColumn() == 3);
  EXPECT_FALSE(screens.Find(10100)->HasDefaultSort());
  EXPECT_EQ(screens.Find(10402), nullptr);
}

TEST(TolFuncInfo, NoTwoPatternScreensShareATitle) {
  const TolFuncInfo screens(TolFuncInfo::BuiltInLines());
  std::set<std::string> titles{""};
  for (int screen = 10429; screen <= 10473; ++screen)
    EXPECT_EQ(titles.insert(screens.GetFuncName(screen)).second, screen != 10469) << screen;
}

TEST(StockNotes, ComeFromTheOlderFileUntilTheyAreSaved) {
  const TestFolder folder;
  const NoteFileNames files = GetNoteFileNames("2330");
  EXPECT_EQ(LoadNotes("2330"), NoteRows());
  Write(files.grid, "3,2\n日期,標題,內容\n113-07-01,除息,\"三元, 現金\"\n");
  EXPECT_EQ(LoadNotes("2330"), (NoteRows{{"113-07-01", "除息", "三元, 現金"}}));

  EXPECT_TRUE(SaveNoteGrid({{" 113-07-02 ", "法說 \"會\"", "上\r\n下"}, {"", "沒有日期"}}, files.text));
  EXPECT_EQ(LoadNotes("2330"), (NoteRows{{"113-07-02", "法說 \"會\"", "上\r\n下"}}));

  MakeUnreadable(files.text);
  EXPECT_FALSE(LoadNotes("2330"));
  EXPECT_EQ(Files::FolderOf(GetNoteFileNames("../../x").text), Files::FolderOf(files.text));
}
