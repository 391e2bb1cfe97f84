#pragma once
// The balance between a market's bids and asks minute by minute, beside the index and the lots for each order.
#include "screens/realtime/flow/TfrmFuncFlow.h"

class TfrmFunc011124 : public TfrmFuncFlowCharts {
 public:
  using TfrmFuncFlowCharts::TfrmFuncFlowCharts;
  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
};

using TfrmFunc011125 = OtcTwin<TfrmFunc011124>;
