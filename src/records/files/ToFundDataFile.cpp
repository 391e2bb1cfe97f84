#include "records/files/ToFundDataFile.h"

#include <array>
#include <limits>
#include <set>

#include "foundation/files/Files.h"

namespace {

constexpr double kMissing = -std::numeric_limits<double>::infinity();

// Figures that pass through the merge keep four decimals. They are put in order there, so that no NaN may get in, also
// none that a damaged file holds in place of the missing value.
double Merged(float v) { return v == v ? std::round(v * 1e4) / 1e4 : kMissing; }
float Stored(double v) { return v == kMissing ? kNoValue : static_cast<float>(v); }

// The pre-tax earnings of a quarter are the cumulative earnings of its month.
void MergeEarnings(TrFUNDDATA& fund) {
  const TrFundProfit& quarters = fund.Profit;
  TrFundEarn& months = fund.Earn;
  std::set<std::array<double, 3>> entries;  // date, second figure, cumulative earnings
  for (int i = 0; i < months.Count(); ++i) {
    const double date = months.EntryDate[i];
    entries.insert({date, Merged(months.Figures[TrFundEarn::Figure2][i]),
                    Merged(months.Figures[TrFundEarn::CumulativeEarnings][i])});
  }
  for (int i = 0; i < quarters.Count(); ++i) {
    const double date = quarters.EntryDate[i];
    const double earnings = Merged(quarters.Figures[TrFundProfit::PretaxEarnings][i]);
    const auto month = entries.lower_bound({date, kMissing, kMissing});
    const bool found = month != entries.end() && (*month)[0] == date;
    const double second = found ? (*month)[1] : 0;
    if (found) entries.erase(month);
    entries.insert({date, second, earnings});
  }
  while (std::ssize(entries) > TrFundEarn::kSlots) entries.erase(entries.begin());
  months.ItemCount = static_cast<std::uint8_t>(entries.size());
  for (int i = 0; const auto& [date, second, earnings] : entries) {
    months.EntryDate[i] = static_cast<std::uint16_t>(date);
    months.Figures[TrFundEarn::Figure2][i] = Stored(second);
    months.Figures[TrFundEarn::CumulativeEarnings][i] = Stored(earnings);
    ++i;
  }
}

}  // namespace

Bytes FundRecordBytes(const std::string&, Bytes file) {
  constexpr std::size_t kTail = sizeof(TrFundAsset::Figures[0]);
  constexpr std::size_t kEnd = offsetof(TrFUNDDATA, Income);  // of the balance sheets
  Bytes record(sizeof(TrFUNDDATA));
  const auto copy = [&](std::size_t from, std::size_t to, std::size_t size) {
    if (from < file.size()) std::copy_n(file.begin() + from, std::min(size, file.size() - from), record.begin() + to);
  };
  copy(0, 0, kEnd - kTail);
  copy(kEnd - kTail, kEnd, record.size() - kEnd);
  copy(record.size() - kTail, kEnd - kTail, kTail);
  MergeEarnings(*reinterpret_cast<TrFUNDDATA*>(record.data()));
  return record;
}

ToFundDataFile::ToFundDataFile(std::string data_root, std::string_view id)
    : ToGenericFile(file_type::kCompany, std::string()), data_root_(std::move(data_root)) {
  SetFundId(id);
}

void ToFundDataFile::SetFundId(std::string_view id) {
  if (id == id_ && !id.empty()) return;
  id_.clear();  // a failed read leaves nobody's figures
  SetBuffer(Bytes(sizeof(TrFUNDDATA)));
  // An id is a file's name, never a way out of its folder.
  SetName(Files::NameOf(id) == id ? Format("%s\\FUND\\%s.FUN", data_root_, id) : "");
  LoadFromFile();
  id_ = id;
}
