#pragma once
// What kind of security a code or a row stands for.
#include <optional>
#include <string>

#include "application/requests.h"
#include "foundation/market/TGxSTKPRC.h"

struct TrKovaFile;

enum class SecuKind { Stock, Futures, Option, Index, Emerging, Unknown = 255 };
SecuKind getMktTypeOfSecuID(const std::string& id);
constexpr TickKind TickKindOf(SecuKind kind) {
  return kind == SecuKind::Futures ? TickKind::Futures : kind == SecuKind::Option ? TickKind::Option : TickKind::Stock;
}

std::string IdOf(const TrKovaFile& row);

TGxSTKPRC::Grid PriceGridOf(const std::string& code);  // that of stocks also for what is not in their list
// The price that many of the security's own steps away; none: it has no steps, as an index.
std::optional<float> StepPrice(const std::string& code, float price, int steps);
