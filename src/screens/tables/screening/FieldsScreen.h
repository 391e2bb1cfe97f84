#pragma once
// A table whose columns are the display fields that the user has chosen.
#include "screens/base/results/display_fields.h"
#include "screens/tables/base/TfrmFunc010400.h"
#include "screens/tables/screening/ScreeningChoices.h"

class FieldsScreen : public TfrmFunc010400 {
 public:
  using TfrmFunc010400::TfrmFunc010400;
  const DisplayFields& Fields() const { return fields_; }  // of the description

  std::unique_ptr<ToLEH> CreateLEH() override;
  void DoSetup(const std::string& start, const std::string& end) override;
  void CalcBatch(TarKovaFile& batch, const std::string& broker, const TrCalcFilePar& par) override;

 protected:
  static constexpr int kFieldSlots = 11;  // reference and limit prices follow them

  // For Describe. The columns share `width` cells. A set without fields shows close and volume.
  tables::TableDescription FieldsTable(const TolDispField& fields, int set, float width);
  std::string KindOfBars() const;  // stands behind the dates: not days, or adjusted ones
  std::string ResultName(const TrFuncParam& par, int period, const std::string& subject, int set);
  static std::string CalculationOf(const std::string& group_id, const std::string& formula);  // for a stamp

  virtual void OfferChoices() {}  // before the dialog
  virtual void TakeChoices() {}   // after OK
  virtual void Search();          // and then; by itself it reloads
  ScreeningChoices choices_;

 private:
  DisplayFields fields_;
};
