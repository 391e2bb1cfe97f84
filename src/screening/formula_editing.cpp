#include "screening/formula_editing.h"

#include <algorithm>

#include "foundation/market/indicator_ids.h"
#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"
#include "foundation/text/utility_text.h"
#include "indicators/formulas/TGxFCCodeMgr.h"
#include "indicators/formulas/TGxSOC.h"
#include "screening/ToCri.h"
#include "screening/formula_expansion.h"

using namespace TGxSOC;

namespace {

constexpr double kLargestChoice = 999999;

TArrayOfString CommaItems(std::string_view text) { return SplitDelimited(text, ','); }

bool Compares(int code, const StringList& type_map) {
  const bool comparison = code == kEqual || code == kNotEqual || (code >= kLess && code <= kGreaterOrEqual);
  const bool record_report = code >= 0xE0110 && code <= 0xE0113;  // the highest or lowest of so many
  return comparison || record_report || code == kCondition || TGxU::IsCustomIdxId(code) || IsTypeCode(type_map, code);
}

// Of two values without an operator between them only the first would count. Changing single items can leave such.
bool LacksOperator(const TarSocCode& tokens) {
  const auto is_value = [](const TrSocCode& token) { return token.iFAT < kIf || token.iFAT > kOr; };
  const auto ends = [&](const TrSocCode& token) { return is_value(token) || token.iFAT == kClose; };
  const auto begins = [&](const TrSocCode& token) {
    return is_value(token) || token.iFAT == kOpen || token.iFAT == kIf;
  };
  return std::ranges::adjacent_find(tokens, [&](const TrSocCode& token, const TrSocCode& next) {
           return ends(token) && begins(next);
         }) != tokens.end();
}

}  // namespace

TokenKind LastKind(std::string_view formula) {
  const TArrayOfString tokens = SplitTokens(formula);
  if (tokens.empty()) return kNoToken;
  const ToFCCode* entry = TGxFCCodeMgr::FindCode(ParseCode(tokens.back()).iFAT);
  return entry ? static_cast<TokenKind>(entry->Kind) : kValueToken;
}

bool MayFollow(int kind, TokenKind last) {
  ToFCCode entry;
  entry.Kind = kind;
  return entry.IsForPeriod(last);
}

std::string WithoutLastToken(std::string_view formula) {
  TArrayOfString tokens = SplitTokens(formula);
  if (!tokens.empty()) tokens.pop_back();
  return Join(tokens, "");
}

bool LacksOperand(const TarSocCode& tokens) {
  const auto joins = [](int code) { return code >= kAdd && code <= kOr && code != kOpen && code != kClose; };
  for (std::size_t i = 0; i < tokens.size(); ++i) {
    const int next = i + 1 < tokens.size() ? tokens[i + 1].iFAT : +kClose;
    if (joins(tokens[i].iFAT) && (joins(next) || next == kClose || next == kThen || next == kElse)) return true;
  }
  return false;
}

std::string SyntaxError(const ToCri& cri, const StringList& type_map) {
  const TarSocCode tokens = ParseCodeList(cri.Formula);
  if (tokens.empty()) return cri.Formula.empty() ? "條件公式為『空白』" : "條件公式毀損";
  const auto count = [&](int code) { return std::ranges::count(tokens, code, &TrSocCode::iFAT); };
  if (count(kOpen) != count(kClose)) return count(kOpen) > count(kClose) ? "太多『（』" : "太多『）』";
  const auto ifs = count(kIf), thens = count(kThen), elses = count(kElse);
  if (ifs > std::max(thens, elses)) return "太多『如果』";
  if (thens > std::max(ifs, elses)) return "太多『成立取』";
  if (elses > std::max(ifs, thens)) return "太多『否則取』";
  if (LacksOperand(tokens)) return "運算符號後面缺少資料";
  if (LacksOperator(tokens)) return "資料之間缺少運算符號";
  const auto compares = [&](const TrSocCode& token) { return Compares(token.iFAT, type_map); };
  return cri.Kind == ToCri::kCondition && std::ranges::none_of(tokens, compares) ? "你的設定為公式,而非條件" : "";
}

std::vector<TokenPlace> LayOutTokens() {
  std::vector<TokenPlace> places;
  int first_row = 0;
  for (int i = 0; i < TGxFCCodeMgr::Count(); ++i) {
    const ToFCCode& entry = TGxFCCodeMgr::Entry(i);
    if (entry.Group < 1 || entry.Group > kTokenCategories) continue;
    if (!places.empty() && places.back().entry->Group != entry.Group) first_row = places.back().row + 2;
    places.push_back({entry.Index % kTokensPerRow, first_row + entry.Index / kTokensPerRow, &entry});
  }
  return places;
}

int ParameterRow::ChosenIndex() const {
  const TrSocCode token = ParseCode(value);
  const auto number = token.iFAT == kNumber && !token.asPar.empty() ? ParseFloat(token.asPar[0]) : std::nullopt;
  if (!number) return 0;
  // The choice that says this number goes first: else 2 of "2, 5, 10" would come back as 10.
  const auto same = std::ranges::find(choices, number, [](const std::string& choice) { return ParseFloat(choice); });
  if (same != choices.end()) return static_cast<int>(same - choices.begin());
  return *number >= 0 && *number < static_cast<double>(choices.size()) ? static_cast<int>(*number) : 0;
}

void ParameterRow::Choose(int index) {
  if (index < 0 || index >= std::ssize(choices)) return;
  const std::string choice = Trim(choices[static_cast<std::size_t>(index)]);
  value =
      NumberToken(ParseFloat(choice).value_or(kLargestChoice + 1) <= kLargestChoice ? choice : std::to_string(index));
}

std::vector<ParameterRow> ParameterRows(const ToFCCode& entry, const TArrayOfString& arguments) {
  TArrayOfString definitions = CommaItems(entry.Params);
  definitions.resize(std::min(static_cast<std::size_t>(entry.ParamCount), kMostParameters));
  const TArrayOfInteger usual = TGxU::DefaultIndicatorParams(0, entry.Code);
  std::vector<ParameterRow> rows;
  for (std::size_t i = 0; i < definitions.size(); ++i) {
    TArrayOfString items = CommaItems(definitions[i]);
    items.resize(3);
    ParameterRow row{items[0], i < arguments.size() ? arguments[i] : items[1], CommaItems(items[2])};
    if (row.value.empty() && i < usual.size() && usual[i] > 0) row.value = std::to_string(usual[i]);
    if (ParseFloat(row.value)) row.value = NumberToken(row.value);
    const bool is_list = !row.choices.empty() && row.choices[0].starts_with('C');
    row.choices.erase(row.choices.begin(), is_list ? row.choices.begin() + 1 : row.choices.end());
    row.Choose(row.ChosenIndex());
    rows.push_back(std::move(row));
  }
  return rows;
}

std::string NumberToken(std::string_view number) { return Format("[%d,-1,X,%s]", kNumber, number); }

std::string WithPeriodAndSecurity(std::string_view token, int period, std::string_view security) {
  TArrayOfString fields = SplitTokenArgs(token);
  if (fields.size() < 3 || SplitTokens(token).size() != 1) return std::string(token);
  fields[1] = std::to_string(period);
  fields[2] = Trim(security).empty() ? "X" : Trim(security);
  return '[' + Join(fields, ",") + ']';
}
