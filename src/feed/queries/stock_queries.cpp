// Lists of stocks by a condition or in an order, and what there is to say about one.
#include "feed/kernel/KernelState.h"
#include "feed/queries/arguments.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/utility_files.h"
#include "foundation/market/calc_codes.h"

namespace {

constexpr int kPausedStocks = 12, kExRightsStocks = 18;

constexpr struct {
  int kind;
  bool (*holds)(const TrSecu_STK&);
} kConditions[] = {
    {9, [](const TrSecu_STK& q) { return q.LimitUp > 0 && q.Last >= q.LimitUp; }},
    {10, [](const TrSecu_STK& q) { return q.Last > 0 && q.Last <= q.LimitDown; }},
    {13, [](const TrSecu_STK& q) { return (q.Status & kStatusNotice) != 0; }},
    {20, [](const TrSecu_STK& q) { return (q.Attributes & kDayTradeBothWays) != 0; }},
    {21, [](const TrSecu_STK& q) { return (q.Attributes & kDayTradeBuyFirst) != 0; }},
    {22, [](const TrSecu_STK& q) { return (q.Attributes & kShortSaleBelowFlat) != 0; }},
    {23, [](const TrSecu_STK& q) { return (q.Attributes & kLentSaleBelowFlat) != 0; }},
    {24, [](const TrSecu_STK& q) { return q.IsMatchedAtIntervals(); }},
};

constexpr struct {
  int kind;
  int code;
} kOrders[] = {{2, live::kChangePercent},    {3, live::kRangePercent},    {4, live::kVolume},
               {5, code::kTurnover},         {6, live::kOutsideToInside}, {7, live::kVolumeToCapital},
               {8, live::kVolumeToPrevious}, {14, live::kNetBuying},      {15, live::kNetBuyingPercent},
               {16, live::kBidVolume},       {17, live::kAskVolume},      {19, live::kLast}};

TArrayOfString StockIds(KernelState& kernel) {
  std::unique_lock lock(kernel.mutex);
  if (kernel.stock_ids) return *kernel.stock_ids;
  lock.unlock();
  TArrayOfString ids = kernel.context.owner.GetStkInfoIds();
  lock.lock();
  if (!ids.empty()) kernel.stock_ids = ids;
  return ids;
}

TArrayOfString ExRightsIds() {
  Bytes file;
  Files::Load(TGxDirMgr::AppFilePath("DIVRIGHT.STK"), file);
  TArrayOfString ids;
  for (const auto& id : RecordsIn<FixedText<6>>(file)) ids.push_back(id.str());
  return ids;
}

TArrayOfString Largest(KernelState& kernel, int code, int count) {
  std::vector<std::pair<float, std::string>> entries;  // the values negated: the largest first, then by id
  for (std::string& id : StockIds(kernel)) {
    const auto stock = kernel.lists.stocks.Find(id);
    const float value = !stock ? 0 : code == live::kLast ? stock->Quote().Last : stock->Field(code).value_or(kNoValue);
    entries.emplace_back(std::isnan(value) ? std::numeric_limits<float>::max() : -value, std::move(id));
  }
  const auto end = entries.begin() + std::clamp<std::ptrdiff_t>(count, 0, std::ssize(entries));
  std::partial_sort(entries.begin(), end, entries.end());
  TArrayOfString ids;
  for (auto entry = entries.begin(); entry != end; ++entry) ids.push_back(std::move(entry->second));
  return ids;
}

// The lines of the document are "product id,id,...".
std::string ProductNames(KernelState& kernel, const std::string& id) {
  std::unique_lock lock(kernel.mutex);
  if (const auto known = kernel.product_names.find(id); known != kernel.product_names.end()) return known->second;
  lock.unlock();
  StringList lines;
  lines.SetText(kernel.context.owner.GetDocText("PRODUCT.INX"));
  TArrayOfString names;
  for (const auto& line : lines) {
    const std::string text = Trim(line.text);
    const std::size_t blank = text.find(' ');
    if (blank != std::string::npos &&
        (Replace(text.substr(blank), " ", ",") + ",").find("," + id + ",") != std::string::npos)
      names.push_back(text.substr(0, blank));
  }
  lock.lock();
  return lines.Empty() ? std::string() : kernel.product_names[id] = Join(names, ",");
}

}  // namespace

std::string ToKernel::GetStkListByKind(int kind, int count) {
  if (DuringClearMarket()) return {};
  if (kind == kExRightsStocks) return AsLines(ExRightsIds());
  for (const auto& order : kOrders)
    if (order.kind == kind) return AsLines(Largest(*state_, order.code, count));

  const auto those = [this](TArrayOfString ids, auto holds) {
    std::erase_if(ids, [&](const std::string& id) {
      const auto stock = state_->lists.stocks.Find(id);
      return !stock || !holds(*stock->StockQuote());
    });
    return AsLines(ids);
  };
  if (kind == kPausedStocks)
    return those(state_->context.paused.Running(), [](const TrSecu_STK& q) { return q.Status & kStatusPaused; });
  for (const auto& condition : kConditions)
    if (condition.kind == kind) return those(StockIds(*state_), condition.holds);
  return {};
}

std::string ToKernel::GetSortedIdList(int ranking) {
  return state_->rankings_on && !DuringClearMarket() ? state_->rankings.GetSortedIdList(ranking) : std::string();
}

std::string ToKernel::GetTradeAttrText(std::string_view id) {
  const auto stock = state_->lists.stocks.Find(id);
  if (!stock || DuringClearMarket()) return {};
  const TrSecu_STK q = stock->Quote();
  TArrayOfString parts;
  if (q.IsMatchedAtIntervals()) parts.push_back(Format("分盤交易(%d分)", q.MatchInterval / 60));
  if (q.Attributes & kDayTradeBothWays)
    parts.push_back("雙向現股當沖");
  else if (q.Attributes & kDayTradeBuyFirst)
    parts.push_back("先買後賣現股當沖");
  if (q.Status & kStatusNotice) parts.push_back("注意處置股");
  if (q.Attributes & kShortSaleBelowFlat) parts.push_back("平盤下可融券賣出");
  if (q.Attributes & kLentSaleBelowFlat) parts.push_back("平盤下可借券賣出");
  if (std::string names = ProductNames(*state_, stock->SecurityID()); !names.empty()) parts.push_back(std::move(names));
  return Join(parts, ",");
}

void ToKernel::ReleaseStkCategoryFile() {
  const std::lock_guard lock(state_->mutex);
  state_->stock_ids.reset();
}

void ToKernel::SaveSubscribeCri(int levels) {
  constexpr int kMostLevels = 20;
  for (const std::string& id : GetStkGroup(StockGroups::kCommon)) {
    const auto stock = state_->lists.stocks.Find(id);
    const TrSecu_STK q = stock ? stock->Quote() : TrSecu_STK{};
    const double price = q.Last != 0 ? q.Last : q.Reference;
    if (price == 0) continue;
    StringList lines;  // a sample for trying out subscriptions: prices one per cent apart, above and below in turn
    for (int i = 0; i < std::clamp(levels, 1, kMostLevels); ++i)
      lines.Add(Format("2055,0,%d,%.2f|%s", i % 2, price * (1 + (i % 2 ? -0.01 : 0.01) * (i / 2)), id));
    TGxU::SaveToFile(lines, state_->context.files.InRoot("SUBSCRIBE.CRI"));
    return;
  }
}
