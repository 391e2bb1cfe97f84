#pragma once
// "HELPURL.TXT": lines "topic=file or address". Topics that the program asks for in vain are added, so that whoever
// keeps the file sees what is wanted.
#include "foundation/text/StringList.h"

class HelpLinks {
 public:
  void Load();
  std::string FileOf(std::string_view topic, std::string_view otherwise);

 private:
  StringList lines_;
  std::string file_;  // "": it could not be read, and stays as it is
};
