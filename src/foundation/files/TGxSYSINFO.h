#pragma once
#include <string_view>

#include "foundation/files/Files.h"

namespace TGxSYSINFO {

inline Files::Times GetFileTimes(std::string_view file) {  // all kNoDateTime when it is missing
  return Files::FileTimes(file).value_or(Files::Times{});
}

}  // namespace TGxSYSINFO
