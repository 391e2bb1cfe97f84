#pragma once
// Formulas and criteria in words. Codes are worded by the function-code table, references by the names in `group`
// (which may be null). What cannot be read, or names a criterion that is gone, shows as "{已刪除}".
#include <string>
#include <string_view>

class ToCri;
class ToCriGrp;

namespace ToAsgUtils {

std::string FormatToken(std::string_view token, const ToCriGrp* group);  // "5日均價[週2330]"
std::string FormatCriteriaText(std::string_view formula, const ToCriGrp* group);

// For grid cells, in their markup: coloured, and broken into lines of fewer than `max_columns` columns.
struct CriteriaLines {
  std::string markup;
  int lines = 1;
};
CriteriaLines FormatCriteriaLines(std::string_view formula, const ToCriGrp* group, int max_columns);
std::string TokenColorTag(std::string_view token);  // the tag that opens it
// What stands in these brackets green, the rest behind `color_tag`. False: there are none, and the text is as it was.
bool MarkBrackets(char open, char close, std::string& text, std::string_view color_tag);

// Its days, and where the sample comes from. `opening`: the minute of the day from which its security counts bars.
std::string PatternText(const ToCri& pattern, int opening);

}  // namespace ToAsgUtils
