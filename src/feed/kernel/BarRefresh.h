#pragma once
// Keeps the live bars of the owner's raw-data manager fresh, a few at a time: those of securities with new data at
// once, and those of a whole group once a minute. Without such a manager nothing happens here.
#include <deque>
#include <functional>
#include <mutex>
#include <string>
#include <unordered_set>

#include "foundation/Series.h"

class FeedOwner;

class BarRefresh {
 public:
  enum class News : char { Ticks = 'I', Basics = 'A' };
  explicit BarRefresh(FeedOwner& owner) : owner_(owner) {}

  void AddToRawDataNewTick(News news, const std::string& id);  // from any thread, as the next
  void ClearRawDataNewTick();
  void Run(const std::function<TArrayOfString()>& group);  // on the graphical thread

 private:
  std::string TakeNews();

  FeedOwner& owner_;
  std::mutex mutex_;               // guards these two
  std::deque<std::string> queue_;  // the letter of the news, then the id
  std::unordered_set<std::string> queued_;

  std::deque<std::string> to_compute_;  // the graphical thread's own
  int minute_done_ = -1;
};
