#pragma once
// The lines of a text file, as the program reads them.
#include "foundation/StringList.h"
#include "foundation/utility_files.h"

inline StringList LinesOf(const std::string& file) {
  StringList lines;
  TGxU::LoadLines(lines, file);
  return lines;
}
