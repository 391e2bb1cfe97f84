#include "records/files/ToGenericFile.h"

#include <gtest/gtest.h>

#include <numeric>

#include "foundation/files/damaged_files.h"
#include "foundation/time/TGxUnionDate.h"
#include "records/files/ToDatedFile.h"
#include "records/files/ToFundDataFile.h"
#include "records/files/ToKOVA_File.h"
#include "records/lists/ToNdxIdLstFile.h"
#include "records/record_files.h"
#include "support/TestFolder.h"

using Numbers = std::vector<int>;

namespace {

Bytes Load(const std::string& name) {
  Bytes bytes;
  Files::Load(name, bytes);
  return bytes;
}
int LogLines() {
  const Bytes log = Load("EXCEPT.ERR");
  return static_cast<int>(std::ranges::count(log, '\n'));
}

}  // namespace

TEST(ToGenericFile, RecordsAreReadInRingOrder) {
  const Bytes ring = HeaderWords({100, 3, 2}, 14) + Bar(20) + Bar(30) + Bar(10);
  const struct {
    const char* what;
    int type;
    Bytes content;
    Numbers keys;
  } cases[] = {
      {"14-byte header, head 2", 100, ring, {10, 20, 30}},
      {"4-byte header, head 1", 108, HeaderWords({3, 1}) + Off(30) + Off(10) + Off(20), {10, 20, 30}},
      {"a head beyond the records", 108, HeaderWords({3, 4}) + Off(30) + Off(10) + Off(20), {10, 20, 30}},
      {"a negative head", 108, HeaderWords({3, -2}) + Off(30) + Off(10) + Off(20), {10, 20, 30}},
      {"a header that says none", 108, HeaderWords({0, 0}) + Off(10), {}},
      {"a header that says more than there is", 108, HeaderWords({3, 0}) + Off(10) + Off(20), {}},
      {"a negative count", 108, HeaderWords({-1, 0}) + Off(10), {}},
      {"a header cut in two", 108, HeaderWords({1}), {}},
  };
  for (const auto& c : cases) {
    const ToGenericFile file(c.type, c.content);
    EXPECT_EQ(Keys(file), c.keys) << c.what;
    Numbers walked;
    if (c.type == 100)
      for (const auto& record : file.Records<TrSTKDATA>()) walked.push_back(record.Date);
    else
      for (const auto& record : file.Records<TrOFFDATA>()) walked.push_back(record.Date);
    EXPECT_EQ(walked, c.keys) << c.what;
  }
}

TEST(ToGenericFile, WhatCountsAsEmptyBecauseItIsDamagedIsToldOnce) {
  const TestFolder folder;
  damaged_files::Forget();
  Bytes bars = HeaderWords({100, 2, 0}, 14) + Bar(10) + Bar(20);
  bars.erase(bars.end() - 5, bars.end());
  Files::Save("2330.A", bars);
  Files::Save("FUTURE.COD", Bytes(5));
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(ToGenericFile(100, "2330.A").Count(), 0);
    EXPECT_EQ(ToIDedFile(1, "FUTURE.COD").Count(), 0);
    EXPECT_EQ(ToGenericFile(100, "none.A").Count(), 0);
  }
  EXPECT_EQ(damaged_files::TakeNames().size(), 2u);
}

TEST(ToGenericFile, PutRecordKeepsTheNewest) {
  const Bytes five = HeaderWords({5, 0}) + Off(10) + Off(20) + Off(30) + Off(40) + Off(50);
  const struct {
    const char* what;
    Bytes before;
    int limit, date;
    Numbers after;
  } cases[] = {
      {"newer than all of a full file", five, 0, 60, {20, 30, 40, 50, 60}},
      {"older than all of a full file", five, 0, 5, {10, 20, 30, 40, 50}},
      {"in between", five, 6, 25, {10, 20, 25, 30, 40, 50}},
      {"a date that is there", five, 0, 30, {10, 20, 30, 40, 50}},
      {"a smaller limit", five, 2, 60, {50, 60}},
      {"a new file", {}, 30, 10, {10}},
      {"a ring", HeaderWords({3, 2}) + Off(20) + Off(30) + Off(10), 0, 40, {20, 30, 40}},
      {"two wrong bytes do not cost the history",
       HeaderWords({9, 1}) + Off(30) + Off(10) + Off(20),
       0,
       40,
       {10, 20, 30, 40}},
      {"nor does a cut record", HeaderWords({3, 0}) + Off(10) + Off(20) + std::uint8_t{1}, 0, 40, {10, 20, 40}},
  };
  for (const auto& c : cases) {
    Files::Save("PUT.DAT", c.before);
    if (c.before.empty()) Files::Delete("PUT.DAT");
    ToGenericFile file(108, "PUT.DAT");
    if (c.limit > 0) file.SetRecordLimit(c.limit);
    EXPECT_TRUE(file.PutRecord(BytesOf(Off(c.date, 7)))) << c.what;
    const ToDatedFile saved(108, "PUT.DAT");
    EXPECT_EQ(Keys(saved), c.after) << c.what;
    EXPECT_EQ(saved.Buffer(), file.Buffer()) << c.what;
    const auto* put = saved.Record<TrOFFDATA>(saved.IndexOfDate(static_cast<std::uint16_t>(c.date)));
    EXPECT_TRUE(put ? put->DayTradeVolume == 7 : c.date == 5) << c.what;
  }
}

