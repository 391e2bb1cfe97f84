// Anything at all may arrive. Under the sanitizers this shows reads outside a packet; FUZZ_INPUTS makes it run longer.
#include <random>

#include "feed/Feed.h"
#include "foundation/files/utility_files.h"
#include "foundation/market/calc_codes.h"

namespace {

TEST_F(Feed, AnythingMayArrive) {
  Files::Save("REALSTK.81", ListFile(ToBig5(PadColumns("ABC", 56)), 1));
  Start({.leading = MainFeedOnly().set(0x81), .merge_ticks = true});
  ConnectBackfill();
  const TrClockTime t = At(9, 30);
  const Items items = Items{{kItemBid, 10, 1},    {kItemTrialAsk, 10, 1}, {kItemReference, 10, 2},
                            {kItemLimits, 11, 9}, {kItemStatus, 1, 0x60}, {kItemUnderlying, 0, 2330},
                            {kItemLow, 9}} +
                      Trade(1, 10, 5, 9, kSideBid);
  const std::vector<TrTick> ticks = {Tick(t, 1, 10, 0, 5, 9, 10), Tick(t, 2, 11, 5, 9)};
  TrTradeStats trades{};
  TrOrderStats orders{};
  trades.Time = orders.Time = t;
  const Bytes sound[] = {StockQuote("2330", t, items),
                         IndexQuote(IndexKey(100), t, items),
                         FutureQuote(july, t, items, 100),
                         OptionQuote(call, t, items, 10),
                         CoBrandQuote(0x81, "ABC", t, items, 100),
                         StockTicks("2330", ticks),
                         IndexTicks(IndexKey(100), ticks),
                         FutureTicks(july, ticks, 100),
                         OptionTicks(call, ticks, 10),
                         EmergingTicks("7701", ticks),
                         CoBrandTicks(0x81, "ABC", ticks, 100),
                         Basics("2330", 10, 11, 9),
                         CoBrandBasics(0x81, "ABC", 1, 2, 3),
                         EmergingName("7701", "名"),
                         EmergingBook("7701", 1, 1, 1, 1),
                         EmergingTrade("7701", ticks[0]),
                         EmergingDay("7701", 1, 1, 1),
                         News(1, "題"),
                         NewsLine(1, 0, "文"),
                         Announcement(kPktAnnounceOTC, 1, "告"),
                         Forex(1, 1, 1),
                         IntlIndex(16, 1, 1, 1, 1, 1),
                         TradeStats(trades),
                         OrderStats(orders),
                         ListParts(ListFile(Bytes(36, 'x'), 1))[0],
                         Time(July(17, 10, 0, 10))};

  const char* wanted = std::getenv("FUZZ_INPUTS");
  const int inputs = ParseInt(wanted ? wanted : "", 20'000);
  std::mt19937 random(inputs);  // another number, other inputs
  const auto below = [&](std::size_t n) { return random() % n; };
  const auto byte = [&] { return static_cast<std::uint8_t>(below(3) ? random() : below(2) * 255); };
  const auto input = [&] {
    // Time packets write a log and may clear the market, so they are rare.
    const Bytes& model = sound[below(std::size(sound) - (below(200) > 0))];
    Bytes body(BodyOf(model).begin(), BodyOf(model).end());
    if (below(4) == 0) body.resize(below(2 * body.size()), byte());
    for (std::size_t n = below(5); n > 0 && !body.empty(); --n) body[below(body.size())] = byte();
    if (below(50) == 0) std::ranges::generate(body, byte);
    Bytes frame = BuildFrame(model[0], below(50) ? PacketIdOf(model) : byte(), body);
    if (below(500) == 0) frame[below(frame.size())] = byte();
    if (below(500) == 0) frame.resize(below(frame.size()));
    return frame;
  };
  const auto ask_everything = [&] {
    for (const char* id : {"2330", "0000", "9507", "TXOG23000", "7701", "ABC"}) {
      for (const int first : {0, 0x12000, 0x1A000, 0x1A100, 0x1B000})
        for (int code = first; code < first + 0x48; ++code) kernel->GET_REAL_DATA(id, code, int(below(8)) - 2);
      if (const auto security = kernel->CaseOfSecuType(id)) security->GetRealData_M01(), security->getTickList(-1, 9);
      for (int item = 10000; item <= 10037; ++item)
        kernel->GetRealData_A_TO_Z(item, Format("%s,0,%d", id, 128 + below(2)));
    }
    for (int i = 0; i < 0x30; ++i) {
      for (const int family : {0x1A100, 0x1A300})
        kernel->GetMarketStatValue(family + i), kernel->GetMarketStatArray(family + i, below(2) ? 11 : 3);
      kernel->GetSortedIdList(i), kernel->GetStkListByKind(i, 2), kernel->GetForexBid(i), kernel->GetIntlIndexTicks(i);
    }
    kernel->GetTodayPqlRec("2330"), kernel->GetOptContractList(), kernel->GetNewsText(1), Events(), Commands();
  };

  for (int i = 1; i <= inputs; ++i) {
    Push(input());
    if (i % 5000 != 0) continue;
    ask_everything();
    Clock::Advance(6000);
    if (i % 1'000'000 == 20'000) kernel->SaveAllStores();
    if (i % 10'000 == 0 && i < inputs)
      kernel->ClearTheRealMarket();  // else the first absurd time bars all later trades
  }

  // Each false length in what is held costs five seconds.
  for (int attempts = 0; Value("5483", live::kLimitUp) != 77; Clock::Advance(5000)) {
    ASSERT_LT(++attempts, 100);
    Push(Basics("5483", 70, 77, 63));
  }
  kernel.reset();
  for (const Files::Entry& entry : Files::List("."))
    EXPECT_TRUE(entry.folder ? entry.name == "KVREAL" : !entry.name.ends_with(".0")) << entry.name;
  StringList files;
  TGxU::ListFilesRecursive(folder.Path("KVREAL"), files);
  EXPECT_GT(files.Count(), 3);
}

}  // namespace
