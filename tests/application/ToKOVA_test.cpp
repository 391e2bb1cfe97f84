// The start and the end of the application object.
#include <gtest/gtest.h>

#include "application/ToCustBrkMgr.h"
#include "application/TolFuncInfo.h"
#include "application/TolStkGrpMgr.h"
#include "application/texts.h"
#include "foundation/TellUser.h"
#include "foundation/files/utility_files.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/ToCustIdxMgr.h"
#include "indicators/catalogue/ToParamMgr.h"
#include "indicators/formulas/TGxFCCodeMgr.h"
#include "records/layouts/list_records.h"
#include "screening/ToCriGrpMgr.h"
#include "support/SampleMarket.h"
#include "support/UnreadableFile.h"

using namespace sample;

TEST(ToKOVA, StartsOnTheSampleMarket) {
  SampleMarket market(SampleMarket::kFilesOnly);
  EXPECT_EQ(market.Start(), TArrayOfString{"OK"});
  EXPECT_EQ(market.Errors(), "");
  EXPECT_EQ(KOVA().TradingDate(), market.model.Today());
  for (const TrDateW date : {KOVA().LastDataDate(), KOVA().LastBrokerDate(), KOVA().LastMarginDate()})
    EXPECT_EQ(date, market.model.LastDay());
  EXPECT_NE(TGxFCCodeMgr::FindCode(4), nullptr);
  EXPECT_EQ(KOVA().Screens().GetFuncName(10401), "主力進出分析");
  EXPECT_NE(KOVA().Screens().GetFuncName(10474), "") << "the provider's titles are added to the built-in ones";
  EXPECT_TRUE(Files::Exists("KOVAFILE/USER.20240717/GROUP/U00000.TXT"));

  for (const auto& [time, trading] :
       {std::pair{At(8, 59), false}, {At(9, 0), true}, {At(13, 30), true}, {At(13, 31), false}}) {
    Clock::Set(SmallHost().Moment(time));
    EXPECT_EQ(KOVA().IsInTradingSession(), trading) << time;
  }
}

TEST(ToKOVA, FollowsADownload) {
  const SampleMarket market;
  const std::string file = "STKDATA/00/0000.A";
  Bytes bytes;
  Files::Load(file, bytes);
  reinterpret_cast<TrSTKDATA*>(&bytes[bytes.size() - sizeof(TrSTKDATA)])->Date = market.model.Today();
  Files::Save(file, bytes);
  Clock::Advance(2000);
  KOVA().FollowStoredData(razo::MarketStamp(*KOVA().Service()).value());
  EXPECT_EQ(KOVA().LastDataDate(), market.model.Today());
}

TEST(ToKOVA, DatesTheQuotesOfAnEarlierDay) {
  SampleMarket market(SampleMarket::kFilesOnly);
  std::filesystem::remove_all(market.folder.Path("STKDATA"));
  market.Start();
  const auto on_the_next_day = [] {
    Clock::Set(Clock::Now() + std::chrono::days(1));
    return KOVA().DateOfOldQuotes();
  };
  EXPECT_EQ(on_the_next_day(), "") << "there are none yet";
  market.PlayUntil(At(10, 0));
  EXPECT_EQ(KOVA().DateOfOldQuotes(), "");
  EXPECT_EQ(on_the_next_day(), "07/17") << "also without history";
}

TEST(ToKOVA, StartsOnAnEmptyFolderAndSaysWhatIsMissing) {
  SampleMarket market(SampleMarket::kEmptyFolder);
  EXPECT_EQ(market.Start(), (TArrayOfString{"CONFIG.VOR 不存在", "OK"}));
  for (const char* file : {"HELPURL.TXT", "系統檔案錯誤: FUNCIMG.TXT"}) EXPECT_TRUE(Has(market.Errors(), file)) << file;
  EXPECT_TRUE(KOVA().Stocks().empty());
  EXPECT_EQ(KOVA().Groups().GetStkName("0000"), "加權");
  EXPECT_EQ(KOVA().GetCachedSeries(0), TArrayOfSingle{0});
  EXPECT_FALSE(HasValue(KOVA().GetValueAt({.code = 4, .id = "0000"})));
  market.Stop();
  EXPECT_EQ(Read("KOVAFILE/USER/GROUP/GROUPLIST.TXT"), "00000=自選\n999999=全部股票(預設)\n");
  EXPECT_EQ(market.Start(), TArrayOfString{"OK"});
}

TEST(ToKOVA, WorksWithoutAServiceAndSaysWhy) {
  const SampleMarket market(SampleMarket::kEmptyFolder);
  EXPECT_FALSE(Gateway::RAZO_OP(21));
  EXPECT_EQ(Gateway::GetOneValueFromServer({0, 4}, {}), (TArrayOfSingle{0, 0}));
  Settings settings;
  ToKOVA kova(settings);
  EXPECT_EQ(kova.Init(nullptr), TArrayOfString{"錯誤: 啟始檔案路徑錯誤: \r\n" +
                                               market.folder.Path().substr(0, TGxPATH::MainPath().size())});
  EXPECT_FALSE(Gateway::RAZO_OP(21));
  EXPECT_TRUE(Gateway::GetArrayOfData({}).empty() && Gateway::StatisticOfPqlData("2330", 0).Empty());
  EXPECT_EQ(Gateway::RecheckData(0).code, -1);
  for (const char* line : {"F_oKOVA=nil: TfrmMain.RAZO_OP", "F_oKOVA.Pty_oVORDB=nil: TfrmMain.RAZO_OP: no=21"})
    EXPECT_TRUE(Has(market.Errors(), line)) << line;
}

