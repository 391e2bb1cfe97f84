#include "records/files/ToDatedFile.h"

#include <algorithm>

#include "records/Record.h"

namespace {

std::uint16_t KeyOf(const std::uint8_t* record) { return *reinterpret_cast<const U16*>(record); }

}  // namespace

template <bool Ascending>
ToDatedFile::Place ToDatedFile::Search(std::uint16_t key, int lo, int hi) const {
  while (lo <= hi) {
    const int middle = lo + (hi - lo) / 2;
    const std::uint8_t* record = Record(middle);
    if (!record) break;
    const std::uint16_t found = KeyOf(record);
    if (found == key) return {middle, middle - 1, middle + 1};
    if ((found > key) == Ascending)
      hi = middle - 1;
    else
      lo = middle + 1;
  }
  return {-1, std::min(lo, hi), std::max(lo, hi)};
}

ToDatedFile::Place ToDatedFile::SearchAscending(std::uint16_t key, int lo, int hi) const {
  return Search<true>(key, lo, hi);
}

ToDatedFile::Place ToDatedFile::BinarySearch(std::uint16_t key, int lo, int hi) const {
  return Search<false>(key, lo, hi);
}

ToDatedFile::Place ToDatedFile::QuickSearchDate(std::uint16_t key) const {
  const int newest = std::min(4, Count());
  for (int i = 0; i < newest; ++i) {
    const std::uint16_t found = KeyOf(Record(i));
    if (found <= key) return {found == key ? i : -1, i - 1, i + 1};
  }
  return BinarySearch(key, newest, Count() - 1);
}

int ToDatedFile::IndexOfDateOrAge(int value) const {
  const auto word = static_cast<std::uint16_t>(value);
  if (word > 10000) return IndexOfDate(word);
  return std::max(-1, Count() - word - 1);
}

std::uint16_t ToDatedFile::LastDate() const {
  const std::uint8_t* newest = RecordByDateOrAge(0);
  return newest ? KeyOf(newest) : 0xFFFF;
}