TEST(ToGenericFile, HeaderAfterWriting) {
  // Bytes 6 to 13 of a bar file belong to others, and the largest count is what a word can say.
  Bytes bars = HeaderWords({500, 2, 0, 11, 22, 33, 44}) + Bar(10) + Bar(20);
  Files::Save("BARS", bars);
  ToGenericFile file(100, "BARS");
  EXPECT_EQ(file.RecordLimit(), 500);
  file.SetRecordLimit(70000);
  EXPECT_TRUE(file.PutRecord(BytesOf(Bar(30))));
  EXPECT_EQ(Load("BARS"), HeaderWords({65535, 3, 0, 11, 22, 33, 44}) + Bar(10) + Bar(20) + Bar(30));

  EXPECT_TRUE(file.DeleteRecord(20));
  EXPECT_EQ(Load("BARS"), HeaderWords({65535, 2, 0, 11, 22, 33, 44}) + Bar(10) + Bar(30));
  EXPECT_FALSE(file.DeleteRecord(20)) << "there is none any more";
}

TEST(ToGenericFile, WritersSayWhetherTheFileWasWritten) {
  ToGenericFile nowhere(108, HeaderWords({1, 0}) + Off(10), "FILE/BELOW/A.FILE");
  Files::Save("FILE", HeaderWords({1}));
  EXPECT_FALSE(nowhere.PutRecord(BytesOf(Off(20))));
  EXPECT_FALSE(nowhere.DeleteRecord(10));
  EXPECT_FALSE(nowhere.SaveToFile("FILE/BELOW/A.FILE"));
  EXPECT_FALSE(ToGenericFile(108, HeaderWords({})).SaveToFile("EMPTY")) << "nothing is not saved";
  EXPECT_FALSE(Files::Exists("EMPTY"));

  // Lists whose header words mean something else are never merged into.
  for (const int type : {2, 24, 25, 201}) {
    const Bytes content(5000, 1);
    Files::Save("LIST", content);
    ToGenericFile list(type, "LIST");
    EXPECT_FALSE(list.PutRecord(Bytes(200))) << type;
    EXPECT_FALSE(list.DeleteRecord(0x0101)) << type;
    EXPECT_EQ(Load("LIST"), content) << type;
  }
}

TEST(ToGenericFile, SharedRecordsOutliveTheirFile) {
  std::shared_ptr<const std::uint8_t> first;
  {
    ToGenericFile file(108, HeaderWords({2, 0}) + Off(10, 1) + Off(20, 2));
    first = file.Share(0);
    EXPECT_EQ(file.Share(2), nullptr);
    file.PutRecord(BytesOf(Off(10, 9)));
    file.AppendRecord(BytesOf(Off(30)));
    file.SetHeaderBytes(Bytes(100));
    file.LoadFromFile("MISSING");
  }
  EXPECT_EQ(reinterpret_cast<const TrOFFDATA*>(first.get())->DayTradeVolume, 1);
}

TEST(ToGenericFile, AFileThatCannotBeReadIsNotAMissingOne) {
  Files::MakeFolder("FOLDER");
  EXPECT_EQ(ToGenericFile(108, "NO.SUCH").Count(), 0);
  EXPECT_THROW(ToGenericFile(108, "FOLDER"), std::exception);
}

