#pragma once
// Lines of text: the day's headlines, announcements, or a document. The child fills it, and its title tells which.
#include "screens/base/TfrmFunc.h"

class TfrmFunc010600 : public TfrmFunc {
 public:
  using TfrmFunc::TfrmFunc;
  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void InitDefaultParams() override;
  void SaveExtraParams() override;
  void DoRefresh() override;
  void DoRecalc() override { DoRefresh(); }
  void DoFuncDataFile_Open() override {}
  bool HasFuncDataFile() override { return true; }
  void SetTextLines(const TArrayOfString& lines) override;  // ItemNumbers go with these lines, not with those shown
  TGxCIS::Set GetTablePanes() override;
  TArrayOfString GetSubscribeList() override;
  void DO_PKT(char letter, const TArrayOfString& fields) override;
  void FillGrid(ui::StringGrid& grid, int first, int last) override;
  std::vector<RankItem> CollectRecords() override;

  void ShowNewsContent();  // of the current line, when it has one

 private:
  TArrayOfString source_;
  TArrayOfInteger source_of_line_;
};
