#pragma once
// The stocks of a watch list that meet the active condition on one bar.
#include "screens/tables/screening/FieldsScreen.h"

class TfrmFunc010515 : public FieldsScreen {
 public:
  using FieldsScreen::FieldsScreen;
  tables::TableSpec Describe(const tables::TableArgs& args) override;
  std::unique_ptr<TfrmDlgKova> CreateSetupDialog() override;
  std::string GetFuncDataFileName(const TrFuncParam& par) override;
  bool IsCriteriaScreen() override { return true; }
  std::optional<Criterion> GetCriteriaText() override;
  void SelectCalcRecords(TarKovaFile& batch, const TrCalcFilePar& par) override { RunScreening(batch, par); }
};

// The same for each condition of the multi-group list; it shows the one that is ticked. The two share their results.
// While it lives it decides which condition is the active one.
class TfrmFunc010601 : public TfrmFunc010515 {
 public:
  using TfrmFunc010515::TfrmFunc010515;
  void Created() override;
  void FreeScreenData() override;
  std::unique_ptr<TfrmDlgKova> CreateSetupDialog() override;

 private:
  void Search() override;
  std::string group_before_, condition_before_;
};
