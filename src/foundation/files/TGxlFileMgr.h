#pragma once
// Loading, saving and copying of whole files, and the retiring of temporary ones: a marked file is deleted when
// someone asks for it, in batches while the program is idle, or at its end. Saving under its name keeps it.
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "foundation/Series.h"
#include "foundation/text/StringList.h"

namespace TGxlFileMgr {

bool FileExists(std::string_view file);  // a marked file is deleted now and does not exist
void MarkTemp(std::string_view file);
void DeleteMarkedFiles();      // all; also the last thing that the service does
void DeleteSomeMarkedFiles();  // 11 to 101 of them, by the length of the list
void DeleteFiles(const StringList& files);

// A file that is not there is told to the user and answers false; `LoadStringList` does not tell.
bool LoadFromFile(StringList& lines, std::string_view file);
bool LoadFromFile(Bytes& bytes, std::string_view file);
bool LoadStringList(StringList& lines, std::string_view file);

// False: the old file is still there, and "EXCEPT.ERR" has a line. Pictures and record files hand over their bytes.
bool SaveToFile(const StringList& lines, std::string_view file);
bool SaveToFile(std::span<const std::uint8_t> bytes, std::string_view file);
bool SaveLines(const TArrayOfString& lines, std::string_view file);  // no lines: nothing is written

// These answer whether they worked and log nothing.
bool CopyFile(std::string_view source, std::string_view target, bool delete_source = false);
bool WriteFile(std::string_view file, std::span<const std::uint8_t> bytes);
bool AppendToFile(std::string_view file, std::span<const std::uint8_t> bytes);  // only to a file that exists

// Copies the user's folder to "KOVAFILE\USER.YYYYMMDD" unless today's copy exists, and then removes the copies that
// are older than 14 days. True when files were copied.
bool BackupUserFolder();

}  // namespace TGxlFileMgr

std::string TrimStr(std::string_view text);
bool CopyOneFile(std::string_view source, std::string_view target, bool fail_if_exists);
bool SaveByteLines(std::string_view file, const TArraysOfByte& lines);
bool LoadByteLines(std::string_view file, TArraysOfByte& lines);  // trimmed, without the blank lines at the end
