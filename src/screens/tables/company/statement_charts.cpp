#include "screens/tables/company/statement_charts.h"

#include <cmath>

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_text.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"

namespace {

constexpr int kScaleFormat = 0x2105, kSignedScaleFormat = 0x2115;

class Painter {
 public:
  Painter(ToPict& pane, std::span<const TrKovaFile> rows)
      : pane_(pane),
        coord_(pane.Coord),
        canvas_(pane.canvas),
        rows_(rows),
        slots_(static_cast<float>(ChartSlots(Count()))) {
    SetRange(0, 1);
  }

  void DrawTitle(std::string_view title) {  // downwards, at the left edge
    const int height = FontHeight(1.2f), top = pane_.Grid.GetRect().bottom - (Columns(title) / 2) * height;
    for (std::size_t at = 0, line = 0; at < title.size(); ++line) {
      std::string character;
      AppendCharacter(character, NextCharacter(title, at));
      Text(ui::Rect::Box(3, top + static_cast<int>(line) * height, height + 4, height), character, ui::kYellow, 2,
           1.2f);
    }
  }

  void DrawBarChart(int slot, const std::string& unit) {
    const TArrayOfSingle values = Values(slot, 0);
    float top = 0;
    for (const float value : values) top = std::max(top, std::fabs(value));
    if (top <= 0) return;
    SetRange(0, top);
    DrawScale(top, unit);
    DrawYears(top);
    for (int i = 0; i < Count(); ++i) {
      canvas_.pen = {values[i] == 0 ? ui::kBlue : ui::kRed};
      canvas_.brush = {values[i] > 0 ? ui::kRed : ui::kBlue};
      const int left = std::min(X(Left(i)) + 2, X(Left(i) + 1) - 1);
      canvas_.Rectangle({left, Y(std::fabs(values[i])), X(Left(i) + 1), Y(0) + 1});
    }
    canvas_.pen = {ui::kLime};
    canvas_.Line(X(0) - 2, Y(top) + 2, X(0) - 2, Y(0));
    canvas_.Line(X(0) - 2, Y(0), X(slots_), Y(0));
    DrawMonths();
  }

  void DrawLineChart(int slot, const std::string& title) {
    constexpr float kRootAbove = 1000;  // growth from next to nothing would press all else flat
    const TArrayOfSingle values = Values(slot, kNoValue);
    TArrayOfSingle known;
    std::ranges::copy_if(values, std::back_inserter(known), HasValue);
    if (known.empty()) return;
    const auto [low, high] = std::ranges::minmax(known);
    if (high <= low) return;
    const auto scaled = [root = high > kRootAbove](float v) {
      return root ? std::copysign(std::sqrt(std::fabs(v)), v) : v;
    };
    const float most = std::max(std::fabs(low), std::fabs(high));
    SetRange(-scaled(most), scaled(most));
    canvas_.pen = {ui::kWhite, 2};
    std::vector<ui::Point> points;  // since the last gap
    for (int i = 0; i < Count(); ++i) {
      if (HasValue(values[i])) {
        points.push_back({X(Left(i) + 0.5f), Y(scaled(values[i]))});
      } else {
        canvas_.Polyline(points);
        points.clear();
      }
    }
    canvas_.Polyline(points);
    Dotted(ui::kWhite, X(0), Y(0));
    const int height = FontHeight(1);
    const auto box = [&](int y) { return ui::Rect{3, y - height / 2, X(0) - 3, y - height / 2 + height}; };
    for (const float value : {most, 0.0f})
      Text(box(Y(scaled(value))), TGxU::FormatByCode(kSignedScaleFormat, value), ui::kWhite, 1);
    ui::Rect lowest = box(Y(scaled(-most)));
    lowest.left += FontHeight(1.2f) + 2;  // beside the title of the bars
    Text(lowest, TGxU::FormatByCode(kSignedScaleFormat, -most), ui::kWhite, 1);
    Text({3, Y(0) - height - FontHeight(1.2f), X(0) - 3, Y(0) - height}, title, ui::kWhite, 2, 1.2f);
  }

