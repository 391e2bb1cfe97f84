// Date axes, series and formulas over the real data service.
#include <gtest/gtest.h>

#include <cstdlib>
#include <set>

#include "application/TolStkGrpMgr.h"
#include "application/criteria_values.h"
#include "application/live/BrokerDay.h"
#include "application/series/bar_search.h"
#include "application/series/buffer_names.h"
#include "application/series/request_texts.h"
#include "application/texts.h"
#include "foundation/files/utility_files.h"
#include "foundation/market/calc_codes.h"
#include "foundation/values/TGxVAR.h"
#include "records/layouts/fund_records.h"
#include "records/layouts/result_records.h"
#include "screening/ToCriGrpMgr.h"
#include "support/SampleMarket.h"
#include "support/Tokens.h"

using namespace sample;

namespace {

constexpr int kClose = 4;

constexpr PackedDateTime Day(TrDateW date) { return PackedDateTime{date} << 16; }
const TrSTKDATA& Bar(std::string_view id, int back) { return SmallMarket()[id].days.end()[-1 - back]; }

TrCalcParam Request(int code, std::string_view id, PackedDateTime start = 0, PackedDateTime end = 0, int period = 0) {
  TrCalcParam request;
  FillCalcParam(code, period, id, start, end, -1, {}, nullptr, request);
  return request;
}

TArrayOfSingle Closes(std::string_view id, int count) {
  TArrayOfSingle closes;
  for (int back = 0; back < count; ++back) closes.push_back(Bar(id, back).Close);
  return closes;
}

TArrayOfSingle Axis(std::string_view id, int count, int period = 0) {
  return KOVA().GetSeriesRange(0, period, id, 0, count - 1).dates;
}

TArrayOfString Buffers() {
  TArrayOfString files;
  StringList found;
  TGxU::ListFilesRecursive(Files::Native("KOVATEMP/VALBUFF"), found);
  for (const auto& file : found) files.push_back(file.text);
  return files;
}

TArrayOfSingle DatesAndValues(const std::string& buffer) {
  Bytes bytes;
  Files::Load(buffer, bytes);
  bytes.erase(bytes.begin(), bytes.begin() + sizeof(std::uint64_t));  // the stamp
  return TGxVAR::VariantToSingles(bytes);
}

void MarkNewestValue(const std::string& buffer, float value) {  // shows whose answer is taken
  Bytes bytes;
  Files::Load(buffer, bytes);
  std::memcpy(&bytes[bytes.size() - sizeof value], &value, sizeof value);
  Files::Rewrite(buffer, bytes);
}

}  // namespace

TEST(DateAxes, FindADateOrItsNeighbour) {
  const SampleMarket market(SampleMarket::kEvening);
  const int bars = static_cast<int>(market[kBlueChip].days.size());
  const auto find = [](TrDateW date, Nearest nearest) {
    return KOVA().FindDateIndex(0, 0, kBlueChip, Day(date), nearest);
  };
  for (int back = 0; back < bars; ++back) {  // among the newest few, and among the others
    const TrDateW date = Bar(kBlueChip, back).Date, after = AddDays(date, 1);
    ASSERT_EQ(find(date, Nearest::Exact), back);
    if (back > 0 && after == Bar(kBlueChip, back - 1).Date) continue;
    ASSERT_EQ(find(after, Nearest::Exact), -1);
    ASSERT_EQ(find(after, Nearest::Older), back);
    ASSERT_EQ(find(after, Nearest::Newer), back - 1);
  }
  const TrDateW before = AddDays(Bar(kBlueChip, bars - 1).Date, -1);
  EXPECT_EQ(find(before, Nearest::Older), -1);
  EXPECT_EQ(find(before, Nearest::Newer), bars - 1);
  EXPECT_EQ(KOVA().FindDateIndex(0, 0, kBlueChip, 77, Nearest::Exact), 77);
  EXPECT_EQ(KOVA().FindDateIndex(0, 0, "4444", Day(before), Nearest::Newer), -1);
}