TEST(ToGenericFile, OneLogLineForADamagedFile) {
  const int before = LogLines();
  const ToGenericFile file(106, HeaderWords({3, 0}) + TrMARDATA{} + TrMARDATA{});
  for (int i = 0; i < 5; ++i) EXPECT_EQ(file.Record(i), nullptr);
  EXPECT_EQ(LogLines(), before + 1);
}

// Opens the bytes as the type says, touches every byte that the file hands out, and lets the dated ones be written.
int ReadAll(const ToGenericFile& file) {
  int sum = 0, count = std::min(file.Count(), 70000);
  for (int i = -2; i < count + 2; ++i)
    if (const std::uint8_t* record = file.Record(i)) sum += std::accumulate(record, record + file.RecordSize(), 0);
  if (const std::uint8_t* header = file.Header()) sum += std::accumulate(header, header + file.HeaderSize(), 0);
  return sum + file.HeaderCheckWord();
}
int OpenAnything(int type, const Bytes& content) {
  int sum = 0;
  if (IsDatedType(type)) {
    ToDatedFile file(type, content);
    sum += ReadAll(file) + file.LastDate() + file.IndexOfDate(20000) + file.QuickSearchDate(5).after;
    const int whole = file.Count();
    Bytes newest(static_cast<std::size_t>(file.RecordSize()));
    newest[0] = newest[1] = 0xFF;
    file.SetRecordLimit(100);
    file.PutRecord(newest);  // in memory only
    EXPECT_GE(file.Count(), std::max(1, whole)) << type;
    EXPECT_EQ(file.LastDate(), 0xFFFF) << type;
  } else if (type == 201) {
    ToKOVA_File file(content);
    sum += ReadAll(file);
    for (const int column : {0, 24, 3000, 3002, -4, -5})
      sum += static_cast<int>(file.KeysText(column, 10).size()) + (file.RecordBySortIndex(0) != nullptr);
  } else if (type == 27) {
    sum += ReadAll(ToNdxIdLstFile(content));
  } else if (const FileType& known = FindFileType(type); known.id_length > 0) {
    const ToIDedFile file(type, known.convert ? known.convert("", content) : content);
    sum += ReadAll(file) + file.IndexOfId("2330") + (file.RecordAtKeyIndex(0) != nullptr);
  } else {
    sum += ReadAll(ToGenericFile(type, known.convert ? known.convert("", content) : content));
  }
  return sum;
}

TEST(ToGenericFile, AnyBytesCanBeOpenedAsAnyType) {
  const int bad_words[] = {0, 1, 4, 0x7FFF, 0x8000, 0xFFFF};
  for (int type = 1; type <= 201; ++type) {
    const FileType& known = FindFileType(type);
    if (known.record_size == 0) continue;
    Bytes whole(static_cast<std::size_t>(known.header_size + 3 * known.record_size));
    for (std::size_t i = 0; i < whole.size(); ++i) whole[i] = static_cast<std::uint8_t>(i * 37 + i / 251);
    const bool bars = known.header == FileType::Limited;
    if (known.header_size >= 4) {
      whole[bars ? 2 : known.Dated() ? 0 : 2] = 3;
      whole[bars ? 3 : known.Dated() ? 1 : 3] = 0;
    }
    OpenAnything(type, whole);
    for (const std::size_t cut : {std::size_t{0}, std::size_t{1}, std::size_t{2}, std::size_t{3}, std::size_t{5},
                                  std::size_t{13}, whole.size() / 3, whole.size() / 2, whole.size() - 1})
      OpenAnything(type,
                   Bytes(whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(std::min(cut, whole.size()))));
    for (int word = 0; word < std::min(known.header_size, 14) / 2; ++word)
      for (const int value : bad_words) {
        Bytes lying = whole;
        lying[static_cast<std::size_t>(2 * word)] = static_cast<std::uint8_t>(value);
        lying[static_cast<std::size_t>(2 * word + 1)] = static_cast<std::uint8_t>(value >> 8);
        OpenAnything(type, lying);
      }
    OpenAnything(type, Bytes(whole.size(), 0xFF));
  }
}

