#pragma once
// Shows a text, in a window as large as it needs. Made, filled and shown modally by its caller.
#include <string>

#include "foundation/Series.h"
#include "toolkit/Form.h"

class TfrmDlgShowList : public ui::Form {
 public:
  explicit TfrmDlgShowList(ui::Form* owner, const std::string& caption = {});
  void SetContent(const std::string& text);
  void SetCommaContent(const std::string& comma_text);  // an item a line
  void SetButtons(const TArrayOfString& buttons);       // of "OK", "CANCEL" and "COPY"; at first all three

 private:
  void FitText();
};
