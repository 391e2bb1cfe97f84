#pragma once
// Small modal questions. Each answers true when it was confirmed, and changes its argument only then.
#include <string>

#include "foundation/time/Clock.h"
#include "toolkit/Items.h"

namespace ui {
class Form;
}

ui::Row OkCancelRow(const std::string& cancel = "取消");  // bbOK and bbCancel, the last row of most dialogs

namespace TfrmDlgYesNo {
enum class Focus { Yes, No };
bool Execute(ui::Form* owner, const std::string& message, Focus focus = Focus::Yes, const std::string& yes = "確定",
             const std::string& no = "取消");  // BitBtn1, BitBtn2; Esc is no
}  // namespace TfrmDlgYesNo

namespace TfrmPeriodSelect {
bool Execute(ui::Form* owner, int& period);
bool ExecuteForChart(ui::Form* owner, int& period);  // white on navy
}  // namespace TfrmPeriodSelect

namespace TfrmDlgDatePicker {
bool Execute(ui::Form* owner, DateTime& date);
}
