#pragma once
// The only way to the file system. A path may be written with "\" and a drive letter; relative ones start at the
// folder in which the program started. A file that exists is found without regard to letter case.
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/Series.h"
#include "foundation/time/Clock.h"

namespace Files {

std::string StartFolder();
void SetStartFolder(const std::string& folder);  // tests; without it the working folder at first use
std::string Native(std::string_view path);       // absolute, with the host's separator, in the case it has on disk

enum class Loaded { Yes, Missing, Unreadable };  // an unreadable file exists: nothing may be written over it
Loaded Load(std::string_view path, Bytes& bytes);

// Atomic: a failure, also a crash or a full disk, leaves the old file whole and answers false. The folder is made
// when missing; a write-protected file stays. Private files can be read by their owner only.
bool Save(std::string_view path, std::span<const std::uint8_t> bytes, bool is_private = false);
// For logs, without waiting for the disk: the whole file anew, or bytes at its end, all of them or none.
bool Rewrite(std::string_view path, std::span<const std::uint8_t> bytes);
bool Append(std::string_view path, std::span<const std::uint8_t> bytes);

bool Exists(std::string_view path);    // a file
bool Readable(std::string_view path);  // now: Load waits for a moment where another program holds it
bool FolderExists(std::string_view path);
bool MakeFolder(std::string_view path);  // with its parents, unless the start folder has gone; true: it exists
bool Delete(std::string_view path);      // a file that is not write-protected, or an empty folder
// Whole or not at all, over an existing file. Many copies into one folder are quicker when it is flushed at their end.
bool Copy(std::string_view from, std::string_view to, bool flush = true);
bool FlushFolder(std::string_view folder);
bool Rename(std::string_view from, std::string_view to);
bool Same(std::string_view a, std::string_view b);  // one existing file, also by way of links
// A copy of a file that is about to lose what could not be understood, under the first free name of "NAME.BAD",
// "NAME.BAD1" and so on. Its name; "": it could not be made, and nothing may be written over the file.
std::string KeepCopy(std::string_view path);
// The same, put off until the file is saved, deleted or retired; when the copy cannot be made then, that fails.
void KeepBeforeChange(std::string_view path);
std::int64_t Size(std::string_view path);         // -1: missing
std::int64_t FreeSpace(std::string_view folder);  // bytes that this user may still write there; -1: unknown

struct Times {
  DateTime created, accessed, written;
};
std::optional<Times> FileTimes(std::string_view path);
// Another number once a file below the folder was written, made or deleted. It looks at each of them.
std::uint64_t ChangeStamp(std::string_view folder);
std::uint64_t ContentStamp(std::string_view path);  // another number for other bytes; 0 when it cannot be read
// That of this very program. What it has computed and kept may be wrong for the next one.
std::uint64_t ProgramStamp();

// Files that are no longer needed are deleted when it suits. Whoever writes a file under such a name keeps it.
void Retire(std::string_view path);
bool DeleteRetired(std::string_view path);  // now, if it is one
void DeleteRetired(int count);              // the first of the list
int RetiredCount();

struct Entry {
  std::string name;
  bool folder = false, link = false;  // a link to a folder is both
};
std::vector<Entry> List(std::string_view folder, std::string_view mask = "*");  // in text order; "*" and "?"

std::string FolderOf(std::string_view path);  // with the separator behind it; "" without one
std::string NameOf(std::string_view path);
std::string Combine(std::string_view folder, std::string_view name);  // one separator between them

}  // namespace Files
