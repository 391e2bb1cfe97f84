#include "chart/renderers/draw_marks.h"

#include "chart/renderers/bar_plot.h"
#include "chart/renderers/draw_primitives.h"
#include "chart/renderers/draw_text.h"
#include "chart/renderers/label_places.h"
#include "foundation/TGxU.h"
#include "foundation/text/Text.h"
#include "toolkit/Items.h"

void TGxDRAW::DrawMark(ToPict& pane, int x, int y, int size, ui::Color color, int kind) {
  ui::Canvas& canvas = pane.canvas;
  canvas.pen = {color};
  canvas.brush = {color};
  const int s = size, h = size / 2, down = kind % 2 == 0 ? 1 : -1;  // the odd kinds are mirrored at the point
  const auto box = [&](int half, int from, int to) {
    const int a = y + down * from, b = y + down * to;
    return ui::Rect{x - half, std::min(a, b), x + half, std::max(a, b)};
  };
  switch (kind / 2) {
    case 0: {
      const ui::Rect r = box(0, 0, s);
      const int third = s / 3, middle = x - h;
      const ui::Point arrow[] = {{x - s, r.top + third},   {middle, r.top + third}, {middle, r.top},
                                 {x, r.top + h},           {middle, r.bottom},      {middle, r.bottom - third},
                                 {x - s, r.bottom - third}};
      return canvas.Polygon(arrow);
    }
    case 1: {
      const int u = s * 3 / 2 / 3, half = std::max(0, h - 1), shaft = half / 3;
      const int tip = y + down * 4, neck = tip + down * u, end = neck + down * u;
      const ui::Point arrow[] = {{x, tip},         {x + half, neck},  {x + shaft, neck}, {x + shaft, end},
                                 {x - shaft, end}, {x - shaft, neck}, {x - half, neck}};
      return canvas.Polygon(arrow);
    }
    case 2:
      return canvas.Ellipse(box(h - 1, 5, s + 3));
    case 3: {
      const ui::Rect r = box(h, 0, s);
      canvas.Line(r.left, r.top, r.right, r.bottom);
      return canvas.Line(r.left, r.bottom - 1, r.right, r.top - 1);
    }
    case 4:
      return canvas.Rectangle(box(h - 1, 1, s - 1));
    case 5: {
      const int tip = y + down * 4, base = tip + down * h;
      const ui::Point triangle[] = {{x, tip}, {x + h - 1, base}, {x - h + 1, base}};
      return canvas.Polygon(triangle);
    }
    default:
      return;
  }
}

void TGxDRAW::DrawMarks(ToPict& pane, const BarWindow& bars, std::pair<int, int> kinds, const ChartStyle& style,
                        bool log_scale, const TArrayOfSingle& signal, const TArrayOfSingle& high,
                        const TArrayOfSingle& low) {
  if (style.Count() <= 5) return;
  const ui::Color buy = style.Color(0), sell = style.Color(1);
  const BarPlot plot(pane, bars, BarPlot::kEveryBar, log_scale);
  const auto mark = [&](int x, float price, ui::Color color, int kind) {
    const int y = plot.Y(price);
    if (bars.width > 3)
      DrawMark(pane, x, y, bars.width, color, kind);
    else
      pane.canvas.SetPixel(x, kind % 2 == 0 ? y + 4 : y - 4, color);
  };
  plot.EachBar([&](int i, int x) {
    const float v = At(signal, i), top = At(high, i), bottom = At(low, i);
    if (TGxNAN::AnyIsNaN(v, top, bottom)) return;
    if (v > 0) mark(x - 1, bottom, buy, kinds.first);
    if (v < 0 || v == 2) mark(x - 1, top, sell, kinds.second);
  });
}

void TGxDRAW::DrawSignalMarks(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, const ChartStyle& style,
                              bool log_scale, const TArrayOfSingle& signal, const TArrayOfSingle& high,
                              const TArrayOfSingle& low) {
  const bool triangles = record.IdxNumber == 620 || record.IdxNumber == 623;
  DrawMarks(pane, bars, triangles ? std::pair(10, 11) : std::pair(2, 3), style, log_scale, signal, high, low);
}

void TGxDRAW::DrawMarksLabelled(ToPict& pane, const BarWindow& bars, bool log_scale, const TArrayOfSingle& value,
                                const TArrayOfSingle& signal) {
  constexpr ui::Color kColor = ui::kYellow;
  const BarPlot plot(pane, bars, BarPlot::kEveryBar, log_scale);
  ui::Canvas& canvas = pane.canvas;
  SetDigitFont(canvas);
  canvas.font.height = ui::Scaled(20);
  const int s = std::max(1, bars.width - 1), t = std::max(1, 3 * s / 2), u = std::max(1, t / 3), half = bars.width / 3;
  LabelPlaces labels(canvas, pane.BackColor());
  plot.EachBar([&](int i, int x) {
    const float v = At(value, i), now = At(signal, i), before = At(signal, i + 1);
    if (TGxNAN::AnyIsNaN(v, now, before) || !((now > 0 && before < 0) || (now < 0 && before > 0))) return;
    const int down = now > 0 ? 1 : -1, tip = plot.Y(v) + down * 4, base = tip + down * 2 * u;
    if (s <= 2) return canvas.SetPixel(x, now > 0 ? tip : tip - t, kColor);
    canvas.pen = {kColor};
    canvas.brush = {ui::kBlack};
    const ui::Point triangle[] = {{x, tip}, {x + half, base}, {x - half, base}};
    canvas.Polygon(triangle);
    const std::string text = TGxU::FloatToText(2, false, v);
    const ui::Size size{canvas.TextSize(text).width + 4, canvas.font.height + 4};
    labels.Add(BoxInside(canvas, x, now > 0 ? base + 4 : base - size.height, size, 0), text, kColor, 0, 1);
  });
  labels.Draw();
}
