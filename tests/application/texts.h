#pragma once
// Text files of a test, by their names below its folder.
#include "foundation/files/Files.h"
#include "foundation/text/Text.h"

inline void Write(std::string_view file, std::string_view text) { Files::Rewrite(file, ToBig5(text)); }

inline std::string Read(std::string_view file) {
  Bytes bytes;
  Files::Load(file, bytes);
  return Replace(FromBig5(bytes), "\r", "");
}

// Whoever runs the tests may be allowed to read anything, but nobody can read a folder as a file.
inline void MakeUnreadable(std::string_view file) {
  Files::Delete(file);
  Files::MakeFolder(file);
}

inline bool Has(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }
