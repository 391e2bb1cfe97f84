#include "chart/renderers/draw_text.h"

#include <algorithm>
#include <cstdlib>

#include "foundation/Series.h"
#include "foundation/text/Text.h"

TGxDRAW::Display TGxDRAW::display;

namespace {

// Heights count as cells or, when negative, as characters: the magnitude shrinks, the meaning stays.
void ShrinkBy1(int& height) {
  if (std::abs(height) > 1) height -= height < 0 ? -1 : 1;
}

void SetFontFor(ui::Font& font, const std::string& name, std::string_view text) {
  const bool sign = text == "↑" || text == "↓" || text == "+" || text == "-";
  const bool chinese = !sign && std::ranges::any_of(text, [](char c) { return static_cast<unsigned char>(c) > 0x7F; });
  const TGxDRAW::Display& display = TGxDRAW::display;
  font.name = !name.empty()                 ? name
              : sign                        ? "MS Gothic"
              : text.empty() || text == "." ? "ARIAL"
              : chinese                     ? display.chinese_font
                                            : display.digit_font;
  font.style = chinese ? display.chinese_styles : display.digit_styles;
  if (font.style & ui::kBold) ShrinkBy1(font.height);
  if (font.style & ui::kItalic) ShrinkBy1(font.height);
}

constexpr int kLeastMark = 7;  // pixels wide

// Lime triangles at the side where the text does not begin: 1 down, 2 twice down, 3 up, 4 twice up. They are
// wider in a high box. Of the room that the text leaves, some stays between them and the next cell.
void DrawMarkOfText(ui::Canvas& canvas, const ui::Rect& r, int mark, bool left, int room) {
  canvas.pen = {ui::kLime};
  canvas.brush = {ui::kLime};
  const int half = std::max(kLeastMark / 2, std::min(r.Height() / 6, room / 2 - 1)), width = 2 * half + 1;
  const int gap = std::clamp((room - width) / 2, 0, 5);
  const int x = left ? r.left + gap : r.right - width - gap, q = (r.bottom - r.top) / 4;
  const auto triangle = [&](int base, int tip) {
    const ui::Point corners[] = {{x, base}, {x + 2 * half, base}, {x + half, tip}};
    canvas.Polygon(corners);
  };
  const int top = r.top, middle = r.top + 2 * q;
  if (mark == 1) triangle(top + q - 1, r.bottom - q - 1);
  if (mark == 2) triangle(top + q - 1, middle - 1), triangle(middle + 1, top + 3 * q + 1);
  if (mark == 3) triangle(r.bottom - q - 1, top + q - 1);
  if (mark == 4) triangle(middle - 1, top + q - 1), triangle(top + 3 * q + 1, middle + 1);
}

void DrawText(ui::Canvas& canvas, const TrTextRectInfo& info, bool marks, bool shrink, bool bold) {
  struct Restore {  // the face and its colour stay as set
    ui::Font& font;
    const int height = font.height;
    const unsigned style = font.style;
    ~Restore() { font.height = height, font.style = style; }
  } const restore{canvas.font};

  std::string_view text = info.F_sText;
  int mark = 0;
  if (marks && !text.empty() && text.back() >= 1 && text.back() <= 4) mark = text.back(), text.remove_suffix(1);
  canvas.font.color = info.F_iFontColor;
  SetFontFor(canvas.font, info.F_sFontName, text);
  ui::Rect r = info.F_rRect;
  if (!info.F_sWidthText.empty()) {
    canvas.brush = {info.F_iWidthColor};
    canvas.FillRect(r);
    r.right = std::min(r.right, r.left + canvas.TextSize(info.F_sWidthText).width + 4);
  }
  if (bold || TGxDRAW::display.bold) canvas.font.style |= ui::kBold;
  const int beside_mark = mark ? std::max(r.left, r.right - kLeastMark - 2) : r.right;
  if (shrink) TGxDRAW::ShrinkFontToFit(canvas, {r.left, r.top, beside_mark, r.bottom}, text);
  canvas.brush = {info.F_iBackColor};
  if (!info.F_bNoFill) canvas.FillRect(r);
  const int v_align = info.F_bVAlign == 0 ? 0 : info.F_bVAlign == 2 ? 2 : 1;
  canvas.Text(r, text, info.F_bHAlign, v_align);
  if (mark) DrawMarkOfText(canvas, r, mark, info.F_bHAlign == 1, r.Width() - canvas.TextSize(text).width);
}

ui::Color Plain(ui::Color color) {  // also of a colour of the desktop, which is only a number
  const std::uint32_t p = ui::PixelOf(color);
  return (p & 0xFF) << 16 | (p & 0xFF00) | (p >> 16 & 0xFF);
}

}  // namespace

