// Price tags, labels of highs and lows, date separators.
#include <cmath>

#include "chart/panes/color_scheme.h"
#include "chart/renderers/bar_plot.h"
#include "chart/renderers/draw_marks.h"
#include "chart/renderers/draw_text.h"
#include "chart/renderers/label_places.h"
#include "foundation/TGxU.h"
#include "foundation/text/Text.h"
#include "foundation/time/TGxDTU.h"
#include "indicators/catalogue/TGxKOVAU.h"

namespace {

void SetTagFont(ToPict& pane) {
  pane.SetCanvasFontHeight(1.5f);
  SetDigitFont(pane.canvas);
}

int SlotOf(const BarWindow& bars, float position, const ui::Canvas& canvas) {
  return bars.SlotToX(RoundToInteger(bars.count - static_cast<double>(position) - 1), canvas.Width());
}

}  // namespace

void TGxDRAW::DrawPriceTag(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale, int v_align,
                           ui::Color color, int offset, float value, float position) {
  const bool log = TGxKOVAU::IsValidRecord(record, log_scale);
  if (!IsNear(value) || !IsNear(position) || (log && value <= 0)) return;
  SetTagFont(pane);
  ui::Canvas& canvas = pane.canvas;
  const std::string text = TGxU::FloatToText(2, false, value);
  const ui::Size size = canvas.TextSize(text);
  const ui::Rect box =
      NotCutBy(pane.Covered, BoxInside(canvas, SlotOf(bars, position, canvas), pane.Coord.YToPixel(value, log) - offset,
                                       {size.width + 2, size.height + 2}, 0));
  DrawTextWithRim(canvas, SetTextRectInfo(box, text, color, pane.BackColor(), 2, v_align));
}

void TGxDRAW::DrawLastPriceTag(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale) {
  SetTagFont(pane);
  const int above = pane.canvas.TextSize("99999.99").height;
  DrawPriceTag(pane, bars, record, log_scale, 2, ui::kRed, above, record.HighestValue, record.HighestBar);
}

void TGxDRAW::DrawRefPriceTag(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale) {
  DrawPriceTag(pane, bars, record, log_scale, 0, ui::kAqua, 0, record.LowestValue, record.LowestBar);
}

namespace {

// `beats` is > for highs and < for lows.
template <class Beats>
bool IsSwing(const TArrayOfSingle& series, int i, int n, Beats beats) {
  const float value = At(series, i);
  if (n < 1 || !HasValue(value)) return false;
  const int last = std::min(static_cast<int>(series.size()) - 1, i + n);
  for (int k = std::max(0, i - n); k <= last; ++k) {
    const float other = At(series, k);
    if (HasValue(other) && (beats(other, value) || (k < i && other == value))) return false;
  }
  return true;
}

}  // namespace

bool TGxDRAW::IsSwingHigh(const TArrayOfSingle& series, int i, int n) { return IsSwing(series, i, n, std::greater()); }
bool TGxDRAW::IsSwingLow(const TArrayOfSingle& series, int i, int n) { return IsSwing(series, i, n, std::less()); }

TGxDRAW::ScaleLabel TGxDRAW::FormatScaleValue(ToPict& pane, int offset, float value) {
  std::string text = TGxU::FloatToText(HasValue(value) && value >= 1000 ? 0 : 2, false, value);
  const int width = pane.canvas.TextSize(text).width + 2;
  return {std::move(text), width, std::max(2, pane.Coord.YToPixel(value) - offset)};
}

