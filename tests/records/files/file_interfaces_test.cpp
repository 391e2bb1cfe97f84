#include "records/files/file_interfaces.h"

#include <gtest/gtest.h>

#include "foundation/files/Files.h"
#include "records/lists/TGxSysFileMgr.h"
#include "records/record_files.h"
#include "support/TestFolder.h"

using Numbers = std::vector<int>;

namespace {

// The same file that tests of the containers use, seen from outside.
Ref<IDatedFile> Dated(int type, Bytes content, int record_size = 0) {
  return std::dynamic_pointer_cast<IDatedFile>(
      WrapDatedFile(std::make_shared<ToDatedFile>(type, std::move(content), std::string(), record_size)));
}
int DateOf(const Ref<IDatedFileRec>& record) {  // 0: there is no record
  TrDateW date = 0;
  if (record) record->Date(date);
  return date;
}
TrCAPITALSTK Capital(const char* id, float capital) {
  TrCAPITALSTK record{};
  record.StockID.set(id);
  record.Capital = capital;
  return record;
}

}  // namespace

TEST(IDatedFile, RecordsByDateAgeAndIndex) {
  const auto file = Dated(108, HeaderWords({3, 1}) + Off(30000) + Off(10001) + Off(20000));  // a ring
  Ref<IDatedFileRec> record, before, after;
  bool found = false;
  const struct {
    const char* what;
    int asked, date;
  } finds[] = {
      {"the newest", 0, 30000},  {"counting back", 2, 10001},          {"beyond the oldest", 3, 0},
      {"a date", 10001, 10001},  {"a date that is not there", 123, 0}, {"only 16 bits count", 65536 + 20000, 20000},
      {"no such date", 25000, 0}};
  for (const auto& c : finds) {
    EXPECT_EQ(file->FindRecord(c.asked, record, found), kDone) << c.what;
    EXPECT_EQ(DateOf(record), c.date) << c.what;
    EXPECT_EQ(found, c.date > 0) << c.what;
  }
  const struct {
    const char* what;
    int asked;
    Numbers dates, indexes;  // found, before, after
  } neighbours[] = {{"found", 20000, {20000, 10001, 30000}, {1, 0, 2}},
                    {"between", 25000, {0, 20000, 30000}, {-1, 1, 2}},
                    {"older than all", 5, {0, 0, 10001}, {-1, -1, 0}},
                    {"newer than all", 40000, {0, 30000, 0}, {-1, 2, 3}}};
  for (const auto& c : neighbours) {
    const auto date = static_cast<TrDateW>(c.asked);
    file->FindWithNeighbours(date, record, before, after, found);
    EXPECT_EQ((Numbers{DateOf(record), DateOf(before), DateOf(after)}), c.dates) << c.what;
    EXPECT_EQ(found, c.dates[0] > 0) << c.what;
    int index, lower, upper;
    file->SearchIndexes(date, index, lower, upper, found);
    EXPECT_EQ((Numbers{index, lower, upper}), c.indexes) << c.what;
    file->IndexOfDate(date, index, found);
    EXPECT_EQ(index, c.indexes[0]) << c.what;
    EXPECT_EQ(found, index >= 0) << c.what;
  }
  for (const int outside : {-1, 3}) {
    file->RecordAt(outside, record, found);
    EXPECT_FALSE(found || record);
  }
  TrDateW last = 0;
  file->LastDate(last);
  EXPECT_EQ(last, 30000);
  const auto empty = Dated(108, {});
  empty->LastDate(last);
  EXPECT_EQ(last, kNoDate);
  empty->FindRecord(0, record, found);
  EXPECT_FALSE(found || record);
}

