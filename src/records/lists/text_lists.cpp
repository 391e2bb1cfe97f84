#include "records/lists/text_lists.h"

#include "foundation/files/damaged_files.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/StringList.h"
#include "records/files/ToGenericFile.h"
#include "records/layouts/list_records.h"

namespace {

constexpr std::string_view kNdxIdVersion = "20240531";
constexpr std::string_view kNdxIdText =
#include "records/lists/index_ids.inc"
    ;

std::uint8_t LowByte(std::string_view item, int otherwise) {
  return static_cast<std::uint8_t>(ParseInt(item, otherwise));
}

// Items between blanks; one in double quotes keeps its blanks.
TArrayOfString Items(std::string_view line) {
  TArrayOfString items;
  for (std::size_t i = 0; i < line.size();) {
    const bool quoted = line[i] == '"';
    if (quoted) ++i;
    const std::size_t end = std::min(line.size(), line.find(quoted ? '"' : ' ', i));
    if (std::string item = Trim(line.substr(i, end - i)); !item.empty()) items.push_back(std::move(item));
    i = end + 1;
  }
  return items;
}

// `fill` answers a record, or none for a line of another shape.
template <class Fill>
Bytes RecordOfEachLine(const std::string& name, const Bytes& text, Fill fill) {
  if (!name.empty()) damaged_files::CheckText(name, text);
  StringList lines;
  lines.SetText(FromBig5(text));
  Bytes records;
  for (const auto& [line, object] : lines)
    if (const auto record = fill(line)) {
      const auto bytes = BytesOf(*record);
      records.insert(records.end(), bytes.begin(), bytes.end());
    }
  return records;
}

}  // namespace

Bytes BrokerFndRecords(const std::string& name, Bytes text) {
  return RecordOfEachLine(name, text, [](const std::string& line) -> std::optional<TrBrkFnd> {
    const TArrayOfString items = Split(line, " ");
    if (items.size() != 4) return {};
    TrBrkFnd record{};
    record.BrokerID.set(Trim(items[0]));
    if (!Trim(items[0]).empty()) record.Number = LowByte(items[1], 0);
    record.LongText.set(Trim(items[2]));
    record.ShortText.set(Trim(items[3]));
    return record;
  });
}

Bytes FutureAllRecords(const std::string& name, Bytes text) {
  return RecordOfEachLine(name, text, [](const std::string& line) -> std::optional<TrFutureAll> {
    const TArrayOfString items = Items(line);
    if (items.size() != 10) return {};
    TrFutureAll record{};
    record.FutureID.set(items[0]);
    record.FutureName.set(items[1]);
    record.Item3 = LowByte(items[2], 255);
    record.Item4 = LowByte(items[3], 255);
    record.Item5Text.set(items[4]);
    record.Item6 = LowByte(items[5], 255);
    record.Item7 = LowByte(items[6], 255);
    record.Item8Text.set(items[7]);
    record.Item9 = LowByte(items[8], 255);
    record.ScaleCode = items[9] == "1" ? 3 : items[9] == "10" ? 2 : items[9] == "100" ? 1 : 0;
    return record;
  });
}

Bytes FutureCodRecords(const std::string& name, Bytes text) {
  return RecordOfEachLine(name, text, [](const std::string& line) -> std::optional<TrFutureCod> {
    const TArrayOfString items = Items(line);
    if (items.size() < 3) return {};
    TrFutureCod record{};
    record.ProductCode.set(items[0]);
    record.ProductName.set(items[1]);
    record.ProductNo = LowByte(items[2], 255);
    return record;
  });
}

Bytes NdxIdRecords(const std::string& name, Bytes) {
  StringList lines;
  if (!name.empty()) TGxU::LoadVersionedText(lines, name, kNdxIdText, kNdxIdVersion);
  Bytes records;
  for (int i = 0; i < lines.Count(); ++i) {
    const std::string code = Trim(lines.Name(i));
    StringList items;
    if (!code.empty()) items.SetCommaText(lines.Value(lines.Name(i)));  // of the first line with that code
    if (items.Empty()) continue;
    const auto item = [&](int k, std::string_view otherwise) {
      return k <= items.Count() ? Trim(items[k - 1]) : std::string(otherwise);
    };
    TrNdxIdLst record{};
    record.TypeID.set(code);
    record.TypeName.set(item(1, ""));
    record.Market = LowByte(item(2, ""), 255);
    record.ShortName.set(item(3, item(1, "")));
    record.Shortcut.set(item(4, code));
    record.ExchangeCode.set(item(5, ""));
    record.ProductNo = LowByte(item(6, ""), 255);
    record.SortValue = ParseInt(item(7, ""), -1);
    const auto bytes = BytesOf(record);
    records.insert(records.end(), bytes.begin(), bytes.end());
  }
  return records;
}