TEST(DateAxes, RangesAndTexts) {
  const SampleMarket market(SampleMarket::kEvening);
  const PackedDateTime newer = Day(Bar(kBlueChip, 2).Date), older = Day(Bar(kBlueChip, 9).Date);
  const PackedDateTime sunday = Day(TGxUnionDate::Encode(2024, 7, 14));
  const auto count = [](PackedDateTime start, PackedDateTime end) {
    const auto bars = KOVA().DateRangeToIndexRange(0, 0, kBlueChip, start, end);
    return bars ? bars->Count() : -1;
  };
  EXPECT_EQ(count(older, newer), 8);
  EXPECT_EQ(count(TrFuncParam::kUnsetDate, newer), 1);
  EXPECT_EQ(count(newer, older), -1);
  EXPECT_EQ(count(sunday, sunday), -1);
  EXPECT_EQ(KOVA().GetSeriesRange(0, 0, kBlueChip, older, newer).dates,
            KOVA().GetSeriesRange(0, 0, kBlueChip, 2, 9).dates);

  EXPECT_EQ(AsDateTime(KOVA().GetCachedSeries(0).front()), Day(market.model.LastDay()));
  EXPECT_EQ(KOVA().GetDateAxisTexts(0, 0, kBlueChip, 0).texts.back(), "113-07-16");
  EXPECT_EQ(KOVA().GetDateAxisTexts(0, 3, kBlueChip, 0).texts.back(), "1130716 13:30");
  EXPECT_EQ(KOVA().GetDateAxisTexts(0x1006, 0, kBlueChip, 0).dates.size(), std::size_t(kSmall.chip_days));

  TArrayOfSingle series(4, 1);  // one short of the bars 40 to 44, the oldest that there are
  KOVA().EraseBeyondServerCount(series, kNewListing, 0, 0, 4, 40, 44);
  EXPECT_EQ(std::ranges::count_if(series, HasValue), 2);
}

TEST(Series, ByIndexesOrDatesInEitherOrder) {
  const SampleMarket market(SampleMarket::kEvening);
  EXPECT_EQ(KOVA().GetArrayOfData(Request(kClose, kBlueChip, 9, 0)), Closes(kBlueChip, 10));
  EXPECT_EQ(KOVA().GetArrayOfData(Request(kClose, kBlueChip, Day(Bar(kBlueChip, 9).Date), Day(Bar(kBlueChip, 0).Date))),
            Closes(kBlueChip, 10));
  EXPECT_EQ(Gateway::GetArrayOfData(Request(kClose, kBlueChip), Order::OldestFirst, {}, {0, 1, 2}).back(),
            Bar(kBlueChip, 0).Close);
  EXPECT_EQ(KOVA().GetArrayOfData(Request(kClose, kFewBars, 0, 99)), Closes(kFewBars, 3));
  EXPECT_TRUE(KOVA().GetArrayOfData(Request(kClose, kFewBars, 3, 99)).empty());
  EXPECT_EQ(KOVA().GetArraysOfDataX(Request(0, kBlueChip, 0, 4), {0, kClose}),
            (TArraysOfSingle{Axis(kBlueChip, 5), Closes(kBlueChip, 5)}));
  EXPECT_EQ(KOVA().GetValuesOfCodes({kBlueChip, kOtcStock}),
            (TArrayOfSingle{Bar(kBlueChip, 0).Close, Bar(kOtcStock, 0).Close}));
  EXPECT_EQ(AsDateTime(KOVA().GetValueAt({.id = kBlueChip, .bar = 3})), Day(Bar(kBlueChip, 3).Date));
  EXPECT_EQ(KOVA().RunScreeningEx({kBlueChip, kOtcStock}, {"[4,-1,X]"}, Day(market.model.LastDay()),
                                  Day(market.model.LastDay())),
            KOVA().GetValuesOfCodes({kBlueChip, kOtcStock}));

  KOVA().ExRightsAdjustSwitch = true;
  EXPECT_LT(KOVA().GetArrayOfData(Request(kClose, kBlueChip, 50, 50)).at(0), Bar(kBlueChip, 50).Close);
  EXPECT_EQ(KOVA().GetValueAt({.code = kClose, .id = kBlueChip, .bar = 50}), Bar(kBlueChip, 50).Close);
  EXPECT_LT(KOVA().GetValueAt({.code = kClose, .id = kBlueChip, .bar = 50, .adjusted = true}),
            Bar(kBlueChip, 50).Close);
  EXPECT_EQ(market.Errors(), "");
}

