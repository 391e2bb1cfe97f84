#include "screens/base/cells/cell_text.h"

#include <algorithm>
#include <bit>
#include <iterator>

#include "foundation/text/utility_text.h"
#include "foundation/values/number_ranges.h"

namespace {

// clang-format off
constexpr NumberRange kSignedFields[] = {
    5, 0x123, 0x127, 0xE009, 0x13002, {0x13004, 0x13006}, 0x13008, 0x13009, 0x1300C, 0x1300D, 0x1300F, 0x13011, 0x13013,
    0x13014, {0x13016, 0x13018},
    0x1301A, 0x1301D, 0x13030, 0x13031, 0x13033, {0x13035, 0x13037}, 0x14010, {0x1500C, 0x1500E}, 0x16001, 0x16003,
    {0x16006, 0x16009}, 0x1A00E,
    0x1A00F, {0x1A31B, 0x1A31D}};
constexpr NumberRange kPriceFields[] = {
    {1, 4}, 0x1A000, 0x1A001, 0x1A004, {0x1A006, 0x1A008}, {0x1A00A, 0x1A00C}, 0x1A016, {0x1A030, 0x1A033},
    {0x1A040, 0x1A043}};
constexpr NumberRange kChangeFields[] = {5, {0x122, 0x123}, 0x12A, 0x154, 0x1004, 0x1006, 0x1009, 0x6003, 0x6004,
                                         0x6006, 0x7001, 0x7002, 0x7005, 0x1A00E, 0x1A00F};
constexpr NumberRange kMeanPriceFields[] = {{0x100, 0x102}};
// clang-format on

}  // namespace

std::string FormatFieldValue(int field, std::string text, float value) {
  if (field == live::kTradeStamp) {
    const auto time = std::bit_cast<std::uint32_t>(value) >> 10;  // behind it counts the trades of that second
    return time == 0 ? "" : Format("%2.2d:%2.2d:%2.2d", time >> 12 & 31, time >> 6 & 63, time & 63);
  }
  if (HasValue(value) && value > 0 && !text.empty() && text[0] != '+' && text != kOwnerDraw &&
      IsIn(field, kSignedFields))
    text.insert(0, 1, '+');
  return text;
}

bool IsAtTheMarket(int side, float price, float limit_up, float limit_down) {
  if (!HasValue(price) || !HasValue(limit_up) || !HasValue(limit_down)) return false;
  return side == live::kBid ? limit_up > 0 && price > limit_up : side == live::kAsk && price > 0 && price < limit_down;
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
  if (field == code::kMarginMarks) return {ui::kRed};
  if (field >= code::kStockCode && field <= code::kIndustry) return {ui::kSilver};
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

StatusText ClockText(const Civil& now, std::string_view exit_time, const std::string& old_quotes) {
  const int exit = exit_time.size() == 4 ? ParseInt(exit_time, -1) : -1;
  if (exit >= 0 && exit / 100 < 24 && exit % 100 < 60 && now.second % 5 != 0) {
    const int ahead = exit / 100 * 60 + exit % 100 - (now.hour * 60 + now.minute);
    if (ahead >= 0 && ahead <= 5)
      return {std::string(exit_time) + "結束", now.second % 2 ? ui::kLime : ui::kRed, kBarColor};
  }
  if (!old_quotes.empty()) return {old_quotes, ui::kWhite, ui::kMaroon};
  return {Format("%2.2d:%2.2d:%2.2d", now.hour, now.minute, now.second), ui::kWhite, kBarColor};
}

StatusText ConnectionText(bool receiver, bool resender, int spinner) {
  constexpr const char* kArrows[] = {"↑", "↗", "→", "↘", "↓", "↙", "←", "↖"};
  const std::string arrow = kArrows[static_cast<unsigned>(spinner) % std::size(kArrows)];
  if (receiver && resender) return {arrow + "連線", ui::kWhite, kBarColor};
  if (receiver || resender) return {arrow + (receiver ? "即時" : "回補"), ui::kWhite, ui::kMaroon};
  return {"已離線", ui::kWhite, 0x7F};
}
