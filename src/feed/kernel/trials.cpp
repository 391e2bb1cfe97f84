// Of a security in which a call auction matched nothing, the feed says nothing more: the clock ends its trial matching.
#include "feed/decoders/handlers.h"

namespace {

template <class Kind>
bool IsTrialOver(Kind& security) {
  constexpr int kAuctionBeforeClose = 5, kUsualWait = 1, kWaitWhenDelayed = 4;  // minutes
  const auto quote = security.Quote();
  if (!quote.InTrial) return false;
  const auto [opening, length] = security.GetTradeSession();
  const int minute = TimeOfDay().Minutes() - opening;
  const bool at_close = minute >= length - kAuctionBeforeClose;
  int wait = kUsualWait;
  if constexpr (std::is_same_v<Kind, ToSecu_STK>) {
    if (!at_close && (security.IsTradePaused() || quote.IsMatchedAtIntervals())) return false;
    if (at_close ? quote.ClosingDelayed : quote.OpeningDelayed) wait = kWaitWhenDelayed;
  }
  return minute >= (at_close ? length : 0) + wait;
}

template <class List, class Announce>
void EndTrialsOf(const List& list, Announce announce) {
  list.ForEach([&](auto& security) {
    if (!IsTrialOver(security)) return;
    security.EditQuote([](auto& quote) { quote.InTrial = false; });
    announce(security);
  });
}

}  // namespace

void KernelState::EndTrials() {
  EndTrialsOf(lists.stocks, [this](ToSecu_STK& stock) {
    if (stock.IsAnnounced()) PostEvent("I," + stock.SecurityID() + ",0");
  });
  EndTrialsOf(lists.futures, [this](ToSecu_FUT& future) { PostForContract(*this, 'U', future.SecurityID(), ",0"); });
  EndTrialsOf(lists.options, [this](ToSecu_OPT& option) { PostEvent("R," + option.SecurityID() + ",0"); });
}
