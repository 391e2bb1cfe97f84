#pragma once
// The hundred pairs of a stock and a broker in which the broker had the largest share of the day's volume.
#include "screens/tables/closing/TfrmFunc010100.h"

class TfrmFunc010106 : public TfrmFunc010100 {
 public:
  TfrmFunc010106(TfrmBaseChild& child, int number);
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  TrDateW GetDataDate() override;
  ResultFile FuncDataFile_New_Stock(const TrCalcFilePar& par) override;  // with their values
  bool DoCalcBatches(TrCalcFilePar&, ResultFile&) override { return true; }
  void ExportToChild(int index) override;  // stocks and brokers
  TGxCIS::Set GetDisabledPopupTags() override { return TGxCIS::SetOf({kPopupAddToGroup}); }
};
