#pragma once
// The dialogs that make or change one token. Each answers the token; none when it was cancelled.
#include <optional>
#include <string>

#include "foundation/Series.h"

namespace ui {
class Form;
}
struct ToFCCode;

// The token of that entry, after asking for its number or its parameters where it has any. `arguments` are those of a
// token that is being changed.
std::optional<std::string> EditTokenParams(ui::Form* owner, const ToFCCode& entry, int period = -1,
                                           const std::string& security = "X", const TArrayOfString& arguments = {});

namespace TfrmDlgStkPrdSetup {
std::optional<std::string> Execute(ui::Form* owner, const std::string& token);  // its period and its security
}
