#pragma once
// Texts in boxes: face by content, alignment, fill, marks, fitting, and inverting text that disappears when it is drawn
// again.
#include <string>
#include <string_view>

#include "chart/renderers/TrTextRectInfo.h"
#include "toolkit/Canvas.h"

namespace TGxDRAW {

struct Display {                        // the user's settings; the main window reads them
  std::string chinese_font = "細明體";  // for texts with Chinese characters
  unsigned chinese_styles = 0;
  std::string digit_font = "ARIAL";  // for all others
  unsigned digit_styles = 0;
  bool bold = false;  // bold texts, lines two pixels wide
};
extern Display display;

inline constexpr int kReadableFont = 11;  // pixels: below it Chinese characters become blots

inline TrTextRectInfo MakeTextRectInfo(const ui::Rect* rect, std::string text, ui::Color font_color,
                                       ui::Color back_color, int h_align = 2, int v_align = 1, bool no_fill = false,
                                       std::string width_text = {}, ui::Color width_color = 0,
                                       std::string font_name = {}) {  // null: placed later
  return SetTextRectInfo(rect ? *rect : ui::Rect{-1, -1, -1, -1}, std::move(text), font_color, back_color, h_align,
                         v_align, no_fill, std::move(width_text), width_color, std::move(font_name));
}

// With marks, and a font that shrinks until the text fits if asked. Height and style of the canvas font stay.
void DrawTextRectFull(ui::Canvas& canvas, const TrTextRectInfo& info, bool shrink);
void DrawTextValue(ui::Canvas& canvas, const TrTextRectInfo& info);  // neither
inline void DrawTextRecord(ui::Canvas& canvas, const TrTextRectInfo& info) { DrawTextValue(canvas, info); }
// Inverting: where the canvas holds the back colour the text shows in the font colour; the same call again removes it.
void DrawTextBitmap(ui::Canvas& canvas, const ui::Rect& rect, std::string_view text, ui::Color font_color,
                    ui::Color back_color, int h_align, int v_align, bool bold = false);
// With a rim of the back colour around its strokes, so that it can be read over lines and bars.
void DrawTextWithRim(ui::Canvas& canvas, const TrTextRectInfo& info);

void ShrinkFontToFit(ui::Canvas& canvas, const ui::Rect& rect, std::string_view text);  // the font stays so
inline void FitTextRecordFont(ui::Canvas& canvas, const TrTextRectInfo& info) {
  ShrinkFontToFit(canvas, info.F_rRect, info.F_sText);
}
int FitFontHeight(const ui::Rect& rect, std::string_view text);  // by columns, without measuring

ui::Font TextFont(std::string_view text, int height);  // in which a text like this is drawn; to measure it
inline int TextWidth(const ui::Canvas& canvas, std::string_view text) { return canvas.TextSize(text).width; }
inline int TextHeight(const ui::Canvas& canvas, std::string_view text) { return canvas.TextSize(text).height; }
inline ui::Size TextExtent(const ui::Canvas& canvas, std::string_view text) { return canvas.TextSize(text); }

}  // namespace TGxDRAW