TEST(Series, RefusedWithAReason) {
  const SampleMarket market;
  const struct {
    int code, period;
    const char* id;
    int reason;
  } cases[] = {{543, 3, "0000", 5},       {543, 0, "011000", 7},      {551, 0, kBlueChip, 1},
               {558, 0, "0000", 6},       {102470, -1, kBlueChip, 8}, {0x1006, 3, kBlueChip, 2},
               {0xF005, 0, kBlueChip, 3}, {0xC003, 1, kBlueChip, 4},  {0x13009, 0, kWarrant, 10},
               {0x13009, 0, kBlueChip, 0}};
  for (const auto& c : cases) {
    const TrCalcParam request = Request(c.code, c.id, 0, 5, c.period);
    EXPECT_EQ(KOVA().CheckCalcAllowed(request).reason, c.reason) << c.code;
    EXPECT_EQ(KOVA().GetArrayOfData(request).empty(), c.reason != 0) << c.code;
  }
}

TEST(Series, FractionsReachTheServiceWhole) {
  TrCalcParam request = Request(550, kBlueChip);
  request.Par = {5, std::bit_cast<int>(0.015f), std::bit_cast<int>(0.2f), -1};
  EXPECT_EQ(ArgumentsOf(request), (TArrayOfString{"5", "0.015", "0.2"}));
  request.Code = 567;
  request.Par = {2, 20, -1, -1};
  EXPECT_EQ(ArgumentsOf(request), (TArrayOfString{"2", "20"}));
}

TEST(Series, FreePlacesHaveOnlyNumbers) {
  const SampleMarket market(SampleMarket::kEvening);
  TArrayOfSingle bars = Axis(kBlueChip, 2);
  bars.insert(bars.begin(), {AsElement(10002), AsElement(10001)});
  EXPECT_EQ(KOVA().CalcFormula(Request(0, kBlueChip), bars, "[978961,-1,X,12.5]"), TArrayOfSingle(4, 12.5));
  const TArrayOfSingle closes = KOVA().CalcFormula(Request(0, kBlueChip), bars, "[4,-1,X]");
  EXPECT_FALSE(HasValue(closes.at(0)) || HasValue(closes.at(1)));
  EXPECT_EQ(closes.at(2), Bar(kBlueChip, 0).Close);
}

TEST(ValueBuffers, NamesTellFormulasApartOrThereIsNone) {
  const auto name = [](std::string_view formula, std::string_view id = "2330", std::string_view tag = {}) {
    return BufferNameOfFormula({formula, formula, formula, "000001", id, tag, 0});
  };
  for (const char* formula :
       {"[917512,-1,X,5,2.2]", "[4,-1,X,1,2,3,4,5]", "[4,-1,X][978947,-1,X,+][1,-1,X]", "[917510,-1,X,5,[1,-1,X]]",
        "[102496,-1,X]", "[57349,-1,X]", "[106500,-1,X]", "[4,1,X]", "[4,-1,2317]", "[", ""})
    EXPECT_EQ(name(formula), "") << formula;
  for (const char* id : {"030001", "701234", "123", "../..", ""}) EXPECT_EQ(name("[4,-1,X]", id), "") << id;

  std::set<std::string> names{"", name("[1048560,-1,X,000001]", "2330", "1020")};
  for (const char* formula :
       {"[4,-1,X]", "[4,-1,X,0]", "[4,-1,X,-1]", "[4,-1,X,5]", "[4,-1,X,5,-1,-1,-1]", "[567,-1,X,2.2,20]",
        "[567,-1,X,2.4,20]", "[258,0,X,[978961,-1,X,5]]", "[1048560,-1,X,000001]"})
    EXPECT_TRUE(names.insert(name(formula)).second) << formula;

  const auto with_lines = [](const std::string& days) {  // the same digits change 128 bytes apart
    const std::string lines = days + std::string(126, ' ') + days;
    return BufferNameOfFormula({"[1048560,-1,X,000001]", lines, lines, "000001", "2330", "", 0});
  };
  EXPECT_NE(with_lines("20"), with_lines("60"));
}

