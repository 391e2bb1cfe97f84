#pragma once
#include "screens/tables/company/TfrmFunc0102.h"

// A document: the events of the company, or as 10221 the glossary.
class TfrmFunc010222 : public TfrmFunc0102 {
 public:
  using TfrmFunc0102::TfrmFunc0102;
  TarDIMRC OwnPanes() const override { return {{}, {}, {}, {}, {0, 1, 36, 22, 36, 22}}; }
  std::unique_ptr<ToLEH> CreateLEH() override;
  TGxCIS::Set GetTablePanes() override { return TGxCIS::SetOf({7}); }
  void DoFuncDataFile_Open() override;  // reads the document
};