 private:
  int Count() const { return static_cast<int>(rows_.size()); }
  float Left(int row) const { return slots_ - static_cast<float>(row + 1); }
  int X(float x) const { return coord_.XToPixel(x); }
  int Y(float y) const { return coord_.YToPixel(y); }
  Ymd DateOf(int row) const { return TGxUnionDate::Decode(TGxDTU::DateWordOf(AsDateTime(rows_[row].Values[0]))); }
  int FontHeight(float cells) const { return std::max(1, RoundToInteger(cells * pane_.Grid.GetCellSize())); }

  TArrayOfSingle Values(int slot, float missing) const {
    TArrayOfSingle values;
    for (const TrKovaFile& row : rows_)
      values.push_back(std::isfinite(float{row.Values[slot]}) ? row.Values[slot] : missing);
    return values;
  }

  void SetRange(float low, float high) {
    const float free = (high - low) / 8;
    coord_.SetWorldRect(-slots_ / 5, low - free, slots_ + slots_ / 7, high + free);
  }

  void Text(const ui::Rect& box, const std::string& text, ui::Color color, int h_align, float cells = 1) {
    canvas_.font.height = FontHeight(cells);
    coord_.DrawTextRect(SetTextRectInfo(box, text, color, pane_.BackColor(), h_align, 1, true));
  }

  void Dotted(ui::Color color, int from, int y) {
    canvas_.pen = {color, 1, ui::PenStyle::Dot};
    canvas_.brush.style = ui::BrushStyle::Clear;
    canvas_.Line(from, y, X(slots_), y);
  }

  void DrawScale(float top, const std::string& unit) {
    const int height = FontHeight(1), right = pane_.Grid.GetRect().right - 1;
    for (int quarter = 0; quarter <= 4; ++quarter) {
      const float value = top * static_cast<float>(quarter) / 4;
      const int y = Y(value), label_top = y - (quarter == 0 ? height : height / 2);
      Dotted(ui::kGray, X(0) + 2, y);
      Text({X(slots_) + 1, label_top, right, label_top + height}, TGxU::FormatByCode(kScaleFormat, value), ui::kWhite,
           1);
    }
    Text({X(slots_), Y(0), right, Y(0) + FontHeight(1.2f)}, unit, ui::kWhite, 2, 1.2f);
  }

  void DrawYears(float top) {
    for (int i = Count() - 2; i >= 0; --i) {
      if (DateOf(i).year == DateOf(i + 1).year) continue;
      const int x = X(Left(i) + 0.5f), height = FontHeight(1);
      canvas_.pen = {ui::kGray};
      canvas_.Line(x, Y(top) - height + 2, x, Y(0));
      Text({x + 2, Y(top) - height, x + 3 * height, Y(top)}, std::to_string(DateOf(i).year), ui::kAqua, 0);
    }
  }

  void DrawMonths() {  // each, where there is room for that; else the ends of the quarters
    const int height = FontHeight(1), every = X(1) - X(0) >= height / 2 + 1 ? 1 : 3;
    for (int i = 0; i < Count(); ++i)
      if (const int month = DateOf(i).month, x = X(Left(i) + 0.5f) + 1; month % every == 0)
        Text({x - height, Y(0) + 3, x + height, Y(0) + 3 + height}, Format("%X", month), ui::kWhite, 2);
  }

  ToPict& pane_;
  TQDCoord& coord_;
  ui::Canvas& canvas_;
  const std::span<const TrKovaFile> rows_;
  const float slots_;
};

}  // namespace

void DrawStatementChart(ToPict& pane, const StatementChart& chart, std::span<const TrKovaFile> rows) {
  Painter painter(pane, rows);
  painter.DrawTitle(chart.title);
  painter.DrawBarChart(chart.bar_slot, chart.unit);
  if (chart.line_slot) painter.DrawLineChart(chart.line_slot, chart.line_title);
}
