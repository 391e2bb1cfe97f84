#include "records/files/ToIDedFile.h"

#include <gtest/gtest.h>

#include "foundation/files/Files.h"
#include "records/files/ToKOVA_File.h"
#include "records/layouts/list_records.h"
#include "records/lists/ToNdxIdLstFile.h"
#include "records/record_files.h"

namespace {

Bytes Names(std::initializer_list<const char*> ids) {
  Bytes bytes;
  for (const char* id : ids) {
    TrStkNameSrtFile record{};
    record.StockID.set(id);
    bytes = bytes + record;
  }
  return bytes;
}
template <class Record>
Record FirstOf(const ToIDedFile& file) {
  return *file.Record<Record>(0);
}

}  // namespace

TEST(ToIDedFile, FindsByIdentifier) {
  const ToIDedFile file(3, Names({"2330", "1101b", "0050"}));
  EXPECT_EQ(file.IndexOfId("1101B"), 1) << "letter case does not matter";
  EXPECT_EQ(file.IndexOfKey("1101B"), 1);
  EXPECT_EQ(file.IndexOfKey("2330"), 2) << "identifier order";
  EXPECT_EQ(file.IndexOfId("2330"), 0) << "file order";
  EXPECT_EQ(file.FindRecord("9999"), nullptr);
  EXPECT_EQ(file.RecordAtKeyIndex(0), file.Record(2));
  EXPECT_EQ(file.RecordAtKeyIndex(3), nullptr);

  const ToIDedFile brokers(3, Names({"921A", "921a", "920F", "921B"}));
  for (int i = 0; const char* id : {"921A", "921a", "920F"}) EXPECT_EQ(brokers.IndexOfId(id), i++) << id;
  EXPECT_EQ(brokers.IndexOfId("920f"), 2);
}

TEST(ToIDedFile, AFileOfAnotherSizeIsEmpty) {
  EXPECT_EQ(ToIDedFile(3, Names({"2330"}) + std::uint8_t{1}).Count(), 0);
  EXPECT_EQ(ToIDedFile(7, Bytes(45, 'A')).Count(), 2) << "the lists of closed brokers may end in part of a record";
  // A count beyond the records would answer other securities.
  const Bytes one = HeaderWords({0, 2}) + TrRealStkE26File{};
  EXPECT_EQ(ToIDedFile(24, one).Count(), 0);
  EXPECT_EQ(ToGenericFile(24, one).Record(1), nullptr);
}

TEST(ToIDedFile, TextLists) {
  const auto save = [](std::string_view text) { Files::Save("LIST.TXT", ToBig5(text)); };

  save(
      "三 items only\r\nTXF  台指期 1 2 A 256 x B 4 10\r\nTXF a 1 2 A 3 4 B 5 6 7\r\n\"M XF\" \"小 台\" 1 2 A 3 4 B 5 "
      "7\r\n");
  const ToFutureAllFile futures("LIST.TXT");
  ASSERT_EQ(futures.Count(), 2) << "lines of another shape are left out";
  const auto future = FirstOf<TrFutureAll>(futures);
  EXPECT_EQ(future.FutureName.str(), "台指期");
  EXPECT_EQ((std::vector<int>{future.Item3, future.Item6, future.Item7, future.ScaleCode}),
            (std::vector<int>{1, 0, 255, 2}));
  EXPECT_EQ(futures.IndexOfId("m xf"), 1);

  save("TXFABC 台指期貨 999 more\nTE 電子\nTF 金融 ?");
  const ToFutureCodFile codes("LIST.TXT");
  ASSERT_EQ(codes.Count(), 2);
  EXPECT_EQ(codes.IndexOfId("TXF"), 0) << "cut to three characters";
  EXPECT_EQ(codes.Record<TrFutureCod>(0)->ProductNo, 231);
  EXPECT_EQ(codes.Record<TrFutureCod>(1)->ProductNo, 255);

  save("1020 7 合作金庫 合庫\r\n1021  7 x\r\n1022 7 x\r\n");
  const ToBrokerFndFile brokers("LIST.TXT");
  ASSERT_EQ(brokers.Count(), 2) << "two blanks have an item between them";
  EXPECT_EQ(FirstOf<TrBrkFnd>(brokers).LongText.str(), "合作金庫");
}

