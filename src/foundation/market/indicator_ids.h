#pragma once
// What the number of an indicator, a quote field or a chart style tells by itself.
#include <string>
#include <string_view>

#include "foundation/Series.h"

namespace TGxU {

// The default parameters of an indicator's line group; empty when it has none.
TArrayOfInteger DefaultIndicatorParams(int group, int indicator);

int StyleOrderIndex(int style);  // where a chart style stands in its list, -1: nowhere
int MarkSizeOf(int level);

// Is this the field of a quote? With `map_short_codes`, the old short codes 1 to 12 are replaced by their fields.
bool NormalizeQuoteFieldId(int& id, bool map_short_codes);
bool IsShownIdxId(int id);   // an indicator that the technical chart shows
bool IsCustomIdxId(int id);  // an indicator that the user made

// A calculation code without a formula belongs to the id "999999".
std::string FormulaIdOrDefault(std::string_view id, std::string_view code);
void FormulaIdOfCode(std::string_view code, std::string& id);  // only for codes in brackets; others leave the id
bool IsSimpleCode(std::string_view code, char c);              // the code `c` alone, without period and parameters

}  // namespace TGxU

// The panes of layout files for brokers and dealers: "|" between panes of three numbers each.
inline constexpr std::string_view kBrokerPanes = "0,0,0|1,112,0|2,113,0|3,114,0|4,115,0";
inline constexpr std::string_view kDealerPanes = "0,0,1|1,116,1|2,117,1|3,118,1|4,119,1";
