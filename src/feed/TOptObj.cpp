#include "feed/TOptObj.h"

#include <stdexcept>

#include "foundation/market/OptionInfoList.h"
#include "foundation/text/Text.h"

TOptObj::TOptObj(std::string_view symbol) {
  std::optional<TOptObj> parsed = ParseSymbol(symbol);
  if (!parsed) throw std::invalid_argument("TOptObj Creation Error.");
  *this = std::move(*parsed);
}

std::optional<TOptObj> TOptObj::ParseSymbol(std::string_view symbol) {
  TOptObj option;
  option.Symbol = symbol;
  option.Product = symbol.substr(0, 3);
  if (symbol.size() <= 3) return option;
  const int letter = symbol[3] - 'A';
  if (letter < 0 || letter >= 24) return {};
  option.IsCall = letter < 12;
  option.MonthIndex = letter % 12;
  option.Strike = ParseInt(symbol.substr(4), 0);
  return option;
}

TCallPutObj::TCallPutObj(std::string_view product, int strike)
    : StrikeDivisor(GetOptionStrikeDivisor(product)), StrikeText(FormatStrikeText(strike)), Strike(strike) {}

std::string FormatStrikeText(int strike) { return Format("%5.5d", strike); }
int GetOptionStrikeDivisor(std::string_view product) { return OptionInfoOf(product).divisor; }