TEST(ToNdxIdLstFile, BuiltInList) {
  Files::Save("NDXID.LST", ToBig5("20200101\r\n0000=old,1\r\n"));
  const ToNdxIdLstFile file("NDXID.LST");
  EXPECT_EQ(file.Count(), 95) << "the old version was replaced";
  const struct {
    const char *id, *shown;
  } cases[] = {{"0000", "加權指數"}, {"011000", "(01)水泥工業"}, {"9615", "臺灣50指數"}, {"321000", "(32)文化創意"},
               {"1001", "上海"},     {"999996", "(77)公司債"},   {"9616", "臺灣中型10"}};
  for (const auto& c : cases) EXPECT_EQ(file.DisplayNameAt(file.IndexOfId(c.id)), c.shown) << c.id;
  EXPECT_EQ(file.DisplayNameOf("01"), "(01)水泥工業");
  EXPECT_EQ(file.DisplayNameOf("zz"), "");

  const auto* missing_items = reinterpret_cast<const TrNdxIdLst*>(file.FindRecord("321000"));
  EXPECT_EQ(missing_items->ProductNo, 255);
  EXPECT_EQ(missing_items->SortValue, -1);

  TrNdxIdLst* record;
  int over_the_counter = 0;
  for (int i = 0; i < file.Count(); ++i)
    over_the_counter += file.GetRecordIfMarket(i, std::bitset<256>().set(2).set(102), record);
  EXPECT_EQ(over_the_counter, 23);
  EXPECT_FALSE(file.GetRecordIfMarket(95, {}, record));
}

TEST(ToNdxIdLstFile, TheUsersEditsStay) {
  const std::string text = "20240531\r\nno code\r\n=x,1\r\n7777=我的,3,\"\",\"\"\r\n7777=另一個,4\r\n";
  Files::Save("NDXID.LST", ToBig5(text));
  const ToNdxIdLstFile file("NDXID.LST");
  ASSERT_EQ(file.Count(), 2);
  EXPECT_EQ(file.DisplayNameAt(1), "我的") << "the first line with a code holds";
  Bytes stored;
  Files::Load("NDXID.LST", stored);
  EXPECT_EQ(FromBig5(stored), text);
}

TEST(ToKOVA_File, SortsByColumn) {
  const auto record = [](const char* id, float v, int market) {
    TrKovaFile r{};
    r.Info.Code.set(id);
    r.Info.Market = static_cast<std::uint8_t>(market);
    r.Values[5] = v;
    return r;
  };
  Bytes content(2140);
  EXPECT_EQ(ToKOVA_File(content).Count(), 0);
  content = content + record("123456", 2.5f, 0) + record("B", -1, 4) + record("C", 0, 3) + record("D", kNoValue, 2) +
            record("E", 0.001f, 1) + record("A", -1, 5);
  ToKOVA_File file(content);
  const struct {
    const char* what;
    int column;
    std::string order;
  } cases[] = {
      {"missing first, ties by identifier", 5, "D A B C E 123456"},
      {"from the top, missing last", 3005, "123456 E C A B D"},
      {"by market", 3000, "123456 E D C B A"},
      {"any other column: by identifier", 3001, "123456 A B C D E"},
  };
  for (const auto& c : cases) EXPECT_EQ(file.KeysText(c.column, 99), Replace(c.order, " ", "\r\n") + "\r\n") << c.what;
  EXPECT_EQ(file.KeysText(5, 2), "D\r\nA\r\n");

  file.SortBy(0x1000000 + 5);
  EXPECT_EQ(file.RecordBySortIndex(0), file.FindRecord("123456")) << "descending";
  EXPECT_EQ(file.RecordBySortIndex(6), nullptr);
}
