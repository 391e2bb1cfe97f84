#pragma once
// What the dialog of a screen with display fields decides besides the parameter record.
#include <string>

#include "dialogs/criteria/TfrmDlgFCGroupSetup.h"
#include "foundation/time/TGxUnionDate.h"

struct ConditionId {
  std::string group, cri;
  static ConditionId Active();  // the one that was marked last
  ToCri* Find() const;          // null: it is gone
};

struct ScreeningChoices {
  std::string stock_group;
  ConditionId condition = {};
  int field_set = 0;        // of a screen with display fields of its own
  PackedDateTime date = 0;  // of the multi-group search; 0: the newest
  int period_of_date = 0;   // whose bars were offered
  CriteriaChanges changes = {};
};
