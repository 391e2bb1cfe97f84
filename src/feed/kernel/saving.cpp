// What is written so that a restart finds the day again. Each store knows whether it has changed.
#include "feed/kernel/KernelState.h"
#include "foundation/Guard.h"
#include "foundation/files/Files.h"

namespace {

constexpr char kBidAskFile[] = "BAVOL.REC";

struct TrBidAskVol {  // a stock's book at 09:01
  std::uint8_t IdLength;
  PaddedText<6> Id;
  F32 Bid, Ask;
};
static_assert(sizeof(TrBidAskVol) == 15);

std::string NewestBackupBefore(const DayFiles& files, TrDateW date) {
  const std::string limit = "KVREAL." + TGxUnionDate::FormatDate(date, 9999);
  std::string newest;
  for (const Files::Entry& entry : Files::List(files.InRoot(""), "KVREAL.????????"))
    if (entry.folder && CompareText(entry.name, limit) < 0) newest = entry.name;
  return newest;
}

}  // namespace

void KernelState::LoadBidAskVol() {
  const auto writing = context.files.Writing();
  const auto apply = [this](const Bytes& file, F32 TrSecu_STK::*bid, F32 TrSecu_STK::*ask) {
    for (const TrBidAskVol& record : ExactRecordsOf<TrBidAskVol>(file))
      if (const auto stock = lists.stocks.Find(record.Id.str()))
        stock->Restore([&](TrSecu_STK& quote) { quote.*bid = record.Bid, quote.*ask = record.Ask; });
  };
  saved_bid_ask = context.files.Load(kBidAskFile);
  apply(saved_bid_ask, &TrSecu_STK::EarlyBidVolume, &TrSecu_STK::EarlyAskVolume);

  const std::string backup = NewestBackupBefore(context.files, context.record.TradingDate());
  Bytes previous;
  if (!backup.empty()) Files::Load(Files::Combine(context.files.InRoot(backup), kBidAskFile), previous);
  apply(previous, &TrSecu_STK::PrevEarlyBidVolume, &TrSecu_STK::PrevEarlyAskVolume);
}

void KernelState::SaveBidAskVol() {
  const auto writing = context.files.Writing();
  if (lists.stocks.GetCount() == 0) return;
  Bytes file;
  lists.stocks.ForEach([&](ToSecu_STK& stock) {
    const TrSecu_STK quote = stock.Quote();
    if (!(quote.EarlyBidVolume > 0 || quote.EarlyAskVolume > 0)) return;
    TrBidAskVol record{sizeof record.Id, {}, quote.EarlyBidVolume, quote.EarlyAskVolume};
    record.Id.set(stock.SecurityID());
    file.insert(file.end(), BytesOf(record).begin(), BytesOf(record).end());
  });
  if (file != saved_bid_ask && context.files.Save(kBidAskFile, file)) saved_bid_ask = std::move(file);
}

void KernelState::SaveAllListsAndTicks() {
  for (TolSecu* list : lists.All()) {
    Guard("TolSecu.SaveSecurityList", [&] { list->SaveSecurityList(); });
    Guard("TolSecu.SaveAllTicks", [&] { list->SaveAllTicks(); });
  }
}

// Ticks reach their files during the day. After a crash they would be taken for prices of the catalogue's decimals, and
// rescaled when the feed tells its own again.
void KernelState::SaveFuturesOfNewDecimals() {
  std::string told;
  lists.futures.ForEach([&](ToSecu_FUT& future) {
    const TrSecu_FUT quote = future.Quote();
    told += quote.Reference != 0 ? static_cast<char>(quote.Decimals) : '-';
  });
  if (std::exchange(saved_decimals, told) == told) return;
  context.files.InBackground([this] {
    lists.futures.SaveSecurityList();
    lists.futures.SaveAllTicks();
  });
}

void KernelState::SaveAllStores() {
  const auto step = [](auto work) { Guard("ToKernel.SaveAllStores", work); };
  step([&] { context.record.SaveKernelRec(context.files); });
  SaveAllListsAndTicks();
  if (decoded) step([&] { SaveBidAskVol(); });
  step([&] { context.series.Save(context.files); });
  step([&] { context.paused.SavePausedList(context.files); });
  step([&] { side.Save(context.record.TradingDate()); });
  step([&] { option_parameters.Save(); });
  step([&] { co_brand_scales.Save(); });
}

void KernelState::SaveAtEnd() {
  if (!decoded) return;
  std::string prices;
  lists.stocks.ForEach([&](ToSecu_STK& stock) {
    const TrSecu_STK q = stock.Quote();  // without reading history files: the user is waiting for the program to end
    prices += Format("%s:%f\r\n", stock.SecurityID(),
                     float{q.Last > 0        ? q.Last
                           : q.Reference > 0 ? q.Reference
                                             : q.PreStkData.Close});
  });
  if (!prices.empty()) context.files.Save("STKLIST.TXT", ToBig5(prices));

  TArrayOfString products;
  lists.options.ForEach([&](const ToSecu_OPT& option) {
    if (std::string product = option.Key().Product.str(); products.empty() || products.back() != product)
      products.push_back(std::move(product));
  });
  if (!products.empty()) option_parameters.Prune(products);
  option_parameters.Save();

  constexpr int kCountLines = 500;
  for (std::uint8_t id = 1; id != 0; ++id)
    if (packet_counts[id] > 0)
      TGxDEBUG::WriteLog(
          "PKTCNT.TXT",
          Format("%2.2X[%s]=%d", id, id >= ' ' ? FromBig5({&id, 1}) : " ", std::int64_t{packet_counts[id]}), true,
          kCountLines);
}
