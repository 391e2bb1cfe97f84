#pragma once
// TGxU: files and folders.
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "foundation/files/Files.h"
#include "foundation/text/StringList.h"

namespace TGxU {

// The save of every object: makes the folder, keeps the old file when it fails, and logs that. Lists are written as
// Big5 lines; pictures and record files hand over their bytes. Private files can be read by their owner only.
bool SaveToFile(const StringList& lines, std::string_view file, bool is_private = false);
bool SaveToFile(std::span<const std::uint8_t> bytes, std::string_view file, bool is_private = false);
bool SaveBufferToFile(std::string_view file, std::span<const std::uint8_t> bytes);  // nothing to write: false

// The lines of a text file; none when it is missing or cannot be read. Whoever writes the file again must tell the two
// apart; the short form is for those who only read.
Files::Loaded ReadLines(StringList& lines, std::string_view file);
inline bool LoadLines(StringList& lines, std::string_view file) { return ReadLines(lines, file) == Files::Loaded::Yes; }

// Loads a file whose first line is the tag. One that is missing, empty or of another version is replaced by the
// built-in text, on disk too; with an empty tag any lines will do. A file that cannot be read stays as it is.
void LoadVersionedText(StringList& lines, std::string_view file, std::string_view built_in, std::string_view tag);
std::string GetVersion(const StringList& values, std::string_view otherwise);
void SetVersion(StringList& values, std::string_view version);

bool CheckFileExists(std::string_view file, bool raise = false);
bool CheckFileDir(std::string_view file, bool create);
bool CheckNameChars(std::string_view name);  // can it be a file's name? If not, the user is told

void DeleteTree(std::string_view folder, bool remove_folder);         // links are not followed
void RemoveEmptyFolders(std::string_view folder);                     // below it
bool ListFilesRecursive(std::string_view folder, StringList& files);  // whole paths; always true
bool ListFolderFiles(std::string_view folder, StringList& files);     // the same; true when there are any

bool RunHidden(std::string_view program);  // starts it without a window when it exists
bool RunUpgrade(std::string_view folder);  // its "UPGRD.EXE", when there is one

}  // namespace TGxU
