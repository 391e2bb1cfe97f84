#pragma once
// Chooses one of a quote list's categories.
#include <optional>

#include "foundation/Series.h"
#include "toolkit/Form.h"
#include "toolkit/ListBox.h"

class TfrmDlg011001 : public ui::Form {
 public:
  static std::optional<int> Execute(ui::Form& owner, const std::string& caption, const TArrayOfString& names,
                                    int current);

 private:
  TfrmDlg011001(ui::Form& owner, const std::string& caption, const TArrayOfString& names);
  ui::ListBox list_{this, "ListBox1"};
};
