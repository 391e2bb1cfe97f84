#pragma once
#include <functional>
#include <string>

// Tells the user something in a message box, from any thread. Whoever has windows sets the box; without one the text
// goes to "EXCEPT.ERR".
void TellUser(const std::string& text);
void SetTellUser(std::function<void(const std::string& text)> box);
