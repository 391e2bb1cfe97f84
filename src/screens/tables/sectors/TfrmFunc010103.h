#pragma once
// The sectors on one day: their changes of price and turnover (010103), and their shares of the turnover (010104).
#include "screens/tables/closing/TfrmFunc010100.h"

class TfrmFunc010103 : public TfrmFunc010100 {
 public:
  TfrmFunc010103(TfrmBaseChild& child, int number);
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  TGxCIS::Set GetTablePanes() override;
  int GetDefaultSortKey() override;
  void DoKeyDown(int& key, unsigned shift) override;

 private:
  bool Compares() const;
  const TArrayOfString sectors_;
};
