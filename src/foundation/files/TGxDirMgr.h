#pragma once
// Where the user's files lie. Each operation answers the whole path and makes its folder, unless told otherwise.
#include <string>
#include <string_view>

#include "foundation/text/StringList.h"

struct ToDirINFO {
  std::string path;  // relative
  int id = 0;
  std::string name;
};

namespace TGxDirMgr {

const StringList& Folders();  // ToDirINFO objects by id, written as eight hexadecimal digits

std::string UserFilePath(std::string_view file);
std::string ParamsFilePath(std::string_view file);
std::string GroupFilePath(std::string_view file);
std::string CriteriaFilePath(std::string_view file);
std::string TempFilePath(std::string_view file);  // an absolute path stays as it is
std::string MainFilePath(std::string_view file);  // makes no folder
// In the program's folder, unless only the main path has it: so never for a program that is to be run. Makes no folder.
std::string AppFilePath(std::string_view file);

}  // namespace TGxDirMgr
