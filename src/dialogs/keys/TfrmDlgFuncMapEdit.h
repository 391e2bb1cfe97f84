#pragma once
// The editor of the screens' short codes and of the quick keys on the home page. It writes no file.
#include "dialogs/keys/QuickCodeMap.h"

namespace ui {
class Form;
}

namespace TfrmDlgFuncMapEdit {

struct Source {
  std::string caption = "編輯快速鍵";
  std::string default_codes = {};  // a comma text of lines
  std::string menu_file = {};      // "": "KOVADOC\SHORTCUT.TXT" of the program's folder, else of the main path
  std::function<std::string(int screen)> title = {};  // none: that of the catalogue
  ShortcutMenus::Accept accept_menu = {}, accept_items = {};
};
struct TreePlace {  // for the next opening
  std::string selected, top;
};

// On OK `codes` holds the whole new table: a code that it lacks is no longer in use.
bool Execute(ui::Form* owner, const Source& source, QuickCodeMap& codes, TreePlace& place);

}  // namespace TfrmDlgFuncMapEdit
