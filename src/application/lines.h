#pragma once
// Small things around lists of texts and the files that hold them.
#include "foundation/Series.h"
#include "foundation/files/Files.h"
#include "foundation/text/StringList.h"

TArrayOfString SplitItems(std::string_view text);  // between commas or line ends; trimmed, without empty ones
void SortTexts(TArrayOfString& texts);

// A file that exists and cannot be read is logged.
Files::Loaded ReadLinesOrLog(StringList& lines, std::string_view file);
void LogSystemFileError(std::string_view file);
std::string InCurrentFolder(std::string_view name);
// A file of the provider's: the one in that folder when it exists, else the one in the main path.
std::string InFolderOrMainPath(std::string_view folder, std::string_view name);
// An id that comes from a file becomes part of a file's name, never a way to another folder.
std::string AsFileName(std::string_view id);
