#pragma once
// Which ranking each slot of the hot-stock boards shows: a slot is picked above, its ranking below.
#include "screens/realtime/boards/sort_types.h"
#include "toolkit/Form.h"
#include "toolkit/StringGrid.h"

class TfrmDlg011111 : public ui::Form {
 public:
  TfrmDlg011111(ui::Form* owner, const SortTypes& types, int slot);
  SortTypes Types;

 private:
  std::size_t Slot() const;
  void ShowSlots();
  ui::StringGrid asgSortTypes{this, "asgSortTypes"}, asgSortOpts{this, "asgSortOpts"};
};
