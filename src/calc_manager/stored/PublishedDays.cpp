#include "calc_manager/stored/PublishedDays.h"

#include <algorithm>

namespace {

std::vector<TrStkInfoRec> LargestOf(const std::vector<TrStkInfoRec>& securities, int market) {
  constexpr std::size_t kEnough = 20;
  std::vector<TrStkInfoRec> companies;
  std::ranges::copy_if(securities, std::back_inserter(companies), [market](const TrStkInfoRec& security) {
    return security.Kind == TrStkInfoRec::kStock && security.Market == market;
  });
  std::ranges::stable_sort(companies, std::greater(), [](const TrStkInfoRec& c) { return int{c.Capital}; });
  companies.resize(std::min(companies.size(), kEnough));
  return companies;
}

}  // namespace

std::shared_ptr<const DaySet> PublishedDays::Of(HistoryKind kind, int market) {
  const auto securities = lists_.GetStkInfoRecs();
  const std::lock_guard lock(mutex_);
  Known& known = known_[{kind.type, market}];
  if (known.securities == securities && std::ranges::none_of(known.files, &FileWatch::Changed)) return known.days;
  const auto days = std::make_shared<DaySet>();
  std::vector<FileWatch> files;
  for (const TrStkInfoRec& company : LargestOf(*securities, market)) {
    FileWatch& watch = files.emplace_back(history::FileName(kind, company.StockID.str()));
    if (const auto file = files_.Read(kind, watch))
      for (int i = 0; i < file->Count(); ++i) days->set(DateOfRecord(*file, i));
  }
  known = {days, securities, std::move(files)};
  return days;
}
