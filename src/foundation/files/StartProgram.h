#pragma once
#include <string_view>

#include "foundation/Series.h"

enum class ProgramWindow { Normal, Hidden };

// Starts a program in the start folder and leaves it to itself. Each argument reaches it as it is. False: there is no
// such file, or it cannot be run.
bool StartProgram(std::string_view file, const TArrayOfString& arguments = {},
                  ProgramWindow window = ProgramWindow::Normal);
bool StartOnce(std::string_view file);  // the same, hidden; the file is deleted when it has run