TEST(ToGenericFile, StoredCountsNeverReachBeyondTheRecord) {
  TrREALDATA five{};
  TrREALDATA_M01 one{};
  TrPQLDATA levels{};
  TrFUNDDATA fund{};
  five.ItemCount = 200, one.ItemCount = 60000;
  levels.LevelCount = -1;
  fund.Profit.ItemCount = fund.Earn.ItemCount = fund.Meeting.ItemCount = 255;
  EXPECT_EQ((Numbers{five.Count(), one.Count(), levels.Count(), fund.Profit.Count(), fund.Earn.Count(),
                     fund.Meeting.Count()}),
            (Numbers{90, 450, 0, 20, 60, 10}));
  levels.LevelCount = 101;
  EXPECT_EQ(levels.Count(), 100);
}

TEST(ToGenericFile, UnchangedFilesAreWrittenBackByteForByte) {
  for (int type = 1; type <= 201; ++type) {
    const FileType& known = FindFileType(type);
    if (known.type == 0 || known.convert) continue;
    Bytes content(static_cast<std::size_t>(known.header_size + 2 * known.record_size + 3));
    std::iota(content.begin(), content.end(), std::uint8_t{1});
    Files::Save("SOURCE", content);
    ToGenericFile(type, "SOURCE").SaveToFile("COPY");
    EXPECT_EQ(Load("COPY"), content) << type;
  }
}

// The order of fields that a user's files have; the sizes are asserted beside the structs.
TEST(ToGenericFile, FieldsLieWhereTheFilesHaveThem) {
#define AT(record, field) static_cast<int>(offsetof(record, field))
  EXPECT_EQ((Numbers{AT(TrSTKDATA, Close), AT(TrSTKDATA, Open), AT(TrSTKDATA, High), AT(TrSTKDATA, Low),
                     AT(TrSTKDATA, Change), AT(TrSTKDATA, Volume), AT(TrSTKDATA, TradeCount),
                     AT(TrSTKDATA, InnerVolume), AT(TrSTKDATA, OuterVolume)}),
            (Numbers{2, 6, 10, 14, 18, 22, 26, 30, 34}));
  EXPECT_EQ((Numbers{AT(TrFORDATA, Investable), AT(TrFORDATA, Holding), AT(TrFORDATA, BuyVolume),
                     AT(TrFORDATA, SellVolume), AT(TrFORDATA, StatusByte)}),
            (Numbers{2, 6, 10, 14, 18}));
  EXPECT_EQ((Numbers{AT(TrMARDATA, Margin.Buy), AT(TrMARDATA, Margin.Sell), AT(TrMARDATA, Short.Sell),
                     AT(TrMARDATA, Short.Buy), AT(TrMARDATA, Short.Limit)}),
            (Numbers{2, 6, 22, 26, 38}));
  EXPECT_EQ((Numbers{AT(TrALLMARDATA, Margin.Sheets.Buy), AT(TrALLMARDATA, Short.Money.Sell),
                     AT(TrALLMARDATA, Short.Money.Buy), AT(TrALLMARDATA, Short.Sheets.Sell),
                     AT(TrALLMARDATA, Short.Sheets.Balance)}),
            (Numbers{18, 34, 38, 42, 54}));
  EXPECT_EQ((Numbers{AT(TrPQLDATA, LevelCount), AT(TrPQLDATA, LevelPrices), AT(TrPQLDATA, LevelVolumes)}),
            (Numbers{102, 104, 504}));
  EXPECT_EQ(
      (Numbers{AT(TrFUNDDATA, Company.Phone), AT(TrFUNDDATA, Company.ListedDate), AT(TrFUNDDATA, Invest),
               AT(TrFUNDDATA, Holder), AT(TrFUNDDATA, Holder.HoldingRatio[3]), AT(TrFUNDDATA, Profit),
               AT(TrFUNDDATA, Profit.Figures[TrFundProfit::PretaxEarnings][19]), AT(TrFUNDDATA, Asset),
               AT(TrFUNDDATA, Asset.Figures[TrFundAsset::NetAssetValue]), AT(TrFUNDDATA, Income), AT(TrFUNDDATA, Earn),
               AT(TrFUNDDATA, RelProfit), AT(TrFUNDDATA, Meeting), AT(TrFUNDDATA, Meeting.ExpectedCashDividend)}),
      (Numbers{197, 275, 277, 698, 698 + 411 + 12, 1149, 1149 + 361 + 76, 1750, 2671, 2751, 3592, 4193, 4414, 5045}));
#undef AT
}

