#include "sample/folder/folder.h"

#include <gtest/gtest.h>

#include "foundation/files/utility_files.h"
#include "indicators/likeness/TGxLIKE.h"
#include "records/files/ToFundDataFile.h"
#include "records/lists/TGxSysFileMgr.h"
#include "screening/ToCriGrpMgr.h"
#include "support/TestFolder.h"

using namespace sample;

namespace {

Bytes Content(const std::string& file) {
  Bytes bytes;
  Files::Load(file, bytes);
  return bytes;
}

TEST(SampleFolder, IsReadByTheRecordClasses) {
  const TestFolder folder;
  WriteSmallFolder(folder.Path());
  TGxSysFileMgr lists;
  ASSERT_TRUE(lists.GetSysFile(24));
  EXPECT_EQ(lists.GetSysFile(25)->Count(), 69) << "the warrants that fill the list are not shown";
  EXPECT_EQ(lists.GetSysFile(20)->Count(), 3);
  for (const Security* index : SmallMarket().OfKind(Kind::Index)) {
    const auto* record = reinterpret_cast<const std::uint8_t*>(lists.GetSysFile(27)->FindRecord(index->id));
    ASSERT_TRUE(record) << index->id;
    EXPECT_EQ(record[40], index->number) << index->id;
  }

  const ToGenericFile days(100, "STKDATA/23/2330.A");
  ASSERT_EQ(days.Count(), 600);
  const TrSTKDATA last = *days.Record<TrSTKDATA>(599);
  EXPECT_EQ(last.Date, TGxUnionDate::Encode(2024, 7, 16));
  const ToGenericFile weeks(100, "STKDATA.WEK/23/2330.A");
  EXPECT_EQ(weeks.Record<TrSTKDATA>(weeks.Count() - 1)->Volume, last.Volume + days.Record<TrSTKDATA>(598)->Volume);

  const ToGenericFile minutes(117, "REALDATA/23/2330.1M", 6604), brokers(102, "BRKDATA/23/2330.8");
  ASSERT_EQ(minutes.Count(), 5);
  const auto& day = *minutes.Record<TrRealBars<U16, 330>>(4);
  float volume = 0, high = 0, bought = 0, sold = 0;
  for (const TrRealItem& item : day.Items) volume += item.Volume, high = std::max<float>(high, item.High);
  for (const TrInOutItem& item : brokers.Record<TrBRKDATA>(59)->Items)
    bought += item.BuyVolume, sold += item.SellVolume;
  EXPECT_EQ(day.Count(), 270);
  EXPECT_EQ(high, last.High);
  for (const float sum : {volume, bought, sold}) EXPECT_EQ(sum, last.Volume);

  const ToFundDataFile file(folder.Path(), kBlueChip);
  const TrFUNDDATA& fund = *file.FundRecord();
  ASSERT_GE(fund.Asset.Count(), 5);
  EXPECT_NEAR(fund.Asset.Figures[TrFundAsset::NetAssetValue][0], fund.Asset.Figures[TrFundAsset::Equity][0] / 26, 0.01);
  EXPECT_EQ(fund.Income.EntryDate[fund.Income.Count() - 1], TGxUnionDate::Encode(2024, 6, 0));
  EXPECT_GT(fund.Meeting.EntryDate[fund.Meeting.Count() - 1], SmallMarket().Today());
  EXPECT_FALSE(Files::Exists("EXCEPT.ERR"));
}

TEST(SampleFolder, ItsCriteriaAreUnderstood) {
  const TestFolder folder;
  WriteSmallFolder(folder.Path());
  ToCriGrpMgr manager;
  ToCriGrp screens(manager, "KTYPES");
  EXPECT_EQ(screens.GetOrderedCriList('C').size(), 44u + 115);
  for (ToCriGrp* group : {&screens, &manager.GetActiveCriGrp()})
    for (const char kind : {'C', 'F'})
      for (const ToCri* cri : group->GetOrderedCriList(kind)) {
        EXPECT_TRUE(cri->HasCalcFormula()) << cri->Name();
        EXPECT_EQ(cri->GetDisplayText().find("{已刪除}"), std::string::npos) << cri->Name();
      }
  for (const char kind : {'K', 'L', 'B'})
    EXPECT_TRUE(manager.GetActiveCriGrp().GetOrderedCriList(kind).at(0)->GetLikePar().HasGrid()) << kind;
  EXPECT_EQ(manager.MultiGroupList().GetOrderedList().size(), 3u);
  EXPECT_EQ(manager.FindCriGrp("011000")->DispFields.GetFieldSet(0).size(), 11u);

  const TArrayOfInteger closes = TGxLIKE::PrepareLikePar(TGxLIKE::ParseLikeKDefinition("紅三兵").value().like).at(1);
  EXPECT_TRUE(std::ranges::is_sorted(closes, std::greater())) << "the newest candle, which comes first, is the highest";
  EXPECT_TRUE(TGxLIKE::LoadLikeCPCondition(1).value().like.HasGrid());
  EXPECT_FALSE(Files::Exists("EXCEPT.ERR"));
}

TEST(SampleFolder, ASecondStartKeepsWhatIsTheUsers) {
  const TestFolder folder;
  WriteSmallFolder(folder.Path());
  const Bytes mine = {'m', 'i', 'n', 'e'};
  const char* kept[] = {"CONFIG.VOR", "KOVAFILE/USER/GROUP/U00000.TXT", "KOVAFILE/USER/LINE/2330",
                        "KOVATEMP/G1/F1/A.PAR"};
  const char* gone[] = {"KVREAL/STKTICKS/23/2330.0", "KOVATEMP/G1/F1/A.DAT", "STKDATA/95/9507.A"};
  for (const char* file : kept) Files::Rewrite(file, mine);
  for (const char* file : gone) Files::Rewrite(file, mine);
  Files::Delete("KOVAFILE/USER/GROUP/U00001.TXT");

  Recipe later = kSmall;
  later.today = TGxUnionDate::Encode(2024, 9, 2);
  const Market market(later);
  WriteFolder(market, folder.Path());
  BeginDay(market, folder.Path());
  for (const char* file : kept) EXPECT_EQ(Content(file), mine) << file;
  for (const char* file : gone) EXPECT_FALSE(Files::Exists(file)) << file;
  EXPECT_FALSE(Files::Exists("KOVAFILE/USER/GROUP/U00001.TXT"));
}

TEST(SampleFolder, TheSameRecipeGivesTheSameBytes) {
  const TestFolder folder;
  WriteFolder(Market(), folder.Path("a"));
  WriteFolder(Market(), folder.Path("b"));
  StringList files;
  TGxU::ListFilesRecursive(folder.Path("a"), files);
  for (const auto& [file, object] : files)
    ASSERT_EQ(Content(file), Content(Replace(file, folder.Path("a"), folder.Path("b")))) << file;
}

TEST(SampleFolder, RefusesAFolderThatIsNotItsOwn) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Rewrite("STKDATA/23/2330.A", Bytes{1, 2, 3}));
  EXPECT_THROW(WriteSmallFolder(folder.Path()), std::runtime_error);
  EXPECT_EQ(Content("STKDATA/23/2330.A"), (Bytes{1, 2, 3}));
  EXPECT_EQ(Files::List(folder.Path()).size(), 1u);
}

}  // namespace
