#include "dialogs/popups/close_on_touch.h"

#include "toolkit/DrawingControl.h"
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

void ShowPopup(ui::Form* owner, const std::string& name, const std::string& caption, ui::Size size,
               const std::function<void(ui::Canvas&)>& draw) {
  ui::Form form(owner, name, caption);
  ui::DrawingControl face(&form, "Panel1");
  face.SetFill(true);
  face.OnPaint = [&] {
    face.canvas.brush = {kPopupBack};
    face.canvas.FillRect(face.ClientRect());
    draw(face.canvas);
  };
  form.SetClientSize(size.width, size.height);
  CloseOnTouch(form);
  form.ShowModal();
}
