#pragma once
// A short table of a market's statistics, and below it the pressure of its orders minute by minute.
#include <optional>

#include "screens/realtime/flow/StatsTable.h"
#include "screens/realtime/flow/TfrmFuncFlow.h"

class TfrmFunc011116 : public TfrmFuncFlowCharts {
 public:
  using TfrmFuncFlowCharts::TfrmFuncFlowCharts;
  StatsTable& Table() { return *table_; }

  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;

  void DoKeyDown(int& key, unsigned shift) override;  // Home and End are the table's
  void DoEvent(char letter, const TArrayOfString& fields) override;

 protected:
  void FillAll() override;
  void OnEventJ() override;

 private:
  std::optional<StatsTable> table_;  // from CreateLEH on
};

using TfrmFunc011117 = OtcTwin<TfrmFunc011116>;
