#pragma once
// One periodic check of a warning, on a thread of its own. It has copies of all that it needs and asks the data service
// alone, so the warning may change or go meanwhile.
#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "foundation/Series.h"
#include "foundation/threads/ToMyThread.h"
#include "foundation/time/TGxUnionDate.h"

struct IKovadata;

class ToStkWarnThrd {
 public:
  struct Stock {
    std::string id;
    bool is_index;
    std::optional<int> bar;  // the time word of the one that counts; none: the newest
  };
  struct Task {
    int number;  // of the warning
    std::shared_ptr<IKovadata> data;
    std::string requester, formula;
    int period;
    TrDateW date;
    std::vector<Stock> stocks;
  };
  using Deliver = std::function<void(TArrayOfString hits)>;  // on the graphical thread, unless it was stopped before

  ToStkWarnThrd(Task task, Deliver deliver);
  ~ToStkWarnThrd() { Stop(); }  // waits for the stock that is being calculated
  void Stop() { state_->stopped = true; }
  bool IsChecking(int number) const { return number == number_ && !state_->stopped && !Ended(); }
  bool Ended() const { return thread_.Ended() && (state_->stopped || !state_->posted); }  // and has delivered

 private:
  struct State {
    std::atomic<bool> stopped = false, posted = false;
  };
  int number_;
  std::shared_ptr<State> state_ = std::make_shared<State>();
  ToMyThread thread_;
};
