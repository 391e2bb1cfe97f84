#pragma once
// The names of the pictures and system texts that are asked for by number.
#include <string>

namespace TGxU {

std::string PictureFileName(int code);     // in the program's picture folder; "": no such code
std::string SystemTextFileName(int code);  // the data-file service knows its folder; "": no such code

}  // namespace TGxU
