// Lists, documents and maintenance, through the service's interfaces.
#include <gtest/gtest.h>

#include <filesystem>
#include <numeric>

#include "StartedService.h"
#include "data_engine/DataService.h"
#include "data_engine/documents.h"
#include "records/layouts/fund_records.h"
#include "records/service/ITolvanData.h"
#include "support/UnreadableFile.h"

namespace {

using namespace sample;
using Floats = TArrayOfSingle;

void WriteText(const std::string& file, std::string_view text) { Files::Rewrite(file, ToBig5(text)); }
void Protect(const std::string& file) {
  std::filesystem::permissions(Files::Native(file), std::filesystem::perms::owner_read);
}

class Service : public testing::Test, protected StartedService {
 protected:
  Service() { files->CreateTolvanData(upkeep); }
  std::optional<TrStkInfoRec> Info(std::string_view id) {
    for (const TrStkInfoRec& info : razo::StockInfo(*files))
      if (info.StockID.str() == id) return info;
    return {};
  }
  TarStkData StoredDays(std::string_view id) { return Stored<TrSTKDATA>(history::kDayBars, id); }

  Ref<ITolvanData> upkeep;
  bool ok = false;
  int code = 0;
  std::string text;
};

TEST(ServiceStart, FailsWithoutItsDataRootAndStillAnswers) {
  const TestFolder folder;
  const Ref<IFiles> files = CreateFiles();
  bool ok = true;
  EXPECT_NE(files->INIT_MAINPATH_2("nowhere,.", 1, ok), kDone);
  EXPECT_FALSE(ok);
  EXPECT_TRUE(razo::StockInfo(*files).empty());
  EXPECT_FALSE(razo::DeliverBytes(*files, 0, Bytes(9)));
  Ref<IKovadata> data;
  files->GetKovadata(data);
  Bytes values;
  EXPECT_EQ(data->GET_REAL_DATA_Batch("2330", "106500", values, ok), kDone);
  EXPECT_FALSE(ok);
}

TEST_F(Service, TellsWhoIsListed) {
  ASSERT_TRUE(started);
  const auto info = Info(kOtcStock);
  ASSERT_TRUE(info);
  EXPECT_EQ(info->LongName.str(), market[kOtcStock].long_name);
  EXPECT_EQ(info->Market, TrStkInfoRec::kOverTheCounter);
  EXPECT_NEAR(info->Capital, market[kOtcStock].capital * 100, 1);
  EXPECT_EQ(razo::DisplayName(*files, kBlueChip), market[kBlueChip].name);
  for (const auto& [id, expected] : {std::pair{kListedIndex, 100}, {kOtcIndex, 101}, {kWarrant, 4}, {"1", -1}}) {
    int kind, second;
    EXPECT_EQ(files->GetSecuKindInfo(id, kind, second), expected >= 0) << id;
    EXPECT_EQ(kind, expected) << id;
  }

  ASSERT_EQ(files->SetNoWarrant(true), kDone);
  EXPECT_TRUE(Info(kWarrant)) << "until the lists are rebuilt";
  razo::Call(*files, razo::kRebuildStockLists);
  EXPECT_FALSE(Info(kWarrant) || Info(kBond));
  EXPECT_EQ(Log(), "");
}

TEST_F(Service, AnswersFromTheHistoryFiles) {
  TrDateW date;
  files->GetPrevTradeDate("", date);
  EXPECT_EQ(date, market.LastDay());
  files->GET_LAST_DATADAY(101, 0, kBlueChip, date);
  EXPECT_EQ(date, 0);

  const auto brokers = razo::BrokerDay(*files, kBlueChip, market.LastDay());
  ASSERT_TRUE(brokers);
  EXPECT_EQ(brokers->BrokerIDs[2].str(), market.Brokers()[2].id);
  EXPECT_EQ(brokers->BrokerIDs[249].str(), "");
  EXPECT_FALSE(razo::BrokerDay(*files, kBlueChip, market.Today()));

  Bytes records;
  int count;
  data->GetDataWhole(0xC2000, 0, kBlueChip, static_cast<int>(DayAgo(2)), static_cast<int>(DayAgo(1)), records, count,
                     ok);
  ASSERT_EQ(count, 2);
  EXPECT_TRUE(std::ranges::equal(std::span(records).first(38), BytesOf(BarAgo(kBlueChip, 1))));
  data->GetDataWhole(0xC2001, 0, kBlueChip, 0, 9999, records, count, ok);
  EXPECT_EQ(records.size(), 60 * sizeof(TrFORDATA));
  data->GetDataWhole(794652, 0, kBlueChip, 0, 0, records, count, ok);
  ASSERT_EQ(records.size(), sizeof(TrFUNDDATA));
  files->GET_INFORMATION(73984, kBlueChip, text);
  EXPECT_TRUE(text.starts_with(razo::Unpack<TrFUNDDATA>(records)->Company.MainProducts.str() + " 預計配息")) << text;
  data->GetDataWhole(794652, 0, kListedIndex, 0, 0, records, count, ok);
  EXPECT_FALSE(ok);

  double value = 0;
  for (const Security* stock : market.OfKind(Kind::Stock))
    if (stock->board == Exchange::Listed) value += stock->capital * 100 * stock->days.back().Close;
  data->GetMarketCapTotals(market.LastDay(), records, ok);
  EXPECT_NEAR(TGxVAR::VariantToSingles(records).at(0) * BarAgo(kListedIndex, 0).Close / value, 1, 0.01);
}

TEST_F(Service, AFutureMeetsItsIndexByTheClock) {
  constexpr int kFiveMinutes = 3, kBarsBehindTheIndex = 3;  // until 13:45, and until 13:30
  const std::string future = market.Future().id;
  const float spot = Series("[4,-1,X]", kListedIndex, kFiveMinutes)[0];
  for (const int back : {0, kBarsBehindTheIndex})
    EXPECT_NEAR(Series("[69692,-1,X]", future, kFiveMinutes, back, back)[0],
                Series("[4,-1,X]", future, kFiveMinutes, back, back)[0] - spot, 1e-2)
        << back;
}

TEST_F(Service, ADaysTurnoverIsEstimatedFromTheNewestDays) {
  const TArraysOfSingle days = DataService().GetWeightIndexVolumes();
  ASSERT_EQ(days.size(), 3u);
  for (int back = 2; const TArrayOfSingle& volumes : days)
    EXPECT_NEAR(std::accumulate(volumes.begin(), volumes.end(), 0.0) / BarAgo(kListedIndex, back--).Volume, 1, 1e-5);
}

TEST_F(Service, NoNameLeadsOutOfItsFolder) {
  const TestFolder outside;
  WriteText(outside.Path("SECRET.TXT"), "secret");
  Files::SetStartFolder(folder.Path());
  WriteText("KOVADOC/A.TXT", "甲");
  WriteText("NEWS/B.TXT", "乙");
  EXPECT_EQ(razo::DocumentText(*files, "a.txt"), "甲");
  EXPECT_EQ(razo::DocumentText(*files, folder.Path() + "\\KOVADOC\\A.TXT"), "甲");
  for (const std::string& name :
       TArrayOfString{outside.Path("SECRET"), "../NEWS/B", "..\\NEWS\\B", "NEWS/B", "..", ""}) {
    Bytes bytes;
    EXPECT_FALSE(razo::DocumentText(*files, name + ".TXT")) << name;
    EXPECT_TRUE(files->GetHelpFileData(name + ".TXT", bytes, ok) == kDone && !ok) << name;
    EXPECT_TRUE(files->GetAnnouncement(name, code, text, ok) == kDone && !ok) << name;
    EXPECT_TRUE(files->GET_INFORMATION(73985, name, text) == kDone && text.empty()) << name;
    EXPECT_TRUE(files->GetVorDataFileName(100, 0, name, text) == kDone && text.empty()) << name;
  }
}

TEST_F(Service, TellsMenusFromTexts) {
  WriteText("KOVADOC/LEAF.TXT", PadColumns("很長的一行", 40) + "NOTHING\r\n");
  WriteText("KOVADOC/MENU.TXT", "\r\n" + PadColumns("標題", 40) + "LEAF\r\n");
  files->GetAnnouncement("MENU", code, text, ok);
  EXPECT_TRUE(ok && code == -1);
  files->GetAnnouncement("LEAF", code, text, ok);
  EXPECT_TRUE(ok && code == 0);
}

TEST_F(Service, FindsTheNextSettlementDays) {
  WriteText("TAIMEX.DAT", "99-12-15\r\n113-11-20\r\n113-12-18\r\n114-01-15\r\n");
  const auto days = [](int month, int day) {
    return documents::GetOverseasDayInfo("TAIMEX.DAT", TGxUnionDate::Encode(113, month, day));
  };
  EXPECT_EQ(days(11, 20)->first, "113-11-20");
  EXPECT_TRUE(days(11, 21)->this_month == 12 && days(11, 21)->next_month == 1 && days(11, 21)->second == "114-01-15");
  EXPECT_FALSE(documents::GetOverseasDayInfo("TAIMEX.DAT", TGxUnionDate::Encode(114, 2, 1)));
}

TEST_F(Service, RefusesArgumentsThatAreTooShort) {
  for (int operation = razo::kSetConnectionFlag; operation <= razo::kTakeEvents; ++operation)
    EXPECT_FALSE(razo::Call(*files, static_cast<razo::Operation>(operation), Bytes(3))) << operation;
  EXPECT_FALSE(razo::Call(*files, razo::kDeliverBytes, Bytes(4)));
  EXPECT_FALSE(razo::Call(*files, static_cast<razo::Operation>(8)));
  EXPECT_TRUE(razo::SetConnectionFlag(*files, 1, true));
  EXPECT_EQ(razo::Call(*files, razo::kGetConnectionFlag, razo::Pack(1)), Bytes{1});
}

TEST_F(Service, BulkRequestsWaitForTheRawData) {
  Bytes series;
  const auto ask = [&](int code) {
    const int day = static_cast<int>(DayAgo(0));
    files->RAZO_GetArrayOfData(code, {}, kBlueChip, 0, day, day, 1, series, ok);
    return TGxVAR::VariantToSingles(series);
  };
  EXPECT_TRUE(ask(4).empty());
  ASSERT_TRUE(razo::CallText(*files, razo::kReloadRawData, "0,1,0"));
  EXPECT_EQ(ask(4), (Floats{BarAgo(kBlueChip, 1).Close, BarAgo(kBlueChip, 0).Close}));
  EXPECT_TRUE(ask(0x1006).empty()) << "chip records were not wanted";
}

// Whoever keeps what was calculated meanwhile asks for the stamp, and sees no other change: the file is the same.
TEST_F(Service, AFileIsReadAgainOnceAnotherProgramLetsGoOfIt) {
  const std::string file = Files::Native(history::FileName(history::kDayBars, kBlueChip)), aside = file + ".aside";
  const auto before = razo::HistoryStamp(*files, kBlueChip);
  ASSERT_TRUE(Files::Rename(file, aside));
  {
    const UnreadableFile held(file);
    EXPECT_TRUE(Series("[4,0,X]", kBlueChip).empty());
    EXPECT_EQ(razo::HistoryStamp(*files, kBlueChip), before) << "as long as that lasts there is nothing new";
  }
  ASSERT_TRUE(Files::Rename(aside, file));
  EXPECT_NE(razo::HistoryStamp(*files, kBlueChip), before);
  EXPECT_FALSE(Series("[4,0,X]", kBlueChip).empty());
}

// ---- Maintenance

TEST_F(Service, AnEditedBarShowsAtOnce) {
  Ref<IModifyData> edit;
  upkeep->GetModifyData(edit);
  const std::size_t before = StoredDays(kBlueChip).size();
  Ref<ISaveDay> kept;
  upkeep->GetSaveDay(kept);
  ASSERT_EQ(kept->SetSTKDAY(static_cast<int>(before)), kDone);  // so the file is full
  TrSTKDATA bar = market[kBlueChip].days[0];
  bar.Date = AddDays(bar.Date, -7), bar.Close = 5;
  const std::size_t bars = Series("[4,0,X]", kBlueChip, 0, 0, 9999).size();

  ASSERT_TRUE(edit->ModifyRecords(0, "2330|USER", razo::Pack(bar), ok) == kDone && ok);
  EXPECT_EQ(StoredDays(kBlueChip).size(), before + 1) << "older than all of a full file";
  EXPECT_EQ(Series("[4,0,X]", kBlueChip, 0, 0, 9999).back(), 5);
  ASSERT_TRUE(edit->GetRecords(0, "2330|USER", bar.Date, ok) == kDone && ok);
  EXPECT_EQ(Series("[4,0,X]", kBlueChip, 0, 0, 9999).size(), bars);
  EXPECT_TRUE(edit->GetRecords(0, "2330|USER", bar.Date, ok) == kDone && !ok);

  EXPECT_TRUE(edit->ModifyRecordsV(1, "1111|USER", razo::Pack(bar), ok) == kDone && ok) << "a new file";
  EXPECT_EQ(Series("[4,1,X]", "1111", 1), Floats{5});
  for (const auto& [kind, key, size] : {std::tuple{0, "2330|U", 37}, {3, "2330|U", 38}, {0, "../2330|U", 38}}) {
    Bytes record = razo::Pack(bar);
    record.resize(size);
    EXPECT_TRUE(edit->ModifyRecords(kind, key, record, ok) == kDone && !ok) << key;
  }
  Protect(history::FileName(history::kDayBars, kBlueChip));
  edit->ModifyRecords(0, "2330|USER", razo::Pack(bar), ok);
  EXPECT_FALSE(ok);
  EXPECT_EQ(StoredDays(kBlueChip).size(), before);
}

TEST_F(Service, ALowerRetentionCutsItsFamiliesOnly) {
  Ref<ISaveDay> days;
  upkeep->GetSaveDay(days);
  EXPECT_EQ(days->SetMARDAY(20), kDone);
  days->GetMARDAY(code);
  EXPECT_EQ(code, 20);
  EXPECT_EQ(Stored<TrMARDATA>(history::kMargin, kBlueChip).size(), 20u);
  const auto whole_market = Stored<TrALLMARDATA>(history::kMarketMargin, "");
  EXPECT_TRUE(whole_market.size() == 20 && whole_market.back().Date == market.LastDay());
  EXPECT_EQ(Stored<TrFORDATA>(history::kForeign, kBlueChip).size(), 60u);
  data->GetFamilyDataVariant(0xB000, 0, kBlueChip, code);
  EXPECT_EQ(code, 20);

  const auto main_force = [] { return Stored<TrBRKSAVDATA>(history::kMainForce, kBlueChip).size(); };
  const std::size_t before = main_force();
  EXPECT_TRUE(days->SetBRKDAY(15) == kDone && main_force() == before) << "no count of the user's is theirs";

  Protect(history::FileName(history::kMargin, kBlueChip));
  EXPECT_NE(days->SetMARDAY(0), kDone);
  EXPECT_EQ(Stored<TrMARDATA>(history::kMargin, kOtcStock).size(), 15u) << "the others are cut, and to no less than 15";
}

TEST_F(Service, RecheckingRepairsWhatIsDamagedAndLeavesTheRest) {
  Ref<IRecheckData> recheck;
  upkeep->GetRecheckData(recheck);
  const TarStkData days = market[kBlueChip].days;
  TrSTKDATA undated = days[0], again = days[1];
  undated.Date = 0, again.Close = 1;
  Store(history::kDayBars, kBlueChip, TarStkData{days[2], undated, days[1], days[0], again});
  Bytes miscounted;
  Files::Load(history::FileName(history::kDayBars, kOtcStock), miscounted);
  miscounted[3] = 0x7F;
  Files::Rewrite(history::FileName(history::kDayBars, kOtcStock), miscounted);
  Protect(history::FileName(history::kDayBars, kListedStock));  // sound: it need not be written

  ASSERT_TRUE(recheck->RecheckSTKDATA(code, text, ok) == kDone && ok) << text;
  const TarStkData repaired = StoredDays(kBlueChip);
  EXPECT_TRUE(repaired.size() == 3 && repaired[0].Date == days[0].Date && repaired[1].Close == 1);
  EXPECT_EQ(StoredDays(kOtcStock).size(), market[kOtcStock].days.size());
  EXPECT_TRUE(code == 1 && text.starts_with("1個檔案")) << "the miscounted one has lost nothing; " << text;
  EXPECT_TRUE(Files::Exists(history::FileName(history::kDayBars, kBlueChip) + ".BAD"));

  const std::int64_t size = Files::Size(history::FileName(history::kMarketMargin, ""));
  EXPECT_TRUE(recheck->RecheckMARDATA(code, text, ok) == kDone && ok);
  EXPECT_EQ(Files::Size(history::FileName(history::kMarketMargin, "")), size) << "its records are not a stock's";

  const std::string minutes = history::FileName(history::kFiveMinuteBars, kBlueChip);
  Bytes cut;
  Files::Load(minutes, cut);
  const auto day = (cut.size() - 4) / 5;
  cut.erase(cut.begin() + 2000, cut.begin() + 2010);  // in the second of five days
  Files::Rewrite(minutes, cut);
  EXPECT_TRUE(recheck->RecheckREALDATA_M05(code, text, ok) == kDone && ok);
  EXPECT_EQ(Files::Size(minutes), 4 + 4 * day) << "however many slots a day of it has";

  Store(history::kDayBars, kBlueChip, TarStkData{undated});
  Protect(history::FileName(history::kDayBars, kBlueChip));
  recheck->RecheckSTKDATA(code, text, ok);
  EXPECT_TRUE(!ok && code == -1 && text.ends_with("2330.A")) << text;
}

TEST_F(Service, ListsAndDelists) {
  Ref<IOnOffMarket> listing;
  upkeep->GetOnOffMarket(listing);
  const auto outcome = [&](Status status) { return status == kDone && ok == (code == 0) ? text : "?"; };
  EXPECT_EQ(outcome(listing->AddOneSecu("1111", "新公司", code, text, ok)), "完成");
  EXPECT_EQ(Info("1111").value().LongName.str(), "新公司");
  EXPECT_EQ(outcome(listing->AddOneSecu("1111", "又一家", code, text, ok)), "代碼重複");
  EXPECT_EQ(outcome(listing->AddSecuList("1111", code, text, ok)), "完成");
  EXPECT_EQ(outcome(listing->AddSecuList("1111", code, text, ok)), "無此代碼");
  EXPECT_EQ(outcome(listing->AddOneSecu("1111", "又一家", code, text, ok)), "完成");
  EXPECT_EQ(Info("1111").value().LongName.str(), "又一家");

  EXPECT_EQ(outcome(listing->ApplyListingList(code, text, ok)), "完成");
  EXPECT_TRUE(!Info(kBond) && Info(kWarrant));
  EXPECT_EQ(outcome(listing->RestoreSecuList(code, text, ok)), "完成");
  EXPECT_TRUE(Info(kBond));

  Protect("OFFSTOCK.TXT");
  EXPECT_EQ(outcome(listing->ApplyDelistingList(code, text, ok)), "存檔失敗: OFFSTOCK.TXT");
  EXPECT_TRUE(Info(kWarrant));
  Files::Append("STKNAME.LST", Bytes(5));
  const std::int64_t size = Files::Size("STKNAME.LST");
  EXPECT_EQ(outcome(listing->AddOneSecu("1112", "壞檔", code, text, ok)), "存檔失敗: STKNAME.LST");
  EXPECT_EQ(Files::Size("STKNAME.LST"), size);
}

}  // namespace
