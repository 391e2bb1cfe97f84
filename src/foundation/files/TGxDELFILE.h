#pragma once
#include <string_view>

namespace TGxDELFILE {
void DeleteMatching(std::string_view mask);  // the files of its folder that match; write-protected ones stay
void DeleteTree(std::string_view folder);    // the files in it and below; the folders stay
}  // namespace TGxDELFILE
