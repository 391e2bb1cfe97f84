#pragma once
// What the desktop does for the program; tests put their own answers in.
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "toolkit/Canvas.h"
#include "toolkit/Types.h"

namespace ui {

class Form;

struct FileQuestion {
  bool save = false;
  std::string folder, name, filter;    // "JPEG files (*.JPG)|*.JPG"
  bool ask_before_overwriting = true;  // else the caller does: he writes under another name than the user typed
};
struct Desktop {
  std::function<std::optional<std::string>(Form*, const FileQuestion&)> AskFile;
  std::function<bool(Form*, Color&)> AskColor;
  std::function<bool(Form*, Font&)> AskFont;  // name and style
  std::function<void(Form*)> SetUpPrinter;
  std::function<Size()> PageSize;  // what the printer can print on, at 200 pixels to the inch
  // Each picture fills a page. Without a printer it goes into a PDF, whose name the user is asked for. The user is
  // told of a failure.
  std::function<bool(const std::string& title, const std::vector<Canvas>& pages)> Print;
  std::function<bool(const std::string& address_or_file)> Open;  // http and https, or a file that exists
  std::function<void(const std::string&)> CopyText;
  std::function<void()> Beep;
  std::function<Rect()> Screen;  // on which the program's window is
  std::function<std::string()> DesktopFolder;
};
extern Desktop desktop;

void ShowMessage(const std::string& text, const std::string& caption = {});  // form "MessageBox": btnOK
bool AskText(const std::string& caption, const std::string& prompt, std::string& text,
             bool secret = false);  // form "InputBox": edValue, btnOK, btnCancel

}  // namespace ui