void TGxDRAW::DrawHighLowLabels(ToPict& pane, const TArrayOfSingle& highs, const TArrayOfSingle& lows, bool enabled,
                                bool bold) {
  constexpr int kBars = 15;  // on each side
  if (!enabled || highs.empty() || lows.empty()) return;
  ui::Canvas& canvas = pane.canvas;
  SetDigitFont(canvas);
  if (bold) canvas.font.style |= ui::kBold;
  const int height = canvas.TextSize("999999").height + 2;
  LabelPlaces labels(canvas, pane.BackColor());
  for (int i = static_cast<int>(highs.size()) - 1; i >= 0; --i) {
    const bool high = IsSwingHigh(highs, i, kBars);
    if (!high && !IsSwingLow(lows, i, kBars)) continue;
    const ScaleLabel label = FormatScaleValue(pane, high ? height : 0, high ? At(highs, i) : At(lows, i));
    if (label.text.empty()) continue;
    labels.Add(BoxInside(canvas, pane.Coord.XToPixel(i), label.y, {label.width, height}, 2), label.text,
               high ? SchemePriceColorB() : SchemePriceColorA(), 2, 0);
  }
  labels.Draw();
}

std::string TGxDRAW::SeparatorText(int period, TrDateW older, TrDateW date) {
  if (older <= 20000 || older == kNoDate || date == kNoDate || older == date) return {};
  const Ymd a = TGxUnionDate::Decode(older), b = TGxUnionDate::Decode(date);
  const bool new_month = a.month != b.month || a.year != b.year;
  switch (period) {
    case 0:
      return new_month ? std::to_string(b.month) : "";
    case 1:
      return new_month && b.month % 3 == 1 ? std::to_string(b.month) : "";
    case 2:
      return a.year != b.year ? std::to_string(b.year) : "";
    default:
      return Format("%d/%d", b.month, b.day);
  }
}

void TGxDRAW::DrawDateSeparators(ToPict& pane, const BarWindow& bars, const TrDispInfo& record,
                                 const TArrayOfSingle& dates, bool labels, bool lines) {
  const BarPlot plot(pane, bars, BarPlot::kEveryBar);
  ui::Canvas& canvas = pane.canvas;
  // The tag of the lowest price stands in the same rows: labels keep away from it and from each other.
  SetTagFont(pane);
  const bool tagged = IsNear(record.LowestBar) && IsNear(record.LowestValue) && record.LowestValue > 0;
  const ui::Size tag_size = canvas.TextSize(TGxU::FloatToText(2, false, tagged ? record.LowestValue : 0));
  const ui::Rect tag = tagged ? NotCutBy(pane.Covered, BoxInside(canvas, SlotOf(bars, record.LowestBar, canvas),
                                                                 canvas.Height(), tag_size, 0))
                              : ui::Rect{};
  const int gap = tag_size.height / 2;  // else the two read as one number
  int free_from = 0;
  pane.SetCanvasFontHeight(1.6f);
  const ui::Font font = canvas.font;
  plot.EachBar([&](int i, int x) {
    const float element = At(dates, i), older = At(dates, i + 1);
    if (TGxNAN::AnyIsNaN(element, older) || TGxDTU::IsTimeValue(AsDateTime(element))) return;  // or a free place
    const std::string text = SeparatorText(record.PeriodIndex, TGxDTU::DateWordOf(AsDateTime(older)),
                                           TGxDTU::DateWordOf(AsDateTime(element)));
    if (text.empty()) return;
    if (lines) {
      canvas.pen = {ui::kGray, 1, ui::PenStyle::Dot, ui::Mode::Xor};
      canvas.Line(x - 1, 1, x - 1, canvas.Height() - 1);
      canvas.pen = {ui::kGray};
    }
    if (!labels) return;
    canvas.font = font;
    canvas.font.name = "ARIAL";
    const ui::Size size = canvas.TextSize(text + "99");
    const int width = canvas.TextSize(text).width;
    for (const int left : {x + 2, x - 3 - width}) {  // else in front of the line, else not at all
      const int right = left + width;
      const ui::Rect box = ui::Rect::Box(left, canvas.Height() - std::abs(font.height) - 1, size.width, size.height);
      if (left < free_from || right >= canvas.Width() || (tagged && left < tag.right + gap && tag.left - gap < right) ||
          Overlap(pane.Covered, {left, box.top, right, box.bottom}))
        continue;
      pane.Coord.DrawTextInRect(SetTextRectInfo(box, text, ui::kWhite, pane.BackColor(), 0, 1, true));
      free_from = right;
      break;
    }
  });
}
