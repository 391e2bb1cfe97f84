#include "shell/event_lines.h"

#include "foundation/text/Text.h"
#include "screens/base/messages.h"

std::optional<KernelEvent> ParseEventLine(std::string_view line) {
  TArrayOfString fields = Split(Trim(line), ",");
  if (fields.size() > 1 && fields.back().empty()) fields.pop_back();
  const std::string head = Trim(fields.front());
  if (head.size() != 2 || head[0] != '@') return {};
  fields.erase(fields.begin());
  const char letter = head[1];
  const auto is = [&](std::size_t count, std::string_view letters) {
    return fields.size() == count && letters.find(letter) != std::string_view::npos;
  };
  using enum KernelEvent::Kind;
  if (is(0, "BCDKLM") || is(1, "+46EFOP") || is(2, "AIQRSU")) return KernelEvent{ForScreens, letter, fields};
  if (is(1, "!")) return KernelEvent{ForScreens, kReferenceEvent, fields};
  if (is(1, "H") && fields[0] == "10000") return KernelEvent{ListsRebuilt, letter, fields};
  // So many lines were lost that all screens have to read anew, as at the end of the market clear.
  if (is(1, "J") && fields[0] == "996") return KernelEvent{ForScreens, letter, {std::string(kClearDone)}};
  if (is(1, "J")) return KernelEvent{MarketClear, letter, fields};
  if (is(2, "J") && fields[0] == "997") return KernelEvent{DayLost, letter, {fields[1]}};
  if (is(1, "R") && fields[0] == "999") return KernelEvent{OptionProducts, letter, {fields[0], fields[0]}};
  if (is(2, "#") && ParseInt(fields[1], -1) >= 0) return KernelEvent{WarningFired, letter, fields};
  return {};
}

std::string MarketClearStage(const std::string& field, TrDateW trading_date) {
  constexpr int kEarliestDate = 0xD000;
  const int number = ParseInt(field, 0);
  return number > kEarliestDate && number != trading_date ? std::string(kClearDone) : field;
}
