#pragma once
// Names one dealer. For brokers see ToDlgUtil::SelectBroker.
#include <string>

namespace ui {
class Form;
}

namespace TfrmSelfBrkSelect {
bool Execute(ui::Form* owner, std::string& id);  // on OK the code of the chosen line, else the typed text
}
