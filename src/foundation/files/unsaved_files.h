#pragma once
// What the program saves by itself and could not save. The user is told once of each; whoever saves at his command
// tells him directly. For the graphical thread.
#include "foundation/Series.h"

namespace unsaved_files {

void Report(const std::string& what);  // a file, or a text that says why; the caller has logged it
int Reports();                         // how often there was one, told or not
TArrayOfString Take();                 // those that the user has not been told of
void Forget();                         // at the end of a run

}  // namespace unsaved_files
