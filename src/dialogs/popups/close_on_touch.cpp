#include "dialogs/popups/close_on_touch.h"

#include "toolkit/Form.h"

namespace {

void CloseOnPress(ui::Form& form, ui::Component& part) {
  if (auto* const control = dynamic_cast<ui::Control*>(&part))
    control->OnMouseDown = [&form](const ui::Mouse&) { form.Close(); };
  for (ui::Component* const inner : part.Owned()) CloseOnPress(form, *inner);
}

}  // namespace

void CloseOnTouch(ui::Form& form) {
  form.OnKeyDown = [&form](int& key, unsigned) {
    key = ui::kNoKey;
    form.Close();
  };
  CloseOnPress(form, form);
}
