#include "indicators/formulas/function_code_table.h"

#include "foundation/text/Text.h"
#include "indicators/formulas/TGxSOC.h"

namespace {

constexpr std::string_view kTable =
#include "indicators/formulas/function_code_table.inc"
    ;

int Hexadecimal(std::string_view digits) { return ParseInt('$' + std::string(digits), -1); }

std::string CommaText(std::initializer_list<std::string> items) {
  StringList list;
  for (const std::string& item : items) list.Add(item);
  return list.CommaText();
}

// "label,default" of "天數=5", "資料=@102:5" or a label alone.
std::string ParameterRow(std::string_view given) {
  const TArrayOfString parts = Split(given == "N" ? "天數=5" : given == "S" ? "資料=@4" : given, "=");
  if (parts.size() < 2) return parts[0];
  if (!parts[1].starts_with('@')) return CommaText({parts[0], parts[1]});
  TArrayOfString series = Split(parts[1].substr(1), ":");
  const int code = Hexadecimal(series[0]);
  series.erase(series.begin());
  for (std::string& number : series) number = TGxSOC::BuildCode(TGxSOC::kNumber, -1, "X", {number});
  return CommaText({parts[0], TGxSOC::BuildCode(code, -1, "X", series)});
}

std::string Entry(std::string_view line) {
  TArrayOfString items = Split(line, ";");
  items.resize(5);
  for (std::string& item : items) item = Trim(item);
  const std::string &name = items[1], &wording = items[2];
  StringList rows;
  if (!items[3].empty())
    for (const std::string& row : Split(items[3], " ")) rows.Add(ParameterRow(row));
  const TArrayOfString kind_and_key = Split(items[4].empty() ? "0" : items[4], " ");
  return CommaText({name, kind_and_key[0], std::to_string(Hexadecimal(items[0])),
                    kind_and_key.size() > 1 ? kind_and_key[1] : "-1",
                    wording == "-"     ? ""
                    : !wording.empty() ? wording
                    : rows.Empty()     ? name
                                       : name + "#_#",
                    rows.CommaText()});
}

}  // namespace

StringList BuiltInFunctionCodes() {
  StringList lines;
  int number = 0;
  for (const std::string& line : Split(kTable, "\n")) {
    if (line.starts_with('['))
      number = 1000 * ParseInt(line.substr(1, line.find(']') - 1), 0);
    else if (!line.empty())
      lines.Add(Format("%d=%s", number++, Entry(line)));
  }
  return lines;
}