void TGxDRAW::DrawTextRectFull(ui::Canvas& canvas, const TrTextRectInfo& info, bool shrink) {
  DrawText(canvas, info, true, shrink, false);
}

void TGxDRAW::DrawTextValue(ui::Canvas& canvas, const TrTextRectInfo& info) {
  DrawText(canvas, info, false, false, false);
}

void TGxDRAW::DrawTextBitmap(ui::Canvas& canvas, const ui::Rect& rect, std::string_view text, ui::Color font_color,
                             ui::Color back_color, int h_align, int v_align, bool bold) {
  if (rect.left >= rect.right || rect.top >= rect.bottom) return;
  const ui::Rect area = ui::Rect::Box(0, 0, rect.Width(), rect.Height());
  ui::Canvas label(area.right, area.bottom);
  label.font = canvas.font;
  DrawText(
      label,
      SetTextRectInfo(area, std::string(text), Plain(font_color) ^ Plain(back_color), ui::kBlack, h_align, v_align),
      false, false, bold);
  canvas.Draw(rect, label, ui::Mode::Xor);
}

void TGxDRAW::DrawTextWithRim(ui::Canvas& canvas, const TrTextRectInfo& info) {
  const ui::Font font = canvas.font;
  canvas.font = TextFont(info.F_sText, font.height);
  canvas.font.style |= font.style & ui::kBold;
  canvas.brush = {info.F_iBackColor, ui::BrushStyle::Clear};
  const auto write = [&](int dx, int dy, ui::Color color) {
    const ui::Rect& r = info.F_rRect;
    canvas.font.color = color;
    canvas.Text({r.left + dx, r.top + dy, r.right + dx, r.bottom + dy}, info.F_sText, info.F_bHAlign, info.F_bVAlign);
  };
  for (int dy = -1; dy <= 1; ++dy)
    for (int dx = -2; dx <= 2; ++dx) write(dx, dy, info.F_iBackColor);
  write(0, 0, info.F_iFontColor);
  canvas.font = font;
}

void TGxDRAW::ShrinkFontToFit(ui::Canvas& canvas, const ui::Rect& rect, std::string_view text) {
  constexpr int kSmallest = 7;
  const auto fits = [&] {
    const ui::Size size = canvas.TextSize(text);
    return size.width <= rect.Width() - 2 && size.height * 5 / 6 <= rect.Height();  // the rest of its line is blank
  };
  while (std::abs(canvas.font.height) > kSmallest && !fits()) ShrinkBy1(canvas.font.height);
}

ui::Font TGxDRAW::TextFont(std::string_view text, int height) {
  ui::Font font;
  font.height = height;
  SetFontFor(font, {}, text);
  if (display.bold) font.style |= ui::kBold;
  return font;
}

int TGxDRAW::FitFontHeight(const ui::Rect& rect, std::string_view text) {
  const int columns = Columns(text);
  if (columns == 0) return 0;
  return std::min(RoundToInteger(2.0 * std::max(0, rect.Width()) / columns), std::max(0, rect.Height()));
}
