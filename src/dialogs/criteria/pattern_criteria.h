#pragma once
// Pattern criteria in the likeness set-up dialog.

namespace ui {
class Form;
}
class ToCri;

bool DrawPattern(ui::Form* owner, ToCri& pattern);               // of its kind; on OK it has the name and the sample
void ShowLikenessSample(ui::Form* owner, const ToCri& pattern);  // read only
