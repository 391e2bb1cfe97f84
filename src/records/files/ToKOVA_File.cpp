#include "records/files/ToKOVA_File.h"

#include "foundation/Guard.h"

namespace {

constexpr float kBelowAll = -1.7e38f;  // what a missing value counts as

// A text that sorts as the number does. Negative numbers start with a blank and have their bits inverted.
std::string FloatKey(float v) {
  if (v == 0) return "100000000";
  const auto bits = std::bit_cast<std::uint32_t>(v);
  return v > 0 ? Format("1%8.8X", bits) : Format(" %8.8X", ~bits);
}

ToIDedFile::SortKey KovaKey(int column, const std::uint8_t* bytes) {
  const auto& record = *reinterpret_cast<const TrKovaFile*>(bytes);
  const std::string id = record.Info.Code.str();
  const auto value = [&](int slot, float missing) {
    const float v = record.Values[slot];
    return v == v ? v : missing;
  };
  if (column >= 0 && column < TrKovaFile::kSlots) return {id, FloatKey(value(column, kBelowAll)) + id};
  if (column >= 3002 && column <= 3019) return {id, FloatKey(-value(column % 100, kBelowAll)) + id};  // from the top
  switch (column) {
    case 3000:
    case -2:
      return {id, Format("%.2d%.2d%s%s", record.Info.Market, record.Info.Kind, record.Info.Industry.str(), id)};
    case -4:
      return {id, record.BrokerText().Code.str()};
    case -5:
      return {id, record.BrokerText().Name.str()};
    default:
      return {id, id};
  }
}

}  // namespace

ToKOVA_File::ToKOVA_File(std::string name) : ToIDedFile(file_type::kScreenResult, std::move(name), KovaKey) {}
ToKOVA_File::ToKOVA_File(Bytes content) : ToIDedFile(file_type::kScreenResult, std::move(content), KovaKey) {}

bool AllocKOVAFileRec(TarKovaFile& records, int n) {
  records.clear();
  if (n > 0)
    Guard(Format("AllocKOVAFileRec: _iCnt=%d, Size=0", n), [&] { records.resize(static_cast<std::size_t>(n)); });
  return !records.empty();
}
