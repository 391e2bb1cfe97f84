#pragma once
// The small sample market in a folder of its own, which is the data root while it lives. The clock stands at 10:00 of
// the played day.
#include "calc_manager/stored/history_names.h"
#include "foundation/files/TGxPATH.h"
#include "records/files/ToDatedFile.h"
#include "sample/folder/folder.h"
#include "sample/market/trades.h"
#include "support/Lines.h"
#include "support/TestFolder.h"

class StoredMarket {
 public:
  explicit StoredMarket(const sample::Market& of = sample::SmallMarket()) : market(of) {
    sample::WriteFolder(market, folder.Path());
    sample::BeginDay(market, folder.Path());
    TGxPATH::SetMainPath("");
    Clock::Set(TGxUnionDate::WordToDateTime(market.Today()) + std::chrono::seconds(sample::At(10, 0)));
  }
  ~StoredMarket() {
    TGxPATH::SetMainPath("");
    TGxPATH::SetProgramFolder("");
    Clock::UseSystem();
  }

  PackedDateTime DayAgo(int days) const { return PackedDateTime{market.Dates().rbegin()[days]} << 16; }  // 0: the last
  const TrSTKDATA& BarAgo(std::string_view id, int bars) const { return market[id].days.rbegin()[bars]; }
  static std::string Log() { return LinesOf("EXCEPT.ERR").Text(); }

  template <class Record>
  static std::vector<Record> Stored(HistoryKind kind, std::string_view id) {
    const ToDatedFile file(kind.type, history::FileName(kind, id));
    std::vector<Record> records;
    for (const Record& record : file.Records<Record>()) records.push_back(record);
    return records;
  }
  // As the downloader would: the records as they are given, behind a header that counts them.
  template <class Record>
  static void Store(HistoryKind kind, std::string_view id, const std::vector<Record>& records) {
    Bytes bytes(static_cast<std::size_t>(HeaderSizeOfType(kind.type)));
    auto* header = reinterpret_cast<U16*>(bytes.data());
    header[0] = static_cast<std::uint16_t>(records.size());
    if (kind.type == history::kDayBars.type) header[1] = header[0];
    for (const Record& record : records) bytes.insert(bytes.end(), BytesOf(record).begin(), BytesOf(record).end());
    Files::Rewrite(history::FileName(kind, id), bytes);
  }

  const sample::Market& market;
  const TestFolder folder;
};
