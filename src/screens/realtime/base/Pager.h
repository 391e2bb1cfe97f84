#pragma once
// A page of a list that grows at its end. It keeps its distance from the newest entry, so it moves on with new ones.
#include <algorithm>
#include <utility>

class Pager {
 public:
  static constexpr int kNewest = -1;
  explicit Pager(int rows) : rows_(rows) {}

  int Offset() const { return offset_; }  // the page's last entry is total + Offset(); kNewest or less
  bool FollowsNewest() const { return offset_ == kNewest; }
  int First(int total) const { return std::max(0, Last(total) - rows_ + 1); }
  int Last(int total) const { return total + offset_; }  // -1: the list is empty

  // These answer whether it is another page now.
  bool End() { return MoveTo(kNewest); }
  bool Home(int total) { return MoveTo(rows_ - total - 1); }
  bool PageDown() { return MoveTo(offset_ + rows_); }
  bool PageUp(int total) { return First(total) > 0 && MoveTo(offset_ - rows_); }
  bool Fit(int total) { return Last(total) < 0 && Home(total); }  // for a list that may have become shorter

 private:
  bool MoveTo(int offset) {
    const int before = std::exchange(offset_, std::min(offset, kNewest));
    return before != offset_;
  }
  int rows_, offset_ = kNewest;
};
