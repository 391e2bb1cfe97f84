#include "screens/chart/panes/chart_cells.h"

#include <cmath>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "chart/renderers/bar_plot.h"
#include "foundation/market/indicator_ids.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxPRD.h"
#include "foundation/values/TGxNAN.h"
#include "foundation/values/utility_compare.h"
#include "indicators/catalogue/by_indicator.h"
#include "screens/base/TfrmFunc.h"
#include "screens/base/cells/cell_text.h"

float BarInView::operator[](int slot) const { return At(slots[slot], element); }

PackedDateTime BarInView::Date() const {
  const PackedDateTime date = AsDateTime((*this)[kDateSlot]);
  return TGxUnionDate::IsDateWord(TGxDTU::DateWordOf(date)) ? date : kNoValueBits;
}

// ---- The title line

namespace {

ChartCell PriceCell(const BarInView& bar, int slot) {
  constexpr float kNoLimit = 999999;
  const float price = bar[slot];
  if (!HasValue(price)) return {};
  ChartCell cell{TGxU::FormatByCode(kTwoOrBlank, price), ui::kWhite, ChartCell::kLeft};
  if (TGxPRD::IsWeekOrMonth(bar.record.PeriodIndex)) {  // the daily limits say nothing about them
    cell.color = GetMarkColor(TGxU::CompareState(price, bar[kReferenceSlot], kNoLimit, 0));
  } else {
    const SecuKind kind = getMktTypeOfSecuID(bar.record.Id());
    const bool limited = kind != SecuKind::Option && kind != SecuKind::Emerging;  // the slots hold a stock's limits
    const CellColors colors =
        GetUpDownColors(0, TGxU::CompareState(price, bar[kReferenceSlot], limited ? bar[kLimitUpSlot] : kNoLimit,
                                              limited ? bar[kLimitDownSlot] : 0));
    cell.color = colors.font;
    cell.back = colors.back;
  }
  return cell;
}

std::optional<float> ChangeOf(const BarInView& bar) {
  if (TGxNAN::AnyIsNaN(bar[kCloseSlot], bar[kReferenceSlot])) return {};
  return bar[kCloseSlot] - bar[kReferenceSlot];
}

std::string WeekdayText(const BarInView& bar) {
  constexpr const char* kDays[] = {"日", "一", "二", "三", "四", "五", "六"};
  if (const PackedDateTime place = AsDateTime(bar[kDateSlot]); TGxDTU::IsTimeValue(place))
    return Format("+%d", place - 10000);
  if (bar.Date() == kNoValueBits) return {};
  const DateTime day = TGxUnionDate::WordToDateTime(TGxDTU::DateWordOf(bar.Date()));
  return day == kNoDateTime ? "" : kDays[std::chrono::weekday(std::chrono::floor<std::chrono::days>(day)).c_encoding()];
}

}  // namespace

std::string TitleTemplate(bool with_broker) {
  return std::string(with_broker ? ",12345678" : "日,123456") +
         ",加權指數0,,開,99999.99,,高,99999.99,,低,99999.99,,收,99999.99,＋,9999.99,,量,9999.99,0831_09:05,,三";
}

ChartCell TitleCell(const BarInView& bar, int column) {
  enum { kOpen = 5, kHigh = 8, kLow = 11, kClose = 14, kSign, kChange, kVolume = 19, kDate, kWeekday = 22 };
  const std::optional<float> change = ChangeOf(bar);
  switch (column) {
    case kOpen - 1:
    case kHigh - 1:
    case kLow - 1:
    case kClose - 1:
    case kVolume - 1:
      return {GetCommaItem(column, TitleTemplate(false))};
    case kOpen:
    case kHigh:
    case kLow:
    case kClose:
      return PriceCell(bar, kOpenSlot + (column - kOpen) / (kHigh - kOpen));
    case kSign:
      if (!change || *change == 0) return {};
      return {*change > 0 ? "＋" : "－", TGxU::ColorOfChange(*change), ChartCell::kRight};
    case kChange:
      if (!change) return {};
      return {TGxU::FormatByCode(kTwoDecimals, std::fabs(*change)), TGxU::ColorOfChange(*change), ChartCell::kLeft};
    case kVolume: {
      const float volume = bar[kVolumeSlot];
      if (!HasValue(volume)) return {};
      const bool money = volume < 10000 && KOVA().Groups().FindIndexNameRec(bar.record.Id());
      return {TGxU::FormatByCode(money ? kTwoDecimals : kNoDecimals, volume), ui::kFuchsia, ChartCell::kLeft};
    }
    case kDate:
      if (bar.Date() == kNoValueBits) return {};
      return {Gateway::BarDateTimeText(bar.record.Id(), bar.record.PeriodIndex, bar.Date()), ui::kYellow};
    case kWeekday:
      return {WeekdayText(bar), ui::kWhite, ChartCell::kLeft};
    default:
      return {};
  }
}

