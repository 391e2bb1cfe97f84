#pragma once
// A screen's result: a header, then one row for each security. It is built in memory and cached as one file.
#include <memory>
#include <span>

#include <string>
#include "records/layouts/result_records.h"

class IKOVA_File;
using ResultFile = std::shared_ptr<IKOVA_File>;

struct TrResultHeader {
  I32 Unused;
  U32 DateStart, DateEnd;
  std::uint8_t OwnFields[100];  // each screen's own, as is the rest
  I32 ItemIndex, ActiveTable;   // where the user was
  U32 Stamp;                    // of what the file's name leaves out; 0 for screens that need none
  std::uint8_t OwnRest[2016];

  // A field of the screen's own, by its offset from the start of the header: header.At<F32>(124) = sum;
  template <class Field>
  Field& At(std::size_t offset) {
    static_assert(alignof(Field) == 1);
    return *reinterpret_cast<Field*>(reinterpret_cast<std::uint8_t*>(this) + offset);
  }
};
static_assert(sizeof(TrResultHeader) == 2140 && alignof(TrResultHeader) == 1);

ResultFile MakeResult(const TrResultHeader& header, std::span<const TrKovaFile> rows);
TrResultHeader* HeaderOf(const ResultFile& file);  // null without a file
TarKovaFile RowsOf(const ResultFile& file);        // copies, in the order of the file

// Codes come from layouts and settings files too: whatever they hold, they stay a part of one name.
std::string ResultNamePart(const std::string& code);

void ClearValues(TrKovaFile& row);  // all slots but that of the screening flag lose their value

// The rows that are computed in one go. A batch should take about a tenth of a second, since the windows stand still.
constexpr int kFirstBatch = 20;
int AdaptBatchSize(std::int64_t milliseconds, int size);
