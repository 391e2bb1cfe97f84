#pragma once
// The user's notes on a security: rows of cells, the first cell a date.
#include <optional>
#include <string_view>

#include "foundation/Series.h"

struct NoteFileNames {
  std::string text, grid;  // the grid file is the older form, which is only read
};
NoteFileNames GetNoteFileNames(std::string_view id);

using NoteRows = std::vector<TArrayOfString>;
// From the text file, else from the grid file. None: a file exists and cannot be read.
std::optional<NoteRows> LoadNotes(std::string_view id);
// Rows without a first cell are left out, cells trimmed. A file that cannot be read stays as it is.
bool SaveNoteGrid(const NoteRows& rows, std::string_view file);