TEST(IDatedFile, RecordsAreOfTheirOwnKind) {
  const auto file = Dated(108, HeaderWords({1, 0}) + Off(20000, 7));
  bool found = false;
  Ref<IOffDataFileRec> volume;
  file->RecordAt(0, volume, found);
  ASSERT_TRUE(found);
  Ref<ISavDataFileRec> other;
  file->RecordAt(0, other, found);
  EXPECT_FALSE(found || other);
  Ref<IGenericFileRec> any = volume;
  EXPECT_EQ(std::dynamic_pointer_cast<IStkDataFileRec>(any), nullptr);
  EXPECT_NE(std::dynamic_pointer_cast<IDatedFileRec>(any), nullptr);

  // Every type with records has an object for them, which reads no further than the record.
  for (int type = 1; type < 200; ++type)
    if (const FileType& known = FindFileType(type); known.record_size > 0) {
      const auto bytes = std::make_shared<Bytes>(static_cast<std::size_t>(known.record_size));
      ASSERT_TRUE(known.make_record) << type;
      const auto record = known.make_record({bytes, bytes->data()});
      EXPECT_EQ(std::dynamic_pointer_cast<IDatedFileRec>(record) != nullptr, known.Dated()) << type;
    }
}

TEST(IDatedFile, ARecordOutlivesItsFile) {
  auto dated = std::make_shared<ToDatedFile>(108, HeaderWords({2, 0}) + Off(20000, 7) + Off(30000));
  Ref<IOffDataFileRec> record;
  bool found;
  {
    const IDatedFile file(dated);
    file.RecordAt(0, record, found);
  }
  dated->PutRecord(BytesOf(Off(20000, 8)));
  dated.reset();
  float volume = 0;
  record->DayTradeVolume(volume);
  EXPECT_EQ(volume, 7);
}

TEST(IDatedFile, IntradayFilesWithFewerBarsADay) {
  constexpr int kSize = 3 + 66 * 20;
  Bytes record(kSize);
  record[1] = 0x50, record[2] = 90;  // a date, and a count beyond what is there
  record[kSize - 1] = 0x41;          // the volume of the last bar is 8
  Bytes content = HeaderWords({1, 0});
  content.insert(content.end(), record.begin(), record.end());
  Ref<IRealDataFileRec_M05> day;
  bool found = false;
  Dated(115, content, kSize)->RecordAt(0, day, found);
  ASSERT_TRUE(found);
  Ref<IRealDataItems_M05> items;
  day->Items(items);
  TArrayOfSingle volumes;
  for (const int i : {65, 66, 89}) {
    Ref<IRealDataItemRec> item;
    items->Item(i, item);
    item->Volume(volumes.emplace_back());
  }
  EXPECT_EQ(volumes, (TArrayOfSingle{8, 0, 0}));
}

TEST(IGenericFile, BytesAndSaving) {
  const TestFolder folder;
  const Bytes content = HeaderWords({2, 1}) + Off(30) + Off(20);
  const auto file = Dated(108, content);
  int count, header_size, record_size;
  file->Count(count), file->HeaderSize(header_size), file->RecordSize(record_size);
  EXPECT_EQ((Numbers{count, header_size, record_size}), (Numbers{2, 4, 6}));
  const std::uint8_t *header = nullptr, *record = nullptr;
  bool found;
  file->HeaderPtr(header, found);
  EXPECT_TRUE(found);
  file->RecordPtr(0, record, found);
  EXPECT_EQ(record - header, 10) << "the oldest, not the first slot";
  file->RecordPtr(2, record, found);
  EXPECT_FALSE(found || record);
  Bytes data;
  file->GetFileData(data, found);
  EXPECT_EQ(data, content);

  EXPECT_EQ(file->SaveToFile("NEW\\FOLDER\\FILE"), kDone);
  Files::Load("NEW\\FOLDER\\FILE", data);
  EXPECT_EQ(data, content);
  EXPECT_EQ(file->SaveToFile("NEW\\FOLDER\\FILE\\BELOW"), kFailed);

  for (const Bytes& cut : {Bytes{}, Bytes{1, 0}}) {
    const auto damaged = Dated(108, cut);
    damaged->HeaderPtr(header, found);
    EXPECT_FALSE(found || header);
  }
  Dated(108, {})->GetFileData(data, found);
  EXPECT_TRUE(!found && data.empty());
}

