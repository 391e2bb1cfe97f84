#pragma once
// The stocks of a watch list that meet the active condition on one bar.
#include "screens/tables/screening/FieldsScreen.h"

class TfrmFunc010515 : public FieldsScreen {
 public:
  using FieldsScreen::FieldsScreen;
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  std::unique_ptr<TfrmDlgKova> CreateSetupDialog() override;
  std::string GetFuncDataFileName(const TrFuncParam& par) override;
  bool IsCriteriaScreen() override { return true; }
  std::optional<Criterion> GetCriteriaText() override;
  void SelectCalcRecords(TarKovaFile& batch, const TrCalcFilePar& par) override { RunScreening(batch, par); }
};

// The same for each condition of the multi-group list; it shows the one that is ticked. The two share their results.
// While it lives it decides which condition is the active one; then it gives back the one that it found, unless the
// user has chosen another in a second window.
class TfrmFunc010601 : public TfrmFunc010515 {
 public:
  using TfrmFunc010515::TfrmFunc010515;
  void Created() override;
  void BeforeReplace() override { GiveConditionBack(); }  // the next screen may ask the user for a condition
  void FreeScreenData() override { GiveConditionBack(); }
  void DoSetup(const std::string& start, const std::string& end) override;
  std::unique_ptr<TfrmDlgKova> CreateSetupDialog() override;

 private:
  struct ActiveCondition {
    std::string group, id;
    bool operator==(const ActiveCondition&) const = default;
    static ActiveCondition Now();
  };
  void Search() override;
  void GiveConditionBack();
  std::optional<ActiveCondition> found_;
  ActiveCondition left_;  // by this screen
};
