#pragma once

namespace ui {
class Form;
}

// For windows that only show something: any key closes it, and so does a press on it or on a control that it has now.
void CloseOnTouch(ui::Form& form);
