#include "records/service/operations.h"

#include "foundation/values/TGxVAR.h"
#include "records/service/IFiles.h"

namespace razo {
namespace {

template <class Record>
std::optional<Record> CallFor(IFiles& files, Operation operation, const Bytes& arguments = {}) {
  return Unpack<Record>(Call(files, operation, arguments).value_or(Bytes()));
}
bool Send(IFiles& files, Operation operation, std::string_view argument) {
  return Call(files, operation, ToBig5(argument)).has_value();
}
void Append(Bytes& to, std::span<const std::uint8_t> bytes) { to.insert(to.end(), bytes.begin(), bytes.end()); }

}  // namespace

DateTime TimeOf(double days) { return days == 0 ? kNoDateTime : Clock::FromDayNumber(days); }

Bytes Pack(const PriceVolume& levels) {
  Bytes bytes = levels.flags;
  Append(bytes, TGxVAR::SinglesToVariant(levels.prices));
  Append(bytes, TGxVAR::SinglesToVariant(levels.volumes));
  return bytes;
}

std::optional<Bytes> Call(IFiles& files, Operation operation, const Bytes& arguments) {
  Bytes result;
  bool ok = false;
  if (files.RAZO_OP(operation, arguments, result, ok) != kDone || !ok) return {};
  return result;
}

std::optional<std::string> CallText(IFiles& files, Operation operation, std::string_view argument) {
  const auto result = Call(files, operation, ToBig5(argument));
  if (!result) return {};
  return FromBig5(*result);
}

std::string DisplayName(IFiles& files, std::string_view id) { return CallText(files, kDisplayName, id).value_or(""); }

std::vector<TrStkInfoRec> StockInfo(IFiles& files) {
  return TGxVAR::FromVariant<TrStkInfoRec>(Call(files, kStockInfo, ToBig5("-1")).value_or(Bytes()));
}

std::optional<std::uint64_t> MarketStamp(IFiles& files) {
  return Unpack<std::uint64_t>(Call(files, kMarketStamp, {}).value_or(Bytes()));
}

std::optional<std::uint64_t> HistoryStamp(IFiles& files, std::string_view id) {
  return Unpack<std::uint64_t>(Call(files, kHistoryStamp, ToBig5(id)).value_or(Bytes()));
}

std::optional<TrBrokerDay> BrokerDay(IFiles& files, std::string_view id, TrDateW date) {
  return CallFor<TrBrokerDay>(files, kBrokerDay, ToBig5(Format("%s,%d", id, date)));
}

PriceVolume TodayPriceVolume(IFiles& files, std::string_view id) {
  const Bytes bytes = Call(files, kTodayPriceVolume, ToBig5(id)).value_or(Bytes());
  const std::ptrdiff_t levels = std::ssize(bytes) / 9;
  const auto prices = bytes.begin() + levels, volumes = prices + 4 * levels;
  return {Bytes(bytes.begin(), prices), TGxVAR::VariantToSingles(Bytes(prices, volumes)),
          TGxVAR::VariantToSingles(Bytes(volumes, volumes + 4 * levels))};
}

std::optional<std::string> DocumentText(IFiles& files, std::string_view name) {
  return CallText(files, kDocumentText, name);
}

bool SetDecoding(IFiles& files, bool on) { return Send(files, kSetDecoding, on ? "1" : "0"); }
bool SuspendWarnings(IFiles& files, bool suspended) { return Send(files, kSuspendWarnings, suspended ? "1" : "0"); }
bool ShutDown(IFiles& files) { return Send(files, kShutDown, ""); }

bool SetConnectionFlag(IFiles& files, int connection, bool up) {
  TrConnectionFlag flag{};
  flag.Connection = connection, flag.Up = up;
  return Call(files, kSetConnectionFlag, Pack(flag)).has_value();
}

bool RequestStockLists(IFiles& files) { return Send(files, kRequestStockLists, "-1"); }
bool SetResendLevel(IFiles& files, int queued) { return Send(files, kSetResendLevel, std::to_string(queued)); }

std::optional<int> DeliverBytes(IFiles& files, int connection, std::span<const std::uint8_t> bytes) {
  Bytes arguments = Pack(connection);
  Append(arguments, bytes);
  const auto taken = CallFor<I32>(files, kDeliverBytes, arguments);
  if (!taken) return {};
  return int{*taken};
}

int UndecodedBytes(IFiles& files, int connection) {
  return CallFor<I32>(files, kUndecodedBytes, Pack(connection)).value_or(I32{});
}

Bytes TakeResendCommands(IFiles& files, int most_bytes) {
  return Call(files, kTakeResendCommands, Pack(most_bytes)).value_or(Bytes());
}

std::string TakeEvents(IFiles& files, std::string_view keys) { return CallText(files, kTakeEvents, keys).value_or(""); }

std::optional<TrDecodeStatus> DecodeStatus(IFiles& files) { return CallFor<TrDecodeStatus>(files, kDecodeStatus); }

}  // namespace razo
