#pragma once
// The short numbers that a user types to open a screen.
#include <string>
#include <string_view>

class ToParam;

std::string_view GetDefaultQuickCodes();  // code=screen, with commas
std::string GetFuncUserFileName();        // the codes that the home page lists
// "FUNCMAP.TXT", at first the built-in table, with the home page's codes over it.
void LoadQuickCodes(ToParam& codes);
