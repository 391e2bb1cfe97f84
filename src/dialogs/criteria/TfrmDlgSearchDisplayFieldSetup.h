#pragma once
// Edits a copy of a group's display fields. After OK the owner assigns the copy to the group, saves it, and drops the
// stored results of the sets that have changed.
#include <set>

#include "screening/TolDispField.h"
#include "toolkit/Form.h"
#include "toolkit/MenuItem.h"
#include "toolkit/StringGrid.h"

class TfrmDlgSearchDisplayFieldSetup : public ui::Form {
 public:
  static constexpr int kSets = 50, kFieldsPerSet = 11;  // both count from 0

  TfrmDlgSearchDisplayFieldSetup(ui::Form* owner, const TolDispField& fields);
  const TolDispField& GetDispFields() const { return fields_; }
  const std::set<int>& ChangedSets() const { return changed_; }
  void SelectFieldSet(int set);  // ticks it
  int SelectedFieldSet() const { return ticked_; }

 private:
  int CurrentSet() const;
  ToDispField* FieldAt(ui::Cell cell);  // in either row of its set; none: nullptr
  void ShowSet(int set);
  void Changed(int set);
  void Look(ui::Cell cell, ui::CellLook& look) const;
  void EnableCommands();
  void SetField();
  void DeleteField();
  void DeleteSet();
  void CopySet();
  void SetStockAndPeriod();

  TolDispField fields_;
  std::set<int> changed_;
  int ticked_ = 0;
  std::unique_ptr<ui::MenuItem> menu_;
  ui::StringGrid grid_{this, "g0"};
};
