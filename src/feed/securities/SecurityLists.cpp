#include "feed/securities/SecurityLists.h"

#include "foundation/files/Files.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/utility_text.h"
#include "records/layouts/list_records.h"
#include "records/lists/TGxSysFileMgr.h"

namespace {

template <class Kind>
auto StoredById(ListOf<Kind>& list) {
  std::unordered_map<std::string, typename Kind::Area> stored;
  for (const auto& quote : list.StoredQuotes()) stored.try_emplace(quote.Id.str(), quote);
  return stored;
}

// The catalogue's part of a contract, and behind it what the list file has under the same keys. An index has one key.
TrSecu_FUT WithStoredQuote(TrSecu_FUT listed, const std::vector<TrSecu_FUT>& stored, SecuType type) {
  const auto found = std::ranges::find_if(stored, [&](const TrSecu_FUT& q) {
    return q.Key2 == listed.Key2 && (type == kIndexSecu || (q.Key1 == listed.Key1 && q.Key3 == listed.Key3));
  });
  if (found == stored.end()) return listed;
  TrSecu_FUT quote = *found;
  listed.MonthYear = quote.MonthYear;
  // The feed tells the decimals with the reference. Told again against the catalogue's, they would rescale the day.
  if (quote.Reference != 0 && quote.Key1 != 0) {
    listed.Decimals = quote.Decimals;
    listed.Scale = ScaleOfDecimals(quote.Decimals);
  }
  std::memcpy(&quote, &listed, offsetof(TrSecu_FUT, Reference));
  return quote;
}

}  // namespace

SecurityLists::SecurityLists(FeedContext& context, TGxSysFileMgr& system_files)
    : stocks(context.files, "STKLIST.DB"),
      futures(context.files, "FUTLIST.DB"),
      indices(context.files, "EXNDXLIST.DB"),
      options(context.files, "OPTLIST.DB"),
      emerging(context.files, "EMGLIST.DB"),
      context_(context),
      system_files_(system_files),
      co_brands_{{context.files, "LIST81.DB"}, {context.files, "LIST82.DB"}, {context.files, "LIST83.DB"}} {}

std::vector<TolSecu*> SecurityLists::OfFeed(int leading) {
  if (IsCoBrand(leading)) return {&CoBrand(leading)};
  return {&stocks, &futures, &indices, &options, &emerging};
}

std::vector<TolSecu*> SecurityLists::All() {
  std::vector<TolSecu*> lists = OfFeed(kMainFeed);
  for (auto& list : co_brands_) lists.push_back(&list);
  return lists;
}

std::shared_ptr<Security> SecurityLists::Find(SecuType type, std::string_view id) {
  switch (type) {
    case kStockSecu:
      return stocks.Find(id);
    case kFutureSecu:
      return futures.Find(context_.owner.MapSecuId(std::string(id)));
    case kIndexSecu:
      return indices.Find(context_.owner.MapSecuId(std::string(id)));
    case kOptionSecu:
      return options.Find(id);
    case kEmergingSecu:
      return emerging.Find(id);
    case kCoBrandSecu81:
    case kCoBrandSecu82:
    case kCoBrandSecu83:
      return CoBrand(kMainFeed + (type >> 4)).Find(id);
    default:
      return nullptr;
  }
}

std::shared_ptr<Security> SecurityLists::FindAny(std::string_view id) {
  for (const SecuType type : {kIndexSecu, kStockSecu, kCoBrandSecu81, kCoBrandSecu82, kCoBrandSecu83, kFutureSecu,
                              kOptionSecu, kEmergingSecu})
    if (auto security = Find(type, id)) return security;
  return nullptr;
}

std::shared_ptr<ToSecu_FUT> SecurityLists::FindContract(std::string_view id) {
  const auto future = Find(kFutureSecu, id);
  return std::static_pointer_cast<ToSecu_FUT>(future ? future : Find(kIndexSecu, id));
}

std::shared_ptr<ToSecu_FUT> SecurityLists::FindFuture(std::string_view product, int month_year, int key3) {
  const auto number = context_.products.FindProductNo(product);
  return number ? futures.FindObject(*number, month_year / 10, key3) : nullptr;
}

void SecurityLists::LoadStocks() {
  const auto catalogue = system_files_.GetSysFile(file_type::kFeedSecurities);
  if (!catalogue) {
    if (!Files::Exists(FileNameOfType(file_type::kFeedSecurities)))
      stocks.Assign({});  // one that is damaged changes nothing
    return;
  }
  const auto index_ids = system_files_.GetSysFile(file_type::kIndices);
  const auto stored = StoredById(stocks);
  TolSecu::Members members;
  for (const TrRealStkE26File& record : catalogue->Records<TrRealStkE26File>()) {
    if (TGxU::IsKindFour(record.KindByte)) continue;
    const std::string id = record.StockID.str();
    if (!IsSafeId(id) || (index_ids && index_ids->IndexOfId(id) >= 0)) continue;
    const auto describe = [&, capital = context_.owner.GetCapital(id)](TrSecu_STK& quote) {
      quote.Id.set(id);
      quote.KindByte = record.KindByte;
      quote.Capital = capital;
    };
    if (const auto live = stocks.Find(id)) {
      live->Restore(describe);
      members.push_back(live);
      continue;
    }
    const auto found = stored.find(id);
    TrSecu_STK quote = found == stored.end() ? TrSecu_STK{} : found->second;
    describe(quote);
    members.push_back(std::make_shared<ToSecu_STK>(context_, quote));
  }
  stocks.Assign(members);
}

