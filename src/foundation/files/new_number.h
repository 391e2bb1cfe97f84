#pragma once
// Numbers for what the user makes: watch lists, broker lists, criteria groups, layouts, indicators and their lines.
// Warnings, charts, windows and kept settings may go on naming what was deleted, so no number is given a second time.
#include <functional>
#include <string_view>

// The next one from 0 for a list, which is known by the name of its file. When all below `end` were given, the lowest
// that is not taken serves again; `end`: there is none.
int NewNumber(std::string_view list_file, int end, const std::function<bool(int)>& taken);
// Of what is deleted: it may be older than this rule.
void RetireNumber(std::string_view list_file, int number);
