#include "screens/base/cells/cell_text.h"

#include <algorithm>
#include <bit>
#include <iterator>

#include "foundation/text/utility_text.h"
#include "screens/base/number_ranges.h"

namespace {

// clang-format off
constexpr NumberRange kSignedFields[] = {
    5, 291, 295, 57353, 77826, {77828, 77830}, 77832, 77833, 77836, 77837, 77839, 77841, 77843, 77844, {77846, 77848},
    77850, 77853, 77872, 77873, 77875, {77877, 77879}, 81936, {86028, 86030}, 90113, 90115, {90118, 90121}, 106510,
    106511, {107291, 107293}};
constexpr NumberRange kPriceFields[] = {
    {1, 4}, 106496, 106497, 106500, {106502, 106504}, {106506, 106508}, 106518, {106544, 106547}, {106560, 106563}};
constexpr NumberRange kChangeFields[] = {5, {290, 291}, 4100, 4102, 4105, 24579, 24580, 24582, 28673, 28674, 28677, 106510, 106511};
constexpr NumberRange kMeanPriceFields[] = {{256, 258}};
// clang-format on

}  // namespace

std::string FormatFieldValue(int field, std::string text, float value) {
  if (field == kTradeTimeField) {
    const auto time = std::bit_cast<std::uint32_t>(value) >> 10;  // behind it counts the trades of that second
    return time == 0 ? "" : Format("%2.2d:%2.2d:%2.2d", time >> 12 & 31, time >> 6 & 63, time & 63);
  }
  if (HasValue(value) && value > 0 && !text.empty() && text[0] != '+' && text != kOwnerDraw &&
      IsIn(field, kSignedFields))
    text.insert(0, 1, '+');
  return text;
}

std::string RoundedToFit(int columns, int decimals, float value) {
  std::string text = TGxU::FloatToText(decimals, true, value);
  while (decimals > 0 && std::ssize(text) > columns) text = TGxU::FloatToText(--decimals, true, value);
  return text;
}

std::string GetMarginMarks(const TrKovaFile& record) {
  constexpr const char *kMargin[] = {"", "限資", "停資", ""}, *kShort[] = {"", "限券", "停券", ""};
  const std::string marks = std::string(kMargin[record.Info.MarginState & 3]) + kShort[record.Info.ShortState & 3];
  return marks.empty() && record.Info.Percentage > 10 ? Format("%d%%", record.Info.Percentage) : marks;
}

std::optional<float> GetRecordValue(const TrKovaFile& record, int slot) {
  if (slot < 0 || slot >= TrKovaFile::kSlots || !HasValue(record.Values[slot])) return {};
  return record.Values[slot];
}

bool HasQuoteFlags(float status) { return HasValue(status) && (RoundToInteger(status) & (0x100 | 0x200 | 0x800)); }

CellColors GetUpDownColors(int table, TGxU::PriceState state) {
  using namespace ui;
  constexpr Color kFonts[3][6] = {{kYellow, kAqua, kRed, kAqua, kLime, kWhite},
                                  {kYellow, kAqua, kRed, kBlue, kGreen, kGray},
                                  {kWhite, kWhite, kBlack, kBlack, kBlack, kBlack}};
  constexpr Color kLimitBacks[3][2] = {{0x7F, 0x7F0000}, {0x7F, 0x7F0000}, {kBlack, kWhite}};
  table = std::clamp(table, 0, 2);
  if (state == TGxU::kAtLimitUp || state == TGxU::kAtLimitDown)
    return {kFonts[table][state], kLimitBacks[table][state]};
  return {kFonts[table][state]};
}

CellColors ValueColors(int field, int slot, const TrKovaFile& record, int triple) {
  const auto at = [&](int s) { return s >= 0 && s < TrKovaFile::kSlots ? float{record.Values[s]} : 0.0f; };
  const float value = GetRecordValue(record, slot).value_or(kNoValue);
  if (IsIn(field, kPriceFields)) {
    if (!HasValue(value)) return {ui::kLime};
    return GetUpDownColors(0, TGxU::CompareState(value, at(triple), at(triple + 1), at(triple + 2)));
  }
  if (IsIn(field, kChangeFields)) return {TGxU::ColorOfChange(value)};
  if (IsIn(field, kMeanPriceFields))
    return {TGxU::ColorOfChange(HasValue(value) && HasValue(at(triple)) ? value - at(triple) : kNoValue)};
  if (field == kMarginMarksField) return {ui::kRed};
  if (field >= kStockCodeField && field <= kIndustryField) return {ui::kSilver};
  constexpr ui::Color kInTurn[] = {ui::kYellow, ui::kLime, ui::kRed, ui::kFuchsia, ui::kSilver};
  if (HasValue(value) && value < 0) return {ui::kAqua};
  return {slot < 0 ? ui::kLime : kInTurn[slot % std::ssize(kInTurn)]};
}

ui::Color GetMarkColor(int kind) { return kind == 1 || kind == 3 ? ui::kAqua : kind >= 4 ? ui::kLime : ui::kRed; }

std::string GetCommaItem(int index, std::string_view text) {
  if (index == -1) return std::string(text);
  const TArrayOfString items = Split(text, ",");
  return index >= 0 && index < std::ssize(items) ? items[static_cast<std::size_t>(index)] : std::string();
}

StatusText ClockText(const Civil& now, std::string_view exit_time) {
  const int exit = exit_time.size() == 4 ? ParseInt(exit_time, -1) : -1;
  if (exit >= 0 && exit / 100 < 24 && exit % 100 < 60 && now.second % 5 != 0) {
    const int ahead = exit / 100 * 60 + exit % 100 - (now.hour * 60 + now.minute);
    if (ahead >= 0 && ahead <= 5)
      return {std::string(exit_time) + "結束", now.second % 2 ? ui::kLime : ui::kRed, kBarColor};
  }
  return {Format("%2.2d:%2.2d:%2.2d", now.hour, now.minute, now.second), ui::kWhite, kBarColor};
}

StatusText ConnectionText(bool receiver, bool resender, int spinner) {
  constexpr const char* kArrows[] = {"↑", "↗", "→", "↘", "↓", "↙", "←", "↖"};
  const std::string arrow = kArrows[static_cast<unsigned>(spinner) % std::size(kArrows)];
  if (receiver && resender) return {arrow + "連線", ui::kWhite, kBarColor};
  if (receiver || resender) return {arrow + (receiver ? "即時" : "回補"), ui::kWhite, ui::kMaroon};
  return {"已離線", ui::kWhite, 0x7F};
}
