#pragma once
// A sort column and its direction in one stored integer.

namespace TGxSortTypeOP {

struct SortType {
  int column;
  bool descending;
  bool operator==(const SortType&) const = default;
};

inline constexpr int kUnsorted = -999;
inline constexpr int kDescending = 0x1000000;  // added to a column from 0 on, subtracted from a negative one

constexpr SortType DecodeSortType(int code) {
  if (code >= kDescending) return {code % kDescending, true};
  if (code < -kDescending) return {code % kDescending, true};
  return {code, false};
}
constexpr int EncodeSortType(int column, bool descending) {
  if (column == kUnsorted || !descending) return column;
  return column < 0 ? column - kDescending : column | kDescending;
}

}  // namespace TGxSortTypeOP
