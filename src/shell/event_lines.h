#pragma once
// The lines in which the kernel tells what has changed: "@", a letter, and up to two fields behind commas.
#include <optional>
#include <string_view>

#include "foundation/Series.h"
#include "foundation/time/TGxUnionDate.h"
#include "screens/base/messages.h"

struct KernelEvent {
  enum Kind { ForScreens, ListsRebuilt, MarketClear, DayLost, OptionProducts, WarningFired } kind = ForScreens;
  char letter = 0;  // as screens get them
  TArrayOfString fields = {};
  bool operator==(const KernelEvent&) const = default;
};
std::optional<KernelEvent> ParseEventLine(std::string_view line);  // none: it concerns nobody

// The field of a "J" event. A host that names another trading day has been cleared without telling.
std::string MarketClearStage(const std::string& field, TrDateW trading_date);