void SecurityLists::LoadFutures() {
  const auto keys = [](const TrSecu_FUT& q) { return std::tuple(q.Key1, q.Key2, q.Key3); };
  const std::vector<TrSecu_FUT> stored = futures.StoredQuotes();
  TolSecu::Members members;
  if (const auto catalogue = system_files_.GetSysFile(file_type::kFutures))
    for (const TrFutureAll& record : catalogue->Records<TrFutureAll>()) {
      if (!IsSafeId(record.FutureID.str())) continue;
      TrSecu_FUT quote{};
      quote.Id.set(record.FutureID.str());
      quote.Name.set(record.FutureName.str());
      quote.Key1 = record.Item3;
      quote.Key2 = record.Item4;
      quote.Product.set(record.Item8Text.str());
      quote.Key3 = record.Item9;
      quote.Decimals = record.ScaleCode;
      quote.Scale = ScaleOfDecimals(record.ScaleCode);
      if (const auto live = futures.Find(quote.Id.str()); live && keys(live->Quote()) == keys(quote)) {
        live->Restore([&](TrSecu_FUT& q) { q.Name = quote.Name; });
        members.push_back(live);
      } else {
        members.push_back(std::make_shared<ToSecu_FUT>(context_, WithStoredQuote(quote, stored, kFutureSecu)));
      }
    }
  futures.AssignContracts(members);
}

void SecurityLists::LoadIndices() {
  constexpr int kListed = 1, kOverTheCounter = 2;
  const std::vector<TrSecu_FUT> stored = indices.StoredQuotes();
  TolSecu::Members members;
  if (const auto catalogue = system_files_.GetSysFile(file_type::kIndices))
    for (const TrNdxIdLst& record : catalogue->Records<TrNdxIdLst>()) {
      const int board = record.Market % 100;
      if ((board != kListed && board != kOverTheCounter) || !IsSafeId(record.TypeID.str())) continue;
      TrSecu_FUT quote{};
      quote.Id.set(record.TypeID.str());
      quote.Name.set(record.TypeName.str());
      quote.Key2 = record.ProductNo;
      quote.Key3 = kNoKey;
      quote.Scale = 100;
      std::optional<PacketId> series;
      if (record.SortValue == 1) series = board == kListed ? kPktTradesTSE : kPktTradesOTC;  // the first of its board
      members.push_back(std::make_shared<ToSecu_ExNDX>(context_, WithStoredQuote(quote, stored, kIndexSecu), series));
    }
  indices.AssignContracts(members);
}

void SecurityLists::LoadOptions() {
  TolSecu::Members members;
  for (TrSecu_OPT quote : options.StoredQuotes()) {
    if (!IsSafeId(quote.Id.str())) continue;
    quote.Scale = ScaleOfDecimals(quote.Decimals);
    members.push_back(std::make_shared<ToSecu_OPT>(context_, quote));
  }
  options.Assign(members);
}

void SecurityLists::LoadEmerging() {
  StringList catalogue;
  TGxU::LoadLines(catalogue, FileNameOfType(file_type::kEmergingStocks));
  const auto stored = StoredById(emerging);
  TolSecu::Members members;
  for (int i = 0; i < catalogue.Count(); ++i) {
    TrSecu_EMG quote{};
    quote.Id.set(Trim(catalogue.Name(i)));
    quote.Name.set(Trim(catalogue.Value(i)));
    if (!IsSafeId(quote.Id.str())) continue;
    const auto found = stored.find(quote.Id.str());
    members.push_back(std::make_shared<ToSecu_EMG>(context_, found == stored.end() ? quote : found->second));
  }
  emerging.Assign(members);
}

void SecurityLists::LoadCoBrand(int leading) {
  ListOf<ToSecu_ZQ>& list = CoBrand(leading);
  const auto add = [&](const TrSecu_ZQ& quote) {
    if (IsSafeId(quote.Id.str())) list.doAddNewSecu(std::make_shared<ToSecu_ZQ>(context_, quote, leading));
  };
  for (const TrSecu_ZQ& quote : list.StoredQuotes()) add(quote);

  Bytes catalogue;
  Files::Load(context_.files.InRoot(Format("REALSTK.%2.2X", leading)), catalogue);
  const auto* header = RecordIn<TrListHeader>(catalogue);
  if (!header) return;
  const auto records = RecordsIn<TrCoBrandListRec>(ByteView(catalogue).subspan(sizeof *header));
  for (const TrCoBrandListRec& record : records.first(std::min<std::size_t>(records.size(), header->Count))) {
    TrSecu_ZQ quote{};
    quote.Id.set(record.Id.str());
    quote.Name.set(record.Name.str());
    quote.Flags = record.Flags;
    quote.Scale = record.Scale;
    add(quote);
  }
}
