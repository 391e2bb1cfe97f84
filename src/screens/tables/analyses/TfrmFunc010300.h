#pragma once
// What one broker, or one of the user's lists of brokers, bought and sold of every stock.
#include "screens/tables/base/TfrmFunc010400.h"

class TfrmFunc010300 : public TfrmFunc010400 {
 public:
  TfrmFunc010300(TfrmBaseChild& child, int number);
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  void InitDefaultParams() override;
  std::string GetBrokerName(const TrFuncParam& par) override { return TfrmFunc::GetBrokerName(par); }
  void DoKeyPress(char32_t& character) override;  // a digit begins the code of another broker
  bool ConfirmOpen() override { return SelectBroker().has_value(); }
  TGxCIS::Set GetExtraPopupTags() override { return TGxCIS::SetOf({kPopupBrokerChart}); }
  void ExportToChild(int index) override;
};
