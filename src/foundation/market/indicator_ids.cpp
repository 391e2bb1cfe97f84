#include "foundation/market/indicator_ids.h"

#include <algorithm>
#include <iterator>

#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/number_ranges.h"

namespace {

std::vector<NumberRange> RangesOf(std::string_view text) {  // "1-4,8,9"
  std::vector<NumberRange> ranges;
  for (const std::string& item : Split(text, ",")) {
    const auto ends = Split(item, "-");
    ranges.emplace_back(ParseInt(ends.front(), 0), ParseInt(ends.back(), 0));
  }
  return ranges;
}

// Groups of lines between ";", each with its parameters.
constexpr std::pair<const char*, const char*> kParameters[] = {
    {"258", "5;10;20;60;120;240"},
    {"259,532,45097", "5;10;20"},
    {"260-262,539,542,544,560,602,69642-69646,69660,69712-69717,69719", "10"},
    {"512,513,523,533,535,537,546,601,20486,32777,32779,49168", "5;10"},
    {"514,516,561,69664,69665,69688-69690,69709", "26"},
    {"515,517", "5,26;10,26"},
    {"524-526", "9,3,3"},
    {"527", "9"},
    {"529-531", "9,12,26"},
    {"534,536,538", "5,10"},
    {"540", "10,6"},
    {"545,69641,69673", "5"},
    {"547", "5,10;6,12"},
    {"550", "5,0.02,0.2;10,0.02,0.2"},
    {"551,563,564,573", "10;20"},
    {"552", "5,10,15,20"},
    {"562", "10,26;20,26"},
    {"566", "15"},
    {"567,568", "1,16"},
    {"569,571,69647,69651,69670,69674,69677-69679,69697,69702", "13"},
    {"570,572", "10,13"},
    {"574-577", "14"},
    {"32785", "16"},
    {"45080,45081", "6"},
    {"69648", "8,13"},
    {"69649", "8"},
    {"69650", "5,8"},
    {"69652,69661,69703", "5,13"},
    {"69675,69676", "13,3"},
    {"69686,69687", "1,26"},
    {"69704,69705", "10,3"},
};

bool HasFormula(std::string_view code) {  // the two codes of formulas, 0xFFFF0 and 0xFFFF1
  return code.find("[1048560,") != code.npos || code.find("[1048561,") != code.npos;
}
constexpr std::string_view kNoFormulaId = "999999";

}  // namespace

TArrayOfInteger TGxU::DefaultIndicatorParams(int group, int indicator) {
  static const auto table = [] {
    std::vector<std::pair<std::vector<NumberRange>, TArrayOfString>> rows;
    for (const auto& [ids, groups] : kParameters) rows.emplace_back(RangesOf(ids), Split(groups, ";"));
    return rows;
  }();
  const auto row = std::ranges::find_if(table, [indicator](const auto& r) { return IsIn(indicator, r.first); });
  if (row == table.end() || group < 0 || group >= std::ssize(row->second)) return {};
  TArrayOfInteger values;
  for (const std::string& item : Split(row->second[static_cast<std::size_t>(group)], ","))
    values.push_back(LeadingNumberToInt(item));
  return values;
}

int TGxU::StyleOrderIndex(int style) {
  if (style >= 0 && style <= 32) return style;
  if (style >= 85 && style <= 95) return style - 85 + 33;
  if (style >= 33 && style <= 84) return style - 33 + 44;
  return style == 100 ? 96 : -1;
}

int TGxU::MarkSizeOf(int level) {
  constexpr int kSteps[] = {1, 2, 2, 3, 3, 3, 4, 4, 4, 5, 5, 5, 6, 6, 6, 7, 8, 15};
  return level >= 0 && level < std::ssize(kSteps) ? 3 * kSteps[level] + 2 : 5;
}

bool TGxU::NormalizeQuoteFieldId(int& id, bool map_short_codes) {
  using namespace live;
  static constexpr NumberRange kFields[] = {code::kTurnover,
                                            code::kMarginMarks,
                                            {code::kOutsidePercent, code::kMiniChart},
                                            {code::kStockCode, code::kIndustry},
                                            {kBid, kLow},
                                            {kChange, kPreviousVolume},
                                            {kPreviousClose, kVolumeToCapital},
                                            {kBoughtVolume, kSoldVolume},
                                            {kSecondBid, kSecondBid + 3},
                                            {kSecondBidVolume, kSecondBidVolume + 3},
                                            {kSecondAsk, kSecondAsk + 3},
                                            {kSecondAskVolume, kSecondAskVolume + 3},
                                            kTradeStamp,
                                            {kNoneAtAsk, kNewHigh}};
  constexpr int kShort[] = {0, kOpen,         kHigh,          kLow,       kLast,    kChange,   kVolume,  // by code::
                            0, kInsideVolume, kOutsideVolume, kReference, kLimitUp, kLimitDown};
  if (IsIn(id, kFields)) return true;
  if (!map_short_codes || id < 0 || id >= std::ssize(kShort) || kShort[id] == 0) return false;
  id = kShort[id];
  return true;
}

bool TGxU::IsShownIdxId(int id) {
  static const auto shown = RangesOf(
      "1-4,8,9,534,536,538,541,543,547-549,552,558,559,565,4100,4102,4105,4112,16385,16387,20481-20485,20487-20489,"
      "24579,24580,24582,28673,28674,28677,32769-32772,32776,32778,32781-32784,45060,45065,45067,45069,45070,"
      "45075-45078,45080,45081,45088-45096,45114,45115,49169,57349,57350,57353,57379-57381,57392-57395,61475-61477,"
      "61479,61488-61491,69632-69640,69653-69655,69657-69659,69662,69663,69666-69668,69694-69701,69710,69711,69718,"
      "69720-69724,69727,69729-69733,73728,102400-102441,102448,102449,102452,102454-102457,102464-102469,102472,"
      "102481,102483-102486,102496,921655-921657");
  return IsIn(id, shown);
}

bool TGxU::IsCustomIdxId(int id) { return (id >= 110592 && id < 110592 + 256) || (id >= 921600 && id <= 921753); }

std::string TGxU::FormulaIdOrDefault(std::string_view id, std::string_view code) {
  return std::string(HasFormula(code) ? id : kNoFormulaId);
}
void TGxU::FormulaIdOfCode(std::string_view code, std::string& id) {
  if (code.starts_with('[') && !HasFormula(code)) id = kNoFormulaId;
}
bool TGxU::IsSimpleCode(std::string_view code, char c) { return code == std::string{'[', c} + ",-1,X]"; }
