#pragma once
// Lists of lines for tests: of a text, and of a text file as the program reads it.
#include "foundation/files/utility_files.h"
#include "foundation/text/StringList.h"

inline StringList Lines(std::string_view text) {
  StringList lines;
  lines.SetText(text);
  return lines;
}

inline StringList LinesOf(const std::string& file) {
  StringList lines;
  TGxU::LoadLines(lines, file);
  return lines;
}