TEST(ToGenericFile, AFailedChangeLeavesTheObjectAsItWas) {
  const TestFolder folder;
  Files::Save("A", HeaderWords({2, 0}) + Off(10) + Off(20));
  ToGenericFile file(108, "A");
  std::filesystem::permissions(folder.Path("A"), std::filesystem::perms::owner_read);
  EXPECT_FALSE(file.DeleteRecord(10));
  EXPECT_EQ(Keys(file), (Numbers{10, 20}));
  std::filesystem::permissions(folder.Path("A"), std::filesystem::perms::owner_all);
  EXPECT_TRUE(file.DeleteRecord(10));
}

TEST(ToGenericFile, RecordsBehindADamagedCountAreKept) {
  const TestFolder folder;
  const Bytes damaged = HeaderWords({100, 1, 0}, 14) + Bar(10) + Bar(20) + Bar(30);
  Files::Save("A", damaged);
  ToGenericFile file(100, "A");
  EXPECT_TRUE(file.PutRecord(BytesOf(Bar(40))));
  EXPECT_TRUE(file.PutRecord(BytesOf(Bar(50))));
  EXPECT_EQ(Load("A.BAD"), damaged);
  EXPECT_EQ(LogLines(), 1);
}

TEST(ToGenericFile, RepairFindsTheRecordsBehindADamagedPlace) {
  constexpr int kHeader = 14, kSize = sizeof(TrSTKDATA), kCount = 60;
  const auto date = [](int i) { return TGxUnionDate::Encode(2024, 5 + i / 20, 1 + i % 20); };
  Bytes whole = HeaderWords({100, kCount, 0}, kHeader);
  for (int i = 0; i < kCount; ++i) {
    TrSTKDATA bar = Bar(date(i), 100 + static_cast<float>(i) / 8);
    bar.Volume = 5000 - static_cast<float>(i);
    bar.OuterVolume = 0x01020304 + i;
    whole = std::move(whole) + bar;
  }
  const auto start_of = [](int i) { return kHeader + i * kSize; };
  const Bytes older = Bytes() + Bar(date(30), 1);
  const struct {
    const char* what;
    int at, removed;
    Bytes inserted;
    std::vector<std::pair<int, int>> kept;  // first and last record
  } cases[] = {
      {"sound", 0, 0, {}, {{0, 59}}},
      {"cut inside a record", start_of(20) + 5, 100, {}, {{0, 19}, {23, 59}}},
      {"one byte is missing", start_of(20) + 20, 1, {}, {{0, 19}, {21, 59}}},
      {"cut at the beginning, with its header", 0, 60, {}, {{2, 59}}},
      {"cut at the end", start_of(57) + 9, 1000, {}, {{0, 56}}},
      {"bytes too many", start_of(30) + 17, 0, Bytes(7, 0xAB), {{0, 29}, {31, 59}}},
      {"a day twice, of which the last one holds", start_of(30), 0, older, {{0, 59}}},
      {"a block of zeros too many", start_of(30) + 17, 0, Bytes(512), {{0, 29}, {31, 59}}},
      {"a block became zeros", start_of(30) + 17, 512, Bytes(512), {{0, 29}, {44, 59}}},
      {"the beginning became zeros", 0, 64, Bytes(64), {{2, 59}}},
  };
  for (const auto& c : cases) {
    Bytes damaged = whole;
    const auto at = damaged.begin() + c.at;
    damaged.erase(at, at + std::min<std::ptrdiff_t>(c.removed, damaged.end() - at));
    damaged.insert(damaged.begin() + c.at, c.inserted.begin(), c.inserted.end());
    Files::Save("A", damaged);
    EXPECT_TRUE(ToGenericFile(100, "A").Repair(TGxUnionDate::IsValidDate)) << c.what;

    Bytes expected;
    for (const auto& [first, last] : c.kept)
      expected.insert(expected.end(), whole.begin() + start_of(first), whole.begin() + start_of(last + 1));
    const Bytes repaired = Load("A");
    EXPECT_TRUE(std::ranges::equal(std::span(repaired).subspan(kHeader), expected)) << c.what;
    EXPECT_EQ(ToGenericFile(100, "A").Count(), std::ssize(expected) / kSize) << c.what;
    const bool kept_whole = Load("A.BAD") == damaged;
    EXPECT_EQ(kept_whole, damaged != whole) << c.what;
    Files::Delete("A.BAD");
  }
}
