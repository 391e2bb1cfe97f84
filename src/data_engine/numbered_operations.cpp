#include "data_engine/numbered_operations.h"

#include "data_engine/DataService.h"
#include "data_engine/documents.h"
#include "data_engine/history_queries.h"
#include "data_engine/service_settings.h"
#include "data_engine/subscriptions/ToSubsMgr.h"
#include "feed/ToKernel.h"
#include "foundation/text/delimited_text.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/TGxVAR.h"
#include "records/service/operations.h"

namespace {

using namespace razo;
using Result = std::optional<Bytes>;

const Result kRefused, kCarriedOut = Bytes();

Result IfAny(Bytes bytes) { return bytes.empty() ? kRefused : Result(std::move(bytes)); }
Result IfAny(std::string_view text) { return IfAny(ToBig5(text)); }

std::string Item(std::string_view comma_text, std::size_t i) {
  const TArrayOfString items = Split(comma_text, ",");
  return i < items.size() ? Trim(items[i]) : "";
}

// The connections to the hosts: arguments that are bytes, and work that is done many times a second.
Result OfConnections(DataService& service, int operation, const Bytes& arguments) {
  const std::optional<I32> number = Unpack<I32>(arguments);
  if (!number) return kRefused;
  const std::span<const std::uint8_t> rest = std::span(arguments).subspan(sizeof(I32));
  ToShareMem& exchange = service.Exchange();
  ToKernel* kernel = service.Kernel();
  switch (operation) {
    case kSetConnectionFlag:
      if (rest.empty()) return kRefused;
      return exchange.SetFlag(*number, rest[0] != 0), kCarriedOut;
    case kGetConnectionFlag:
      return Bytes{exchange.GetFlag(*number)};
    case kDeliverBytes:
      if (!kernel || rest.empty()) return kRefused;
      return Pack(kernel->WriteToDecodeBuff(*number, rest));
    case kDecodeNow:
      if (!kernel) return kRefused;
      return kernel->DecodeNow(*number, rest), kCarriedOut;
    case kTakeResendCommands:
      return exchange.doReadResendCmdBuffer(*number);
    case kUndecodedBytes:
      return kernel ? Pack(kernel->GetDecodeBuffCount(*number)) : kRefused;
    case kTakeEvents:
      return rest.empty() ? kRefused : ToBig5(exchange.doReadEvent(FromBig5(arguments)));
    default:
      return kRefused;
  }
}

Result OfSubscriptions(ToSubsMgr& subscriptions, ToKernel& kernel, int operation, const std::string& text) {
  switch (operation) {
    case kCheckSubscriptions:
      return IfAny(Join(subscriptions.DoCheckWarn(SplitDelimited(text, ',')), "\r\n"));
    case kQueryTicks:
      return IfAny(kernel.QueryTicks(Item(text, 0), Item(text, 1), Item(text, 2)));
    case kCheckWarnList:
      return IfAny(subscriptions.GetCheckWarnList());
    case kNormalizeCriterion:
    case kCriterionKey:
      return IfAny(NormalizeCri(text));
    case kSaveSubscribedStocks:
      return kernel.SaveSubscribeCri(ParseInt(text, 1)), kCarriedOut;
    case kSaveCriteria:
      return subscriptions.SaveCriList(), kCarriedOut;
    case kCheckIdList:
      return subscriptions.GetCheckIdList(), kCarriedOut;
    case kCalcSubscriptions:
      return subscriptions.ProcessSubsCalcPeriod(ToSubsMgr::Pass::kDue), kCarriedOut;
    case kWashSubscriptions:
      return subscriptions.ProcessSubsCalcPeriod(ToSubsMgr::Pass::kWash), kCarriedOut;
    default:
      return kRefused;
  }
}

Result OfKernel(DataService& service, ToKernel& kernel, int operation, const std::string& text) {
  switch (operation) {
    case kSetClearTime:
      return kernel.SetClearMktTime(ParseInt(text, 825)), kCarriedOut;
    case kRequestStockLists:
      return kernel.RequestAllLeading(ParseInt(text, 0)), kCarriedOut;
    case kRebuildStockLists:
      kernel.DO_CREATE_STOCKLIST();
      if (service.RawData()) service.RawData()->Drop();
      return kCarriedOut;
    case kDisableParts:
      if (TGxU::ContainsTextCI(text, "DISABLE_011111")) service.DisableRankings();
      if (TGxU::ContainsTextCI(text, "DISABLE_FUTURE")) kernel.DisableFutures();
      return kCarriedOut;
    case kSetLeadingSet:
      return kernel.SetLeadingSet(ParseLeadingSet(text)), kCarriedOut;
    case kSetDecoding:
      return kernel.SetDecodeEnabled(text != "0"), kCarriedOut;
    case kTodayPriceVolume: {
      const auto levels = kernel.GetStkPqlPrcQty(text);
      return levels ? IfAny(Pack(PriceVolume{levels->Flags, levels->Prices, levels->Quantities})) : kRefused;
    }
    case kClearSecurity:
      kernel.ClearOneSecu(text);
      if (!text.empty()) service.Calculations().Store().Drop(text);
      return kCarriedOut;
    case kSeriesCount:
      return Pack(kernel.GetSeriesCount(ParseInt(text, 0)));
    case kSetResendLevel:
      return kernel.SetBackgroundResendLevel(ParseInt(text, 0)), kCarriedOut;
    case kSaveStores:
      return kernel.SaveAllStores(), kCarriedOut;
    case kBackupStores:
      return kernel.BackupKVREAL(ParseInt(text, 30)), kCarriedOut;
    case kNewResendRequests:
      return kernel.NewResendRequestList(), kCarriedOut;
    case kDecodeThreadCounts: {
      const auto counts = kernel.GetDecodeThrdCounts();
      return TGxVAR::IntegersToVariant({counts.begin(), counts.end()});
    }
    case kResendState:
      return ToBig5(Format("%d,%d", service.Exchange().IsResendIdle(), kernel.GetRsndCmdCount()));
    case kDecodeStatus:
      return Pack(kernel.GetDecodeStatus());
    case kEndDecodeThreads:
      for (int connection = 0; connection < kConnections; ++connection) kernel.TerminateDCodeThrd(connection);
      return kCarriedOut;
    case kOptionContracts:
      return IfAny(kernel.GetOptContractList());
    case kForexText:
      return IfAny(kernel.GetForexRecText(text));
    case kIntlIndexTickText:
      return IfAny(kernel.GetIntlIndexTickText(text));
    case kFutureInfo:
      return IfAny(kernel.GetFutContractInfo(text));
    case kFindFuture:
      return IfAny(kernel.FindFutIdByKeys(text));
    case kOptionInfo:
      return IfAny(kernel.GetOptContractInfo(text));
    case kFindOption:
      return IfAny(kernel.FindOptIdByKeys(text));
  }
  const bool real_data = operation >= kFirstRealDataText && operation <= kLastRealDataText;
  return real_data ? IfAny(kernel.GetRealData_A_TO_Z(operation, text)) : kRefused;
}

}  // namespace

