#pragma once
// The numbered operations of IFiles::RAZO_OP: their names, the shapes of their bytes, and for the ones that the program
// uses a typed call. Texts travel as Big5, numbers little-endian. An operation that is refused answers false.
#include <optional>

#include "foundation/time/TGxUnionDate.h"
#include "records/layouts/history_records.h"
#include "records/layouts/list_records.h"

struct IFiles;

namespace razo {

enum Operation : int {     // argument -> result
  kSetClearTime = 2,       // "hhmm"
  kDisplayName = 3,        // id -> text
  kRequestStockLists = 5,  // a leading byte as text, "-1" for all
  kRebuildStockLists = 7,
  kDisableParts = 13,      // a text that names DISABLE_011111 or DISABLE_FUTURE
  kSetLeadingSet = 14,     // comma list of bytes
  kBrokerDay = 20,         // "id,date word" -> TrBrokerDay
  kSetDecoding = 21,       // "0" off, else on
  kTodayPriceVolume = 22,  // id -> PriceVolume
  kStockInfo = 23,         // "-1" -> TrStkInfoRec of every security
  kClearSecurity = 50,     // id
  kSeriesCount = 51,       // "0" to "5" -> I32
  kSetResendLevel = 52,    // a number as text
  kSaveStores = 54,
  kBackupStores = 55,  // how many backups to keep, as text
  kNewResendRequests = 56,
  kDecodeThreadCounts = 57,  // -> four I32
  kResendState = 58,         // -> "idle,commands"
  kShutDown = 60,
  kSuspendWarnings = 70,  // "1" suspends, else resumes
  kDecodeStatus = 90,     // -> TrDecodeStatus
  kEndDecodeThreads = 91,
  kRefreshLiveBars = 100,  // id
  kHistoryStamp = 101,     // id -> eight bytes
  kMarketStamp = 102,      // -> eight bytes
  kFormulaTable = 103,     // FormulaTable -> singles, the rows one after the other

  // Subscriptions: refused until the raw data have been loaded (kReloadRawData).
  kCheckSubscriptions = 1000,  // comma list of ids -> hits, a line each
  kQueryTicks = 1002,          // "id,from,to" -> text
  kCheckWarnList = 1010,
  kNormalizeCriterion = 1011,
  kCriterionKey = 1012,
  kSaveSubscribedStocks = 1013,
  kSaveCriteria = 1014,
  kCheckIdList = 1015,
  kCalcSubscriptions = 1016,
  kWashSubscriptions = 1017,

  kMeetingTexts = 2000,        // id -> a line each
  kFirstRealDataText = 10000,  // up to the last, without the three between: argument text -> text
  kOptionContracts = 10015,
  kForexText = 10016,          // item
  kIntlIndexTickText = 10017,  // "item,from,to"
  kLastRealDataText = 10037,
  kFutureInfo = 10100,
  kFindFuture = 10101,
  kOptionInfo = 10102,
  kFindOption = 10103,
  kStopWarnings = 11000,

  kSetConnectionFlag = 30000,   // TrConnectionFlag
  kGetConnectionFlag = 30001,   // I32 connection -> a byte
  kDeliverBytes = 30002,        // I32 connection, the bytes -> I32
  kDecodeNow = 30003,           // as kDeliverBytes, but decoded before the call returns: for replaying a day
  kTakeResendCommands = 30004,  // I32 most bytes -> whole packets
  kUndecodedBytes = 30006,      // I32 connection -> I32
  kTakeEvents = 30010,          // subscription keys -> event lines
  kDocumentText = 40000,        // file name -> text
  kReloadRawData = 90000,       // the flags of IFiles::ReloadRawData
};

struct TrConnectionFlag {
  I32 Connection;  // 0 real time, 1 backfill
  std::uint8_t Up;
};
static_assert(sizeof(TrConnectionFlag) == 5);

struct TrBrokerDay {  // item i of the record is what broker i traded
  FixedText<6> BrokerIDs[250];
  TrBRKDATA Day;
};
static_assert(sizeof(TrBrokerDay) == 3502);

struct TrDecodeStatus {
  struct TrConnection {  // zeros: it has no decode thread
    F64 LastGoodPacket;  // days since 1899-12-30, see TimeOf
    I32 HeldBytes;
  } Connections[4];
  std::uint8_t ClearingMarket;
};
static_assert(sizeof(TrDecodeStatus) == 49);
DateTime TimeOf(double days);  // 0 is kNoDateTime

struct PriceVolume {  // the three go together; packed one after the other
  Bytes flags;
  TArrayOfSingle prices, volumes;
};
Bytes Pack(const PriceVolume& levels);

struct FormulaTable {  // what each formula gives for each security at that date
  int period = 0;
  PackedDateTime date = 0;
  std::string tag;  // as of IKovadata::GetFormulaValues, without the requester
  TArrayOfString ids, formulas;
};
Bytes Pack(const FormulaTable& table);
std::optional<FormulaTable> UnpackFormulaTable(std::string_view text);

template <class Record>
Bytes Pack(const Record& record) {
  return Bytes(BytesOf(record).begin(), BytesOf(record).end());
}
inline Bytes Pack(int number) { return Pack(I32{} = number); }
template <class Record>
std::optional<Record> Unpack(std::span<const std::uint8_t> bytes) {  // from their start; none: they are too few
  if (bytes.size() < sizeof(Record)) return {};
  Record record;
  std::memcpy(&record, bytes.data(), sizeof record);
  return record;
}

// The caller's side. Nothing, false or an empty answer: the operation was refused, failed or had no data.
std::optional<Bytes> Call(IFiles& files, Operation operation, const Bytes& arguments = {});
std::optional<std::string> CallText(IFiles& files, Operation operation, std::string_view argument = {});

std::string DisplayName(IFiles& files, std::string_view id);
std::vector<TrStkInfoRec> StockInfo(IFiles& files);
std::optional<TrBrokerDay> BrokerDay(IFiles& files, std::string_view id, TrDateW date);
PriceVolume TodayPriceVolume(IFiles& files, std::string_view id);
// Another number whenever the stored data have changed that the lines of this security are calculated from.
std::optional<std::uint64_t> HistoryStamp(IFiles& files, std::string_view id);
std::optional<std::uint64_t> MarketStamp(IFiles& files);  // of all securities, for a look at all their files
TArrayOfSingle ValuesOf(IFiles& files, const FormulaTable& table);
std::optional<std::string> DocumentText(IFiles& files, std::string_view name);

bool SetDecoding(IFiles& files, bool on);
bool SuspendWarnings(IFiles& files, bool suspended);
bool ShutDown(IFiles& files);

bool SetConnectionFlag(IFiles& files, int connection, bool up);
bool RequestStockLists(IFiles& files);
bool SetResendLevel(IFiles& files, int queued);
// Below 0: nothing was taken, offer the bytes again. Nothing: the service has no feed, drop them.
std::optional<int> DeliverBytes(IFiles& files, int connection, std::span<const std::uint8_t> bytes);
int UndecodedBytes(IFiles& files, int connection);
Bytes TakeResendCommands(IFiles& files, int most_bytes);
std::string TakeEvents(IFiles& files, std::string_view keys);
std::optional<TrDecodeStatus> DecodeStatus(IFiles& files);

}  // namespace razo
