#pragma once
// The rankings that the kernel keeps, and which of them the user wants in the eight slots of the hot-stock boards.
#include <array>
#include <string>

struct RankingType {
  enum Ink { kSign, kAroundOne, kWhite, kYellow, kSide };
  const char* name;
  int decimals;
  Ink ink = kSign;
  bool plus = false;
};
inline constexpr int kSortTypeCount = 24, kInstantVolume = 15;
const RankingType* FindSortType(int type);  // null: there is none of that number

using SortTypes = std::array<int, 8>;  // by slot
std::string SortTypesFile();
// A slot that is not in the file takes the fallback; one that names no ranking takes its own number.
SortTypes LoadSortTypes(const SortTypes& fallback);
// Writes the slots that differ from `before` or are not in the file. The others may be another window's choice.
bool SaveSortTypes(const SortTypes& types, const SortTypes& before);
