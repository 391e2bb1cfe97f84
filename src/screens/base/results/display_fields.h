#pragma once
// The columns that the user has chosen for a screening table or a quote list. They are copies: a dialog may replace
// the group's own while a screen still shows these.
#include <string>
#include <vector>

class TolDispField;

struct DisplayField {
  int number = -1;  // the value slot that it fills
  int code = -1;    // of its formula; -1: none
  int decimals = 2;
  std::string group_id = "999999", formula = {}, caption = {};
  bool IsStockText() const;  // it shows the code, name or industry and has no value
};
using DisplayFields = std::vector<DisplayField>;  // by number

DisplayFields DisplayFieldsOf(const TolDispField& fields, int set_number);
DisplayField PlainDisplayField(int number, int code, int decimals);  // of one calculation code
