// Which item is which text, and how its arguments name a security and a range.
#include "feed/queries/item_texts.h"

#include "feed/kernel/KernelState.h"
#include "feed/queries/arguments.h"

using namespace item_texts;

namespace {

enum Item {
  kBasics = 10000,
  kStockSummary = 10007,
  kFutureSummary,
  kOptionSummary,
  kFutureSummarySixLevels,
  kStockTicks,  // by volume
  kIndexTicks,
  kOptionTicks,
  kFutureTicks,
  kStockTicksByPlace = 10031,
  kIndexTicksByPlace,
  kOptionTicksByPlace,
  kFutureTicksByPlace,
  kEmergingList,
  kEmergingSummary,
  kEmergingTicks,
};

constexpr struct {
  PacketId series;
  int minutes_item, records_item;
} kSeriesItems[] = {{kPktTradesTSE, 10001, 10018}, {kPktIndicesTSE, 10002, 10019}, {kPktOrdersTSE, 10003, 10020},
                    {kPktTradesOTC, 10004, 10021}, {kPktIndicesOTC, 10006, 10022}, {kPktOrdersOTC, 10005, 10023}};

// "P" and a product, then two more arguments, name a contract without its id.
constexpr int kProductArguments = 3;
bool IsProductForm(const Arguments& arguments) { return arguments.Text(0).starts_with('P'); }

Range RangeAt(const Arguments& arguments, int first) {
  Range range;
  if (arguments.Count() > first) range.from = std::max(arguments.Number(first, 0), 0);
  range.to = std::max(arguments.Number(first + 1, range.to), 0);
  return range;
}

std::shared_ptr<ToSecu_FUT> FutureOfProduct(SecurityLists& lists, const Arguments& arguments) {
  const std::string product = arguments.Text(0).substr(1);
  const int month = std::max(arguments.Number(1, 0), 0), key3 = std::max(arguments.Number(2, 0), 0);
  if (!product.empty() && product[0] >= 'A' && product[0] <= 'Z') return lists.FindFuture(product, month, key3);
  const auto future = lists.futures.FindObject(std::max(ParseInt(product, 0), 0), month, key3);
  return future ? future : lists.indices.FindObject(0, month);
}

std::shared_ptr<ToSecu_OPT> OptionOfProduct(SecurityLists& lists, const Arguments& arguments) {
  return lists.options.Find(arguments.Text(0).substr(1) + arguments.Text(2) + arguments.Text(1));
}

// The last argument is the leading byte of the feed.
std::string StockText(KernelState& kernel, int item, const Arguments& arguments, bool trading_time) {
  const int leading = arguments.Count() > 1 ? arguments.Number(arguments.Count() - 1, kMainFeed) & 0xFF : kMainFeed;
  const auto text = [&](const auto& security, auto... summary_arguments) -> std::string {
    if (!security) return {};
    if (item == kBasics) return Basics(security->Quote());
    return item == kStockSummary ? Summary(*security, summary_arguments...)
                                 : Ticks(*security, By::Volume, RangeAt(arguments, 1));
  };
  return IsCoBrand(leading) ? text(kernel.lists.CoBrand(leading).Find(arguments.Text(0)))
                            : text(kernel.lists.stocks.Find(arguments.Text(0)), trading_time);
}

std::string EmergingList(const SecurityLists& lists) {
  std::string text;
  lists.emerging.ForEach([&](ToSecu_EMG& stock) {
    const TrSecu_EMG q = stock.Quote();
    if (const char first = stock.SecurityID().front(); first >= '0' && first <= '9')
      text += Format("%s,%s,%d\r\n", stock.SecurityID(), q.Name.str(), int{q.ListValue});
  });
  return text;
}

}  // namespace

std::string ToKernel::GetRealData_A_TO_Z(int item, std::string_view text) {
  if (text.empty() || DuringClearMarket()) return {};
  const Arguments arguments(text);
  SecurityLists& lists = state_->lists;
  const std::string id = arguments.Text(0);
  for (const auto& [series, minutes_item, records_item] : kSeriesItems) {
    if (item == records_item) return Records(state_->context, series, RangeAt(arguments, 1));
    if (item != minutes_item) continue;
    const bool served = state_->index_series || !IsIndexSeries(series);
    return served ? Minutes(state_->context, series, RangeAt(arguments, 1)) : "";
  }

  const bool by_product = IsProductForm(arguments) && arguments.Count() >= kProductArguments;
  const bool range_by_product = IsProductForm(arguments) && arguments.Count() >= kProductArguments + 2;
  const By by = item >= kStockTicksByPlace && item <= kFutureTicksByPlace ? By::Position : By::Volume;
  const auto ticks = [&](const std::shared_ptr<Security>& security, Volumes volumes = Volumes::Always) {
    return security ? Ticks(*security, by, RangeAt(arguments, range_by_product ? kProductArguments : 1), volumes) : "";
  };
  switch (item) {
    case kBasics:
    case kStockSummary:
    case kStockTicks:
      return StockText(*state_, item, arguments, IsTradingTime());
    case kStockTicksByPlace:
      return ticks(lists.stocks.Find(id));
    case kFutureSummary:
    case kFutureSummarySixLevels: {
      const auto future = by_product ? FutureOfProduct(lists, arguments) : lists.FindContract(id);
      return future ? Summary(*future, item == kFutureSummary ? Levels::Five : Levels::Six) : "";
    }
    case kIndexTicks:
    case kFutureTicks:
    case kIndexTicksByPlace:
    case kFutureTicksByPlace:
      return ticks(range_by_product ? FutureOfProduct(lists, arguments) : lists.FindContract(id),
                   item == kIndexTicks ? Volumes::IfInHundredths : Volumes::Always);
    case kOptionSummary: {
      const auto option = by_product ? OptionOfProduct(lists, arguments) : lists.options.Find(id);
      return option ? Summary(*option) : "";
    }
    case kOptionTicks:
    case kOptionTicksByPlace:
      if (range_by_product) return ticks(OptionOfProduct(lists, arguments));
      return arguments.Count() == 3 || arguments.Count() == 4 ? ticks(lists.options.Find(id)) : "";
    case kEmergingList:
      return EmergingList(lists);
    case kEmergingSummary: {
      const auto stock = lists.emerging.Find(id);
      if (stock) state_->context.Request(TGxRSNDREQ::REQ_S('5', ""));
      return stock ? Summary(stock->Quote()) : "";
    }
    case kEmergingTicks:
      return ticks(lists.emerging.Find(id));
    default:
      return {};
  }
}