// ---- Value windows

TArrayOfSingle ValueWindowWidths(int indicator) {
  // Margin, parameter, colour sample, name, direction, value, margin; in tenths of a cell.
  static constexpr struct {
    std::array<int, 7> tenths;
    std::initializer_list<int> indicators;
  } kRows[] = {
      {{1, 16, 1, 20, 5, 35, 2}, {0, 1}},
      {{1, 17, 1, 25, 5, 29, 2}, {2, 3}},
      {{1, 15, 1, 24, 5, 22, 2}, {4, 5, 42}},
      {{1, 16, 1, 20, 5, 25, 2}, {6, 13, 16, 17, 28, 30, 36, 102, 103, 406, 407, 408, 800}},
      {{1, 16, 1, 30, 5, 25, 2}, {7, 9, 11, 12, 15, 22, 27, 35, 38, 39, 40, 41, 202, 505, 801}},
      {{1, 15, 1, 19, 5, 27, 2}, {8, 29}},
      {{1, 11, 1, 30, 5, 30, 2}, {10}},
      {{1, 21, 1, 20, 5, 40, 2},
       {14, 19, 20, 23, 31, 32, 33, 34, 107, 120, 121, 306, 307, 316, 317, 319, 320, 410, 612}},
      {{1, 10, 1, 19, 5, 32, 2}, {21}},
      {{2, 0, 0, 41, 5, 40, 2}, {24, 100, 108, 109, 110, 111, 112, 114, 115, 118, 119, 512, 620, 803, 806}},
      {{2, 0, 1, 20, 5, 40, 2}, {25, 37, 113, 117, 409}},
      {{2, 10, 0, 41, 5, 30, 2}, {26}},
      {{1, 16, 1, 23, 5, 32, 2}, {104}},
      {{2, 0, 1, 20, 5, 30, 2}, {105}},
      {{2, 0, 0, 30, 5, 31, 2},
       {203, 204, 304, 305, 310, 311, 314, 315, 404, 411, 412, 413, 414, 415, 416, 417, 502, 510, 511, 812, 818}},
      {{2, 0, 1, 40, 5, 30, 2}, {300, 301, 302, 303, 403, 503, 508}},
      {{4, 0, 1, 30, 5, 35, 5}, {400, 401, 402, 405, 500, 501, 506, 507, 600, 601, 602, 623, 805, 807, 808, 809, 819}},
      {{1, 16, 1, 30, 5, 35, 2}, {504, 802}},
      {{0, 10, 1, 20, 5, 32, 2}, {509}},
      {{4, 0, 1, 40, 5, 35, 5}, {603}},
      {{2, 0, 0, 51, 5, 40, 2}, {621, TrDispInfo::kFirstCustom}},
      {{51, 11, 1, 30, 5, 30, 2}, {705}},
      {{2, 10, 0, 41, 5, 40, 2}, {817}},
  };
  std::array<int, 7> tenths{2, 0, 0, 41, 5, 30, 2};
  for (const auto& row : kRows)
    if (std::ranges::count(row.indicators, std::min(indicator, TrDispInfo::kFirstCustom))) tenths = row.tenths;
  TArrayOfSingle widths;
  for (const int width : tenths) widths.push_back(static_cast<float>(width) / 10);
  return widths;
}

