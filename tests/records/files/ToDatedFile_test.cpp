#include "records/files/ToDatedFile.h"

#include <gtest/gtest.h>

#include "records/record_files.h"

namespace {

ToDatedFile FileOf(std::initializer_list<int> dates) {
  Bytes bytes = HeaderWords({static_cast<int>(dates.size()), 0});
  for (const int date : dates) bytes = bytes + Off(date);
  return ToDatedFile(108, bytes);
}

struct Case {
  int date, found, before, after;
};
void Check(const ToDatedFile::Place& place, const Case& c) {
  EXPECT_EQ((std::vector{place.found, place.before, place.after}), (std::vector{c.found, c.before, c.after})) << c.date;
}

}  // namespace

TEST(ToDatedFile, FindsADateAndItsNeighbours) {
  const ToDatedFile file = FileOf({10, 20, 30});
  for (const Case& c : {Case{20, 1, 0, 2}, {25, -1, 1, 2}, {5, -1, -1, 0}, {35, -1, 2, 3}, {10, 0, -1, 1}})
    Check(file.SearchAscending(static_cast<std::uint16_t>(c.date)), c);
  Check(FileOf({}).SearchAscending(10), {10, -1, -1, 0});
  Check(file.SearchAscending(40, 0, 9), {40, -1, 0, 9});  // a range beyond the records

  // From 1975 on a date word has its highest bit set.
  EXPECT_EQ(FileOf({0x7F9F, 0x8022}).IndexOfDate(0x8022), 1);
}

TEST(ToDatedFile, FindsInNewestFirstSets) {
  const ToDatedFile file = FileOf({40, 30, 20, 10, 5});
  for (const Case& c : {Case{30, 1, 0, 2}, {25, -1, 1, 3}, {5, 4, 3, 5}, {7, -1, 3, 4}, {1, -1, 4, 5}, {50, -1, -1, 1}})
    Check(file.QuickSearchDate(static_cast<std::uint16_t>(c.date)), c);
  Check(FileOf({}).QuickSearchDate(5), {5, -1, -1, 0});
}

TEST(ToDatedFile, ByDateOrAge) {
  const ToDatedFile file = FileOf({20000, 30000, 40000});
  const struct {
    int value, index;
  } cases[] = {{0, 2}, {2, 0}, {3, -1}, {10000, -1}, {10001, -1}, {30000, 1}, {-1, -1}, {0x10000 + 40000, 2}};
  for (const auto& c : cases) EXPECT_EQ(file.IndexOfDateOrAge(c.value), c.index) << c.value;
  EXPECT_EQ(file.LastDate(), 40000);
  EXPECT_EQ(FileOf({}).LastDate(), 0xFFFF);
}
