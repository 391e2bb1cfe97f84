#include "calc_manager/Calculation.h"

#include "calc_manager/SelfReference.h"
#include "calc_manager/codes/price_volume.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "screening/formula_editing.h"
#include "screening/formula_expansion.h"
#include "screening/server_formula.h"
#include "security_calc/DayWindow.h"
#include "security_calc/Formula.h"
#include "security_calc/code_table.h"

namespace {

bool HasPlainArguments(const TrSocCode& token) {
  return !IsFormulaFunction(token.iFAT) && token.iFAT < TGxSOC::kCondition &&
         std::ranges::none_of(token.asPar, [](const std::string& text) { return text.starts_with('['); });
}

// What a code makes of its first parameter, if it is a field that an evaluation has as it is.
std::optional<OwnParameter> ParameterOfField(int code) {
  if (IsLevelCode(code)) return OwnParameter::kWindow;
  if (const auto own = OwnParameterOf(code)) return own;
  const auto info = FindCode(code);
  const bool field = info && (info->group == CodeInfo::kField || info->group == CodeInfo::kLiveField ||
                              info->group == CodeInfo::kChip || info->group == CodeInfo::kFundamental);
  return field ? std::optional(OwnParameter::kWindow) : std::nullopt;
}

// A chart always sends four arguments. Those that its line does not take are 0, -1 or, for fields, left over from
// another line: read as a window, they would turn a price into a sum of prices.
void DropUnsetArguments(TrSocCode& token) {
  constexpr std::size_t kOfAChartLine = 4;
  if (token.asPar.size() != kOfAChartLine) return;
  if (ParameterOfField(token.iFAT) == OwnParameter::kWindow) token.asPar.clear();
  while (!token.asPar.empty() && ParseFloat(token.asPar.back()).value_or(0) <= 0) token.asPar.pop_back();
}

// Fields that the server knows only in other words.
bool IsKnown(int code) {
  const auto info = FindCode(code);
  return (info && info->group != CodeInfo::kLiveField) || code == live::kAveragePrice;
}

void ApplyDefaults(TrSocCode& token) {
  TArrayOfString& arguments = token.asPar;
  const auto replace_below = [&](std::size_t i, double least, std::string by) {
    if (i == arguments.size()) arguments.emplace_back();
    if (ParseFloat(arguments[i]).value_or(0) < least) arguments[i] = std::move(by);
  };
  const int code = token.iFAT;
  const bool kdj = code >= 0x20C && code <= 0x20F, macd = code >= 0x211 && code <= 0x213;
  const bool dmi = code >= 0x23E && code <= 0x241;
  if (arguments.empty()) return;
  if (kdj) replace_below(1, 1, "3"), replace_below(2, 1, arguments[1]);
  if (macd) replace_below(1, 1, "12"), replace_below(2, 1, "26");
  if (dmi) replace_below(0, 2, "2");
}

}  // namespace

Calculation::Calculation(std::string_view given, int period, std::string_view id) {
  std::string text = Trim(given);
  if (ParseFloat(text)) text = TGxSOC::BuildCode(TGxSOC::kNumber, -1, "X", {text});
  const Expansion expansion = Expand(text, BuiltInTypeMap());
  if (expansion.text.empty()) {
    self_reference_ = SelfReference::Make(expansion.lines, period);
    return;
  }
  TarSocCode tokens = TGxSOC::ParseCodeList(expansion.text);
  for (TrSocCode& token : tokens) {
    if (token.sSecuID == id) token.sSecuID = TrSocCode().sSecuID;
    if (!HasPlainArguments(token)) continue;
    DropUnsetArguments(token);
    ApplyDefaults(token);
  }
  const bool plain = tokens.size() == 1 && HasPlainArguments(tokens[0]);
  if (plain)
    for (const std::string& argument : tokens[0].asPar) parameters_.push_back(TGxU::TextToFloat(argument, kNoValue));
  // Past the compiler, which words some codes for the server in a way that drops their window.
  if (plain && (ParameterOfField(tokens[0].iFAT) || DayWindow::Of(parameters_)) && tokens[0].sSecuID == "X" &&
      (tokens[0].iPeriod < 0 || tokens[0].iPeriod == period)) {
    field_ = tokens[0].iFAT;
  } else {
    formula_ = CompiledFormula(period, tokens);
  }
}

Calculation::~Calculation() = default;

std::shared_ptr<const Formula> CompiledFormula(int period, const TarSocCode& tokens) {
  // The compiler passes over what has no operand: "close >" would hold for every stock.
  return LacksOperand(tokens) ? nullptr : Formula::Parse(CompileSrvFormula("X", period, tokens, IsKnown));
}

int Calculation::PeriodOfFirstToken(std::string_view text) {
  const TarSocCode tokens = TGxSOC::ParseCodeList(Trim(text.substr(0, text.find_first_of("\r\n"))));
  return tokens.empty() ? Period::kDay : std::max(tokens[0].iPeriod, Period::kDay);
}

TArrayOfSingle Calculation::Run(Evaluation& evaluation, BarSpan window, const Evaluation::OwnCodes& own) const {
  if (window.size() < 1) return {};
  if (field_ >= 0) return evaluation.Answer(field_, parameters_, window);
  if (formula_) return formula_->Run(evaluation, window, {.missing = Formula::kAsUnknown}).values;
  return self_reference_ ? self_reference_->Run(evaluation, window, own) : TArrayOfSingle();
}
