#pragma once
// What is known of each kind of record file, in one table. Types below 100 are system lists, 100 to 117 the history
// of a security or of the market, 201 the cached results of screens.
#include <memory>
#include <string>
#include <string_view>

#include "foundation/Series.h"

class IGenericFileRec;

namespace file_type {
enum : int {
  kCapitals = 1,
  kNames,
  kShortNames,
  kBrokers,
  kDealers,
  kBrokerProfiles,
  kClosedBrokers,
  kClosedDealers,
  kOutstanding,
  kSettings = 15,
  kDefaultNames,
  kFutures = 20,
  kFutureProducts,
  kIndexMembers,
  kDelisted,
  kFeedSecurities,
  kSecurities,  // the feed's and the named ones, without the delisted
  kEmergingStocks,
  kIndices,

  kBars = 100,
  kForeignTrades,
  kEachBroker,
  kEachDealer,
  kDealerTrades,
  kMarketMargin,
  kMargin,
  kMainForce,
  kDayTrades,
  kBrokerCounts,
  kCustody,
  kPriceVolume,
  kCompany,
  kSheets,
  kUpDown,
  kFiveMinuteBars,
  kTrustTrades,
  kOneMinuteBars,

  kValues = 200,  // of the calculation side
  kScreenResult,
};
}  // namespace file_type

struct FileType {
  enum HeaderKind {
    Plain,    // no header, or one that the container leaves alone
    Limited,  // limit, count, ring head, 8 unused bytes
    Ring,     // count, ring head
    Checked,  // check word, count
  };
  int type;
  std::string_view name;  // of a system list, below the data root
  HeaderKind header;
  int header_size, record_size;
  int id_length = 0;        // of a system list: the leading bytes that identify a record
  bool check_size = false;  // a file of another size than its records need counts as empty
  // What the bytes of the file become in memory, for types that aren't kept as they are on disk.
  Bytes (*convert)(const std::string& name, Bytes file) = nullptr;
  // The object through which others read a record.
  std::shared_ptr<IGenericFileRec> (*make_record)(std::shared_ptr<const std::uint8_t> record) = nullptr;

  bool Dated() const { return header == Limited || header == Ring; }
};

const FileType& FindFileType(int type);  // of a type that does not exist: number 0, no name and no records
int HeaderSizeOfType(int type);          // 0: none
int RecordSizeOfType(int type);          // 0: the creator of the file gives it
bool IsDatedType(int type);
std::string FileNameOfType(int type);  // with the data root; "" without a name
