#include "feed/Feed.h"
#include "feed/securities/TickStore.h"
#include "foundation/market/calc_codes.h"

namespace {

std::vector<Bytes> FramesOf(FrameDecoder& decoder, const Bytes& stream, std::size_t piece = 1 << 20) {
  std::vector<Bytes> frames;
  for (std::size_t at = 0; at < stream.size(); at += piece) {
    decoder.Push(ByteView(stream).subspan(at, std::min(piece, stream.size() - at)));
    while (const auto frame = decoder.Next()) frames.emplace_back(frame->begin(), frame->end());
  }
  return frames;
}

TEST(FrameDecoder, PiecesOfAnySizeGiveTheSamePackets) {
  const std::vector<Bytes> sent = {Time(July(17, 10, 0)), Basics("2330", 128, 140.5, 115.5), Bytes{0x80, 0, 0, 0, 0},
                                   StockTicks("2330", std::vector(3448, Tick(At(9, 0), 1, 1.28, 0, 1))),
                                   Forex(4, 1, 2)};
  Bytes stream;
  for (const Bytes& frame : sent) stream += frame;
  for (const std::size_t piece : {1, 2, 3, 4, 5, 7, 64, 4097, 65536, 100000}) {
    FrameDecoder decoder;
    EXPECT_EQ(FramesOf(decoder, stream, piece), sent) << piece;
    EXPECT_EQ(decoder.Held() + decoder.Bad(), 0u);
  }
}

TEST(FrameDecoder, FindsItsWayBack) {
  const Bytes good = Forex(4, 1, 2);
  Bytes damaged = good;
  damaged[6] ^= 1;
  const struct {
    const char* what;
    Bytes before;
    std::size_t found;
    int bad;
  } cases[] = {{"a bad CRC", damaged, 1, 1},
               {"noise", Bytes(100, 7), 1, 0},
               {"a feed that is not accepted", Time(July(17, 10, 0), 0x81), 1, 0},
               {"too much noise takes all with it", Bytes(9000, 7), 0, 0}};
  for (const auto& c : cases) {
    FrameDecoder decoder;
    EXPECT_EQ(FramesOf(decoder, c.before + good).size(), c.found) << c.what;
    EXPECT_EQ(decoder.Bad(), c.bad) << c.what;
    EXPECT_EQ(FramesOf(decoder, good).size(), 1u) << c.what;
  }
}

TEST_F(Feed, AFalseLengthHoldsQuotesBackForFiveSecondsButASlowLineLosesNothing) {
  Push(Bytes{0x80, 0xFF, 0xF0} + Basics("2330", 100, 110, 90));
  Clock::Advance(4000);
  Push(Basics("2317", 50, 55, 45));
  EXPECT_EQ(Value("2330", live::kLimitUp), 0);
  Clock::Advance(1000);
  Push({});
  EXPECT_EQ(Value("2330", live::kLimitUp), 110);
  EXPECT_EQ(kernel->GetDecodeThrdCounts()[0], 1);

  const Bytes slow = Basics("5483", 10, 11, 9);
  Push({slow.begin(), slow.begin() + 9});
  Clock::Advance(20000);
  Push({});
  Push({slow.begin() + 9, slow.end()});
  EXPECT_EQ(Value("5483", live::kLimitUp), 11);
}

TEST(TGxRSNDREQ, Commands) {
  using namespace TGxRSNDREQ;
  EXPECT_EQ(REQ_H(0), (Bytes{0x80, 5, 0, 0x48, 0xFF, 0xFF, 0, 0, 0x85, 0x97}));
  EXPECT_EQ(Time(July(17, 10, 0)), (Bytes{0x80, 5, 0, 0x4A, 0xF1, 0xE2, 0, 0x50, 0x9B, 0x2A}));
  const auto payload = [](const Bytes& frame) { return Bytes(frame.begin() + 3, frame.end() - 2); };
  EXPECT_EQ(payload(REQ_A("2330")), (Bytes{'A', 0x1A, 9, ' ', ' '}));
  EXPECT_EQ(payload(REQ_12("00878", {1, 258})), (Bytes{12, 87, 0, '8', ' ', 1, 0, 0, 0, 2, 1, 0, 0}));
  EXPECT_EQ(payload(REQ_18(FutureKey("TXF", 7, 2024), {})),
            (Bytes{18, 'T', 'X', 'F', 74, 255, 0, 0, 0, 0, 255, 255, 255, 0}));
  EXPECT_EQ(payload(REQ_S('5', "")), (Bytes{'S', '5', 0, 0, 0, 0, 0, 0}));
  EXPECT_EQ(REQ_I("2330").size(), 32u);
  EXPECT_TRUE(REQ_12("ABC", {}).empty());
  EXPECT_TRUE(REQ_U(FutureKey("TX", 7, 2024)).empty());
}

TEST(ToCircleBuff, RefusesWhatDoesNotFitAndHandsBackFirst) {
  ToCircleBuff ring(5, false, "ring");
  EXPECT_TRUE(ring.Push(Bytes(10238, 1)));
  EXPECT_FALSE(ring.Push(Bytes(2, 2)));
  EXPECT_TRUE(ring.Push(Bytes(1, 3)));
  ring.SetPushback(Bytes(25, 4));
  EXPECT_EQ(ring.Pop(10), Bytes(10, 4));
  EXPECT_EQ(ring.Pop(), Bytes(15, 4));
  EXPECT_EQ(ring.Pop(), Bytes(10238, 1) + Bytes(1, 3));
}

TEST(ToShareMem, EventsAreMergedMatchedAndSorted) {
  ToShareMem exchange;
  for (const char* event : {"I,2330,1", "I,2317,0", "I,2330,1", "I,2340,1", "B", "J,0"}) exchange.doWriteEvent(event);
  EXPECT_EQ(exchange.doReadEvent(""), "");
  EXPECT_EQ(exchange.doReadEvent("@I,23*0,\r\n\r\n@B,long"), "@I,2330,1\r\n@I,2340,1\r\n@J,0\r\n");
  EXPECT_EQ(exchange.doReadEvent("@"), "");

  for (const char* event : {"J,999", "#,USER,00000100"}) exchange.doWriteEvent(event);
  for (int i = 0; i < 49'999; ++i) exchange.doWriteEvent(Format("I,%d", i));
  exchange.doWriteEvent("B");
  EXPECT_EQ(exchange.doReadEvent("@"), "@#,USER,00000100\r\n@B\r\n@J,996\r\n@J,999\r\n")
      << "a flood must not swallow a warning or the end of the market clear, and the screens hear of it";
}

TEST(TickStore, Merge) {
  const auto tick = [](int before, int after, double price = 10) { return Tick(At(9, 0), 0, price, before, after); };
  const struct {
    const char* what;
    std::vector<TrTick> batch;
    const char* volumes;
  } cases[] = {{"in any order", {tick(8, 10), tick(0, 2), tick(12, 20)}, "0-2 2-5 5-8 8-10 10-12 12-20 "},
               {"the same trade replaces", {tick(5, 10)}, "2-5 5-10 10-12 "},
               {"no price takes back", {tick(5, 8, 0), tick(8, 10, 0)}, "2-5 10-12 "},
               {"twice in one batch", {tick(8, 9), tick(8, 10)}, "2-5 5-8 8-10 10-12 "},
               {"no number", {Tick(At(9, 0), 0, 1, kNoValue, 1)}, "2-5 5-8 10-12 "}};
  for (const auto& c : cases) {
    TickStore store;
    store.Assign({tick(2, 5), tick(5, 8), tick(10, 12)});
    EXPECT_EQ(store.Totals().volume, 8);
    store.Merge(c.batch, true);
    std::string volumes;
    double sum = 0;
    for (const TrTick& t : store.All())
      volumes += Format("%.0f-%.0f ", float{t.VolumeBefore}, float{t.VolumeAfter}), sum += VolumeOf(t);
    EXPECT_EQ(volumes, c.volumes) << c.what;
    EXPECT_EQ(store.Totals().volume, sum) << c.what;
  }
}

TEST(TickStore, JoiningTradesOfOneSecondKeepsHolesVisible) {
  TickStore store;
  store.Assign({Tick(At(10, 0, 1), 0, 50, 0, 3), Tick(At(10, 0, 1), 1, 50, 3, 10), Tick(At(10, 0, 1), 3, 50, 12, 13)});
  store.JoinSameSecond();
  ASSERT_EQ(store.Count(), 2);
  EXPECT_EQ(VolumeOf(store.All()[0]), 10);
  EXPECT_EQ(store.Gaps(), (TickRange{10, 13}));
}

}  // namespace