bool IsWideNameCode(int field) {
  static constexpr int kFields[] = {0xF,    0x10,    0x11,    0x21F,   0x22F,   0x235,   0x242,   0x244,  0x245,
                                    0x246,  0x248,   0x249,   0x5001,  0x5002,  0x5007,  0x6006,  0x7005, 0x8008,
                                    0x800A, 0x8010,  0xB004,  0xB009,  0xB018,  0xB019,  0xB028,  0xC011, 0xE023,
                                    0xF023, 0x11016, 0x11045, 0x1105F, 0x11063, 0x11064, 0x11065, 0x12000};
  return std::ranges::binary_search(kFields, field);
}

std::optional<std::string> ValueWindowHeading(const BarInView& bar) {
  const int indicator = bar.record.IdxNumber;
  if (indicator == 1) {
    const float capital = KOVA().GetClosePrice(bar.record.Id());  // an index or a contract has none
    return HasValue(capital) && capital > 0 ? "股本:" + TGxU::FormatByCode(kTwoDecimals, capital) + "億" : "";
  }
  if (indicator != 23 && indicator != 33) return {};
  if (bar.Date() == kNoValueBits || !HasValue(bar[kFirstLine])) return "";
  const PackedDateTime swing = AsDateTime(bar[kFirstLine]);
  const auto text = [](TrDateW date) { return TGxUnionDate::FormatDate(date, Gateway::GetRangeDateFormat()); };
  return text(TGxDTU::DateWordOf(swing)) + " ~ " + text(TGxDTU::TimeWordOf(swing));
}

ChartCell ValueCell(const BarInView& bar, const PaneLook& look, ValueMode mode, int item, int column) {
  const TrDispInfo& record = bar.record;
  const int field = record.IdxItemIds[item];
  const ui::Color color = LineColor(record, item);
  const float value = bar[item], before = At(bar.slots[item], bar.element + 1);
  const bool comparable = !TGxNAN::AnyIsNaN(value, before);
  switch (column) {
    case kParameterColumn: {
      const float parameter = record.Param(item, 0);
      if (TGxU::IsShownIdxId(field) || field == TrDispInfo::kCustomCode || !HasValue(parameter) || parameter == 0)
        return {};
      const bool whole = parameter == std::trunc(parameter);
      return {TGxU::FloatToText(whole ? 0 : 4, true, parameter, false, whole ? 0 : -4), ui::kWhite, ChartCell::kRight};
    }
    case kSampleColumn:
      return {.back = color};
    case kLineNameColumn:
      return {look.names[item], color, ChartCell::kLeft};
    case kDirectionColumn:
      if (mode == ValueMode::Values || !comparable || value == before) return {};
      if (value > before) return {mode == ValueMode::Changes ? "＋" : "↑", ui::kRed};
      return {mode == ValueMode::Changes ? "－" : "↓", ui::kAqua};
    case kValueColumn: {
      if (mode == ValueMode::Changes ? !comparable : !HasValue(value)) return {};
      const float shown = mode == ValueMode::Changes ? std::fabs(value - before) : value;
      const int decimals =
          KOVA().GetLineDecimals(record.Id(), record.IdxNumber, field, record.IsStock).value_or(record.Decimals[item]);
      return {TGxU::FloatToText(shown >= -999 && shown <= 9999 ? decimals : 0, true, shown), color, ChartCell::kRight};
    }
    default:
      return {};
  }
}

// ---- Scales

float ScaleValue(const TrDispInfo& record, float value) {
  return record.IdxNumber == 8 && value > -1 && value < 101 ? 100 - value : value;
}

std::string ScaleText(const TrDispInfo& record, float value) {
  constexpr int kRoom = 6;
  constexpr float kWholeFrom = 999.995f;  // what rounds to 1000 is written like it
  const int decimals = value >= kWholeFrom ? 0 : ToKOVA::GetValueDecimals(record.IdxNumber, record.IsStock);
  return RoundedToFit(kRoom, decimals, ScaleValue(record, value));
}
