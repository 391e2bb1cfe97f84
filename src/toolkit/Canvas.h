#pragma once
// A picture with a pen, a brush and a font: what panes show, bitmaps, JPEGs, printed pages and test results alike.
// Colours of the desktop may be given: the canvas knows them all. Shapes are not smoothed. Assign a whole pen or brush:
// `canvas.brush = {kNavy}` is solid again after a clear one. The same calls twice in Mode::Xor leave every byte as it
// was. With a solid brush a text's own background is painted too. Text is always copied; inverting text is drawn on a
// small canvas and put down with Draw(..., Mode::Xor). A text is as high as its font, and in the Chinese faces a
// Chinese character is exactly two digits wide.
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "foundation/Series.h"
#include "toolkit/Types.h"

namespace ui {

enum class PenStyle { Solid, Dash, Dot, DashDot, DashDotDot };
enum class Mode { Copy = 4, Xor = 14 };
enum class BrushStyle { Solid, Clear, Cross, DiagCross };
struct Pen {
  Color color = kBlack;
  int width = 1;
  PenStyle style = PenStyle::Solid;
  Mode mode = Mode::Copy;
};
struct Brush {
  Color color = kWhite;
  BrushStyle style = BrushStyle::Solid;
};

std::uint32_t PixelOf(Color color);  // 0xFFRRGGBB, also of a colour of the desktop

class Canvas {
 public:
  explicit Canvas(int width = 0, int height = 0, Color fill = kBlack);
  int Width() const { return width_; }
  int Height() const { return height_; }
  void Resize(int width, int height, Color fill);  // keeps what fits

  Pen pen;
  Brush brush;
  Font font;

  void MoveTo(int x, int y) { position_ = {x, y}; }
  void LineTo(int x, int y);  // without the last pixel, like Line and Polyline
  void Line(int x1, int y1, int x2, int y2);
  void Polyline(std::span<const Point> points);  // one call for a whole series
  void Polygon(std::span<const Point> points);
  void Rectangle(const Rect& r);
  void Ellipse(const Rect& r);
  void Pie(const Rect& r, Point from, Point to);  // counter-clockwise
  void FillRect(const Rect& r);                   // the brush alone, always copying
  Color Pixel(int x, int y) const;                // black outside
  void SetPixel(int x, int y, Color color);

  // One line, clipped to r. h_align: 0 left, 1 right, 2 centre; v_align: 0 top, 1 middle, 2 bottom.
  void Text(const Rect& r, std::string_view text, int h_align = 0, int v_align = 1);
  Size TextSize(std::string_view text) const;

  void Draw(const Rect& to, const Canvas& from, Mode mode = Mode::Copy);  // stretched
  void Draw(const Rect& to, const Canvas& from, const Rect& part, Mode mode = Mode::Copy);

  bool Decode(const Bytes& file);          // JPEG, BMP, PNG, GIF; a failure leaves the picture as it is
  Bytes Encode(const char* format) const;  // "JPG", "BMP", "PNG"
  std::span<std::uint32_t> Pixels();       // 0xFFRRGGBB, row by row
  std::span<const std::uint32_t> Pixels() const { return pixels_; }

 private:
  friend class DrawingControl;
  // Tells the control that shows this canvas. `changed` is called when the area stops being empty, so that a
  // thousand lines cost one call; it stays with its canvas when pictures are assigned, which changes all of it.
  struct Watch {
    std::function<void()> changed;
    Rect area;  // may reach beyond the canvas
    Watch() = default;
    Watch(const Watch&) {}
    Watch& operator=(const Watch&);
    void Add(const Rect& r);
  };
  Rect All() const { return {0, 0, width_, height_}; }
  template <class Paint>
  void Shape(const Rect& bounds, Paint paint);

  int width_ = 0, height_ = 0;
  std::vector<std::uint32_t> pixels_;
  Point position_;  // of MoveTo and LineTo
  Watch watch_;
};

}  // namespace ui
