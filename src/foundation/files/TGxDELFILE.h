#pragma once
#include <string_view>

#include "foundation/values/TGxCIS.h"

namespace TGxDELFILE {
void DeleteMatching(std::string_view mask);  // the files of its folder that match; write-protected ones stay
void DeleteTree(std::string_view folder);    // the files in it and below; the folders stay
}  // namespace TGxDELFILE

// The cached results of these periods (0 to 50), whose number is their extension.
void DeletePeriodFiles(std::string_view folder, const TGxCIS::Set& periods);
