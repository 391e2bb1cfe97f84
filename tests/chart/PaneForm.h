#pragma once
// A shown form with one pane of 300 x 200 in it.
#include "chart/panes/ToPict.h"
#include "toolkit/Application.h"
#include "toolkit/Form.h"

struct PaneForm {
  ui::Form form{nullptr, "form"};
  ToPict pane{&form, "pane"};
  PaneForm() {
    form.SetClientSize(400, 300);
    form.Show();
    pane.SetBounds(ui::Rect::Box(0, 0, 300, 200));
    ui::Application::ProcessMessages();
  }
};