TEST(ValueBuffers, HoldFinishedDaysAndAreWrittenOnlyWhenTheyGrow) {
  SampleMarket market;
  market.PlayUntil(At(9, 10));
  const auto closes = [](int count, int period = 0) {
    return KOVA().CalcFormula(Request(0, kBlueChip, 0, 0, period), Axis(kBlueChip, count, period), "[4,-1,X]");
  };
  EXPECT_EQ(closes(4).at(0), SmallDay().QuoteAt(kBlueChip, At(9, 10)).last);
  ASSERT_EQ(Buffers().size(), 1u);
  const std::string file = Buffers()[0];
  ASSERT_EQ(DatesAndValues(file).size(), 6u) << "without today";

  MarkNewestValue(file, 1234);
  using FileClock = std::filesystem::file_time_type::clock;
  const auto long_ago = std::chrono::floor<std::chrono::seconds>(FileClock::now()) - std::chrono::hours(1);
  std::filesystem::last_write_time(file, long_ago);
  market.PlayUntil(At(9, 20));
  EXPECT_EQ(closes(2), (TArrayOfSingle{SmallDay().QuoteAt(kBlueChip, At(9, 20)).last, 1234}));
  EXPECT_EQ(std::filesystem::last_write_time(file), long_ago);
  EXPECT_EQ(closes(9).back(), Bar(kBlueChip, 7).Close);
  EXPECT_EQ(DatesAndValues(file).size(), 16u);

  Write(file, "what a crash has left of it.....");
  EXPECT_EQ(closes(2).at(1), Bar(kBlueChip, 0).Close);

  KOVA().DeleteValueBuffers();
  KOVA().ExRightsAdjustSwitch = true;
  closes(9);
  EXPECT_TRUE(Buffers().empty());
}

TEST(ValueBuffers, OutliveTheRunButNotACorrectionOfTheHistory) {
  SampleMarket market;
  const auto newest = [](const char* formula) {
    return KOVA().CalcFormula(Request(0, kBlueChip), Axis(kBlueChip, 4), formula).at(1);
  };
  const auto correct = [&](std::string_view id, float close) {  // as the downloader does, behind the program's back
    const std::string name = market.folder.Path(Format("STKDATA/%.2s/%s.A", id, id));
    Bytes bytes;
    Files::Load(name, bytes);
    reinterpret_cast<TrSTKDATA*>(&bytes[bytes.size() - sizeof(TrSTKDATA)])->Close = close;
    Files::Save(name, bytes);
    Clock::Advance(2000);
  };
  newest("[4,-1,X]");
  MarkNewestValue(Buffers().at(0), 1234);
  market.Start();
  EXPECT_EQ(newest("[4,-1,X]"), 1234);

  correct(kBlueChip, 77);
  EXPECT_EQ(newest("[4,-1,X]"), 77);
  market.Stop();
  correct(kBlueChip, 78);
  market.Start();
  EXPECT_EQ(newest("[4,-1,X]"), 78);

  newest("[4,-1,0000]");
  correct(kListedIndex, 9000);
  EXPECT_EQ(newest("[4,-1,0000]"), 9000);
}

TEST(ValueBuffers, LeaveOutTheWeekThatIsNotOver) {
  const SampleMarket market;
  KOVA().CalcFormula(Request(0, kBlueChip, 0, 0, 1), Axis(kBlueChip, 3, 1), "[4,-1,X]");
  EXPECT_EQ(DatesAndValues(Buffers().at(0)).size(), 4u);
}

