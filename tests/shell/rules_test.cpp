#include <gtest/gtest.h>

#include "foundation/text/Text.h"
#include "screens/base/messages.h"
#include "shell/connection/connection_rules.h"
#include "shell/connection/resend_queue.h"
#include "shell/event_lines.h"
#include "shell/windows/arrangements.h"
#include "shell/windows/layout_file.h"
#include "support/Lines.h"

namespace {

TEST(EventLines, AreRoutedByLetterAndFieldCount) {
  using enum KernelEvent::Kind;
  const struct {
    const char* line;
    std::optional<KernelEvent> event;
  } cases[] = {
      {"@I,2330,5", {{ForScreens, 'I', {"2330", "5"}}}},
      {" @B ", {{ForScreens, 'B'}}},
      {"@!,5", {{ForScreens, kReferenceEvent, {"5"}}}},
      {"@R,999", {{OptionProducts, 'R', {"999", "999"}}}},
      {"@H,10000", {{ListsRebuilt, 'H', {"10000"}}}},
      {"@J,996", {{ForScreens, 'J', {"999"}}}},
      {"@J,997,58097", {{DayLost, 'J', {"58097"}}}},
      {"@#,x,17", {{WarningFired, '#', {"x", "17"}}}},
      {"@#,x,abc", {}},
      {"@R,1", {}},
      {"@H,10001", {}},
      {"@8,1260", {}},
      {"@IX,1,2", {}},
      {"@I,1,2,3", {}},
      {"", {}},
  };
  for (const auto& c : cases) EXPECT_EQ(ParseEventLine(c.line), c.event) << c.line;
  EXPECT_EQ(MarketClearStage("58097", 58097), "58097");
  EXPECT_EQ(MarketClearStage("58098", 58097), kClearDone);
}

TEST(Arrangements, CoverTheAreaWithoutOverlap) {
  const auto covered = [](const std::vector<ui::Rect>& rects) {
    int sum = 0;
    for (const ui::Rect& a : rects) {
      sum += a.Width() * a.Height();
      for (const ui::Rect& b : rects)
        EXPECT_TRUE(&a == &b || a.right <= b.left || b.right <= a.left || a.bottom <= b.top || b.bottom <= a.top);
    }
    return sum;
  };
  for (int pattern = kFirstPattern; pattern < kFirstPattern + kPatterns; ++pattern)
    EXPECT_EQ(covered(ArrangementRects(pattern, PatternChildCount(pattern), {1204, 604})), 1200 * 600) << pattern;
  for (int count = 1; count < 12; ++count)
    for (const Tiling tiling : {Tiling::Vertical, Tiling::Horizontal}) {
      EXPECT_EQ(std::ssize(TileRects(tiling, count, {1001, 601})), count);
      EXPECT_EQ(covered(TileRects(tiling, count, {1001, 601})), 1001 * 601);
    }
  EXPECT_EQ(ArrangementRects(111, 4, {1004, 604}).at(0), (ui::Rect{0, 0, 666, 600}));
  EXPECT_TRUE(ArrangementRects(111, 3, {1004, 604}).empty());
}

TEST(LayoutFile, KeepsEveryField) {
  const std::string text =
      "MDIChildCount=1\r\nCHILD0=1,10800,5,6,507,408,1,2330,9A00,GT001,GT002,7,120,00002,0,1280x900,3,1,0,1,0,0,1,2,"
      "300,400,1,"
      "0,11,2\r\n";
  auto children = ParseLayout(Lines(text)).value();
  EXPECT_EQ(LayoutLines(children).Text(), text);
  const std::string tracking = Replace(Replace(text, "10800", "10516"), "00002,0,", "00002,00001,");
  EXPECT_EQ(LayoutLines(ParseLayout(Lines(tracking)).value()).Text(), tracking);
  const std::string options = Replace(Replace(text, "10800", "11120"), "2330", "TXOG21800");
  const std::string board = Replace(options, ",11,2\r", ",TXO202408,2\r");
  EXPECT_EQ(LayoutLines(ParseLayout(Lines(board)).value()).Text(), board);
  EXPECT_EQ(ParseLayout(Lines(options)).value().at(0).record.OptionChain, "") << "of an older program";
  children.at(0).record.ModeNames[0] = "a,b";
  EXPECT_EQ(ParseLayout(LayoutLines(children)).value().at(0).record.ModeNames[0], "a_b");
  EXPECT_EQ(ParseLayout(DefaultLayoutLines({800, 600})).value().at(0).record.GroupID, "999999");
}

TEST(LayoutFile, TrustsNothing) {
  EXPECT_FALSE(ParseLayout(Lines("MDIChildCount=1\nCHILD0=1,10000,0,0,1,1,1")));
  EXPECT_FALSE(ParseLayout(Lines("MDIChildCount=1\nnonsense")));
  const auto children = ParseLayout(Lines("MDIChildCount=2000000000\nCHILD0=1,10399,10,10,50,500\nCHILD1=1,2")).value();
  ASSERT_EQ(children.size(), 1u);
  EXPECT_EQ(children[0].screen, 10000);
  EXPECT_EQ(children[0].place, (ui::Rect{10, 10, 110, 500}));
  EXPECT_EQ(children[0].area, (ui::Size{110, 500}));  // of an older program
}

TEST(ConnectionRules, TimesAndNames) {
  const ConnectSettings settings{.brokers = {}, .rsnd_disconnect = "15:00:00"};
  EXPECT_FALSE(IsInConnectPeriod(settings, "07:59:59"));
  EXPECT_TRUE(IsInConnectPeriod(settings, "15:00:00"));
  EXPECT_FALSE(InRealTimeWindow(settings, "14:00:01"));
  EXPECT_TRUE(IsSendingPaused("09:02:59") && !IsSendingPaused("09:03:00"));
  EXPECT_EQ(BrokerAddress(" a.b ").port, 7);
  EXPECT_EQ(HostSuffix("10.1.2.3") + HostSuffix("a.b.c.d.e") + HostSuffix("a.b"), "[3]a[e]");
}

TEST(ResendQueue, HoldsEachCommandOnceNewestFirst) {
  const auto command = [](int n, char id = 'I', std::size_t length = 2) {
    Bytes body(length, 1);
    body[0] = static_cast<std::uint8_t>(n), body[1] = static_cast<std::uint8_t>(n >> 8);
    return BuildFrame(kMainFeed, static_cast<std::uint8_t>(id), body);
  };
  Bytes damaged = command(9), stream;
  damaged.back() ^= 1;
  for (const Bytes& frame : {command(1), damaged, command(2), command(3, 'I', 3000), command(4, 'Z', 3000), command(1)})
    stream.insert(stream.end(), frame.begin(), frame.end());
  ResendQueue queue;
  for (const std::uint8_t& byte : stream) queue.Collect({&byte, 1});
  for (const Bytes& expected : {command(1), command(4, 'Z', 3000), command(2)}) {
    ASSERT_GT(queue.Count(), 0);
    EXPECT_EQ(queue.Front(), expected);
    queue.PopFront();
  }
  EXPECT_EQ(queue.Count(), 0);
  for (int n = 0; n <= 30000; ++n) queue.Collect(command(n));
  EXPECT_EQ(queue.Count(), 20000);
  EXPECT_EQ(queue.Front(), command(30000));
}

}  // namespace
