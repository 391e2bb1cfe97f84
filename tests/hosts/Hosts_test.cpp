// The sample market's listeners, the data sockets and the kernel together.
#include "feed/FeedOwner.h"
#include "feed/ToKernel.h"
#include "feed/ToShareMem.h"
#include "hosts/HostTest.h"
#include "hosts/ToMyClientSocket.h"
#include "records/lists/TGxSysFileMgr.h"
#include "sample/folder/folder.h"

using namespace sample;

TEST_F(HostTest, NoTradeIsLostOnABadLine) {
  WriteSmallFolder(folder.Path());
  BeginDay(SmallMarket(), folder.Path());
  FeedOwner owner;
  TGxSysFileMgr lists;
  ToShareMem exchange;
  ToKernel kernel(owner, lists, exchange);
  Hosts hosts(SmallHost());
  ToMyClientSocket real_time(nullptr, "ReceiverTCP"), backfill(nullptr, "ResenderTCP");
  const auto open = [&](ToMyClientSocket& socket, const Listener& host, int connection) {
    socket.PtySet_sHost("127.0.0.1");
    socket.PtySet_iPort(host.Port());
    socket.OnRead = [&, connection] { kernel.DecodeNow(connection, socket.Read(1 << 30)); };
    socket.SetEnabled(true);
    return Until([&] { return socket.IsConnected() && !host.Lines().empty(); });
  };
  ASSERT_TRUE(open(real_time, hosts.real_time_host, kRealTimeConnection));
  ASSERT_TRUE(open(backfill, hosts.backfill_host, kBackfillConnection));
  exchange.SetFlag(ToShareMem::kBackfillConnected, true);
  const auto play = [&](int seconds) {
    for (int second = 0; second < seconds; ++second) {
      Clock::Advance(1000);
      kernel.GET_TICKLIST(kBlueChip, 1, -1);  // as a screen that shows it
      backfill.Write(exchange.doReadResendCmdBuffer(1 << 20));
      Loop::Pump();
    }
  };

  int frames = 0;
  hosts.tamper = [&](Bytes& frame) {
    if (++frames % 7 == 0) frame[frame.size() / 2] ^= 0x55;
    return frames % 5 == 0;
  };
  play(300);
  hosts.CutLine();
  hosts.tamper = {};
  play(300);

  EXPECT_GT(kernel.GetDecodeThrdCounts()[kRealTimeConnection], 0);
  EXPECT_TRUE(real_time.IsConnected());
  const auto trades = std::ssize(SmallDay().QuoteAt(kBlueChip, hosts.Now()).trades);
  Until([&] { return kernel.GET_TICKLIST(kBlueChip, 1, -1).Total == trades; });
  EXPECT_EQ(kernel.GET_TICKLIST(kBlueChip, 1, -1).Total, trades);
}
