// The beginning of a trading day.
#include "feed/kernel/KernelState.h"
#include "foundation/Guard.h"
#include "foundation/files/Files.h"

TrDateW KernelState::StoredDay(const char* index, TrDateW before) {
  return context.owner.GetPreviousDay(index, before).value_or(TrSTKDATA{}).Date;
}

// Whether the day that ends will be missing in the history. At a weekend or holiday the hosts may repeat the last one.
bool KernelState::IsDayLost() {
  const TrDateW day = context.record.ClearDate;
  const auto index = lists.indices.Find("0000");
  if (day == 0 || !index || context.owner.GetPrevTradeDate() >= day) return false;
  const std::chrono::weekday weekday(std::chrono::floor<std::chrono::days>(TGxUnionDate::WordToDateTime(day)));
  const TrSecu_FUT quote = index->Quote();
  return weekday != std::chrono::Saturday && weekday != std::chrono::Sunday && quote.TradeTime != 0 &&
         quote.Last != index->GetPreStkData().Close;
}

void KernelState::CheckClearMarket(int connection) {
  if (TimeOfDay().Second % 30 >= 10) BeginNewDay(connection);  // screens reload at the full and half minute
}

void KernelState::BeginNewDay(int connection) {
  KernelRecord& record = context.record;
  if (record.DateJ <= record.ClearDate || TimeOfDay().Hhmm() < clear_time) return;

  const std::lock_guard market_lock(market);
  const auto text = [](TrDateW date) { return TGxUnionDate::FormatDate(date, 0); };
  TGxDEBUG::LogExcept(Format("CheckClearMarket: Index=%d, ClearDate=%s, DateJ=%s", connection, text(record.ClearDate),
                             text(record.DateJ)));
  PostEvent("J,998");
  Guard("ToKernel.CheckClearMarket", [&] {
    if (IsDayLost()) PostEvent(Format("J,997,%d", int{record.ClearDate}));
    const auto writing = context.files.Writing();  // no file may have the new date beside yesterday's quotes
    record.ClearDate = record.DateJ.load();
    ClearTheRealMarket();
    record.SaveKernelRec(context.files);
  });
  DO_CREATE_STOCKLIST();  // the evening's download may have brought new contracts and securities
  PostEvent("H,10000");
  PostEvent("J,999");
  LogTime(Format("Set ClearDate:%s DuringClearMkt=%d, Cease_Decode=%d", text(record.ClearDate),
                 context.during_clear.load(), cease_decode.load()));
}

bool KernelState::ClearTheRealMarket() {
  if (context.during_clear) return false;
  const std::lock_guard market_lock(market);
  const auto writing = context.files.Writing();
  const bool verbose = Files::Exists(context.files.InRoot("HHNNSS.ZZZ"));
  if (verbose) TGxDEBUG::LogExcept("Clear Market...");
  context.during_clear = true;

  KernelRecord& record = context.record;
  record.PacketTime = 0;
  record.HeardAt = kNoDateTime;
  record.ForgetFile();
  saved_bid_ask.clear();
  transfers.Reset();
  const auto step = [](std::string_view number, auto work) {
    Guard(Format("%s:TKernel.ClearTheRealMarket", number), work);
  };
  step("1", [&] { context.owner.CancelCalculations(); });
  Guard("ToKernel.DO_RENAME_KVREAL_FOR_DELETE", [&] { context.files.DO_RENAME_KVREAL_FOR_DELETE(); });
  step("3", [&] {
    rankings.ClearLists();
    const std::lock_guard lock(mutex);
    stock_ids.reset();
    product_names.clear();
  });
  step("4", [&] { lists.stocks.ClearListRec(); });
  previous_days_read = 0;
  context.paused.Clear();
  Guard("_ClearTheRealMarket:LoadBidAskVol", [&] { LoadBidAskVol(); });
  step("5", [&] { lists.futures.ClearListRec(); });
  step("5-1", [&] { lists.indices.ClearListRec(); });
  step("6", [&] { lists.options.doClearList(); });
  step("7", [&] {
    lists.emerging.doClearList();
    if (Accepts(kMainFeed)) lists.LoadEmerging();
  });
  context.series.Clear();
  for (int feed = kFirstCoBrand; feed <= kLastCoBrand; ++feed)
    Guard(Format("ClearTheRealMarket:TZqList.ClearMkt(%d)", 900 + feed - kMainFeed),
          [&] { lists.CoBrand(feed).ClearListRec(); });
  if (Accepts(kMainFeed)) {
    step("11", [&] { BuildTradeShareCurve(); });
    step("12", [&] { record.ClearDate = std::max(record.ClearDate.load(), context.owner.GetPrevTradeDate()); });
    record.JCounter = record.DateJ.load();
  }
  step("14", [&] { side.Clear(); });
  step("15", [&] { context.owner.MarketCleared(); });
  resend.options_requested = false;
  resend.StartOver();
  context.exchange.ClearEvents();
  bar_refresh.ClearRawDataNewTick();
  decoders.ResetDecodeBuffers();

  TGxDEBUG::LogExcept("Clear Market Completed");
  context.during_clear = false;
  if (verbose) TGxDEBUG::LogExcept("Clear Market...OK");
  return true;
}
