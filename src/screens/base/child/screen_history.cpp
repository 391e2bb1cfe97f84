#include "screens/base/child/screen_history.h"

#include "screens/base/screen_tables.h"

void ScreenHistory::Record(int from, int to, bool comes_back) {
  if (screens_.empty())
    screens_.push_back(start_page_);
  else if (comes_back && HistoryGroupOf(from) != HistoryGroupOf(to))
    screens_.insert(screens_.begin(), from);
  if (screens_.size() > kLength) screens_.resize(kLength);
}

void ScreenHistory::DropPrevious() {
  if (!screens_.empty()) screens_.erase(screens_.begin());
}
