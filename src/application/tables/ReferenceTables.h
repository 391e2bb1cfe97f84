#pragma once
// The securities, indices, brokers and dealers that the program knows, each found by its code in constant time.
// Codes may have blanks around them. Only those of brokers and dealers mind letter case: "592a" is not "592A".
#include <optional>
#include <unordered_map>

#include "application/reference_records.h"
#include "foundation/Series.h"
#include "records/layouts/list_records.h"
#include "records/layouts/result_records.h"

class StringList;
class ToIDedFile;

template <class Row>
class CodeTable {
 public:
  enum class Case { Ignored, Counts };
  explicit CodeTable(Case letters = Case::Ignored) : letters_(letters) {}

  template <class CodeOf>
  void Assign(std::vector<Row> rows, CodeOf code_of) {  // of equal codes the first is found
    rows_ = std::move(rows);
    index_.clear();
    index_.reserve(rows_.size());
    for (std::size_t i = 0; i < rows_.size(); ++i)
      if (std::string key = Key(code_of(rows_[i])); !key.empty()) index_.emplace(std::move(key), static_cast<int>(i));
  }
  const std::vector<Row>& Rows() const { return rows_; }
  int IndexOf(std::string_view code) const {
    const auto found = index_.find(Key(code));
    return found == index_.end() ? -1 : found->second;
  }
  const Row* At(int i) const { return i >= 0 && i < std::ssize(rows_) ? &rows_[i] : nullptr; }
  const Row* Find(std::string_view code) const { return At(IndexOf(code)); }

 private:
  std::string Key(std::string_view code) const { return letters_ == Case::Counts ? Trim(code) : UpperCase(Trim(code)); }

  Case letters_;
  std::vector<Row> rows_;
  std::unordered_map<std::string, int> index_;
};

struct EmergingStock {
  std::string code, name;
};

// TrNdxIdLst::Market. A hundred more than one of the first two: left out of the quotes of the indices.
enum IndexMarket { kListedIndex = 1, kOtcIndex = 2, kForeignIndex = 4 };
constexpr bool IsDomesticIndex(int market) { return market == kListedIndex || market == kOtcIndex; }

class ReferenceTables {
 public:
  // A file that is not there is nullptr.
  void LoadIndices(const ToIDedFile* file);
  void LoadStocks(std::vector<TrStkInfoRec> stocks, const StringList& emerging);  // emerging: lines "code=name"
  void LoadFutures(const ToIDedFile* file);
  void LoadBrokers(const ToIDedFile* file, const ToIDedFile* closed, const TarBrokerInfo& user_lists);
  void LoadDealers(const ToIDedFile* file, const ToIDedFile* closed);
  void SetOptionProducts(TArrayOfString ids);

  const CodeTable<TrStkInfoRec>& Stocks() const { return stocks_; }
  const CodeTable<TrNdxIdLst>& Indices() const { return indices_; }
  const CodeTable<EmergingStock>& Emerging() const { return emerging_; }  // sorted; without those that are listed
  const CodeTable<TrFutInfoRec>& Futures() const { return futures_; }
  const CodeTable<TrBrokerInfo>& Brokers() const { return brokers_; }
  const CodeTable<TrDealerInfo>& Dealers() const { return dealers_; }

  const TrNdxIdLst* FindDomesticIndex(std::string_view code) const;
  bool IsOption(std::string_view code) const;
  std::string ShortName(std::string_view code) const;  // "": no table has one, as below
  std::string LongName(std::string_view code) const;
  TrSecuInfo SecuInfo(std::string_view code) const;
  const TArrayOfString& KindLines() const;

  template <class Test>
  TArrayOfString StockCodes(Test wanted) const;  // sorted

 private:
  const std::vector<std::pair<std::string, int>>& SortedStocks() const;

  CodeTable<TrStkInfoRec> stocks_;
  CodeTable<TrNdxIdLst> indices_;
  CodeTable<EmergingStock> emerging_;
  CodeTable<TrFutInfoRec> futures_;
  CodeTable<TrBrokerInfo> brokers_{CodeTable<TrBrokerInfo>::Case::Counts};
  CodeTable<TrDealerInfo> dealers_{CodeTable<TrDealerInfo>::Case::Counts};
  CodeTable<std::string> option_products_;
  // Made when first asked for: the start does not wait for them.
  mutable std::optional<std::vector<std::pair<std::string, int>>> sorted_stocks_;  // code and index
  mutable std::optional<TArrayOfString> kind_lines_;
};

template <class Test>
TArrayOfString ReferenceTables::StockCodes(Test wanted) const {
  TArrayOfString codes;
  for (const auto& [code, index] : SortedStocks())
    if (wanted(code, stocks_.Rows()[index])) codes.push_back(code);
  return codes;
}
