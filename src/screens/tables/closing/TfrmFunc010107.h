#pragma once
// The margin and short balances of all stocks on one day, under those of the market.
#include "screens/tables/closing/TfrmFunc010100.h"

class TfrmFunc010107 : public TfrmFunc010100 {
 public:
  using TfrmFunc010100::TfrmFunc010100;
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  TrDateW GetDataDate() override;
};
