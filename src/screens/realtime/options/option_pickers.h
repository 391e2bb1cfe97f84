#pragma once
// The two lists of the options board. A double click or Enter chooses; Esc answers nothing.
#include <optional>
#include <string>

namespace ui {
class Form;
}

namespace TfrmDLGMonthSelect {
std::optional<int> Execute(ui::Form& owner, int month);  // 1 to 12
}

namespace TfrmDLGPIDSelect {
std::optional<std::string> Execute(ui::Form& owner, const std::string& product);  // among those that the feed knows
}
