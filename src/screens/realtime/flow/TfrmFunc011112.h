#pragma once
// The five-second statistics of a market as a table.
#include <optional>

#include "screens/realtime/flow/StatsTable.h"
#include "screens/realtime/flow/TfrmFuncFlow.h"

class TfrmFunc011112 : public TfrmFuncFlow {
 public:
  using TfrmFuncFlow::TfrmFuncFlow;
  StatsTable& Table() { return *table_; }

  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void DoKeyDown(int& key, unsigned shift) override;

  bool HasFuncDataFile() override { return true; }  // for the report
  TGxCIS::Set GetDisabledPopupTags() override;
  std::vector<RankItem> CollectRecords() override;
  void FillGrid(ui::StringGrid& grid, int first, int last) override;

 protected:
  void FillAll() override { table_->Reload(); }

 private:
  std::optional<StatsTable> table_;  // from CreateLEH on
};

using TfrmFunc011113 = OtcTwin<TfrmFunc011112>;
