#pragma once
// Opens the provider's help: documents in "KOVAHELP", or pages on the web.
#include <string>
#include <string_view>

namespace ui {
class Form;
}

namespace ToAsgUtils {

void ShowHelp(ui::Form* owner, std::string_view topic);
// A name in the help folder, or an address, whose local copy is preferred. What is empty or missing is told with
// `not_found`.
void OpenHelpFile(ui::Form* owner, const std::string& file, const std::string& not_found = "找不到說明檔!!!");

}  // namespace ToAsgUtils