TEST(ValueBuffers, TodaysValuesAreTheCallers) {
  SampleMarket market;
  market.PlayUntil(At(9, 22));
  const TArrayOfSingle bars = Axis(kBlueChip, 8, 3);
  TArrayOfSingle known(60, kNoValue);
  const auto closes = [&] {
    return KOVA().CalcFormula(Request(0, kBlueChip, 0, 0, 3), bars, "[4,-1,X]", {}, {}, &known);
  };
  const TArrayOfSingle first = closes();
  EXPECT_EQ(std::ranges::count_if(known, HasValue), 3) << "not the two newest, which may still change";
  std::ranges::fill(known, 1234);
  const TArrayOfSingle again = closes();
  EXPECT_TRUE(std::equal(again.begin(), again.begin() + 2, first.begin()));
  EXPECT_EQ(again.at(2), 1234);
  EXPECT_EQ(again.at(5), first.at(5)) << "a bar of the day before";
}

TEST(ValueBuffers, KeepNoValueOfTodayThatCanStillChange) {
  SampleMarket market;
  market.PlayUntil(At(10, 22));
  const std::string future = market.model.Future().id;
  const TArrayOfSingle bars = Axis(future, 8, 3);
  const std::pair<const char*, bool> formulas[] = {{"[258,-1,X,5]", true},                         // an average
                                                   {"[4,-1,X][978948,-1,X,-][4,-1,0000]", false},  // less the index
                                                   {"[69692,-1,X]", false},                        // the same
                                                   {"[2,0,X]", false}};                            // the day's high
  for (const auto& [formula, kept] : formulas) {
    TArrayOfSingle known(70, 1234);
    const TArrayOfSingle values = KOVA().CalcFormula(Request(0, future, 0, 0, 3), bars, formula, {}, {}, &known);
    EXPECT_EQ(values.at(4) == 1234, kept) << formula;
    EXPECT_TRUE(HasValue(values.at(4))) << formula;
  }
}

TEST(Formulas, AnEditedCriterionIsCalculatedAnew) {
  const SampleMarket market;
  ToCriGrp& group = KOVA().Criteria().NewCriGrp();
  ToCri& criterion = *group.NewCri(ToCri::kFormula);
  const TArrayOfSingle stored_days = KOVA().GetSeriesRange(0, 0, kBlueChip, 1, 5).dates;
  const std::string reference = "[1048561,-1,X," + criterion.Id + "]";
  const auto values = [&] {
    return KOVA().CalcFormulas({"名稱@" + reference}, stored_days, 0, kBlueChip, group.Id()).at(0);
  };
  criterion.Formula = "[4,-1,X]";
  EXPECT_EQ(values(), Closes(kBlueChip, 5));
  EXPECT_EQ(Buffers().size(), 1u);
  criterion.Formula = "[1,-1,X]";
  EXPECT_EQ(values().at(0), Bar(kBlueChip, 0).Open);

  TrKovaFile record{};
  record.Info = KOVA().GetSecuInfo(kOtcStock);
  record.ScreeningFlag() = 1;
  TrFuncParam parameters;
  parameters.DateEnd = Day(Bar(kOtcStock, 3).Date);
  const CriteriaColumn columns[] = {{2, group.Id(), reference}, {3, group.Id(), ""}, {24, group.Id(), reference}};
  FillValuesOfCriteria(std::array<TrKovaFile*, 2>{nullptr, &record}, columns, parameters);
  EXPECT_EQ(record.Values[2], Bar(kOtcStock, 3).Open);
  EXPECT_TRUE(!HasValue(record.Values[3]) && record.Screened());

  KOVA().CalcFormula(Request(0, kBlueChip), stored_days, "[258,-1,X,5]");
  KOVA().DeleteAllBufferFiles();
  EXPECT_EQ(Buffers().size(), 1u) << "only those of criteria go";
}

