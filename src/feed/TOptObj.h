#pragma once
// Option symbols: three characters of the product, a letter for month and side ("A" to "L" calls, "M" to "X" puts),
// and the digits of the strike.
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct TOptPID {  // a product
  std::string Id, UnderlyingId, Name;
  std::string GetFullId() const { return Id + Name; }
};

struct TOptObj {
  explicit TOptObj(std::string_view symbol);  // throws when it is none
  static std::optional<TOptObj> ParseSymbol(std::string_view symbol);

  int Strike = 0;  // the digits, not yet divided
  bool IsCall = false;
  int MonthIndex = 0;  // 0 January
  std::string Symbol, Product;

 private:
  TOptObj() = default;
};

struct TCallPutObj {  // one row of a chain
  TCallPutObj(std::string_view product, int strike);

  int StrikeDivisor;
  std::string StrikeText;  // by which rows are sorted
  int Strike;
  std::shared_ptr<const TOptObj> Call, Put;  // either may be missing
};

std::string FormatStrikeText(int strike);
int GetOptionStrikeDivisor(std::string_view product);
