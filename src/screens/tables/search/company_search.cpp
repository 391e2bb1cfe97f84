#include "screens/tables/search/company_search.h"

#include <algorithm>
#include <set>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/StringList.h"
#include "foundation/text/utility_text.h"
#include "records/layouts/fund_records.h"
#include "records/layouts/list_records.h"

namespace {

constexpr std::size_t kMostKeys = 1000;

bool Contains(const std::string& text, const std::string& word) { return text.find(word) != text.npos; }
bool ContainsFolded(const std::string& text, const std::string& word) {
  return Contains(TGxU::UpperCaseBig5(text), TGxU::UpperCaseBig5(word));
}

bool Mentions(const TrFUNDDATA& company, CompanyPart part, const std::string& word) {
  if (part == CompanyPart::Products) return ContainsFolded(company.Company.MainProducts.str(), word);
  const auto among = [&](const auto& texts, int count) {
    return std::any_of(texts, texts + count, [&](const auto& text) { return Contains(text.str(), word); });
  };
  if (part == CompanyPart::Investments) return among(company.Invest.BusinessName, company.Invest.Count());
  const TrFundHolder& holders = company.Holder;
  return among(holders.HolderName, holders.Count()) || among(holders.Representative, holders.Count());
}

bool StockMentions(const std::string& id, CompanyPart part, const TArrayOfString& words) {
  const Bytes data = Gateway::zGET_KOVA_DATA(code::kCompanyRecord, 0, id);
  const TrFUNDDATA* const company = RecordIn<TrFUNDDATA>(data);
  return company && Mentions(*company, part, words);
}

}  // namespace

TArrayOfString SearchWords(const std::string& typed) {
  const std::string key = Replace(Replace(typed, "，", ","), "　", " ");
  TArrayOfString words;
  for (const std::string& item : Split(key, Contains(key, ",") ? "," : " "))
    if (std::string word = Trim(item); !word.empty()) words.push_back(std::move(word));
  return words;
}

bool Mentions(const TrFUNDDATA& company, CompanyPart part, const TArrayOfString& words) {
  return std::ranges::any_of(words, [&](const std::string& word) { return Mentions(company, part, word); });
}

TArrayOfString LoadKeywordIndex(CompanyPart part) {
  if (part != CompanyPart::Products) return {};
  return ToArray(KOVA().LoadTextFile("PRODUCT.INX").value_or(StringList()));
}

TArrayOfString IdsInIndex(const TArrayOfString& index, const TArrayOfString& words) {
  std::set<std::string> found;
  for (const std::string& line : index) {
    std::string keyword, ids;
    if (!TGxU::SplitKeyAndIds(line, keyword, ids)) continue;
    if (std::ranges::none_of(words, [&](const std::string& word) { return ContainsFolded(keyword, word); })) continue;
    for (const std::string& id : Split(ids, ",")) found.insert(Trim(id));
  }
  found.erase("");
  return {found.begin(), found.end()};
}

std::optional<TArrayOfString> SearchAllStocks(CompanyPart part, const std::string& key, const SearchProgress& go_on) {
  const TArrayOfString words = SearchWords(key);
  if (words.empty()) return TArrayOfString();
  const TArrayOfString indexed = IdsInIndex(LoadKeywordIndex(part), words);
  std::set<std::string> found(indexed.begin(), indexed.end());
  TArrayOfString ids;  // the table may be loaded again while `go_on` lets messages in
  for (const TrStkInfoRec& stock : KOVA().Stocks())
    if (stock.Kind == TrStkInfoRec::kStock && !stock.IndustryCode.str().starts_with('A'))
      ids.push_back(Trim(stock.StockID.str()));
  for (std::size_t i = 0; i < ids.size(); ++i) {
    if (!go_on(static_cast<int>((i + 1) * 100 / ids.size()), static_cast<int>(found.size()))) return {};
    if (!found.contains(ids[i]) && StockMentions(ids[i], part, words)) found.insert(ids[i]);
  }
  return TArrayOfString(found.begin(), found.end());
}

TArrayOfString MergedKeys(const TArrayOfString& own, const TArrayOfString& index) {
  TArrayOfString keys;
  std::set<std::string> listed;
  const auto add = [&](std::string key) {
    if (!key.empty() && listed.insert(TGxU::UpperCaseBig5(key)).second) keys.push_back(std::move(key));
  };
  for (const std::string& key : own) add(Trim(key));
  for (const std::string& line : index)
    if (const std::size_t blank = line.find(' '); blank != line.npos) add(Trim(line.substr(0, blank)));
  return keys;
}

void RememberKey(TArrayOfString& keys, const std::string& key) {
  std::erase_if(keys, [&](const std::string& old) { return TGxU::UpperCaseBig5(old) == TGxU::UpperCaseBig5(key); });
  keys.insert(keys.begin(), key);
  keys.resize(std::min(keys.size(), kMostKeys));
}

TArrayOfString KeysFor(TArrayOfString keys, const std::string& typed) {
  std::ranges::stable_partition(keys, [&](const std::string& key) { return ContainsFolded(key, typed); });
  return keys;
}
