#pragma once
// What all securities of a kernel share.
//
// Locks, in their order: the market (KernelState), DayFiles::Writing, a security, and last the locks inside the stores
// and queues, under which nothing else is called.
#include <atomic>

#include "feed/FeedOwner.h"
#include "feed/ToShareMem.h"
#include "feed/kernel/DayFiles.h"
#include "feed/kernel/KernelRecord.h"
#include "feed/market/MarketSeries.h"
#include "feed/market/PausedTrades.h"
#include "feed/market/contract_tables.h"

struct FeedContext {
  FeedContext(FeedOwner& owner, ToShareMem& exchange, std::string root, bool merge_ticks)
      : owner(owner), exchange(exchange), merge_ticks(merge_ticks), files(std::move(root)) {}

  bool BackfillConnected() const { return exchange.GetFlag(ToShareMem::kBackfillConnected); }
  bool Request(const Bytes& command);  // false: it is empty, or there is no host to send it to
  void RequestSeriesResend(PacketId series);

  FeedOwner& owner;
  ToShareMem& exchange;
  const bool merge_ticks;
  DayFiles files;
  KernelRecord record;
  std::atomic<bool> during_clear{false};
  MarketSeries series;
  PausedTrades paused;
  FutureProducts products;
};
