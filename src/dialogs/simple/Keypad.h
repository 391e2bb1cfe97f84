#pragma once
// Keys on the screen that write into an edit of the same form, for those who have only the mouse at hand.
#include <string>
#include <string_view>

#include "toolkit/StringGrid.h"

class Keypad : public ui::StringGrid {
 public:
  enum class Kind { Number, Digits };  // one row with sign and point; a block like a telephone's
  Keypad(ui::Form& form, Kind kind, std::string edit);

  static std::string AfterKey(std::string text, std::string_view key);

 private:
  void Press(ui::Cell cell);
  std::string edit_;
};
