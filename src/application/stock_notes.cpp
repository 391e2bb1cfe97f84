#include "application/stock_notes.h"

#include <algorithm>

#include "application/lines.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"
#include "foundation/time/TGxUnionDate.h"

namespace {

// A text with line breaks stands in quotes, so a note goes on while its quote is open. One that never closes is damage,
// and takes no other line with it.
std::string NoteAt(const StringList& lines, int& i) {
  std::string note;
  bool open = false;
  for (int last = i; last < lines.Count(); ++last) {
    note += (open ? "\r\n" : "") + lines[last];
    open ^= std::ranges::count(lines[last], '"') % 2 == 1;
    if (!open) return i = last + 1, note;
  }
  return lines[i++];
}

NoteRows RowsOf(const StringList& lines) {
  NoteRows rows;
  for (int i = 0; i < lines.Count();) {
    StringList cells;
    cells.SetCommaText(NoteAt(lines, i));
    if (!cells.Empty() && !cells[0].empty()) rows.push_back(ToArray(cells));
  }
  return rows;
}

}  // namespace

NoteFileNames GetNoteFileNames(std::string_view id) {
  const std::string stem = InCurrentFolder("KOVAFILE\\USER\\EDITTEXT\\" + AsFileName(id));
  return {Files::Native(stem + ".TXT"), Files::Native(stem + ".EDT")};
}

std::optional<NoteRows> LoadNotes(std::string_view id) {
  const NoteFileNames files = GetNoteFileNames(id);
  StringList lines;
  const Files::Loaded text = ReadLinesOrLog(lines, files.text);
  if (text == Files::Loaded::Yes) return RowsOf(lines);
  if (text == Files::Loaded::Unreadable || ReadLinesOrLog(lines, files.grid) == Files::Loaded::Unreadable) return {};
  NoteRows rows = RowsOf(lines);  // also the grid's header and whatever else its control wrote
  std::erase_if(rows, [](const TArrayOfString& row) {
    return !TGxUnionDate::IsValidDate(TGxUnionDate::TextToDate(row[0], '-'));
  });
  return rows;
}

bool SaveNoteGrid(const NoteRows& rows, std::string_view file) {
  StringList lines;
  if (ReadLinesOrLog(lines, file) == Files::Loaded::Unreadable) return false;
  lines.Clear();
  for (const TArrayOfString& row : rows) {
    StringList cells;
    for (const std::string& cell : row) cells.Add(Trim(cell));
    if (!cells.Empty() && !cells[0].empty()) lines.Add(cells.CommaText());
  }
  return TGxU::SaveToFile(lines, file);
}
