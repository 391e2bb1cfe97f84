#pragma once
// The dialogs of the user's warnings.
#include <optional>
#include <string>

namespace ui {
class Form;
}
class TolWarnStk;
struct CriteriaChanges;

// Lets the user edit the warnings, and applies and saves that. True: something has changed, so that the screens that
// list the hits must load them anew. Criteria can be edited on the way, also when it is cancelled: pass `changes` on.
bool ExecuteWarnSetupDialog(ui::Form* owner, TolWarnStk& warnings, CriteriaChanges& changes);

namespace TfrmDlgStockWarning {
struct Alert {
  std::string stock, record_tail;  // "security;name;formula"
};
std::optional<Alert> Execute(ui::Form* owner);  // a price or volume alert for one stock
}  // namespace TfrmDlgStockWarning
