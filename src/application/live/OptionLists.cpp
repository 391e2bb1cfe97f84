#include "application/live/OptionLists.h"

#include "application/HeldService.h"
#include "application/lines.h"
#include "application/tables/ReferenceTables.h"
#include "foundation/market/OptionInfoList.h"
#include "foundation/text/utility_text.h"

const TOptPID* OptionLists::FindProduct(std::string_view id) const {
  const auto found = std::ranges::find(products_, id, &TOptPID::Id);
  return found == products_.end() ? nullptr : &*found;
}

void OptionLists::ReloadProducts() {
  std::string text;
  if (!service_.data || service_.data->GetSpotIdList(text) != kDone) return;
  const StringList entries = ToList(SplitItems(text));  // product=underlying
  for (int i = 0; i < entries.Count(); ++i) {
    const std::string id = Trim(entries.Name(i)), underlying = Trim(entries.Value(i));
    if (id.empty()) continue;
    auto place = std::ranges::lower_bound(products_, id, {}, &TOptPID::Id);
    if (place == products_.end() || place->Id != id) place = products_.emplace(place);
    *place = {
        id, underlying,
        underlying.empty() ? OptionInfoOf(id.substr(0, 3)).name : TGxU::StripSpaces(tables_.ShortName(underlying))};
  }
  TArrayOfString ids;
  for (const TOptPID& product : products_) ids.push_back(product.Id);
  tables_.SetOptionProducts(std::move(ids));
}

void OptionLists::ReloadChain(std::string_view product, int month) {
  std::string text;
  symbols_ = service_.Ask(&IKovadata::GetOptIdList, product, month, text) ? SplitItems(text) : TArrayOfString();
  std::erase_if(symbols_, [](const std::string& symbol) { return !TOptObj::ParseSymbol(symbol); });
  SortTexts(symbols_);
  symbols_.erase(std::ranges::unique(symbols_).begin(), symbols_.end());

  rows_.clear();
  for (const std::string& symbol : symbols_) {
    auto option = std::make_shared<const TOptObj>(symbol);
    auto row = std::ranges::lower_bound(rows_, option->Strike, {}, &TCallPutObj::Strike);
    if (row == rows_.end() || row->Strike != option->Strike) row = rows_.emplace(row, product, option->Strike);
    (option->IsCall ? row->Call : row->Put) = option;
  }
}
