#pragma once
// Four figures over a screen, until any key or click. The opener sets the caption and the texts of the labels V1 to V4,
// and may change their titles L1 to L4.
#include "toolkit/Form.h"

class TfrmDlgDrawMessage : public ui::Form {
 public:
  explicit TfrmDlgDrawMessage(ui::Form* owner);
  void SetColor(const std::string& label, ui::Color color);
};