// LARGE_MARKET=1 compares them for 2,000 stocks.
TEST(Formulas, ManyValuesAtOnceAreThoseOfEach) {
  SampleMarket market(SampleMarket::kFilesOnly);
  if (std::getenv("LARGE_MARKET")) sample::WriteFolder(sample::Market(sample::kLarge), market.folder.Path());
  market.Start();
  market.PlayUntil(At(10, 0));
  ToCriGrp& group = KOVA().Criteria().NewCriGrp();
  ToCri& sum = *group.NewCri(ToCri::kFormula);  // of all closes so far
  sum.Formula = Tokens("4 + 917539(#1;" + sum.GetReference() + ")");
  const std::vector<GroupFormula> formulas = {{Tokens("4 > 258(#20) && 6 > 259(#5)"), group.Id()},
                                              {sum.GetReference(), group.Id()},
                                              {Tokens("513(#5)"), std::string(kNoCriteriaGroup)},
                                              {Tokens("[4,-1,2317] - [4,-1,0000]"), group.Id()},
                                              {"", group.Id()},
                                              {Tokens("4102"), group.Id()}};
  TArrayOfString ids = KOVA().Groups().GetAllStockCodes();
  ids.insert(ids.begin(), {"NONE", "0000", sample::kEmerging});
  const auto bits = [](float value) { return AsDateTime(value); };
  int values = 0;
  for (const bool adjusted : {false, true})
    for (const int period : {0, 1, 3}) {
      KOVA().ExRightsAdjustSwitch = adjusted;
      const PackedDateTime bar = AsDateTime(KOVA().GetSeriesRange(0, period, kBlueChip).dates.at(1));
      const TArrayOfSingle table = KOVA().GetValuesAt(ids, formulas, period, bar);
      ASSERT_EQ(table.size(), ids.size() * formulas.size());
      for (std::size_t i = 0; i < table.size(); ++i) {
        const auto& [formula, of_group] = formulas[i % formulas.size()];
        const std::string& id = ids[i / formulas.size()];
        const ValueRequest request{
            .id = id, .period = period, .bar = bar, .formula = formula, .group = of_group, .adjusted = true};
        const float alone = formula.empty() ? kNoValue : KOVA().GetValueAt(request);
        ASSERT_EQ(bits(table[i]), bits(alone)) << id << ' ' << period << ' ' << formula;
        values += HasValue(alone);
      }
      const TArrayOfString codes = {Tokens("258(#20)"), Tokens("45060"), Tokens("77832")};
      const TArrayOfSingle rows = KOVA().RunScreeningEx(ids, codes, bar, bar);
      for (std::size_t i = 0; i < ids.size(); ++i) {
        const TArrayOfSingle row = KOVA().RunScreeningEx({ids[i]}, codes, bar, bar);
        ASSERT_TRUE(std::ranges::equal(row, std::span(rows).subspan(i * codes.size(), codes.size()), {}, bits, bits));
      }
    }
  EXPECT_GT(values, std::ssize(ids) * 15);
  EXPECT_EQ(market.Errors(), "");
}

TEST(Formulas, AMinuteBarIsTheSameTimeForStocksAndContracts) {
  SampleMarket market;
  market.PlayUntil(At(10, 20));
  const TArrayOfString ids = {market.model.Future().id, kBlueChip};
  const GroupFormula close[] = {{"[4,-1,X]"}};
  for (const int period : {Period::kFiveMinutes, Period::kOneMinute}) {
    const int bar = 60 / TGxPRD::MinutesPerStep(period);  // the one that ends at ten
    const TArrayOfSingle table = KOVA().GetValuesAt(ids, close, period, Day(market.model.Today()) | bar);
    ASSERT_EQ(table.size(), ids.size());
    for (std::size_t i = 0; i < ids.size(); ++i)
      EXPECT_EQ(table[i], SmallDay().QuoteAt(ids[i], At(10, 0)).last) << ids[i] << ' ' << period;
  }
  EXPECT_ANY_THROW(KOVA().GetValuesAt({"11,01"}, close, 0, Day(market.model.LastDay()))) << "from a damaged list";
}

