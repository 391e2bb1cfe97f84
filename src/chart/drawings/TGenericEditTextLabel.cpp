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
  // The text ends where its bar begins, and leaves the newer ones free. Near the left edge it may reach to the middle.
  const int end = std::min(cross.left, GetX() - Env.GetBarWidth() / 2);
  GraphLabels labels(*this, ui::Scaled(20));
  labels.EndAt(std::max(end, GetPaneRect().right / 2));
  labels.Draw(Text, GetDrawColor(ui::kWhite), end, Position > 0 ? cross.top - 1 : cross.bottom + 4, GraphLabels::Before,
              Position > 0 ? GraphLabels::Before : GraphLabels::After);
}
