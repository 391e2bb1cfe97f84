#include "security_calc/KernelMarket.h"
#include "foundation/market/calc_codes.h"

#include "feed/Feed.h"
#include "security_calc/Evaluation.h"
#include "security_calc/ToSecuRawData.h"
#include "security_calc/expect.h"

namespace {

struct WithoutFiles : CalcStore {
  explicit WithoutFiles(ToKernel& kernel) : market(kernel) {}
  Bytes ReadRecords(std::string_view, int, int) override { return {}; }
  TarZdtStkData ReadSlots(std::string_view, int) override { return {}; }
  std::shared_ptr<const DaySet> ChipDays(std::string_view, int) override { return std::make_shared<DaySet>(); }
  std::shared_ptr<ToSecuRawData> FindSecuData(std::string_view) override { return nullptr; }
  LiveMarket* Market() override { return &market; }
  KernelMarket market;
};

using Kernel = Feed;

TEST_F(Kernel, TradesBecomeTodaysBars) {
  WithoutFiles store(*kernel);
  Push(Basics("2330", 100, 110, 90));
  ToSecuRawData stock(store, {"2330"}), unknown(store, {"9999"});
  const auto line = [&](int period, int code, std::initializer_list<float> par = {}) {
    return TArrayOfSingle(Evaluation(stock, period).Get(code, par));
  };
  EXPECT_TRUE(Near(line(Period::kDay, 4), {100})) << "the reference, before the first trade";

  Trades("2330",
         {Tick(At(9, 0, 5), 1, 101, 0, 2), Tick(At(9, 0, 40), 2, 103, 2, 3), Tick(At(9, 32, 10), 3, 102, 3, 6)});
  Push(StockQuote("2330", At(9, 40), Items{{kItemBid, 101.5, 7}, {kItemBid + 1, 101, 3}}));
  stock.UpdateLiveBars();
  EXPECT_EQ(stock.FindBar(Period::kDay, 0)->bar.wDate, TGxUnionDate::Encode(2024, 7, 17));
  EXPECT_TRUE(Near(line(Period::kDay, 0x123), {2}));
  constexpr int kHalfHours = 7;
  EXPECT_TRUE(Near(line(kHalfHours, 4), {103, 102, 102}));
  EXPECT_TRUE(Near(line(kHalfHours, 6), {3, 3, 0}));
  EXPECT_TRUE(Near(line(Period::kTicks, 5), {1, 3, 2}));
  EXPECT_TRUE(Near(line(Period::kTicks, 6), {2, 1, 3}));
  EXPECT_TRUE(Near(line(Period::kDay, 0x1A000, {1}), {101}));
  EXPECT_TRUE(Near(line(Period::kDay, 0x1A04D), {10}));
  EXPECT_TRUE(Near(line(Period::kDay, 0x1B007, {1}), {1})) << "the last trade fell";
  EXPECT_TRUE(Near(line(Period::kDay, live::kLargeTrades, {1, 2}), {1})) << "it was of three lots";
  EXPECT_TRUE(Near(line(Period::kDay, live::kLargeTrades, {1, 3}), {0}));
  EXPECT_TRUE(Near(line(Period::kDay, live::kAtLimitUp), {0})) << "a state needs no parameter";
  EXPECT_EQ(unknown.GetBarCount(Period::kDay), 0);
}

// A 0 that the market says is a value; one that stands for nothing would lie below every price.
TEST_F(Kernel, LiveFieldsAreKnownOnceTheHostHasToldThem) {
  KernelMarket market(*kernel);
  const TrFutureKey future = FutureKey("TXF", 7, 2024), spread = FutureKey("TXF", 7, 2024, 8);
  Push(Basics("2330", 100, 110, 90) +
       FutureQuote(future, At(9, 0), Items{{kItemReference, 100, 2}, {kItemLimits, 110, 90}, {kItemBid, 110, 5}}, 100) +
       FutureQuote(spread, At(9, 0), Items{{kItemBid, 0, 3}} + Trade(1, 0, 0, 1), 100) +
       EmergingName("7799", "新登錄") + EmergingBook("7799", 50, 2000, 0, 0));
  constexpr float _ = kNoValue;
  const struct {
    const char *what, *id;
    int code;
    float value;
  } cases[] = {{"a future that is locked", "9507", live::kBidVolume, 5},
               {"nobody offers it", "9507", live::kAskVolume, 0},
               {"so there is no price", "9507", live::kAsk, _},
               {"nor a trade", "9507", live::kLast, _},
               {"a spread is bid at 0", "950708", live::kBid, 0},
               {"and not offered", "950708", live::kAsk, _},
               {"it trades at 0", "950708", live::kLast, 0},
               {"a stock without orders", "2330", live::kBidVolume, 0},
               {"no trade, no average", "2330", live::kAveragePrice, _},
               {"the host has not named it yet", "2317", live::kBidVolume, _},
               {"an emerging stock's first day", "7799", live::kBid, 50},
               {"has no close before it", "7799", live::kReference, _}};
  for (const auto& c : cases) {
    const auto value = market.LiveField(c.id, c.code, 0, kWholeSession, 0);
    EXPECT_TRUE(value && Near(TArrayOfSingle{*value}, {c.value})) << c.what;
  }
}

}  // namespace
