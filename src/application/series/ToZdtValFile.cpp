#include "application/series/ToZdtValFile.h"

#include "application/series/bar_search.h"
#include "foundation/files/Files.h"
#include "foundation/values/TGxVAR.h"

namespace {

constexpr auto DateOf = [](const TrZdtVal& record) -> PackedDateTime { return record.Date; };

}  // namespace

ToZdtValFile::ToZdtValFile(std::string name, std::uint64_t stamp)
    : name_(std::move(name)), stamp_(TGxVAR::ToVariant(std::vector{Le<std::uint64_t>{} = stamp})) {
  Bytes bytes;
  if (Files::DeleteRetired(name_) || Files::Load(name_, bytes) != Files::Loaded::Yes) return;
  if (bytes.size() < stamp_.size() || !std::equal(stamp_.begin(), stamp_.end(), bytes.begin())) return;
  bytes.erase(bytes.begin(), bytes.begin() + std::ssize(stamp_));
  records_ = TGxVAR::FromVariant<TrZdtVal>(bytes);
  const bool sound = bytes.size() % sizeof(TrZdtVal) == 0 && !records_.empty() && HasDate(records_.front().Date) &&
                     std::ranges::adjacent_find(records_, std::greater_equal(), DateOf) == records_.end();
  if (!sound) records_.clear();
}

float ToZdtValFile::ValueAt(PackedDateTime date) const {
  const auto found = std::ranges::lower_bound(records_, date, {}, DateOf);
  return found != records_.end() && found->Date == date ? found->Value : kNoValue;
}

void ToZdtValFile::Store(std::vector<TrZdtVal> values) {
  std::erase_if(values, [&](const TrZdtVal& fresh) {
    return !HasValue(fresh.Value) || AsDateTime(ValueAt(fresh.Date)) == AsDateTime(fresh.Value);
  });
  if (values.empty()) return;
  values.insert(values.end(), records_.begin(), records_.end());
  std::ranges::stable_sort(values, {}, DateOf);
  values.erase(std::ranges::unique(values, {}, DateOf).begin(), values.end());
  records_ = std::move(values);
  Bytes bytes = TGxVAR::ToVariant(records_);
  bytes.insert(bytes.begin(), stamp_.begin(), stamp_.end());
  Files::Rewrite(name_, bytes);  // without waiting for the disk: a chart that opens writes twenty of these
}
