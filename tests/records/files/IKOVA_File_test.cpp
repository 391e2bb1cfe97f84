#include "records/files/IKOVA_File.h"

#include <gtest/gtest.h>

#include "foundation/time/TGxUnionDate.h"
#include "records/record_files.h"

namespace {

TrKovaFile Result(const char* id, const char* name, float value) {
  TrKovaFile record{};
  record.Info.Code.set(id);
  record.Values[0] = value;
  record.BrokerText().Code.set(name);
  return record;
}
std::shared_ptr<IKOVA_File> File(std::initializer_list<TrKovaFile> records) {
  Bytes content(2140);
  for (const TrKovaFile& record : records) content = content + record;
  return TGxPATH::OpenStreamAsKovaFile(std::move(content));
}

}  // namespace

TEST(IKOVA_File, ListsInFileAndSortOrder) {
  const auto file = File({Result("2330", "台積電", 20), Result("1101", "台泥", 30), Result("2317", "鴻海", 10)});
  std::string text;
  EXPECT_TRUE(file->GetIdsText(text));
  EXPECT_EQ(text, "2330\r\n1101\r\n2317\r\n");
  file->SortBy(0);
  file->GetSortedIdsText(text);
  EXPECT_EQ(text, "2317\r\n2330\r\n1101\r\n");
  file->GetNamesText(text);
  EXPECT_EQ(text, "鴻海\r\n台積電\r\n台泥\r\n");
  TrKovaFile* record = nullptr;
  EXPECT_TRUE(file->TryRecordBySortIndex(0, record));
  EXPECT_EQ(record, file->RecordAt(2));
  EXPECT_FALSE(file->TryRecordBySortIndex(3, record));
  for (const int outside : {-1, 3}) EXPECT_EQ(file->RecordAt(outside), nullptr);
  file->KeysText(3002, 100, text);
  EXPECT_EQ(text.size(), 18u) << "all there are";

  const auto empty = File({});
  EXPECT_FALSE(empty->GetIdsText(text));
  EXPECT_EQ(text, "");
  EXPECT_EQ(TGxPATH::OpenStreamAsKovaFile({}), nullptr);
}

TEST(IKOVA_File, IndexOfYearsBack) {
  const auto statement = [](int year, int month, int day) {
    return Result("2330", "", AsElement(PackedDateTime{TGxUnionDate::Encode(year, month, day)} << 16));
  };
  const auto file = File({statement(113, 6, 30), statement(113, 3, 31), statement(112, 9, 30), statement(112, 6, 30),
                          statement(111, 12, 31)});
  EXPECT_EQ(file->IndexOfYearsBack(1), 2);
  EXPECT_EQ(file->IndexOfYearsBack(2), 4);
  EXPECT_EQ(file->IndexOfYearsBack(0), 0);
  EXPECT_EQ(File({statement(113, 6, 30)})->IndexOfYearsBack(1), 0);
  EXPECT_EQ(File({})->IndexOfYearsBack(1), 0);
}

TEST(ITheIFile, AFileIsOnlyWhatItIs) {
  const ITheIFile dated(std::make_shared<ToDatedFile>(108, HeaderWords({1, 0}) + Off(20000)));
  EXPECT_EQ(dated.Count(), 1);
  EXPECT_EQ(dated.AsDatedFile(), dated.AsGenericFile());
  EXPECT_EQ(dated.AsIDedFile(), nullptr);
  const auto results = File({});
  EXPECT_EQ(results->AsDatedFile(), nullptr);
  EXPECT_EQ(results->AsIDedFile(), results->AsGenericFile());
  std::uint8_t* record = nullptr;
  EXPECT_TRUE(dated.RecordPtr(0, record));
  EXPECT_FALSE(dated.RecordPtr(1, record));
  EXPECT_EQ(record, nullptr);
}
