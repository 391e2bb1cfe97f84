#pragma once
// The way back of a child window.
#include <vector>

class ScreenHistory {
 public:
  static constexpr int kLength = 5;
  explicit ScreenHistory(int start_page) : start_page_(start_page) {}

  // A switch from one screen to another. `comes_back` is false for a screen to which Esc is not to return.
  void Record(int from, int to, bool comes_back);
  int Previous() const { return screens_.empty() ? start_page_ : screens_.front(); }
  void DropPrevious();
  const std::vector<int>& Screens() const { return screens_; }  // the most recent first

 private:
  int start_page_;
  std::vector<int> screens_;
};
