#include "security_calc/code_table.h"

#include <algorithm>
#include <utility>

#include "indicators/kernels/TGxIDXCALC.h"
#include "security_calc/rows.h"

namespace secu_calc {
namespace {

struct Entry {
  const Row* row;
  CodeInfo::Group group;
};

const std::vector<Entry>& Table() {  // by ascending code
  static const std::vector<Entry> table = [] {
    std::vector<Entry> entries;
    for (const RowGroup& group :
         {FieldRows(), PlainFieldRows(), LiveFieldRows(), ChipRows(), FundamentalRows(), AverageRows(), ClassicRows(),
          BatchRows(), PackRows(), LikenessRows(), TrendRows(), TradingSystemRows(), ConditionRows(), SignalRows()})
      for (const Row& row : group.rows)
        entries.push_back({&row, row.reach == Reach::kOwnLength ? CodeInfo::kOwnLength : group.group});
    std::sort(entries.begin(), entries.end(), [](Entry a, Entry b) { return a.row->first < b.row->first; });
    return entries;
  }();
  return table;
}

const Entry* FindEntry(int code) {
  const auto& table = Table();
  const auto entry = std::partition_point(table.begin(), table.end(), [code](Entry e) { return e.row->last < code; });
  return entry != table.end() && entry->row->first <= code ? &*entry : nullptr;
}

}  // namespace

const Row* FindRow(int code) {
  const Entry* entry = FindEntry(code);
  return entry ? entry->row : nullptr;
}

int Call::n(std::size_t i) const { return TGxIDXCALC::Call{code, {}, par}.period(i); }

Series Kernel(const Call& call, const KernelUse& use) {
  const auto series = [&](const Input& input) -> const Series& {
    return input.series ? *input.series : call.line(input.code);
  };
  const Series& first = series(*use.in.begin());
  TArraysOfSingle copies;
  if (use.in.size() > 1 || use.order == kTurnBoth)
    for (const Input& input : use.in) copies.push_back(use.order == kTurnBoth ? Turned(series(input)) : series(input));
  Series result =
      TGxIDXCALC::RunKernel({call.code, copies.empty() ? std::span(&first, 1) : std::span(std::as_const(copies)),
                             use.par.size() > 0 ? std::span(use.par.begin(), use.par.size()) : call.par});
  if (result.size() != first.size()) return {};
  if (use.order != kAsItIs) std::reverse(result.begin(), result.end());
  const auto start = std::find_if(first.begin(), first.end(), HasValue) - first.begin();
  std::fill_n(result.begin() + start, std::clamp<std::ptrdiff_t>(use.unsettled, 0, std::ssize(result) - start),
              kNoValue);
  return result;
}

std::optional<Series> FromDayBars(const Call& call) {
  if (call.evaluation.period() == Period::kDay) return {};
  Evaluation& days = call.evaluation.InPeriod(Period::kDay);
  return MatchByDate(days.Get(call.code, call.par), days.bars(), call.bars());
}

}  // namespace secu_calc

std::optional<CodeInfo> FindCode(int code) {
  const secu_calc::Entry* entry = secu_calc::FindEntry(code);
  if (!entry) return {};
  return CodeInfo{entry->group, entry->row->par.count};
}

std::vector<int> AllCodes() {
  std::vector<int> codes;
  for (const secu_calc::Entry& entry : secu_calc::Table())
    for (int code = entry.row->first; code <= entry.row->last; ++code) codes.push_back(code);
  return codes;
}
