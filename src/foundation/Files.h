#pragma once
// The only way to the file system. A path may be written with "\" and a drive letter; relative ones start at the
// folder in which the program started. A file that exists is found without regard to letter case.
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/Clock.h"
#include "foundation/Series.h"

namespace Files {

std::string StartFolder();
void SetStartFolder(const std::string& folder);  // tests; without it the working folder at first use
std::string Native(std::string_view path);       // absolute, with the host's separator, in the case it has on disk

enum class Loaded { Yes, Missing, Unreadable };  // an unreadable file exists: nothing may be written over it
Loaded Load(std::string_view path, Bytes& bytes);

// Atomic: a failure, also a crash or a full disk, leaves the old file whole and answers false. The folder is made
// when missing; a write-protected file stays. Private files can be read by their owner only.
bool Save(std::string_view path, std::span<const std::uint8_t> bytes, bool is_private = false);
bool Append(std::string_view path, std::span<const std::uint8_t> bytes);  // in place, not flushed: for logs

bool Exists(std::string_view path);  // a file
bool FolderExists(std::string_view path);
bool MakeFolder(std::string_view path);                 // with its parents; true when it exists then
bool Delete(std::string_view path);                     // a file that is not write-protected, or an empty folder
bool Copy(std::string_view from, std::string_view to);  // whole or not at all, over an existing file
bool Rename(std::string_view from, std::string_view to);
std::int64_t Size(std::string_view path);  // -1: missing

struct Times {
  DateTime created, accessed, written;
};
std::optional<Times> FileTimes(std::string_view path);

struct Entry {
  std::string name;
  bool folder = false;
};
std::vector<Entry> List(std::string_view folder, std::string_view mask = "*");  // in text order; "*" and "?"

std::string FolderOf(std::string_view path);  // with the separator behind it; "" without one
std::string NameOf(std::string_view path);
std::string Combine(std::string_view folder, std::string_view name);  // one separator between them

}  // namespace Files
