#pragma once
// The closing quotes of one day: listed stocks (010100), those over the counter (010101), futures (010102) and bonds
// (010110). It is also the base of the other tables of the whole market on one day.
#include "screens/tables/base/TfrmFunc010400.h"

class TfrmFunc010100 : public TfrmFunc010400 {
 public:
  using TfrmFunc010400::TfrmFunc010400;
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void AfterCreate() override;  // without a stored result it moves on to the newest day
  virtual TrDateW GetDataDate();
};

// A day without a bar is answered from the newest one before it. So tables of one day also ask for the date (code 0, or
// that of their family of codes), and see by this whether the values are those of the day.
bool IsOfDay(float date, PackedDateTime day);
void KeepOnlySlots(TrKovaFile& row, std::initializer_list<int> slots);

tables::ColumnList NameOnlyColumns(const std::string& caption = "證券名");  // number and code are only in reports
