#include "screens/chart/drawing/TVOR_DrawGannUp.h"

#include <cmath>
#include <numbers>

#include "indicators/catalogue/TrDispInfo.h"
#include "toolkit/Canvas.h"

bool TVOR_DrawGannUp::IsLineOfFan(const std::string& line) {
  const std::string keyword = GraphLine(line).Text(0);
  return keyword == kUp || keyword == kDown;
}

void TVOR_DrawGannUp::LoadFromString(const std::string& line) {
  const GraphLine fields(line);
  Downwards = fields.Text(0) == kDown;
  Point = fields.Point(1);
}

void TVOR_DrawGannUp::Draw() {
  constexpr double kDegrees[] = {7.5, 15, 18.75, 26.25, 45, 63.75, 71.25, 75, 82.5};
  constexpr double kFar = 1 << 28;
  TGenericAnalPoint::Draw();
  const float top = Env.GetPaneParams()->WorldTop, bottom = Env.GetPaneParams()->WorldBottom;  // prices, on any scale
  if (!IsShown() || !(bottom > 0) || Canvas.Height() < 2) return;
  const double run = 3.0 * Env.GetBarWidth() * std::log10(top / bottom) / std::log10(Canvas.Height());
  if (!(run > 0)) return;
  SetXorPen(GetDrawColor(ui::kYellow));
  const int x = GetX(), y = GetY(), right = Canvas.Width();
  for (const double degrees : kDegrees) {
    const int rise = RoundToInteger(std::min(kFar, (right - x) / run * std::tan(degrees * std::numbers::pi / 180)));
    Canvas.Line(x, y, right, Downwards ? y + rise : y - rise);
  }
}
