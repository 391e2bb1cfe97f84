#pragma once
// Fields between a separator of one's choice, quoted as in StringList::CommaText.
#include <string>
#include <string_view>
#include <vector>

// Blanks and control characters before a field are skipped, and end one that is not in double quotes. A separator at
// the very end has an empty field behind it.
std::vector<std::string> SplitDelimited(std::string_view text, char separator);

// A field that holds a blank, a control character, a quote or the separator goes into quotes.
std::string QuoteField(const std::string& field, char separator);
std::string JoinDelimited(const std::vector<std::string>& fields, char separator);
