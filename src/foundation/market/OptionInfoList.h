#pragma once
// What "OPTINFO.TXT" says about option products, by the first three characters of an option's id.
#include <string>
#include <string_view>

#include "foundation/text/StringList.h"

const StringList& OptionInfoList();  // product=divisor,name
void LoadOptionInfoList();           // empty when the file is missing

struct OptionInfo {
  int divisor = 10;  // of the strike digits in an id, 1 to 255
  std::string name;
};
OptionInfo OptionInfoOf(std::string_view product);
