#pragma once
// The base of the screens' set-up dialogs. A subclass builds its rows and fills in the three operations. The screen
// sets the fields, calls LoadValues, shows it modally, and takes FuncParam back after OK.
#include <string>

#include "application/TrFuncParam.h"
#include "toolkit/Form.h"

class TfrmDlgKova : public ui::Form {
 public:
  explicit TfrmDlgKova(ui::Form* owner, std::string name = "TfrmDlgKova");
  void Created() override { LoadValues(); }

  TrFuncParam FuncParam;           // a copy
  std::string IndexId, IndexName;  // whose dates are offered; at first the weighted index
  std::string StartText, EndText;  // the dates in use

  virtual void LoadValues() {}   // fills the lists of choices; may be called again
  virtual void ShowValues() {}   // from the record into the controls, once, when it opens
  virtual void StoreValues() {}  // and back; only when it closes with OK
  void Accept();                 // OK without showing it: FuncParam gets what is offered

  // The texts of the days on which that field has data, oldest first. Their values are kept for the next two.
  TArrayOfString FillValues(int field = 0, int period = 0, int date_style = 0);
  PackedDateTime GetValueAt(int index) const;  // 0 outside the list
  int IndexOfDate(PackedDateTime date) const;  // by its day; -1: none

 private:
  TArrayOfSingle values_;
};
