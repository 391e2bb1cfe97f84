#pragma once
#include <string>

namespace ui {
class Form;
}

// Lets the user add, change and delete the dated notes on a security. Every change is saved at once.
void EditStkNotes(ui::Form* owner, const std::string& id, const std::string& name);
