#pragma once
// What the dialog of a screen with display fields decides besides the parameter record.
#include <string>

#include "dialogs/criteria/TfrmDlgFCGroupSetup.h"

struct ScreeningChoices {
  std::string stock_group;
  int field_set = 0;   // of a screen with display fields of its own
  int bars_back = -1;  // of the multi-group search: the chosen bar, from the newest; -1: none
  CriteriaChanges changes = {};
};
