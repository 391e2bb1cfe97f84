#pragma once
// Makes, names and deletes the user's groups of brokers and chooses their members. Every change is saved at once; the
// caller reloads the broker table.
#include <string>

namespace ui {
class Form;
}

namespace TfrmfDlgSelfBrkDef {
std::string Execute(ui::Form* owner);  // the group whose stocks the user wants to search; "": none
}
