#include "chart/drawings/TGenericEditTextLabel.h"

#include "chart/drawings/GraphLabels.h"
#include "toolkit/Items.h"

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
  if (Position == 0 || !Env.GetPaneParams() || !IsShown()) return;
  const ui::Rect cross = DrawCross(ui::kYellow);
  const int height = ui::Scaled(20);
  const bool above = Position > 0 && cross.top >= height;
  GraphLabels(*this, height)
      .Draw(Text, GetDrawColor(ui::kWhite), cross.left + cross.Width() / 2, above ? cross.top - 1 : cross.bottom + 4,
            GraphLabels::Around, above ? GraphLabels::Before : GraphLabels::After);
}
