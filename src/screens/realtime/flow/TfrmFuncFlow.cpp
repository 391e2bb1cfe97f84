#include "screens/realtime/flow/TfrmFuncFlow.h"

#include "screens/base/TfrmBaseChild.h"

TfrmFuncFlow::TfrmFuncFlow(TfrmBaseChild& child, int number) : TfrmFunc0110(child, number) {
  ScreenCycle = {11112, 11113, 11114, 11115, 11116, 11117, 11124, 11125};
}

void TfrmFuncFlow::RegisterWithChild() { Child.Record.RealTime.LAST_VK_F6_FT = FuncType; }

void TfrmFuncFlow::DoEvent(char letter, const TArrayOfString& fields) {
  if (letter == GetStatMarket().trades || letter == GetStatMarket().orders) MarkReload();
  if (letter == 'J' && !EndsMarketClear(letter, fields)) OnEventJ();
}

void TfrmFuncFlow::DoMinute() {
  Leh().SetDisplayOption(Tleh0110::kNewest);
  MarkReload();
}

void TfrmFuncFlow::DoReload(Reload) {
  FillAll();
  RefreshAllButInformation();
}

void TlehFlowCharts::Load() {
  index_.Load(market_, axis_);
  LoadStatistics();
  KeepCursorInDay();
}
