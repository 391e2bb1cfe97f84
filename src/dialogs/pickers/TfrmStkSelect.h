#pragma once
// Names one security, by its code, a part of its name, or its category.
#include <string>

namespace ui {
class Form;
}

namespace TfrmStkSelect {

// `id` is the text that the field starts with. True: it is the code of the chosen security. False: it is what the user
// typed and confirmed, which may be a command, or empty when the dialog was cancelled.
bool Execute(ui::Form* owner, const std::string& caption, std::string& id);

}  // namespace TfrmStkSelect