TEST(IIDedFile, RecordsByIdentifierAndIndex) {
  const auto file = WrapSysFile(
      std::make_shared<ToIDedFile>(1, Bytes() + Capital("T2", 2) + Capital("A1", 1) + Capital("B3", 3)), {});
  Ref<ICapitalStkFileRec> record;
  bool found = false;
  float capital = 0;
  file->FindRecord("t2", record, found);
  ASSERT_TRUE(found);
  record->Capital(capital);
  EXPECT_EQ(capital, 2);
  int place = 0;
  file->IndexOfId("t2", place, found);
  EXPECT_EQ(place, 2) << "in the order of identifiers";
  file->RecordAt(0, record, found);
  record->Capital(capital);
  EXPECT_EQ(capital, 2) << "in the order of the file";
  file->FindRecord("T", record, found);
  EXPECT_FALSE(found || record);
  file->IndexOfId("T", place, found);
  EXPECT_TRUE(!found && place == -1);
  file->RecordAt(3, record, found);
  EXPECT_FALSE(found || record);
  EXPECT_EQ(WrapSysFile(nullptr, {}), nullptr);
}

TEST(IIDedFile, ClosedBrokersAndDealers) {
  TrDeadBro head{}, two{};
  head.BrokerID.set("102"), two.BrokerID.set("10");
  const auto brokers =
      std::dynamic_pointer_cast<IDeadBroFile>(WrapSysFile(std::make_shared<ToIDedFile>(7, Bytes() + head + two), {}));
  const struct {
    const char* code;
    bool dead;
  } cases[] = {{"1020", true}, {"102", true}, {"10", true}, {"1", false}, {"1030", false}, {"", false}};
  for (const auto& c : cases) {
    bool dead = !c.dead;
    brokers->IsDeadBroker(c.code, dead);
    EXPECT_EQ(dead, c.dead) << c.code;
  }
  TrDeadSelfBro dealer{};
  dealer.DealerID.set("1020");
  const auto dealers =
      std::dynamic_pointer_cast<IDeadSelfBroFile>(WrapSysFile(std::make_shared<ToIDedFile>(8, Bytes() + dealer), {}));
  bool dead = false;
  dealers->IsDeadSelfBroker("1020", dead);
  EXPECT_TRUE(dead);
  dealers->IsDeadSelfBroker("1020 ", dead);
  EXPECT_FALSE(dead);
}

TEST(IRealStkLstFile, CheckWordAndReload) {
  const TestFolder folder;
  auto manager = std::make_shared<TGxSysFileMgr>();
  TrStkNameLstFile named{};
  named.StockID.set("2330");
  Files::Save("STKNAME.LST", HeaderWords({1}) + named);
  manager->RecreateRealStkC21File_E26();
  const auto opened = manager->GetSysFile(25);
  const auto file = std::dynamic_pointer_cast<IRealStkC21File>(WrapSysFile(opened, manager));
  ASSERT_NE(file, nullptr);
  std::uint16_t word = 0;
  EXPECT_EQ(file->ChecksumWord(word), kDone);
  EXPECT_EQ(word, opened->HeaderCheckWord());
  EXPECT_EQ(manager->GetSysFile(25), opened);
  file->MarkChanged();
  EXPECT_NE(manager->GetSysFile(25), opened);
  manager.reset();
  EXPECT_EQ(file->MarkChanged(), kDone) << "without a manager nothing happens";

  const auto empty = std::make_shared<ToIDedFile>(25, Bytes());
  word = 7;
  EXPECT_EQ(IRealStkLstFile(empty, {}).ChecksumWord(word), kFailed);
  EXPECT_EQ(word, 7);
}

TEST(IFundDataFile, OneRecord) {
  const TestFolder folder;
  const auto file = std::dynamic_pointer_cast<IFundDataFile>(WrapDatedFile(TGxSysFileMgr::OpenDatedFile(112, "2330")));
  ASSERT_NE(file, nullptr);
  Ref<IFundDataFileRec> record;
  EXPECT_EQ(file->FundRec(record), kDone);
  EXPECT_NE(record, nullptr) << "of zeros, without a file";
}
