#pragma once
// The stocks of a watch list that meet a condition on one bar.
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

 protected:
  void OfferChoices() override;
  void TakeChoices() override { SetCondition(choices_.condition); }
  // One of its settings: what is marked in the criteria manager afterwards leaves the table alone.
  ConditionId Condition() const;
  void SetCondition(const ConditionId& id);
};

// The same for each condition of the multi-group list; it shows the one that is ticked. The two share their results.
class TfrmFunc010601 : public TfrmFunc010515 {
 public:
  using TfrmFunc010515::TfrmFunc010515;
  std::unique_ptr<TfrmDlgKova> CreateSetupDialog() override;

 private:
  void TakeChoices() override {}
  void Search() override;
  PackedDateTime BarOfChosenDate(int period) const;
};
