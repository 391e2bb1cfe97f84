#include "screens/base/results/result_header.h"

#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "records/files/IKOVA_File.h"

ResultFile MakeResult(const TrResultHeader& header, std::span<const TrKovaFile> rows) {
  Bytes content(BytesOf(header).begin(), BytesOf(header).end());
  content.insert(content.end(), BytesOfAll(rows).begin(), BytesOfAll(rows).end());
  return TGxPATH::OpenStreamAsKovaFile(std::move(content));
}

TrResultHeader* HeaderOf(const ResultFile& file) {
  return file ? reinterpret_cast<TrResultHeader*>(file->HeaderPtr()) : nullptr;
}

TarKovaFile RowsOf(const ResultFile& file) {
  if (!file || file->Count() < 1) return {};
  return TarKovaFile(file->RecordAt(0), file->RecordAt(0) + file->Count());
}

std::string ResultNamePart(const std::string& code) { return TGxU::ReplaceSetChars(Trim(code), "\\/:*?\"<>|"); }

void ClearValues(TrKovaFile& row) {
  for (int slot = 0; slot < TrKovaFile::kSlots - 1; ++slot) row.Values[slot] = kNoValue;
}

int AdaptBatchSize(std::int64_t milliseconds, int size) {
  constexpr int kMostRows = 160;
  if (milliseconds > 150 && size > 1) return size / 2;
  return milliseconds < 60 ? std::min(2 * size, kMostRows) : size;
}
