#pragma once
// Display fields without screening. Each of the two screens has field sets of its own.
#include "screens/tables/screening/FieldsScreen.h"

class OwnFieldsScreen : public FieldsScreen {
 protected:
  using FieldsScreen::FieldsScreen;
  int FieldSet();
  tables::TableDescription OwnFieldsTable(float width);
  void OfferChoices() override { choices_.field_set = FieldSet(); }
  void TakeChoices() override;
};

// For the stocks of a watch list on one bar. It has a watch list of its own, too.
class TfrmFunc010516 : public OwnFieldsScreen {
 public:
  TfrmFunc010516(TfrmBaseChild& child, int number) : OwnFieldsScreen(child, number) {}
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  void ResetGroupId() override;
  void BeforeReplace() override;
  std::unique_ptr<TfrmDlgKova> CreateSetupDialog() override;
  std::string GetFuncDataFileName(const TrFuncParam& par) override;
};

// For one security on each bar of a range, oldest first.
class TfrmFunc010517 : public OwnFieldsScreen {
 public:
  TfrmFunc010517(TfrmBaseChild& child, int number) : OwnFieldsScreen(child, number) {}
  tables::TableDescription Describe(const tables::TableArgs& args) override;
  std::unique_ptr<TfrmDlgKova> CreateSetupDialog() override;
  void DoKeyDown(int& key, unsigned shift) override;
  std::optional<ChartLink> GetChartLink() override;

  std::string GetFuncDataFileName(const TrFuncParam& par) override;
  ResultFile FuncDataFile_New_Stock(const TrCalcFilePar& par) override;  // with their values
  bool DoCalcBatches(TrCalcFilePar&, ResultFile&) override { return true; }
  int GetDefaultSortKey() override;
  void ExportToChild(int) override {}
  std::vector<RankItem> CollectRecords() override;
};
