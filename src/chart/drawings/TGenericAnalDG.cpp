#include "chart/drawings/TGenericAnalDG.h"

#include <algorithm>
#include <typeinfo>

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_primitives.h"
#include "foundation/market/TGxSTKPRC.h"
#include "indicators/catalogue/TGxKOVAU.h"

BarDates TGenericAnalDG::Bars() const {
  const auto data = Env.GetPaneData();
  return data.empty() ? BarDates{} : BarDates{data[0], Env.GetFirstIndex()};
}

bool TGenericAnalDG::IsLogScale() const {
  const TrDispInfo* const pane = Env.GetPaneParams();
  return pane && TGxKOVAU::IsValidRecord(*pane, Env.GetScaleMode());
}

int TGenericAnalDG::PriceToY(float price) const {
  const bool log = IsLogScale();
  return log && !(price > 0) ? 0 : GetPane().Coord.YToPixel(price, log);
}

float TGenericAnalDG::YToPrice(int y) const {
  const TQDCoord& coord = GetPane().Coord;
  if (!(coord.GetYScale() > 0)) return kNoValue;
  return TGxSTKPRC::StepPrice(0, static_cast<float>(coord.PixelToY(y, IsLogScale())), Env.GetPriceGrid());
}

int TGenericAnalDG::BarToX(int position) const {
  constexpr std::int64_t kFar = 1 << 20;  // beyond every screen, with room for the arithmetic
  const std::int64_t slot = std::int64_t{Env.GetLeftPosition()} - position;
  return TGxDRAW::BarToX(Env.GetBarWidth(), static_cast<int>(std::clamp(slot, -kFar, kFar)), GetPane(),
                         Env.GetShownCount());
}

std::optional<int> TGenericAnalDG::DateToBar(PackedDateTime when) const {
  const std::optional<int> position = Bars().Find(when);
  return position ? position : Env.FindBar(when);
}

PackedDateTime TGenericAnalDG::BarToDate(int position) const { return Env.DateOfBar(std::max(0, position)); }

bool TGenericAnalDG::LooksLike(const TGenericAnalDG& other) const {
  return typeid(*this) == typeid(other) && SaveToString() == other.SaveToString();
}

// Of equal drawings one is painted: the selected one, else the first.
bool TGenericAnalDG::IsCovered() const {
  bool before = true;
  for (int i = 0; i < List.Count(); ++i) {
    const auto* const other = dynamic_cast<const TGenericAnalDG*>(List.GraphAt(i));
    if (other == this)
      before = false;
    else if (other && (other->Selected() || (before && !Selected())) && other->CanPaint() && LooksLike(*other))
      return true;
  }
  return false;
}

void TGenericAnalDG::Paint() {
  if (!CanPaint() || IsCovered()) return;
  Draw();
  GetPane().Border.Paint();  // the frame covers what reaches under it, also when the drawing is taken away
}

void TGenericAnalDG::SetXorPen(ui::Color color, ui::PenStyle style) {
  Canvas.pen = {color, style == ui::PenStyle::Solid ? TGxDRAW::GetPenWidth() : 1, style, ui::Mode::Xor};
  Canvas.brush = {ui::kBlack, ui::BrushStyle::Clear};
}
