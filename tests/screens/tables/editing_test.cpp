#include <gtest/gtest.h>

#include <filesystem>

#include "chart/SamplePage.h"
#include "foundation/time/TGxDTU.h"
#include "screens/base/Screen.h"
#include "screens/tables/editing/TfrmFunc0201.h"
#include "screens/tables/editing/price_record_text.h"
#include "support/Answers.h"
#include "support/OneScreen.h"
#include "support/SampleMarket.h"
#include "support/StoredMarket.h"

namespace {

constexpr int kClose = 1;

void OfBlueChip(TfrmBaseChild& child) {
  child.Record.Edit = {sample::kBlueChip, KOVA().Brokers().at(0).Code, KOVA().LastDataDate()};
}

TEST(PriceRecordOf, OnlyDaysOfTheCalendar) {
  const struct {
    const char* text;
    int period;
    bool taken;
  } cases[] = {{"113-02-29", 0, true},  {"2024-2-29", 0, true},  {"113-02-30", 0, false},
               {"113-01-45", 0, false}, {"113-03-00", 0, false}, {"113-03-00", 2, true},
               {"128-01-01", 0, false}, {"113-13-01", 0, false}, {"113/01/01", 0, false}};
  for (const auto& c : cases) EXPECT_EQ(PriceRecordOf({c.text}, c.period).has_value(), c.taken) << c.text;
}

TEST(TfrmFunc0201, EveryKindShowsAllItsColumns) {
  SampleMarket market;
  OneScreen<TfrmFunc0201> s(20100, OfBlueChip);
  for (int screen = 20101; screen <= 20113; ++screen) {
    if (!FindRecordKind(screen)) continue;
    if (screen == 20112) s.child.Record.Edit.BrokerID = KOVA().Dealers().at(0).Code;
    s.Open(screen);
    SamplePage::SavePicture(s.child.Picture(), std::to_string(screen));
    const TfrmFunc0201& shown = s.Screen();
    for (int column = 1; column < std::ssize(shown.Kind.columns); ++column)
      EXPECT_TRUE(std::ranges::any_of(
          shown.Page.rows, [&](auto& row) { return HasValue(row.values[column]) && row.values[column] != 0; }))
          << screen << " " << column;
  }
  EXPECT_EQ(market.Errors(), "");
}

TEST(TfrmFunc0201, ADealersWeekMayEndBehindItsRecordAndTheLastConnection) {
  const SampleMarket market;
  auto days = StoredMarket::Stored<TrSTKDATA>(history::kDayBars, sample::kBlueChip);
  auto weeks = StoredMarket::Stored<TrSELFDATA>(history::kEachDealer, sample::kBlueChip);
  for (int later = 0; later < 3; ++later)  // Wednesday to Friday
    days.emplace_back(days.back()).Date = sample::AddDays(market.model.Today(), later);
  weeks.back().Date = days.end()[-2].Date;
  StoredMarket::Store(history::kDayBars, sample::kBlueChip, days);
  StoredMarket::Store(history::kEachDealer, sample::kBlueChip, weeks);
  Clock::Advance(1000);  // files are looked at once a second
  const RecordPage page =
      LoadRecordPage(*FindRecordKind(20112), {sample::kBlueChip, KOVA().Dealers().at(0).Code}, 0, 22);
  EXPECT_EQ(page.rows.back().values[1], weeks.back().Items[0].BuyVolume);
}

TEST(TfrmFunc0201, PagesEndAtTheOldestAndTheNewestRecord) {
  SampleMarket market;
  OneScreen<TfrmFunc0201> s(20107, OfBlueChip);
  const RecordPage& page = s.Screen().Page;
  const int last = page.total - 22;
  for (const auto& [key, first] : {std::pair(ui::kPageDown, 0),
                                   {ui::kUp, 22},
                                   {ui::kDown, 0},
                                   {ui::kEnd, last},
                                   {ui::kPageUp, last},
                                   {ui::kHome, 0}}) {
    ui::Press(s.child, key);
    s.Settle();
    EXPECT_EQ(page.first, first) << key;
  }
  EXPECT_EQ(TGxDTU::DateWordOf(page.rows.back().date), KOVA().LastDataDate());
}

TEST(TfrmFunc0201, AnEditShowsAtOnceAndAFailedOneSaysSo) {
  SampleMarket market;
  market.PlayUntil(sample::At(10, 0));
  KOVA().ExRightsAdjustSwitch = true;
  OneScreen<TfrmFunc0201> s(20100, OfBlueChip);
  const RecordPage& page = s.Screen().Page;
  const RecordPage::Row oldest = page.rows.front();
  const auto& days = market[sample::kBlueChip].days;
  ASSERT_EQ(oldest.values[kClose], days[days.size() - 22].Close);
  const auto close_in_chart = [&] {
    return KOVA().GetFormulaSeries("[4,-1,X]", 0, sample::kBlueChip, oldest.date, oldest.date).at(0);
  };
  EXPECT_EQ(close_in_chart(), oldest.values[kClose]);

  const Answers::Step type_close{"TfrmDlgNewData020100", [](ui::Form& f) {
                                   for (int row = 0; row < 4; ++row) ui::Press(f, ui::kEnter);
                                   ui::Type(f, "123.5");
                                   SamplePage::SavePicture(f.Picture(), "price_record");
                                   for (int row = 4; row <= 10; ++row) ui::Press(f, ui::kEnter);
                                 }};
  const Answers::Step yes{"TfrmDlgYesNo", [](ui::Form& f) { f["BitBtn1"].Click(); }};
  const Answers answers(
      {type_close, yes, yes, {"TfrmDlgNotice", [](ui::Form& f) { EXPECT_EQ(f["lblMsg"].Text(), "刪除資料失敗"); }}});
  ui::Press(s.child, ui::kF2);
  EXPECT_EQ(page.rows.front().values[kClose], 123.5f);
  EXPECT_EQ(page.rows.front().values[2], oldest.values[2]);
  EXPECT_EQ(close_in_chart(), 123.5f);

  const int total = page.total;
  ui::Press(s.child, ui::kDelete);
  EXPECT_EQ(page.total, total - 1);
  std::filesystem::permissions(Files::Native("STKDATA/23/2330.A"), std::filesystem::perms::owner_read);
  ui::Press(s.child, ui::kDelete);
  EXPECT_EQ(page.total, total - 1);
}

TEST(TfrmFunc0201, DuringTheSessionOnlyWhatIsStoredIsShownAndEdited) {
  SampleMarket market;
  market.PlayUntil(sample::At(10, 0));
  OneScreen<TfrmFunc0201> s(-1, OfBlueChip);
  for (const int screen : {20100, 20101, 20102}) {
    s.Open(screen);
    const RecordPage& page = s.Screen().Page;
    const RecordPage::Row newest = page.rows.back();
    const int total = page.total;
    EXPECT_EQ(newest.values[kClose], market[sample::kBlueChip].days.back().Close) << screen;
    const Answers answers({{"TfrmDlgNewData020100", [](ui::Form& f) { f["BitBtn1"].Click(); }},
                           {"TfrmDlgYesNo", [](ui::Form& f) { f["BitBtn1"].Click(); }}});
    for (const int key : {ui::kEnd, ui::kF2}) ui::Press(s.child, key), s.Settle();
    EXPECT_EQ(std::pair(page.total, page.rows.back().values), std::pair(total, newest.values)) << screen;
    for (const int key : {ui::kEnd, ui::kDelete}) ui::Press(s.child, key), s.Settle();
    EXPECT_EQ(page.total, total - 1) << screen;
    EXPECT_LT(page.rows.back().date, newest.date) << screen;
  }
}

}  // namespace
