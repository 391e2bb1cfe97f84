#include "chart/ChartStyle.h"

#include <algorithm>

#include "foundation/text/TGxHEX.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/ToParamMgr.h"

ChartStyle::ChartStyle(std::string_view text) : fields_(TGxU::SplitFields(text, ',')) {}

ChartStyle ChartStyle::Of(int chart_type) { return ChartStyle(GetColorSet(chart_type)); }

std::vector<int> ChartStyle::FormulaPlaces(int chart_type) {
  if (IsInFamily(chart_type, GT_KLINE)) return {6, 8, 10, 12};
  if (IsInFamily(chart_type, GT_OHLC)) return {2, 4, 6};
  if (IsInFamily(chart_type, GT_DUAL_BAR) || IsInFamily(chart_type, GT_DUAL_BAND)) return {4, 6};
  if (IsInFamily(chart_type, GT_ARROW)) return {2, 4};
  return {};
}

std::string ChartStyle::Field(int place) const { return place >= 0 && place < Count() ? Trim(fields_[place]) : ""; }

ui::Color ChartStyle::Color(int place, ui::Color otherwise) const {
  return static_cast<ui::Color>(TGxHEX::HexToInt(Field(place), static_cast<int>(otherwise)));
}

float ChartStyle::Number(int place, float otherwise) const {
  const float number = TGxU::TextToFloat(Field(place), otherwise);
  return std::isfinite(number) ? number : otherwise;
}

int ChartStyle::Pixels(int place, int otherwise) const {
  return std::clamp(TGxU::LeadingNumberToInt(Field(place), otherwise), 0, 100);
}

ChartStyle::Formula ChartStyle::FormulaAt(int place) const {
  return Field(place).empty() ? Formula{.text = Field(place + 1)} : Formula{Field(place), Field(place + 1)};
}

void ChartStyle::SetField(int place, std::string_view typed) {
  std::string& field = At(place) = typed;
  std::erase_if(field, [](char c) { return std::string_view(",\"[]\r\n").find(c) != std::string_view::npos; });
}

void ChartStyle::SetColor(int place, ui::Color color) { At(place) = Format("%X", color); }

void ChartStyle::SetFormula(int place, const Formula& formula) {
  SetField(place, formula.group_id);
  At(place + 1) = formula.text;
}

std::string ChartStyle::Text() const {
  TArrayOfString fields = fields_;
  for (std::string& field : fields)
    if (field.empty() || field.find(',') != std::string::npos) field = '"' + field + '"';
  return Join(fields, ",");
}

std::string& ChartStyle::At(int place) {
  if (place >= Count()) fields_.resize(place + 1);
  return fields_.at(place);
}
