#include "feed/market/contract_tables.h"

#include <charconv>

#include "feed/wire/packets.h"
#include "foundation/files/Files.h"
#include "foundation/files/utility_files.h"
#include "records/layouts/list_records.h"
#include "records/lists/TGxSysFileMgr.h"

bool FutureProducts::Load(TGxSysFileMgr& system_files) {
  if (const auto file = system_files.GetSysFile(file_type::kFutureProducts))
    for (const TrFutureCod& record : file->Records<TrFutureCod>())
      products_.push_back({record.ProductCode.str(), record.ProductNo});
  return !products_.empty();
}

std::optional<int> FutureProducts::FindProductNo(std::string_view code) const {
  const auto found = std::ranges::find(products_, code, &Product::code);
  if (found == products_.end() || found->number == kNoKey) return {};
  return found->number;
}

std::string FutureProducts::GetProductName(int number) const {
  const auto found = std::ranges::find(products_, number, &Product::number);
  return found == products_.end() ? std::string() : found->code;
}

namespace {
std::string UnderlyingOf(std::string_view value) { return value.size() > 2 ? Trim(value.substr(2, 6)) : ""; }
}  // namespace

void OptionParameters::Load(const std::string& file, const std::string& defaults_file) {
  if (!Files::Exists(file) && Files::Exists(defaults_file)) Files::Copy(defaults_file, file);
  const std::lock_guard lock(mutex_);
  lines_.LoadFromFile(file);
  defaults_file_ = defaults_file;
}

std::optional<OptionParameters::Entry> OptionParameters::Find(std::string_view product) const {
  const std::lock_guard lock(mutex_);
  const std::string value = lines_.GetValue(product);
  if (value.empty()) return {};
  return Entry{ParseInt(value.substr(0, 1), Entry().decimals), UnderlyingOf(value)};
}

void OptionParameters::Set(std::string_view product, const Entry& entry) {
  const std::string value = Format("%d|%s", entry.decimals, entry.underlying);
  const std::lock_guard lock(mutex_);
  if (lines_.GetValue(product) != value) lines_.SetValue(product, value);
}

TArrayOfString OptionParameters::ProductsWithoutUnderlying() const {
  TArrayOfString products;
  const std::lock_guard lock(mutex_);
  for (int i = 0; i < lines_.Count(); ++i)
    if (UnderlyingOf(lines_.Values.Value(i)).empty()) products.push_back(lines_.NameAt(i));
  return products;
}

TArrayOfString OptionParameters::Underlyings() const {
  TArrayOfString entries;
  const std::lock_guard lock(mutex_);
  for (int i = 0; i < lines_.Count(); ++i)
    if (const std::string product = lines_.NameAt(i); !product.empty())
      entries.push_back(product + "=" + UnderlyingOf(lines_.Values.Value(i)));
  return entries;
}

void OptionParameters::Save() {
  const std::lock_guard lock(mutex_);
  if (lines_.Dirty) lines_.SaveToFile();
}

void OptionParameters::Prune(const TArrayOfString& traded_products) {
  const std::lock_guard lock(mutex_);
  StringList defaults, kept, others(true);
  if (Files::Exists(defaults_file_) && !TGxU::LoadLines(defaults, defaults_file_)) return;
  for (const auto& line : defaults)
    if (Trim(line.text).size() >= 4) kept.Add(line.text);
  for (int i = 0; i < lines_.Count(); ++i) {
    const std::string product = lines_.NameAt(i);
    if (kept.IndexOfName(product) < 0 && std::ranges::find(traded_products, product) != traded_products.end())
      others.Add(lines_.LineAt(i));
  }
  for (const auto& line : others) kept.Add(line.text);
  if (kept.Text() == lines_.Values.Text()) return;
  lines_.Values = kept;
  lines_.Dirty = true;
}

void CoBrandScales::Load(const std::string& file) {
  const std::lock_guard lock(mutex_);
  lines_.LoadFromFile(file);
}

float CoBrandScales::GetPriceScale81(int leading, std::string_view id, float stored) const {
  constexpr float kOfFeed[] = {100, 1, 0.1f};
  const auto usable = [](double scale) { return scale >= 0.99e-10 && scale <= 1.01e10; };
  const std::lock_guard lock(mutex_);
  if (const auto listed = ParseFloat(lines_.GetValue(id)); listed && usable(*listed))
    return static_cast<float>(*listed);
  return usable(stored) ? stored : kOfFeed[leading - kFirstCoBrand];
}

void CoBrandScales::Set(std::string_view id, float scale) {
  char text[32];
  const auto end = std::to_chars(text, std::end(text), scale).ptr;
  const std::lock_guard lock(mutex_);
  lines_.SetValue(id, {text, end});
}

void CoBrandScales::Save() {
  const std::lock_guard lock(mutex_);
  if (lines_.Dirty) lines_.SaveToFile();
}
