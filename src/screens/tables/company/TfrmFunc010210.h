#pragma once
#include "screens/tables/company/TfrmFunc0102.h"

// The profile of the company, with its major holders or with what it has invested in.
class TfrmFunc010210 : public TfrmFunc0102 {
 public:
  using TfrmFunc0102::TfrmFunc0102;
  TarDIMRC OwnPanes() const override;
  std::unique_ptr<ToLEH> CreateLEH() override;
};
