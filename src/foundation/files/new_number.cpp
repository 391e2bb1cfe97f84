#include "foundation/files/new_number.h"

#include <algorithm>

#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/ToParam.h"

int NewNumber(std::string_view list_file, int end, const std::function<bool(int)>& taken) {
  ToParam next;  // of each list
  next.LoadFromFile(TGxDirMgr::UserFilePath("NUMBERS.TXT"));
  const std::string list = Files::NameOf(list_file);
  const auto free_from = [&](int number) {
    while (number < end && taken(number)) ++number;
    return number;
  };
  int number = free_from(std::max(0, next.GetInt(list)));
  if (number >= end) number = free_from(0);
  next.SetInt(list, number + 1);
  next.SaveToFile();
  return number;
}
