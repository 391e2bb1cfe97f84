#include "dialogs/indicator/indicator_lines.h"

#include <algorithm>
#include <cmath>

#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/TolIdxInfo.h"
#include "indicators/catalogue/by_indicator.h"
#include "indicators/formulas/TGxFCCodeMgr.h"

namespace indicator_lines {
namespace {

constexpr int kLargestWhole = 0x7FFFFF;  // a larger one would be read as the bits of a single

constexpr struct {
  int first, last;
  std::string_view captions;
} kCaptions[] = {
    {0x203, 0x203, "天數,AR天數"},
    {0x205, 0x205, "天數,BR天數"},
    {code::kStochasticK, code::kStochasticJ, "天數,平滑參數1,平滑參數2"},
    {code::kMacdDifference, code::kMacdDistance, "天數,均線1,均線2"},
    {0x216, 0x216, "均線1,均線2"},
    {0x218, 0x218, "均線1,均線2"},
    {0x21A, 0x21A, "均線1,均線2"},
    {0x21C, 0x21C, "天數,動能天數"},
    {0x222, 0x222, "天數,RBV天數"},
    {0x223, 0x223, "均線1,均線2"},
    {code::kStopAndReverse, code::kStopAndReverse, "天數,調整係數,最高係數"},
    {0x228, 0x228, "天數1,天數2,天數3,天數4"},
    {0x232, 0x232, "天數,VR天數"},
    {code::kChannelTop, code::kChannelBottom, "係數,均線"},
    {0x23A, 0x23A, "天數,能量天數"},
    {0x23C, 0x23C, "天數,驅動天數"},
    {0x242, 0x249, "調整係數"},
    {0x11010, 0x11010, "天數,DICK天數"},
    {0x11012, 0x11012, "天數,區間天數"},
    {0x11014, 0x11014, "天數,晴川100天數"},
    {0x1101D, 0x1101D, "嵐券A,嵐券B"},
    {0x11036, 0x11037, "係數,天數"},
    {0x11047, 0x11047, "天數,石泉100天數"},
    {0x1104B, 0x1104C, "係數,均線"},
};

bool IsFactor(int code, int parameter) {
  if (code == code::kStopAndReverse) return parameter == 1 || parameter == 2;
  return parameter == 0 && (code == code::kChannelTop || code == code::kChannelBottom ||
                            (code >= 0x242 && code <= 0x249) || code == 0x11036 || code == 0x11037);
}

int LinkedLines(const TrDispInfo& record) {  // behind the first
  static constexpr ByIndicator kLinked[] = {{4, {501, 503, 508}}, {5, {507}}};
  return ValueFor(record.IdxNumber, kLinked, 0);
}

}  // namespace

int Count(const TrDispInfo& record) { return std::max(0, record.Count() - TrDispInfo::kBaseItems); }

int EditableCount(const TrDispInfo& record) {
  static constexpr ByIndicator kFixed[] = {{1, {618, 619, 626, 627, 808, 809}},
                                           {2, {400, 501, 503, 508, 805, 819}},
                                           {3, {23, 33, 507, 604}},
                                           {4, {602}},
                                           {5, {600}}};
  static constexpr ByIndicator kServing[] = {{1, {705}}, {2, {620, 623}}, {3, {612}}};
  const int lines = Count(record) - ValueFor(record.IdxNumber, kServing, 0);
  return std::clamp(ValueFor(record.IdxNumber, kFixed, lines), 0, kMostLines);
}

int ListedCount(const TrDispInfo& record) {
  static constexpr ByIndicator kFixed[] = {{0, {612}}, {5, {600, 602}}};
  return ValueFor(record.IdxNumber, kFixed, Count(record));
}

std::string_view ParameterCaptions(int code) {
  const auto row = std::ranges::find_if(kCaptions, [=](const auto& r) { return code >= r.first && code <= r.last; });
  return row == std::end(kCaptions) ? "天數" : row->captions;
}

std::optional<std::string> ParameterText(const TrDispInfo& record, int line, int parameter) {
  const int item = ItemOf(line), code = record.IdxItemIds[item], stored = record.IdxParams[parameter][item];
  const ToFCCode* const entry = TGxFCCodeMgr::FindCode(code);
  if (!entry || parameter >= entry->ParamCount) return {};
  if (code >= code::kStochasticK && code <= code::kStochasticJ && parameter == 2 && stored < 0)
    return "3";  // older K, D and J lines had two
  if (!IsFactor(code, parameter)) return std::to_string(stored);
  const float factor = record.Param(item, parameter);
  if (!HasValue(factor)) return "NAN";
  const std::string text = TGxU::TrimTrailingZeros(FixedDecimals(factor, 4));
  return text == "0" ? "" : text;
}

void SetParameter(TrDispInfo& record, int line, int parameter, std::string_view typed) {
  const int item = ItemOf(line);
  record.IdxParams[parameter][item] = IsFactor(record.IdxItemIds[item], parameter)
                                          ? std::bit_cast<std::int32_t>(TGxU::TextToFloat(typed))
                                          : std::clamp(TGxU::LeadingNumberToInt(typed), -kLargestWhole, kLargestWhole);
}

std::string TextOnLeaving(const TrDispInfo& record, int line, int parameter, const std::string& typed) {
  if (typed.empty()) return "0";
  const int number = record.IdxNumber;
  const bool three_at_least = number >= 400 && number <= 818 && number != 509 && number != 802 &&
                              !IsFactor(record.IdxItemIds[ItemOf(line)], parameter);
  return three_at_least && (typed == "1" || typed == "2") ? "3" : typed;
}

bool IsLinked(const TrDispInfo& record, int line) { return line >= 1 && line <= LinkedLines(record); }

void CopyLinkedParameter(TrDispInfo& record) {
  for (int line = 1; line <= LinkedLines(record); ++line)
    record.IdxParams[0][ItemOf(line)] = record.IdxParams[0][ItemOf(0)];
}

bool CanAdd(const TrDispInfo& record, const ToIdxInfo* info) {
  return info && info->BelowMaxParamCount(Count(record)) && ItemOf(Count(record)) < TrDispInfo::kItems;
}

bool CanRemove(const TrDispInfo& record, const ToIdxInfo* info) {
  return info && info->AboveMinParamCount(Count(record));
}

void Add(TrDispInfo& record, const ToIdxInfo& info) {
  const int item = ItemOf(Count(record));
  record.ItemCount = item + 1;
  record.IdxItemIds[item] = info.NewFAT;
  for (int k = 0; k < std::min<int>(kParameters, static_cast<int>(info.NewPar.size())); ++k)
    record.IdxParams[k][item] = HasValue(info.NewPar[k]) ? RoundToInteger(info.NewPar[k]) : -1;
}

void AddPlain(TrDispInfo& record) {
  const int item = ItemOf(Count(record));
  record.ItemCount = item + 1;
  record.IdxChartTypes[item] = GT_LINE;
  record.Decimals[item] = 2;
  record.ScaleItems.Add(item);
  for (ItemSet* const set : {&record.AverageItems, &record.HiddenItems, &record.OwnScaleItems}) set->Remove(item);
}

void Remove(TrDispInfo& record, ToParamMgr::Colours& colours, int line) {
  for (; line + 1 < kMostLines; ++line) Exchange(record, colours, line, line + 1);
  record.ItemCount = ItemOf(std::max(0, Count(record) - 1));
}

void Exchange(TrDispInfo& record, ToParamMgr::Colours& colours, int a, int b) {
  const TrDispInfo before = record;
  record.TakeItem(ItemOf(a), before, ItemOf(b));
  record.TakeItem(ItemOf(b), before, ItemOf(a));
  std::swap(colours.at(a), colours.at(b));
}

void SetMember(ItemSet& set, int line, bool member) { member ? set.Add(ItemOf(line)) : set.Remove(ItemOf(line)); }

}  // namespace indicator_lines