// Each file that the start reads, in turn: as noise, cut in half, and unreadable.
TEST(ToKOVA, StartsWhicheverFileIsDamaged) {
  SampleMarket market;
  market.Stop();
  SetTellUser([](const std::string&) {});
  StringList files;
  for (const char* folder : {"KOVADOC", "KOVAFILE/USER"}) TGxU::ListFilesRecursive(folder, files);
  for (const Files::Entry& entry : Files::List("."))
    if (!entry.folder) files.Add(entry.name);
  ASSERT_GT(files.Count(), 30);

  std::mt19937 random;
  for (const auto& [file, unused] : files) {
    Bytes whole;
    Files::Load(file, whole);
    Bytes noise(whole.size() + 37);
    for (std::uint8_t& byte : noise) byte = static_cast<std::uint8_t>(random());
    for (const Bytes& damaged : {noise, Bytes(whole.begin(), whole.begin() + std::ssize(whole) / 2), Bytes()}) {
      damaged.empty() ? MakeUnreadable(file) : static_cast<void>(Files::Rewrite(file, damaged));
      EXPECT_EQ(market.Start().back(), "OK") << file;
      EXPECT_TRUE(HasValue(KOVA().GetValueAt({.code = 4, .id = kBlueChip}))) << file;
      KOVA().KindLines();
      market.Stop();
    }
    Files::Delete(file);
    Files::Rewrite(file, whole);
  }
  SetTellUser({});
}

TEST(ToKOVA, SavesTheUsersListsAtItsEnd) {
  SampleMarket market;
  KOVA().Groups().MoveGroupToTop("00001");
  const auto list = KOVA().BrokerLists().NewBrkList();
  const int indicator = KOVA().Params().CreateCustomIndicator(0);
  market.Start();
  EXPECT_EQ(KOVA().Groups().GetGroupID(0), "00001");
  EXPECT_EQ(KOVA().GetBrokerName(list->id), "自訂001");
  EXPECT_TRUE(KOVA().CustIdxs().Exists(indicator));
}

TEST(ToKOVA, ANewCriterionLeavesTheIdsThatChartsName) {
  SampleMarket market;
  ToCriGrp& group = KOVA().Criteria().GetActiveCriGrp();
  const auto indicator = KOVA().CustIdxs().NewCustomIndicator(true);
  ToCustIdxItem& line = *indicator->Items().Add();
  line.GroupId = group.Id();
  const ToCri* deleted = group.NewCri(ToCri::kFormula);
  line.Formula = deleted->GetReference();
  const std::string on_line = deleted->Id;
  deleted = group.NewCri(ToCri::kFormula);
  const std::string in_style = deleted->Id;
  KOVA().Params().SaveChartColours(GT_KLINE, Format("0,0,0,0,0,0,%s,\"%s\"", group.Id(), deleted->GetReference()));
  group.DeleteCri(on_line);
  group.DeleteCri(in_style);
  const std::string next = group.NewCri(ToCri::kFormula)->Id;
  EXPECT_GT(next, in_style);
  EXPECT_NE(next, on_line);
}

TEST(ToKOVA, ANewGlobalIdHoldsFromTheNextStart) {
  SampleMarket market;
  const std::string current = KOVA().settings.USER_GLOBAL_ID;
  Clock::Set(Clock::Join({2024, 7, 17, 9, 5, 7, 123}));
  Gateway::CHECK_USERID("abcd", "77");
  EXPECT_EQ(KOVA().Requester("RW"), current + "|RW");
  market.Start();
  EXPECT_EQ(KOVA().settings.USER_GLOBAL_ID, "24071709050712377");
}

TEST(ToKOVA, RestoresABackupWholeOrNotAtAll) {
  const TestFolder folder;
  std::string told;
  SetTellUser([&](const std::string& text) { told = text; });
  Write("KOVAFILE/USER/GROUP/U1.TXT", "now");
  Write("KOVAFILE/USER/NEW.TXT", "now");
  Write("KOVAFILE/USER.20240912/GROUP/U1.TXT", "then");
  Write("KOVAFILE/USER.20240912/USER.20240912/A.TXT", "the name twice");
  for (const char* name : {"", "USER", "USER.20240101", "..", "USER.20240912/GROUP"})
    EXPECT_FALSE(ToKOVA::RestoreUserFolder(name)) << name;

  {
    const UnreadableFile unreadable(folder.Path("KOVAFILE/USER.20240912/Z.TXT"));
    EXPECT_FALSE(ToKOVA::RestoreUserFolder("USER.20240912"));
    EXPECT_EQ(Read("KOVAFILE/USER/GROUP/U1.TXT"), "now");
    EXPECT_TRUE(Has(told, "USER.20240912"));
  }
  EXPECT_TRUE(ToKOVA::RestoreUserFolder("USER.20240912"));
  EXPECT_EQ(Read("KOVAFILE/USER/GROUP/U1.TXT"), "then");
  EXPECT_EQ(Read("KOVAFILE/USER/USER.20240912/A.TXT"), "the name twice");
  EXPECT_FALSE(Files::Exists("KOVAFILE/USER/NEW.TXT"));
  EXPECT_EQ(Files::List("KOVAFILE").size(), 2u);
  SetTellUser({});
}
