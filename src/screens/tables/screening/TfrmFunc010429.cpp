#include "screens/tables/screening/TfrmFunc010429.h"

#include "indicators/formulas/TGxSOC.h"
#include "indicators/likeness/TGxLIKE.h"
#include "screening/ToCri.h"
#include "screening/server_formula.h"
#include "screens/base/Screen.h"
#include "screens/tables/base/looks.h"
#include "screens/tables/base/table_rules.h"

using namespace tables;

namespace {

constexpr float kLeastLikeness = 60;
enum { kLikeness, kOccurrences, kFirstRise };  // slots
constexpr int kRiseDays[] = {1, 3, 5, 20};

std::string UserSetting(const char* key, int screen, const std::string& otherwise) {
  return KOVA().settings.user.GetString(Format("%s%6.6d", key, screen), otherwise);
}

void AddHistory(TrKovaFile& row, const std::string& likeness, PackedDateTime day) {
  const std::string id = row.Info.Code.str();
  const TArrayOfSingle days = KOVA().GetSeriesRange(0, 0, id).dates;
  if (days.empty()) return;
  const auto history = Gateway::DO_CALC_TEST_K_Results({.id = id,
                                                        .condition = likeness,
                                                        .start = AsDateTime(days.back()),
                                                        .end = AsDateTime(days.front()),
                                                        .date = day,
                                                        .threshold = kLeastLikeness,
                                                        .offsets = {std::begin(kRiseDays), std::end(kRiseDays)}});
  if (!history) return;
  row.Values[kLikeness] = history->value_at_date;
  row.Values[kOccurrences] = static_cast<float>(history->hits);
  for (int slot = kFirstRise; const float rise : history->averages) row.Values[slot++] = rise;
}

}  // namespace

TableDescription TfrmFunc010429::Describe(const TableArgs& args) {
  const std::string menu = UserSetting("NAME", FuncType, "指標型態");
  const auto criterion = Handler ? GetCriteriaText() : std::nullopt;
  const int range = Since(StartDay(args.par));
  const bool stored = TGxDTU::DateWordOf(args.par.DateEnd) <= KOVA().LastDataDate();
  return {
      .setup = {.stored_day = PatternGroupName(FuncType) == "資券型態"},  // none holds before its figures come
      .period = 0,
      .stamp = criterion ? criterion->formula : "",
      .formulas = true,
      .slots = {{code::kForeignNet, range},
                {code::kTrustNet, range},
                {code::kDealerNet, range},
                {code::kMainNet, range},
                {code::kClose},
                {code::kCapital},
                {code::kMarginUsage},
                {code::kShortToMargin},
                {code::kDebtRatio},
                {code::kNetValue},
                {code::kPretaxEps},
                {code::kReference},
                {code::kLimitUp},
                {code::kLimitDown}},
      .zero_slots = stored ? TArrayOfInteger{0, 1, 2, 3} : TArrayOfInteger{},  // today's are not known yet
      .heading = menu.substr(menu.find('.') + 1),
      .columns = {{"外資", 3, 0, kNoDecimals, BySign()},
                  {"投信", 3, 1, kNoDecimals, BySign()},
                  {"自營", 3, 2, kNoDecimals, BySign()},
                  {"主力", 3, 3, kNoDecimals, BySign()},
                  {"收盤價", 3, 4},
                  {"股本", 3, 5, kTwoDecimals, Fixed(ui::kSilver)},
                  {"資用率", 3, 6, kTwoDecimals, MarginUsageInk()},
                  {"券資比", 3, 7, kTwoDecimals, ShortToMarginInk()},
                  {"負債比", 3, 8, kTwoDecimals, Around(60, ui::kFuchsia, kLightBlue, ui::kFuchsia)},
                  {"淨值", 2.5, 9, kTwoDecimals, YellowScale()},
                  {"前EPS", 3, 10, kTwoDecimals, BySign()}},
  };
}

// ---- The user's patterns

void TfrmFunc010602::AfterCreate() {
  constexpr const char *kName = "NAME", *kFormula = "SOC";
  // Coming back, it keeps its own: another window may have chosen another one.
  if (Child.WayToScreen() == TfrmBaseChild::Way::Opened || ParamFile.GetValue(kFormula).empty())
    for (const char* const key : {kName, kFormula}) ParamFile.SetString(key, UserSetting(key, FuncType, ""));
  const std::string name = ParamFile.GetValue(kName);
  SetTitle(name.empty() ? Format("%6.6d", FuncType) : name);
  formula_ = ParamFile.GetValue(kFormula);
  const auto pattern = FuncType == kOwnCandlePatternScreen ? TGxLIKE::ParseLikeKDefinition(GetTitle())
                                                           : TGxLIKE::ParseLikeCPDefinition(GetTitle());
  cell_ = pattern ? pattern->number : 0;
  Cancelled = false;
}

TableDescription TfrmFunc010602::Describe(const TableArgs& args) {
  TableDescription table{
      .period = 0,
      .stamp = formula_,
      .formulas = true,
      .slots = {{},
                {},
                {},
                {},
                {},
                {},
                {code::kClose},
                {code::kCloseAverage, 5},
                {code::kCloseAverage, 10},
                {code::kHighAverage, 3},
                {code::kLowAverage, 3},
                {code::kReference},
                {code::kLimitUp},
                {code::kLimitDown}},
      .heading = FuncType == kOwnCandlePatternScreen ? "自訂Ｋ線型態" : "自訂股價型態",
      .columns = {{"相似度", 3, kLikeness, kTwoDecimals, Fixed(ui::kFuchsia)},
                  {"成立次數", 3, kOccurrences, kNoDecimals, Fixed(ui::kSilver)}},
  };
  for (int slot = kFirstRise; const int days : kRiseDays)
    table.columns.push_back({Format("%d天漲", days), 3, slot++, kTwoDecimals, BySign()});
  table.columns.insert(table.columns.end(), {{"收盤", 3, 6},
                                             {"5均線", 3, 7, kTwoDecimals, Fixed(ui::kYellow)},
                                             {"10均線", 3, 8, kTwoDecimals, Fixed(ui::kLime)},
                                             {"3均高", 2.5, 9, kTwoDecimals, Fixed(ui::kRed)},
                                             {"3均低", 3, 10, kTwoDecimals, Fixed(ui::kSilver)}});
  if (const TArrayOfString tokens = TGxSOC::SplitTokens(formula_); tokens.size() == 3) {  // likeness, ">=", a number
    table.derive = [likeness = tokens[0], day = args.par.DateEnd](TrKovaFile& row) { AddHistory(row, likeness, day); };
    table.stamp += std::to_string(KOVA().LastDataDate());  // the history goes on behind the chosen day
  }
  return table;
}

std::optional<Criterion> TfrmFunc010602::GetCriteriaText() {
  if (formula_.empty()) return {};
  return Criterion{0, formula_, std::string(kNoCriteriaGroup),
                   TGxLIKE::SetLikeThreshold(PrepareFormula("X", 0, ToCri::kCondition, formula_), kLeastLikeness)};
}

std::string TfrmFunc010602::GetFuncDataFileName(const TrFuncParam& par) {
  return TfrmFunc010429::GetFuncDataFileName(par) + Format(".%2.2d", cell_);
}
