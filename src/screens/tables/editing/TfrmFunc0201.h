#pragma once
// The stored records of one family, page by page. Those of days, weeks and months can be added, changed and deleted.
#include "screens/base/TfrmFunc.h"
#include "screens/tables/editing/record_kinds.h"

class TfrmFunc0201 : public TfrmFunc {
 public:
  TfrmFunc0201(TfrmBaseChild& child, int number);  // throws for a number without records
  const RecordKind& Kind;
  RecordKey Key;  // the child's, as it was loaded
  RecordPage Page;

  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  TGxCIS::Set GetTablePanes() override;
  int GetDefaultSortKey() override { return TrFuncParam::kNoSort; }
  void DoReload(Reload how = Reload::Keep) override;  // Reset: from the newest page
  void DoKeyDown(int& key, unsigned shift) override;
  void DoKeyPress(char32_t& character) override;
  void DoMouseWheelDown(unsigned) override;
  void DoMouseWheelUp(unsigned) override;

  bool CanEdit() const { return Kind.source == RecordKind::Prices; }
  void AddRecord();
  void DeleteRecord();
  void ModifyRecord();

 private:
  bool ShowFrom(int first);  // false: that page is shown already
  bool TurnPages(int key);
  const RecordPage::Row* CurrentRow();
  bool MayReplace(TrDateW date);  // another row's record: only when there is none, or the user agrees
  void Edited(bool stored, const char* failure);
};

class TfrmFunc020000 : public TfrmFunc {  // the picture with which the editing window starts
 public:
  using TfrmFunc::TfrmFunc;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void DoFuncDataFile_Open() override {}
  void DoRefreshMessage() override { InitStockFromList(); }
};