Result RunOperation(DataService& service, int operation, const Bytes& arguments) {
  if (operation >= kSetConnectionFlag && operation <= kTakeEvents) return OfConnections(service, operation, arguments);
  const std::string text = Trim(FromBig5(arguments));
  if (operation >= kCheckSubscriptions && operation <= kWashSubscriptions) {
    ToSubsMgr* subscriptions = service.Subscriptions();
    return subscriptions ? OfSubscriptions(*subscriptions, *service.Kernel(), operation, text) : kRefused;
  }
  switch (operation) {
    case kDisplayName:
      return IfAny(service.Sources().lists.DisplayName(text));
    case kBrokerDay:
      return IfAny(GetBrokerDay(service, Item(text, 0), static_cast<TrDateW>(ParseInt(Item(text, 1), 0))));
    case kStockInfo:
      return IfAny(TGxVAR::ToVariant(*service.Sources().lists.GetStkInfoRecs()));
    case kShutDown:
      return service.ShutDown(), kCarriedOut;
    case kSuspendWarnings:
      return service.SuspendWarnings(text == "1"), kCarriedOut;
    case kStopWarnings:
      return service.Warnings().Pending().StopWorker(), kCarriedOut;
    case kRefreshLiveBars:
      return service.RawData() ? (service.RefreshBars(Item(text, 0)), kCarriedOut) : kRefused;
    case kHistoryStamp:
      return Pack(Le<std::uint64_t>{} = service.HistoryStamp(text));
    case kMarketStamp:
      return Pack(Le<std::uint64_t>{} = service.MarketStamp());
    case kFormulaTable: {
      const auto table = UnpackFormulaTable(text);
      if (!table) return kRefused;
      return IfAny(TGxVAR::SinglesToVariant(service.Calculations().GetFormulaTable(
          table->ids, table->formulas, table->period, {table->date, table->date}, table->tag)));
    }
    case kMeetingTexts:
      return IfAny(GetMeetingTexts(service, text));
    case kDocumentText: {
      const std::string path = documents::GetDocFilePath(text);
      return path.empty() ? kRefused : documents::Content(path);
    }
    case kReloadRawData:
      return service.ReloadRawData(text), kCarriedOut;
    default:
      return service.Kernel() ? OfKernel(service, *service.Kernel(), operation, text) : kRefused;
  }
}
