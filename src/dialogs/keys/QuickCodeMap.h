#pragma once
// The short codes by which screens are opened, while they are edited; and the menus in which the editor offers them.
// A line is "code=screen", the screen in six digits.
#include <functional>
#include <map>
#include <string>

#include "foundation/Series.h"
#include "foundation/text/StringList.h"

struct QuickCodeMap {
  static constexpr int kMostKeys = 10;

  StringList table;     // the first line of a screen is its code
  TArrayOfString keys;  // the lines on the home page

  static std::string CodeOf(std::string_view line);
  static int ScreenOf(std::string_view line);  // -1: no number

  std::string LineOf(int screen);                       // a screen without a code gets its own number
  std::string LineOfCode(std::string_view code) const;  // "": it is free
  // False, and nothing changed, for a code that is in use or that the table cannot hold.
  bool ChangeCode(const std::string& line, std::string_view code);
  void Restore(std::string_view default_codes);  // a comma text of lines; the keys follow their screens
  bool AddKey(const std::string& line);
};

struct ShortcutMenus {
  using Accept = std::function<bool(const std::string& menu)>;  // none: all
  // Lines "menu=item|item"; an item is "#screen", "#text,screen", or "text,id,flag" for an entry below the menu.
  ShortcutMenus(const StringList& lines, const Accept& accept_menu, const Accept& accept_items);

  TArrayOfString tree;  // a line's leading tabs are its level
  std::map<std::string, TArrayOfInteger> screens;
};
