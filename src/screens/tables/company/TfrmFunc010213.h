#pragma once
// The screens 10213 to 10220: one of the tables of statements.h, with its units and charts.
#include "screens/tables/company/TfrmFunc0102.h"

struct Statement;

class TfrmFunc010213 : public TfrmFunc0102 {
 public:
  TfrmFunc010213(TfrmBaseChild& child, int number);
  const Statement& Table;

  TarDIMRC OwnPanes() const override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void DoFuncDataFile_Open() override;
  void DoKeyDown(int& key, unsigned shift) override;
  int GetFixedColumnCount() override { return 0; }
  TGxCIS::Set GetTablePanes() override;
  TGxCIS::Set GetSortableColumns() override;
  std::vector<RankItem> CollectRecords() override;
};
