#include "application/tables/ReferenceTables.h"

#include "application/lines.h"
#include "foundation/market/OptionInfoList.h"
#include "records/files/ToIDedFile.h"

namespace {

template <class Record, class Make>
auto RowsOf(const ToIDedFile* file, Make make) {
  std::vector<std::invoke_result_t<Make, const Record&>> rows;
  if (file)
    for (const Record& record : file->Records<Record>()) rows.push_back(make(record));
  return rows;
}

const std::string& CodeOfBroker(const TrBrokerInfo& broker) { return broker.Code; }

// A name of two Chinese characters is as wide as one of three.
std::string SpreadName(const std::string& name) {
  if (Columns(name) != 4) return name;
  const std::string first = CutColumns(name, 2);
  return first + "  " + name.substr(first.size());
}

}  // namespace

void ReferenceTables::LoadIndices(const ToIDedFile* file) {
  indices_.Assign(RowsOf<TrNdxIdLst>(file, [](const TrNdxIdLst& index) { return index; }),
                  [](const TrNdxIdLst& index) { return index.TypeID.str(); });
  kind_lines_.reset();
}

void ReferenceTables::LoadStocks(std::vector<TrStkInfoRec> stocks, const StringList& emerging) {
  stocks_.Assign(std::move(stocks), [](const TrStkInfoRec& stock) { return stock.StockID.str(); });
  std::vector<EmergingStock> rows;
  for (int i = 0; i < emerging.Count(); ++i)
    if (const std::string code = Trim(emerging.Name(i)); !code.empty() && !stocks_.Find(code))
      rows.push_back({code, SpreadName(Trim(emerging.Value(i)))});
  std::ranges::stable_sort(rows, [](const auto& a, const auto& b) { return CompareText(a.code, b.code) < 0; });
  emerging_.Assign(std::move(rows), [](const EmergingStock& stock) { return stock.code; });
  sorted_stocks_.reset();
  kind_lines_.reset();
}

void ReferenceTables::LoadFutures(const ToIDedFile* file) {
  const auto make = [](const TrFutureAll& r) {
    return TrFutInfoRec{r.FutureID.str(), r.FutureName.str(), r.Item3, r.Item4, r.Item8Text.str(),
                        r.Item9,          r.ScaleCode};
  };
  futures_.Assign(RowsOf<TrFutureAll>(file, make), [](const TrFutInfoRec& contract) { return contract.Code; });
  kind_lines_.reset();
}

void ReferenceTables::LoadBrokers(const ToIDedFile* file, const ToIDedFile* closed, const TarBrokerInfo& user_lists) {
  TarBrokerInfo rows = RowsOf<TrBrokerLst>(file, [&](const TrBrokerLst& r) {
    const std::string code = r.BrokerID.str();
    return TrBrokerInfo{code, r.BrokerName.str(), closed && closed->FindRecord(CutColumns(code, 3))};
  });
  rows.insert(rows.end(), user_lists.begin(), user_lists.end());
  brokers_.Assign(std::move(rows), CodeOfBroker);
}

void ReferenceTables::LoadDealers(const ToIDedFile* file, const ToIDedFile* closed) {
  const auto make = [&](const TrSELFBRKLST& r) {
    return TrDealerInfo{r.DealerID.str(), r.DealerName.str(), closed && closed->FindRecord(r.DealerID.str())};
  };
  dealers_.Assign(RowsOf<TrSELFBRKLST>(file, make), CodeOfBroker);
}

void ReferenceTables::SetOptionProducts(TArrayOfString ids) {
  option_products_.Assign(std::move(ids), [](const std::string& id) { return id; });
}

const TrNdxIdLst* ReferenceTables::FindDomesticIndex(std::string_view code) const {
  const TrNdxIdLst* index = indices_.Find(code);
  return index && IsDomesticIndex(index->Market) ? index : nullptr;
}

