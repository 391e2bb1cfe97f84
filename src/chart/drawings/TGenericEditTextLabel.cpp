#include "chart/drawings/TGenericEditTextLabel.h"

std::string TGenericEditTextLabel::SaveToString() const {
  return std::string(kKeyword) + ',' + TGxUnionDate::FormatDate(Point.Date, 0) + ',' + GraphLine::Quoted(Text);
}

void TGenericEditTextLabel::LoadFromString(const std::string& line) {
  const GraphLine fields(line);
  Point = {TGxUnionDate::TextToDate(fields.Text(1), '-'), 0, fields.Number(3)};
  Position = static_cast<std::int8_t>(fields.Integer(4));
  Text = ExpandText(fields.Text(2));
}

void TGenericEditTextLabel::Draw() {
  if (Position != 0 && Env.GetPaneParams() && IsShown())
    DrawAtBar(Text, ui::kYellow, GetDrawColor(ui::kWhite), Position > 0);
}