TEST(Formulas, AveragesAfterTheHitsOfACondition) {
  const SampleMarket market;
  const float middle = Bar(kListedStock, 20).Close;
  const PackedDateTime last = Day(market.model.LastDay());
  const auto result = KOVA().CalcConditionAverages(
      {kListedStock, 0, "[4,-1,X]", Day(Bar(kListedStock, 99).Date), last, last, middle, {5}});
  int hits = 0, count = 0;
  double sum = 0;
  for (int back = 0; back < 100; ++back) {
    if (Bar(kListedStock, back).Close <= middle) continue;
    ++hits;
    if (back >= 5) sum += (Bar(kListedStock, back - 5).Close / Bar(kListedStock, back).Close - 1) * 100, ++count;
  }
  EXPECT_EQ(result->value_at_date, Bar(kListedStock, 0).Close);
  EXPECT_EQ(result->hits, hits);
  EXPECT_NEAR(result->averages.at(0), sum / count, 1e-3);
}

TEST(TemporaryFiles, FoldersAndWhatIsLeftAlone) {
  const SampleMarket market;
  EXPECT_EQ(KOVA().GetFuncDataPath(10601, "000012"), market.folder.Path("KOVATEMP/G000012/F010515"));
  EXPECT_EQ(KOVA().GetFuncDataPath(10100, "000012"), market.folder.Path("KOVATEMP/F010100"));
  EXPECT_EQ(KOVA().GetFuncDataPath(10516, ""), market.folder.Path("KOVATEMP/F010516/010516"));

  for (const char* file : {"F010516/A", "F010516/A.PAR", "SRV1/F010516/A", "F010100/A"})
    Write(Files::Combine("KOVATEMP", file), "");
  KOVA().DeleteAllBufferFiles();
  KOVA().DeleteTempFiles("..");
  EXPECT_EQ(KOVA().ListOldDataFiles("KOVATEMP", ToKOVA::FileAge::Any),
            TArrayOfString{market.folder.Path("KOVATEMP/F010100/A")});
  EXPECT_TRUE(KOVA().ListOldDataFiles("KOVATEMP").empty());
  EXPECT_TRUE(Files::Exists("KOVATEMP/F010516/A.PAR") && Files::Exists("KOVATEMP/SRV1/F010516/A") &&
              Files::Exists("CONFIG.VOR"));
}

TEST(StoredData, BrokersAgreeWithTheirRecord) {
  const SampleMarket market;
  const TrDateW last = market.model.LastDay();
  const auto day = Gateway::zGetBrkDataFileRec(kBlueChip, last);
  const auto list = Gateway::GetBrokerDataList(kBlueChip, 0, {57349, 57350}, Day(Bar(kBlueChip, 2).Date), Day(last));
  ASSERT_TRUE(day && list);
  ASSERT_EQ(day->codes.size(), market.model.Brokers().size());
  ASSERT_EQ(list->values.size(), 3u);
  ASSERT_EQ(list->values[0].at(1).size(), list->codes.size());
  for (std::size_t i = 0; i < day->codes.size(); ++i) {
    EXPECT_EQ(list->codes[i], day->codes[i]);
    EXPECT_EQ(list->values[0][1][i], day->record.Items[i].SellVolume) << i;
  }
  EXPECT_FALSE(Gateway::zGetBrkDataFileRec(kBlueChip, market.model.Today()));
}

TEST(StoredData, CompaniesAndWeights) {
  const SampleMarket market;
  const PackedDateTime last = Day(market.model.LastDay());
  EXPECT_EQ(Gateway::zGET_KOVA_DATA(code::kCompanyRecord, 0, kBlueChip).size(), sizeof(TrFUNDDATA));
  EXPECT_NE(KOVA().GetTextById(73984, kBlueChip), "");
  EXPECT_FALSE(Gateway::GetArrayOfDataStr(Request(0x18001, kBlueChip, 0, 12, 2)).empty());

  const auto weights = Gateway::GetWeightValues(last);
  EXPECT_TRUE(weights && weights->listed > 0 && weights->otc > 0);
}
