#pragma once
// The dialogs of the user's warnings.
#include <optional>
#include <string>

namespace ui {
class Form;
}
class TolWarnStk;

// Lets the user edit the warnings, and applies and saves that. True: something has changed, so that the screens that
// list the hits must load them anew.
bool ExecuteWarnSetupDialog(ui::Form* owner, TolWarnStk& warnings);

namespace TfrmDlgStockWarning {
struct Alert {
  std::string stock, record_tail;  // "security;name;formula"
};
std::optional<Alert> Execute(ui::Form* owner);  // a price or volume alert for one stock
}  // namespace TfrmDlgStockWarning
