#pragma once
// The 24 rankings of stocks. Each is worked out when it is asked for; in between, the decoders offer every change, and
// "+," with the ranking's number is posted when the change can alter the last answer.
#include <atomic>
#include <cstdint>
#include <string>

#include "feed/quote_areas.h"

class ToSecu_STK;
class ToShareMem;
template <class Kind>
class ListOf;

namespace rankings {
using Set = std::uint32_t;  // a bit for each
constexpr Set Span(int first, int last) { return (Set{2} << last) - (Set{1} << first); }
// Those that depend on:
inline constexpr Set kOfBasics = Span(0, 7), kOfTrade = Span(0, 1) | Span(8, 23), kOfOpen = Span(2, 3);
inline constexpr Set kOfHigh = Span(4, 5) | Span(8, 8), kOfLow = Span(6, 8), kOfValues = Span(16, 19);
}  // namespace rankings

class ToSortedStkMgr {
 public:
  static constexpr int kRankings = 24, kLength = 25;
  ToSortedStkMgr(const ListOf<ToSecu_STK>& stocks, ToShareMem& exchange);

  void AddToList(rankings::Set affected, const ToSecu_STK& stock, const TrSecu_STK& quote);  // under the market lock
  std::string GetSortedIdList(int ranking);                                                  // any thread
  void ClearLists();

 private:
  const ListOf<ToSecu_STK>& stocks_;
  ToShareMem& exchange_;
  std::atomic<float> bars_[kRankings];  // the last place of the last answer; kNoValue: there was room left
  rankings::Set posted_ = 0;            // under the market lock: what still waits in that generation of events
  unsigned posted_generation_ = 0;
};