// The product, a letter for the month and the side, the strike.
bool ReferenceTables::IsOption(std::string_view code) const {
  const std::string symbol = Trim(code);
  return symbol.size() >= 6 && symbol[3] >= 'A' && symbol[3] <= 'X' && option_products_.Find(symbol.substr(0, 3));
}

std::string ReferenceTables::ShortName(std::string_view code) const {
  std::string name;
  if (const auto* stock = stocks_.Find(code)) name = stock->ShortName.str();
  if (const auto* index = name.empty() ? indices_.Find(code) : nullptr) name = index->ShortName.str();
  if (const auto* contract = name.empty() ? futures_.Find(code) : nullptr) name = contract->Name;
  if (const auto* stock = name.empty() ? emerging_.Find(code) : nullptr) name = CutColumns(stock->name, 6);
  return name;
}

std::string ReferenceTables::LongName(std::string_view code) const {
  std::string name;
  if (const auto* stock = stocks_.Find(code)) name = stock->LongName.str();
  if (const auto* index = name.empty() ? indices_.Find(code) : nullptr) name = index->TypeName.str();
  if (const auto* contract = name.empty() ? futures_.Find(code) : nullptr) name = contract->Name;
  if (const auto* stock = name.empty() ? emerging_.Find(code) : nullptr) name = stock->name;
  return name;
}

TrSecuInfo ReferenceTables::SecuInfo(std::string_view given) const {
  const std::string code = Trim(given);
  TrSecuInfo info{};
  const auto other = [&](MarketByte market, std::string_view name) {
    info.Code.set(code);
    info.Name.set(name);
    info.Market = market;
    return info;
  };
  if (const auto* stock = stocks_.Find(code)) {
    info.Code.set(stock->StockID.str());
    info.Name.set(stock->ShortName.str());
    info.Industry = stock->IndustryCode;
    info.Kind = stock->Kind;
    info.Market = stock->Market;
    info.Value = stock->Capital;
    info.MarginState = stock->AttrA;
    info.ShortState = stock->AttrB;
    info.Percentage = stock->AttrC;
    return info;
  }
  if (const auto* contract = futures_.Find(code)) return other(kMarketFutures, contract->Name);
  if (const auto* index = FindDomesticIndex(code))
    return other(kMarketIndex, index->ShortName.length ? index->ShortName.str() : index->TypeName.str());
  if (IsOption(code)) return other(kMarketOption, OptionInfoOf(code.substr(0, 3)).name);
  if (const auto* stock = emerging_.Find(code)) return other(kMarketEmerging, stock->name);
  return other(kMarketUnknown, "");
}

const TArrayOfString& ReferenceTables::KindLines() const {
  if (kind_lines_) return *kind_lines_;
  TArrayOfString lines;
  const auto add = [&](std::string_view code, std::string_view name) {
    lines.push_back(Format("%-6s %s", code, name));
  };
  for (const TrStkInfoRec& stock : stocks_.Rows())
    if (stock.Kind != TrStkInfoRec::kWarrant) add(stock.StockID.str(), stock.LongName.str());
  for (const TrNdxIdLst& index : indices_.Rows())
    if (index.Market == kForeignIndex || IsDomesticIndex(index.Market % 100))
      add(index.TypeID.str(), LongName(index.TypeID.str()));
  for (const TrFutInfoRec& contract : futures_.Rows()) add(contract.Code, contract.Name);
  for (const EmergingStock& stock : emerging_.Rows()) add(stock.code, stock.name);
  SortTexts(lines);
  return kind_lines_.emplace(std::move(lines));
}

const std::vector<std::pair<std::string, int>>& ReferenceTables::SortedStocks() const {
  if (sorted_stocks_) return *sorted_stocks_;
  auto& sorted = sorted_stocks_.emplace();
  for (int i = 0; const TrStkInfoRec& stock : stocks_.Rows()) sorted.emplace_back(stock.StockID.str(), i++);
  std::erase_if(sorted, [](const auto& entry) { return entry.first.empty(); });
  std::ranges::stable_sort(sorted, [](const auto& a, const auto& b) { return CompareText(a.first, b.first) < 0; });
  return sorted;
}
