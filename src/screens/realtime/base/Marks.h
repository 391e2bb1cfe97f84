#pragma once
// Work that events have asked for and that is done later, in rounds. However many events name a thing, it is done once
// a round, and a round is short: a burst from the feed cannot freeze a window.
#include <deque>
#include <functional>
#include <string>
#include <unordered_set>

class Marks {
 public:
  static constexpr int kRoundMs = 30, kPauseMs = 50;

  void Add(const std::string& key, std::function<void()> work);  // nothing while that key waits
  void Clear();
  bool Empty() const { return waiting_.empty(); }
  // Does what waits, oldest first, until the time of a round is over. What is marked meanwhile waits for the next.
  void RunRound();

 private:
  struct Mark {
    std::string key;
    std::function<void()> work;
  };
  std::deque<Mark> waiting_;
  std::unordered_set<std::string> keys_;
};
