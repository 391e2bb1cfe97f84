#include "foundation/files/new_number.h"

#include <algorithm>

#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/ToParam.h"

namespace {
std::string NextNumbersFile() { return TGxDirMgr::UserFilePath("NUMBERS.TXT"); }  // a line for each list
}  // namespace

int NewNumber(std::string_view list_file, int end, const std::function<bool(int)>& taken) {
  ToParam next;
  next.LoadFromFile(NextNumbersFile());
  const std::string list = Files::NameOf(list_file);
  const auto free_from = [&](int number) {
    while (number < end && taken(number)) ++number;
    return number;
  };
  int number = free_from(std::max(0, next.GetInt(list)));
  if (number >= end) number = free_from(0);
  next.SetInt(list, number + 1);
  return number;
}

void RetireNumber(std::string_view list_file, int number) {
  ToParam next;
  next.LoadFromFile(NextNumbersFile());
  const std::string list = Files::NameOf(list_file);
  if (number >= next.GetInt(list)) next.SetInt(list, number + 1);
}
