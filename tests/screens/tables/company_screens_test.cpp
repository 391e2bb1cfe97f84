#include <gtest/gtest.h>

#include "chart/SamplePage.h"
#include "records/layouts/fund_records.h"
#include "screens/base/Screen.h"
#include "screens/tables/company/TfrmFunc010210.h"
#include "screens/tables/company/TfrmFunc010213.h"
#include "screens/tables/company/TfrmFunc010222.h"
#include "screens/tables/company/statements.h"
#include "support/OneScreen.h"
#include "support/SampleMarket.h"

namespace {

void OfBlueChip(TfrmBaseChild& child) {
  child.StockList = {sample::kBlueChip, "0000"};
  child.SetStkID(sample::kBlueChip);
}

template <class T>
void Keep(OneScreen<T>& s) {
  s.Settle();
  SamplePage::SavePicture(s.child.Picture(), std::to_string(s.child.iActiveFuncType()));
}

TArrayOfString Texts(int screen, const TrFUNDDATA& fund) {
  const Statement& table = StatementOf(screen);
  TArrayOfString lines;
  for (const TrKovaFile& row : table.Rows(fund)) {
    TArrayOfString cells;
    for (int slot = 0; slot < std::ssize(table.cells); ++slot) cells.push_back(table.Text(row, slot));
    lines.push_back(Join(cells, "|"));
  }
  return lines;
}

TEST(Statements, TwoMeetingsOfAMonthKeepTheirOwnFiguresAndWholeAddresses) {
  TrFUNDDATA fund{};
  TrFundMeeting& meetings = fund.Meeting;
  meetings.ItemCount = 2;
  meetings.EntryDate[0] = TGxUnionDate::Encode(2024, 6, 3);
  meetings.EntryDate[1] = TGxUnionDate::Encode(2024, 6, 28);
  meetings.Address[0].set("台北市,一樓");
  meetings.ExpectedCashDividend[0] = 2.5f;
  meetings.StockDividendPart1[1] = 1;
  meetings.StockDividendPart2[1] = 0.5f;
  const TArrayOfString rows = Texts(10220, fund);
  ASSERT_EQ(rows.size(), 2u);
  EXPECT_TRUE(rows[0].starts_with("113-06-28|0|100.00|50.00|150.00|")) << rows[0];
  EXPECT_TRUE(rows[1].starts_with("113-06-03|2500.00|0|0|0|") && rows[1].ends_with("|台北市,一樓")) << rows[1];
}

TEST(Statements, FamiliesAreJoinedByMonth) {
  TrFUNDDATA fund{};
  fund.Income.ItemCount = 2;
  fund.Earn.ItemCount = 1;
  for (const int i : {0, 1}) {
    fund.Income.EntryDate[i] = TGxUnionDate::Encode(2024, 3 + i, 0);
    fund.Income.Figures[TrFundIncome::CumulativeRevenue][i] = 30.0f + 10 * i;
  }
  fund.Earn.EntryDate[0] = TGxUnionDate::Encode(2024, 3, 31);
  fund.Earn.Figures[TrFundEarn::CumulativeEarnings][0] = 7;
  EXPECT_EQ(Texts(10217, fund), (TArrayOfString{"113-04|40.00||||||", "113-03|30.00|+7.00|||||"}));
}

TEST(CompanyScreens, EveryStatementHasAllItsColumnsAndNoneOfAnotherStock) {
  SampleMarket market;
  OneScreen<TfrmFunc010213> s(-1, OfBlueChip);
  for (int screen = 10213; screen <= 10220; ++screen) {
    s.Open(screen);
    const TarKovaFile rows = RowsOf(s.Screen().Result);
    const Statement& table = s.Screen().Table;
    for (int slot = 0; slot < std::ssize(table.cells); ++slot)
      EXPECT_TRUE(std::ranges::any_of(rows, [&](auto& row) { return !table.Text(row, slot).empty(); }))
          << screen << " " << slot;
    ui::Press(s.child, ui::kLeft);
    EXPECT_EQ(s.Screen().GetMainTabular()->Tabular.GetItemIndex(), 1) << screen;
    Keep(s);
    ui::Press(s.child, ui::kPageDown);
    EXPECT_EQ(s.Screen().RecordCount(), 0) << screen;
    ui::Press(s.child, ui::kPageUp);
  }
  ui::Type(s.child, "*");
  s.Settle();
  EXPECT_EQ(s.messages.back().l, kHoldersScreen);
  EXPECT_EQ(s.child.StkID(), sample::kBlueChip);
  EXPECT_EQ(market.Errors(), "");
}

TEST(CompanyScreens, ProfilesAndDocumentsFollowTheStock) {
  SampleMarket market;
  for (const int screen : {kHoldersScreen, kInvestmentsScreen}) {
    OneScreen<TfrmFunc010210> s(screen, OfBlueChip);
    Keep(s);
    const auto inked = [&] {
      return std::ranges::count(s.Screen().Layout->GetPane(5)->canvas.Pixels(), ui::PixelOf(ui::kLime));
    };
    EXPECT_GT(inked(), 100);
    ui::Press(s.child, ui::kPageDown);
    s.Settle();
    EXPECT_EQ(inked(), 0);
  }
  for (const int screen : {kGlossaryScreen, kEventsScreen}) {
    OneScreen<TfrmFunc010222> s(screen, OfBlueChip);
    Keep(s);
    EXPECT_FALSE(s.Screen().TextLines.empty());
    ui::Press(s.child, ui::kPageDown);
    EXPECT_EQ(s.Screen().TextLines.empty(), screen == kEventsScreen);
  }
  EXPECT_EQ(market.Errors(), "");
}

}  // namespace
