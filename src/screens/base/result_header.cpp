#include "screens/base/result_header.h"

#include "records/files/IKOVA_File.h"

ResultFile MakeResult(const TrResultHeader& header, std::span<const TrKovaFile> rows) {
  Bytes content(sizeof header + rows.size_bytes());
  std::memcpy(content.data(), &header, sizeof header);
  if (!rows.empty()) std::memcpy(content.data() + sizeof header, rows.data(), rows.size_bytes());
  return TGxPATH::OpenStreamAsKovaFile(std::move(content));
}

TrResultHeader* HeaderOf(const ResultFile& file) {
  return file ? reinterpret_cast<TrResultHeader*>(file->HeaderPtr()) : nullptr;
}

TarKovaFile RowsOf(const ResultFile& file) {
  if (!file || file->Count() < 1) return {};
  return TarKovaFile(file->RecordAt(0), file->RecordAt(0) + file->Count());
}

void ClearValues(TrKovaFile& row) {
  for (int slot = 0; slot < TrKovaFile::kSlots - 1; ++slot) row.Values[slot] = kNoValue;
}

int AdaptBatchSize(std::int64_t milliseconds, int size) {
  if (milliseconds > 1000 && size > 1) return size / 2;
  return milliseconds < 800 && size < 20 ? size + 1 : size;
}
