#pragma once
// What the program knows of its built-in indicators before the user changes anything: the text of "IDXINFO.TXT", and
// the settings and colours of each. All of it comes from indicator_catalogue.inc.
#include <string>
#include <string_view>

namespace indicator_catalogue {

inline constexpr std::string_view kVersion = "20231109";  // the first line of "IDXINFO.TXT"

const std::string& IdxInfoText();            // the file as it is first written
std::string IdxInfoLine(int indicator);      // its line with every column, settings included
const std::string& Settings(int indicator);  // name=value lines; "" for those that have none
const std::string& Colours(int indicator);   // six of them, "|" between; any number has some

}  // namespace indicator_catalogue
