#include <gtest/gtest.h>

#include "chart/SamplePage.h"
#include "sample/packets/packets.h"
#include "screens/base/Screen.h"
#include "screens/tables/news/TfrmFunc010600.h"
#include "screens/tables/news/text_wrap.h"
#include "support/Answers.h"
#include "support/OneScreen.h"
#include "support/SampleMarket.h"

namespace {

TEST(WrapLines, NoCharacterIsSplit) {
  const WrappedText wrapped = WrapLines({"abcd中文字", "", "abcdef", "abcdefg"}, 6);
  EXPECT_EQ(wrapped.lines, (TArrayOfString{"abcd中", "文字", "", "abcdef", "abcde", "fg"}));
  EXPECT_EQ(wrapped.source, (TArrayOfInteger{0, 0, 1, 2, 3, 3}));
}

TEST(TfrmFunc010600, NewsArriveAndEachLineOpensItsOwn) {
  SampleMarket market;
  OneScreen<TfrmFunc010600> s(kNewsScreen);
  s.child.LoadNewsList();
  market.PlayUntil(sample::At(11, 0));
  for (const std::string& event : market.Events(s.Screen().GetSubscribeList().at(0))) {
    TArrayOfString fields = Split(event, ",");
    s.Screen().DO_PKT(fields[0].back(), {fields.begin() + 1, fields.end()});
  }
  const NewsList news = Gateway::zGET_NEWS_TITLE();
  ASSERT_GE(news.titles.size(), 2u);
  EXPECT_EQ(s.Screen().TextLines, news.titles);
  s.Settle();
  SamplePage::SavePicture(s.child.Picture(), "10600");

  s.Screen().SetTextLines({std::string(100, 'x'), news.titles[1]});
  s.Settle();
  const Answers answers({{"TfrmDlgShowNewsContent", [&](ui::Form& f) {
                            SamplePage::SavePicture(f.Picture(), "news");
                            EXPECT_EQ(f["pnlTitle"].Text(), news.titles[1]);
                            EXPECT_EQ(Trim(f["lbx"].Text()),
                                      Trim(Replace(*Gateway::zGET_NEWS_CONTENT(news.numbers[1]), "\r", "")));
                            ui::Press(f, ui::kEscape);
                          }}});
  for (const int key : {ui::kEnd, ui::kEnter}) ui::Press(s.child, key);
  EXPECT_TRUE(s.messages.empty()) << "it opens no screen";
}

TEST(TfrmFunc010600, OpenedAnewItStandsOnTheNewestAndFollowsItUntilTheUserReadsOthers) {
  SampleMarket market;
  for (int number = 1; number < 60; ++number) market.Push(sample::packets::News(number, "舊"));  // more than a page
  for (int time = 0; time < 2; ++time) {
    OneScreen<TfrmFunc010600> s(kNewsScreen);
    const auto line = [&] {
      s.Settle();
      return s.Screen().GetMainTabular()->Tabular.GetItemIndex();
    };
    const auto stands_on_newest = [&] { return line() == std::ssize(s.Screen().TextLines) - 1; };
    s.child.LoadNewsList();
    EXPECT_TRUE(stands_on_newest()) << time;
    const auto arrives = [&](int number) {
      market.Push(sample::packets::News(number, "新"));
      s.Screen().DO_PKT('O', {std::to_string(number)});
    };
    arrives(9000 + time);
    EXPECT_TRUE(stands_on_newest()) << time;
    const TQDTabular& table = s.Screen().GetMainTabular()->Tabular;
    EXPECT_EQ(table.GetLastVisible(), line());
    EXPECT_EQ(table.GetTopIndex() + table.GetPageSize() - 1, line()) << "a full page";
    SamplePage::SavePicture(s.child.Picture(), "newest_news");
    ui::Press(s.child, ui::kUp);
    const int read = line();
    arrives(9010 + time);
    EXPECT_EQ(line(), read);
  }
}

TEST(TfrmFunc010600, AMarketClearEmptiesItAndLeavesItsSubject) {
  SampleMarket market;
  const auto announce = [&] { market.Push(sample::packets::Announcement(kPktAnnounceTSE, 1, "公告")); };
  announce();
  OneScreen<TfrmFunc010600> s(kNewsScreen);
  s.child.ShowDocument("交易所公告", "#1");
  EXPECT_FALSE(s.Screen().TextLines.empty());
  Gateway::CLEAR_REAL_DATA();
  s.Screen().DO_PKT('J', {"999"});
  EXPECT_EQ(s.Screen().GetTitle(), "交易所公告");
  EXPECT_EQ(s.Screen().TextLines, TArrayOfString{});
  announce();
  s.Screen().DO_PKT('E', {"0"});
  EXPECT_FALSE(s.Screen().TextLines.empty());
}

}  // namespace
