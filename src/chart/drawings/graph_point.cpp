#include "chart/drawings/graph_point.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/TGxU.h"
#include "foundation/text/Text.h"

std::string GraphNumber(double value) { return Format("%12.6f", value); }

std::string GraphPoint::Text() const { return Format("%7.7d,%7.7d,%s", Date, Time, GraphNumber(Price)); }

GraphLine::GraphLine(std::string_view line) {
  for (std::size_t i = 0; i <= line.size(); ++i) {
    std::string field;
    while (i < line.size() && line[i] == ' ') ++i;
    const bool quoted = i < line.size() && line[i] == '"';
    if (quoted) {
      for (++i; i < line.size() && (line[i] != '"' || line.substr(i, 2) == "\"\""); ++i) {
        field += line[i];
        if (line[i] == '"') ++i;
      }
    }
    const std::size_t end = std::min(line.find(',', i), line.size());
    if (!quoted) field = Trim(line.substr(i, end - i));
    fields_.push_back(std::move(field));
    i = end;
  }
}

std::string GraphLine::Quoted(const std::string& text) {
  return text.find_first_of(",\"") == text.npos ? text : '"' + Replace(text, "\"", "\"\"") + '"';
}

int GraphLine::Integer(std::size_t i) const { return TGxU::LeadingNumberToInt(Text(i)); }

float GraphLine::Number(std::size_t i) const {
  const float value = TGxU::TextToFloat(Text(i));
  return std::isfinite(value) ? value : kNoValue;
}

TrDateW GraphLine::Word(std::size_t i) const {
  const int word = Integer(i);
  return word == static_cast<TrDateW>(word) ? static_cast<TrDateW>(word) : TrDateW{0};
}

GraphPoint GraphLine::Point(std::size_t i) const { return {Word(i), Word(i + 1), Number(i + 2)}; }
