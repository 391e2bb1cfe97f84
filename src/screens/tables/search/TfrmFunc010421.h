#pragma once
// The companies whose products (10421), major holders (10604) or investments (10605) mention a key.
#include "screens/tables/base/TfrmFunc010400.h"

class TfrmFunc010421 : public TfrmFunc010400 {
 public:
  using TfrmFunc010400::TfrmFunc010400;
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  void DoSetup(const std::string& start = {}, const std::string& end = {}) override;
  TGxCIS::Set GetDisabledPopupTags() override { return {}; }
  TArrayOfInteger GetDataFamilies() override { return {0}; }
  std::string GetFuncDataFileName(const TrFuncParam&) override;  // one for each day and key
  bool IsCriteriaScreen() override { return true; }
  std::optional<Criterion> GetCriteriaText() override { return {}; }

 private:
  TArrayOfString TakeFoundStocks();
  std::optional<TArrayOfString> found_;  // by the dialog, until the table is made of them; else LastKey is searched
};
