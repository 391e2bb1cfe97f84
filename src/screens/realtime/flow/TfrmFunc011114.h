#pragma once
// A market's order flow in five-minute bars: lots, orders, lots for each order and pressure, beside the index.
#include "screens/realtime/flow/TfrmFuncFlow.h"

class TfrmFunc011114 : public TfrmFuncFlowCharts {
 public:
  using TfrmFuncFlowCharts::TfrmFuncFlowCharts;
  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;

 protected:
  void OnEventJ() override { Leh().SetDisplayOption(Tleh0110::kNewest); }
};

using TfrmFunc011115 = OtcTwin<TfrmFunc011114>;
