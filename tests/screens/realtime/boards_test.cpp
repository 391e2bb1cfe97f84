#include "screens/realtime/boards/boards.h"

#include <gtest/gtest.h>

#include "chart/SamplePage.h"
#include "foundation/files/TGxDirMgr.h"
#include "sample/market/TradingDay.h"
#include "screens/base/Screen.h"
#include "screens/realtime/LiveScreen.h"
#include "screens/realtime/base/IndexHeader.h"
#include "screens/realtime/boards/panels.h"
#include "support/Answers.h"
#include "toolkit/StringGrid.h"

namespace {

using sample::At;

TArrayOfString Texts(TfrmFunc011103& board, std::size_t index) {
  BoardPanel& panel = board.Panels().at(index);
  TArrayOfString texts;
  for (const Cell& cell : TypeOf(panel.kind).cells(board.ViewOf(panel))) texts.push_back(cell.text);
  return texts;
}

bool Shows(const TArrayOfString& texts, const std::string& text) { return std::ranges::count(texts, text) > 0; }

std::string PriceAt(const char* id, int second) { return Format("%.2f", sample::SmallDay().QuoteAt(id, second).last); }

std::string LayoutFile(const SampleMarket& market, const std::string& name) {
  return Files::Combine(market.folder.Path("KOVADOC"), name);
}

std::string TextOf(const std::string& file) {
  Bytes bytes;
  Files::Load(file, bytes);
  return FromBig5(bytes);
}

ui::Point InRow(const ToPict& pane, int row) {
  const ui::Rect box = pane.Grid.GetRowRect(row);
  return {box.left + 5, (box.top + box.bottom) / 2};
}

TEST(ParseLayout, LinesBecomePanels) {
  const BoardLayout layout = ParseLayout(
      "20240531\r\n"
      "LO=03.84,00.00,-7.68,20.67,42.00,18.00,REAL_LEADING_INDEXCHART,0000\r\n"
      "LO=0,0,90,90,1,1,REAL_UNKNOWN\r\nlo=0,0,90,90,1,1,REAL_TIME\r\nLO=0,0,90,90,1,REAL_TIME\r\n\r\n"
      "LO=44.16,x,3.84,37,1,1,REAL_INDICESINFO_OLDCLASS,131000,\"電    子\"\r\n");
  ASSERT_EQ(layout.panels.size(), 2u);
  EXPECT_EQ(layout.grid, (ui::Size{48, 37}));
  EXPECT_FLOAT_EQ(layout.panels[0].place.Width, 40.32f);
  EXPECT_EQ(layout.panels[1].arguments, (TArrayOfString{"131000", "電    子"}));
}

TEST(ParseLayout, GridsComeFromTheArgumentsWithinBounds) {
  const struct {
    const char* panel;
    float columns, rows;
  } cases[] = {{"REAL_HOT_STOCK,0", 5, 13},
               {"REAL_HOT_STOCK,3,25", 5, 26},
               {"REAL_HOT_STOCK,3,2147483647", 5, 100},
               {"REAL_INDICESINFO_NEWCLASS", 15, 1},
               {"REAL_STOCK_TICKLIST", 13, 8},
               {"REAL_STOCK_TICKLIST,0,-4", 1, 1},
               {"REAL_STOCK_TICKLIST_BS,50,50", 50, 5}};
  for (const auto& c : cases) {
    const BoardLayout layout = ParseLayout(std::string("LO=nan,inf,1e30,-1e30,1,1,") + c.panel);
    EXPECT_EQ(layout.panels.at(0).place.Cols, c.columns) << c.panel;
    EXPECT_EQ(layout.panels[0].place.Rows, c.rows) << c.panel;
    EXPECT_EQ(layout.grid, (ui::Size{100, 1}));
  }
  std::string many;
  for (int i = 0; i < 150; ++i) many += "LO=0,0,1,1,1,1,REAL_TIME\n";
  EXPECT_EQ(ParseLayout(many).panels.size(), 100u);
}

TEST(ListPosition, PagingStopsAtBothEnds) {
  ListPosition list{.total = 25};
  for (const auto& [pages, last] : {std::pair{1, -1}, {-1, 14}, {-1, 9}, {-1, 9}, {1, 19}, {1, -1}}) {
    list.Turn(pages, 10);
    EXPECT_EQ(list.last, last);
  }
}

TEST(FlowBarScale, ToweringMinutesAreCutOff) {
  EXPECT_FLOAT_EQ(FlowBarScale({900, 1, 150}, {1, 300, 1}), 151.5);
  EXPECT_FLOAT_EQ(FlowBarScale({900, 1, 250}, {1, 300, 1}), 303);
  EXPECT_FLOAT_EQ(FlowBarScale({900, 800, 700, 5000}, {1, 1, 1, kNoValue}), 909);
}

// Before the opening, and with the morning played: no text is a non-number, and nothing is logged.
template <class Board>
void Watch(int number) {
  SampleMarket market;
  LiveScreen<Board> s(market, number);
  for (const int second : {At(8, 45), At(12, 2) + 30}) {
    s.PlayUntil(second);
    ui::Press(s.child, ui::kEnd);
    s.Settle();
    SamplePage::SavePicture(s.child.Picture(), Format("%d_%d", number, second / 3600));
    for (std::size_t i = 0; i < s.Screen().Panels().size(); ++i)
      for (const std::string& text :
           TypeOf(s.Screen().Panels()[i].kind).cells ? Texts(s.Screen(), i) : TArrayOfString{})
        for (const char* wrong : {"nan", "inf", "100.00%"})
          EXPECT_EQ(LowerCase(text).find(wrong), text.npos) << number << " panel " << i;
  }
  EXPECT_EQ(s.child.Record.RealTime.LAST_VK_F4_FT, number < 11111 ? number : 11102);
  EXPECT_EQ(market.Errors(), "") << number;
}

TEST(Boards, EachFollowsTheDay) {
  Watch<TfrmFunc011102>(11102);
  Watch<TfrmFunc011103>(11103);
  Watch<TfrmFunc011104>(11104);
  Watch<TfrmFunc011105>(11105);
  Watch<TfrmFunc011106>(11106);
  Watch<TfrmFunc011107>(11107);
  Watch<TfrmFunc011108>(11108);
  Watch<TfrmFunc011111>(11111);
  Watch<TfrmFunc011118>(11118);
  Watch<TfrmFunc011119>(11119);
}

// A board that has only followed its events looks like one that is painted anew.
template <class Board>
void ExpectUpToDate(int number) {
  SampleMarket market;
  market.PlayUntil(At(10, 2) + 5);
  LiveScreen<Board> s(market, number);
  s.Deliver();
  for (const int second : {At(10, 2) + 25, At(10, 2) + 50}) s.PlayUntil(second);
  for (int i = 0; i < 12; ++i) Clock::Advance(100), s.Settle();
  for (int i = 0; i < s.Screen().Layout->GetPaneCount(); ++i) {
    ToPict& pane = *s.Screen().Layout->GetPane(i);
    const ui::Canvas followed = pane.canvas;
    pane.Repaint();
    EXPECT_TRUE(std::ranges::equal(followed.Pixels(), pane.canvas.Pixels())) << number << " panel " << i;
  }
}

TEST(Boards, EventsReachEveryPanelThatChanges) {
  ExpectUpToDate<TfrmFunc011102>(11102);
  ExpectUpToDate<TfrmFunc011104>(11104);
  ExpectUpToDate<TfrmFunc011108>(11108);
  ExpectUpToDate<TfrmFunc011111>(11111);
}

TEST(Boards, OnlyAFileOfAnotherVersionIsReplaced) {
  SampleMarket market;
  for (const char* name : {"LO011103.TXT", "LO011105.TXT"})
    Files::Save(LayoutFile(market, name), ToBig5("LO=0,0,3,1,1,1,REAL_TIME\r\n"));
  EXPECT_GT(OneScreen<TfrmFunc011103>(11103).Screen().Panels().size(), 40u);
  EXPECT_TRUE(TextOf(LayoutFile(market, "LO011103.TXT")).starts_with("20240531\r\nLO="));
  EXPECT_EQ(OneScreen<TfrmFunc011105>(11105).Screen().Panels().size(), 1u);

  Files::Save(LayoutFile(market, "LO011106.TXT"), ToBig5("no panel at all\r\n"));
  LiveScreen<TfrmFunc011106> empty(market, 11106);
  empty.PlayUntil(At(9, 5));
  for (const int key : {ui::kLeft, ui::kInsert, ui::kPageUp, ui::kDown}) ui::Press(empty.child, key);
  EXPECT_EQ(market.Errors(), "");
}

TEST(TfrmFunc011102, TheCursorGoesThroughTheDay) {
  constexpr std::size_t kMainHeader = 70;
  SampleMarket market;
  market.PlayUntil(At(10, 2));
  LiveScreen<TfrmFunc011102> s(market, 11102);
  TfrmFunc011103& board = s.Screen();
  EXPECT_EQ(board.Layout->GetProgressPane(), nullptr);
  EXPECT_TRUE(Shows(Texts(board, kMainHeader), "10:05"));
  EXPECT_TRUE(Shows(Texts(board, kMainHeader), PriceAt("0000", At(10, 2))));
  ui::Press(s.child, ui::kRight);
  EXPECT_TRUE(Shows(Texts(board, kMainHeader), "09:00"));
  EXPECT_EQ(Texts(board, 0), (TArrayOfString{"水泥", Format("%.2f", market["011000"].reference), "", ""}));
  ui::Press(s.child, ui::kLeft);
  EXPECT_EQ(board.Leh().Position(), 13);

  s.Settle();
  ToPict& chart = *board.Layout->GetPane(1);
  ui::MouseClick(chart, {chart.Coord.XToPixel(3), 20});
  EXPECT_TRUE(Shows(Texts(board, kMainHeader), "09:15"));
  ui::MouseDblClick(chart, {10, 20});
  ui::Press(s.child, ui::kF4);
  s.Settle();
  EXPECT_EQ(s.child.StkID(), "011000");
  ASSERT_EQ(s.messages.size(), 2u);
  EXPECT_EQ(s.messages[0].l, kTrendScreen);
  EXPECT_EQ(s.messages[1].l, 11103);

  s.child.RelayEvent('J', {"999"});
  s.Deliver();
  EXPECT_EQ(board.Leh().Position(), 13);
}

TEST(Boards, TheIndexIsShownAsItWasSent) {
  SampleMarket market;
  market.PlayUntil(At(13, 15) + 5);
  const TArrayOfString main = Texts(OneScreen<TfrmFunc011104>(11104).Screen(), 0);
  EXPECT_TRUE(Shows(main, "13:15"));
  EXPECT_TRUE(Shows(main, PriceAt("0000", At(13, 15) + 5)));
  EXPECT_TRUE(Shows(Texts(OneScreen<TfrmFunc011106>(11106).Screen(), 5), PriceAt("00000", At(13, 15) + 5)));

  market.PlayUntil(At(13, 40));
  const std::string close = PriceAt("0000", At(13, 40));
  EXPECT_TRUE(Shows(Texts(OneScreen<TfrmFunc011102>(11102).Screen(), 70), close));
  const TArrayOfString values = Texts(OneScreen<TfrmFunc011105>(11105).Screen(), 5);
  EXPECT_EQ(std::ranges::count(values, close), 2) << "at the cursor, and as the latest";
}

TEST(IndexHeader, ShowsNothingOfTheOtherMarket) {
  SampleMarket market;
  market.PlayUntil(At(10, 0));
  const auto texts = [](const IndexHeader& header) {
    TArrayOfString all;
    for (const Cell& cell : header.Lay(99)) all.push_back(cell.text);
    return all;
  };
  IndexHeader header, of_otc;
  header.Refresh(kListedMarket);
  EXPECT_TRUE(Shows(texts(header), PriceAt("0000", At(10, 0))));
  market.Stop();  // so nothing is answered, as while the market is cleared
  header.Refresh(kOtcMarket);
  of_otc.Refresh(kOtcMarket);
  EXPECT_EQ(texts(header), texts(of_otc));
}

TEST(TfrmFunc011111, ChosenRankingsShowAtOnceAndAreKept) {
  SampleMarket market;
  const std::string file = TGxDirMgr::UserFilePath("HOTSTKST.TXT");
  Files::Save(file, ToBig5("SORT_TYPE_6=99\r\nSORT_TYPE_7=12\r\n"));
  market.PlayUntil(At(10, 30));
  LiveScreen<TfrmFunc011111> s(market, 11111);
  TfrmFunc011103& board = s.Screen();
  EXPECT_EQ(Texts(board, 6)[0], "最低價漲幅");
  EXPECT_EQ(Texts(board, 7)[0], "成交金額");

  const Answers answers({{"TfrmDlg011111", [](ui::Form& f) {
                            auto &slots = f.Get<ui::StringGrid>("asgSortTypes"),
                                 &types = f.Get<ui::StringGrid>("asgSortOpts");
                            const auto click = [](ui::StringGrid& grid, ui::Cell cell) {
                              const ui::Rect box = grid.CellRect(cell);
                              ui::MouseClick(grid, {box.left + 5, box.top + 5});
                            };
                            EXPECT_EQ(slots.Current(), (ui::Cell{2, 0}));
                            click(types, {1, 5});
                            click(slots, {1, 1});
                            EXPECT_EQ(types.Current(), (ui::Cell{0, 5}));
                            click(types, {2, 3});
                            SamplePage::SavePicture(f.Picture(), "11111_dialog");
                            f["bbOK"].Click();
                          }}});
  ui::MouseClick(*board.Layout->GetPane(2), InRow(*board.Layout->GetPane(2), 0));
  s.Settle();
  SamplePage::SavePicture(s.child.Picture(), "11111_changed");
  EXPECT_EQ(Texts(board, 2)[0], "成交張數");
  EXPECT_EQ(Texts(board, 5)[0], "瞬 間 量");
  EXPECT_TRUE(Shows(board.GetSubscribeList(), "@+,15"));
  EXPECT_EQ(LoadSortTypes({}), (SortTypes{0, 1, 11, 3, 4, 15, 6, 12}));

  ui::MouseDblClick(*board.Layout->GetPane(0), InRow(*board.Layout->GetPane(0), 1));
  EXPECT_EQ(s.child.StkID(), sample::kTodayLimitUp);
  s.Settle();
  ui::MouseClick(*board.Layout->GetPane(1), InRow(*board.Layout->GetPane(1), 3), ui::kRightButton);
  EXPECT_EQ(s.child.StkID(), board.Panels()[1].ids.at(2)) << "the menu acts on it";
  ui::MouseClick(*board.Layout->GetPane(5), InRow(*board.Layout->GetPane(5), 1));
  const std::string clicked = s.child.StkID();
  s.PlayUntil(At(10, 40));
  ASSERT_NE(board.Panels()[5].ids.at(0), clicked);
  ui::MouseClickAgain(s.main);
  EXPECT_EQ(s.child.StkID(), clicked) << "a double click opens what its first click met";

  SaveSortTypes({20, 1, 11, 3, 4, 15, 6, 12}, LoadSortTypes({}));
  board.SaveExtraParams();
  EXPECT_EQ(LoadSortTypes({})[0], 20) << "another window's choice stays";
}

TEST(Boards, ALayoutOfOnesOwnShowsTheSecurity) {
  constexpr std::size_t kOverview = 2, kPaged = 7;
  SampleMarket market;
  Files::Save(LayoutFile(market, "LO011105.TXT"),
              ToBig5("LO=0,0,48,1,1,1,REAL_STOCK_PRODUCT\nLO=0,1,48,1,1,1,REAL_STOCK_TICKLIST_HEADER\n"
                     "LO=33,2,15,8,1,1,REAL_STOCK_OVERVIEW\nLO=33,10,15,6,1,1,REAL_STOCK_BIDASK\n"
                     "LO=33,16,15,3,1,1,REAL_STOCK_1MININFO\nLO=0,2,33,16,1,1,REAL_STOCK_1MINCHART\n"
                     "LO=0,18,33,6,1,1,REAL_STOCK_1MINVOLUME\nLO=0,24,33,8,1,1,REAL_STOCK_TICKLIST,3,6\n"
                     "LO=33,19,15,13,1,1,REAL_STOCK_TICKLIST_BS,1,10\nLO=0,32,48,5,1,1,REAL_MAININDEX_BIDASK\n"));
  LiveScreen<TfrmFunc011105> s(market, 11105, [](TfrmBaseChild& child) {
    child.SetStkID(sample::kBlueChip);
    child.StockList = {sample::kBlueChip, sample::kOtcStock, sample::kListedIndex, sample::kSuspended};
  });
  TfrmFunc011103& board = s.Screen();
  const auto press = [&](int key, const std::string& picture = {}, unsigned shift = 0) {
    ui::Press(s.child, key, shift);
    s.Settle();
    if (!picture.empty()) SamplePage::SavePicture(s.child.Picture(), "own_" + picture);
  };
  press(ui::kEnd, "early");
  s.PlayUntil(At(11, 0));
  press(ui::kEnd, "plain");
  const float last = sample::SmallDay().QuoteAt(sample::kBlueChip, At(11, 0)).last;
  EXPECT_EQ(ParseFloat(Texts(board, kOverview)[1]), last);

  const TArrayOfString newest = Texts(board, kPaged);
  press(ui::kPageUp);
  const TArrayOfString older = Texts(board, kPaged);
  EXPECT_LT(older[0], newest[0]);
  s.PlayUntil(At(11, 5));
  EXPECT_EQ(Texts(board, kPaged), older) << "a page that was turned back stands still";
  press(ui::kHome);
  EXPECT_TRUE(Texts(board, kPaged)[0].starts_with("09:00"));
  press(ui::kEnd);
  EXPECT_GT(Texts(board, kPaged)[0], newest[0]);

  for (const char* overlay : {"prices", "cdp", "market", "sector", ""}) press(ui::kEnter, overlay);
  press(ui::kUp, "enlarged", ui::kCtrl);
  press(ui::kDown);
  EXPECT_TRUE(Shows(board.GetSubscribeList(), Format("@I,%s,", sample::kOtcStock)));
  EXPECT_TRUE(Shows(board.GetSubscribeList(), "@K"));
  press(ui::kDown, "index");
  press(ui::kDown, "suspended");
  EXPECT_EQ(market.Errors(), "");
}

TEST(Boards, AContractsMinutesAreThoseOfTheBoard) {
  SampleMarket market;
  market.PlayUntil(At(11, 0));
  Gateway::Update_PID_OBJLIST();
  Files::Save(LayoutFile(market, "LO011105.TXT"),
              ToBig5("LO=33,16,15,3,1,1,REAL_STOCK_1MININFO\nLO=33,2,15,8,1,1,REAL_STOCK_OVERVIEW\n"
                     "LO=0,2,33,16,1,1,REAL_STOCK_1MINCHART\nLO=0,18,33,6,1,1,REAL_STOCK_1MINVOLUME\n"
                     "LO=33,10,15,6,1,1,REAL_STOCK_BIDASK\nLO=33,19,15,13,1,1,REAL_STOCK_TICKLIST_BS,1,10\n"
                     "LO=0,1,48,1,1,1,REAL_STOCK_TICKLIST_HEADER\nLO=0,24,33,8,1,1,REAL_STOCK_TICKLIST,3,6\n"));
  for (const std::string& id : {market.model.Future().id, market.model.Option().id}) {
    LiveScreen<TfrmFunc011105> s(market, 11105, [&](TfrmBaseChild& child) { child.SetStkID(id); });
    for (const int minute : {30, 60, 90}) {
      s.Screen().Leh().SetDisplayOption(minute);
      const TArrayOfString texts = Texts(s.Screen(), 0);
      EXPECT_EQ(texts.at(4), MinuteText(9 * 60 + minute));
      EXPECT_EQ(ParseFloat(texts.at(5)), sample::SmallDay().QuoteAt(id, At(9, minute) - 1).last) << id << minute;
    }
    s.Settle();
    SamplePage::SavePicture(s.child.Picture(), "own_" + id);
  }
  EXPECT_EQ(market.Errors(), "");
}

}  // namespace
