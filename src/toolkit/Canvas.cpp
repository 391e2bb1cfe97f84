#include "toolkit/Canvas.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <numbers>

#include "foundation/text/Text.h"
#include "toolkit/inner/Fonts.h"
#include "toolkit/testing/TextWatcher.h"

namespace ui {
namespace {

// The desktop's colours by number, as 0xRRGGBB. Stored settings hold these numbers.
constexpr std::uint32_t kDesktopColors[] = {
    0xC8C8C8, 0x000000, 0x99B4D1, 0xBFCDDB, 0xF0F0F0, 0xFFFFFF, 0x646464, 0x000000, 0x000000, 0x000000, 0xB4B4B4,
    0xF4F7FC, 0xABABAB, 0x0078D7, 0xFFFFFF, 0xF0F0F0, 0xA0A0A0, 0x6D6D6D, 0x000000, 0x000000, 0xFFFFFF, 0x696969,
    0xE3E3E3, 0x000000, 0xFFFFE1, 0x000000, 0x0066CC, 0xB9D1EA, 0xD7E4F2, 0x3399FF, 0xF0F0F0};

Rect Common(const Rect& a, const Rect& b) {
  const Rect r{std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
               std::min(a.bottom, b.bottom)};
  return r.left < r.right && r.top < r.bottom ? r : Rect{};
}

bool Empty(const Rect& r) { return r.left >= r.right || r.top >= r.bottom; }

// The part `clip` of a picture, with the coordinates of the whole.
struct Surface {
  std::uint32_t* data;
  std::ptrdiff_t stride;
  Rect clip;
  std::uint32_t* At(int x, int y) const { return data + (y - clip.top) * stride + (x - clip.left); }
};

template <bool kXor>
void Put(std::uint32_t& pixel, std::uint32_t color) {
  if constexpr (kXor)
    pixel ^= color & 0xFFFFFF;
  else
    pixel = color;
}

void FillBox(const Surface& s, const Rect& box, const Brush& brush, Mode mode = Mode::Copy) {
  const Rect r = Common(box, s.clip);
  if (Empty(r) || brush.style == BrushStyle::Clear) return;
  const std::uint32_t color = PixelOf(brush.color);
  std::uint32_t* line = s.At(r.left, r.top);
  const int width = r.Width();
  for (int y = r.top; y < r.bottom; ++y, line += s.stride) {
    if (brush.style != BrushStyle::Solid) {
      for (int x = r.left; x < r.right; ++x) {
        const bool hit = brush.style == BrushStyle::Cross ? !(x & 7) || !(y & 7) : !((x + y) & 7) || !((x - y) & 7);
        if (hit && mode == Mode::Copy)
          line[x - r.left] = color;
        else if (hit)
          Put<true>(line[x - r.left], color);
      }
    } else if (mode == Mode::Xor) {
      for (int i = 0; i < width; ++i) Put<true>(line[i], color);
    } else if (width < 8) {  // the sides and bodies of candles: a call for each row would cost more than the row
      for (int i = 0; i < width; ++i) line[i] = color;
    } else if (y == r.top) {
      std::fill_n(line, width, color);
    } else {  // the row above: copying takes a fifth of the time
      std::copy_n(line - s.stride, width, line);
    }
  }
}

// Which of 24 steps along a line are drawn; every style repeats within them.
std::uint32_t Dashes(PenStyle style) {
  switch (style) {
    case PenStyle::Solid:
      return 0xFFFFFF;
    case PenStyle::Dash:
      return 0x03FFFF;  // 18 6
    case PenStyle::Dot:
      return 0x1C71C7;  // 3 3 3 3 3 3 3 3
    case PenStyle::DashDot:
      return 0x0381FF;  // 9 6 3 6
    case PenStyle::DashDotDot:
      return 0x1C71FF;  // 9 3 3 3 3 3
  }
  return 0xFFFFFF;
}

std::int64_t CeilDivide(std::int64_t a, std::int64_t b) { return a / b + (a % b > 0); }  // b > 0

// One pixel wide, without b. A far end changes no pixel in view. Answers the dash phase at b.
template <bool kXor>
int ThinLine(const Surface& s, Point a, Point b, std::uint32_t color, std::uint32_t dashes, int phase) {
  const bool steep = std::abs(b.y - a.y) > std::abs(b.x - a.x);
  if (steep) std::swap(a.x, a.y), std::swap(b.x, b.y);
  const Rect& c = s.clip;
  const int major_low = steep ? c.top : c.left, major_high = steep ? c.bottom : c.right;
  const int minor_low = steep ? c.left : c.top, minor_high = steep ? c.right : c.bottom;
  const int major_sign = b.x < a.x ? -1 : 1, minor_sign = b.y < a.y ? -1 : 1;
  const std::int64_t n = std::abs(b.x - a.x), m = std::abs(b.y - a.y);
  if (n == 0) return phase;

  // Step i stands k(i) = (2im + n) / 2n across; only the steps within the clip are walked.
  const auto [first_i, last_i] = major_sign > 0 ? std::pair(major_low - a.x, major_high - 1 - a.x)
                                                : std::pair(a.x - major_high + 1, a.x - major_low);
  const auto [first_k, last_k] = minor_sign > 0 ? std::pair(minor_low - a.y, minor_high - 1 - a.y)
                                                : std::pair(a.y - minor_high + 1, a.y - minor_low);
  std::int64_t from = std::max<std::int64_t>(0, first_i), to = std::min<std::int64_t>(n - 1, last_i);
  if (m == 0) {
    if (first_k > 0 || last_k < 0) to = -1;
  } else {
    from = std::max(from, CeilDivide(2 * n * first_k - n, 2 * m));
    to = std::min(to, CeilDivide(2 * n * (last_k + std::int64_t{1}) - n, 2 * m) - 1);
  }
  const int next_phase = static_cast<int>((phase + n) % 24);
  if (from > to) return next_phase;

  const std::int64_t start = 2 * from * m + n;
  const int x = a.x + major_sign * static_cast<int>(from), y = a.y + minor_sign * static_cast<int>(start / (2 * n));
  std::uint32_t* pixel = steep ? s.At(y, x) : s.At(x, y);
  const std::ptrdiff_t along = major_sign * (steep ? s.stride : 1), across = minor_sign * (steep ? 1 : s.stride);
  std::int64_t rest = start % (2 * n);
  int step = static_cast<int>((phase + from) % 24);
  const bool solid = dashes == 0xFFFFFF;
  for (std::int64_t i = from; i <= to; ++i) {
    if (solid || dashes >> step & 1) Put<kXor>(*pixel, color);
    if (!solid && ++step == 24) step = 0;
    pixel += along;
    if ((rest += 2 * m) >= 2 * n) rest -= 2 * n, pixel += across;
  }
  return next_phase;
}

// Places beyond this are beyond every screen; the arithmetic above has room for them.
Point Near(Point p) {
  constexpr int kFar = 1 << 28;
  return {std::clamp(p.x, -kFar, kFar), std::clamp(p.y, -kFar, kFar)};
}

// Up to two pixels wide: side by side, so that no pixel is met twice.
template <bool kXor>
int PlainLine(const Surface& s, Point a, Point b, const Pen& pen, int phase) {
  const bool steep = std::abs(b.y - a.y) > std::abs(b.x - a.x);
  const std::uint32_t color = PixelOf(pen.color), dashes = Dashes(pen.style);
  if (pen.width > 1) {
    const Point side{steep ? -1 : 0, steep ? 0 : -1};
    ThinLine<kXor>(s, {a.x + side.x, a.y + side.y}, {b.x + side.x, b.y + side.y}, color, dashes, phase);
  }
  return ThinLine<kXor>(s, a, b, color, dashes, phase);
}

Rect Around(std::span<const Point> points, int margin) {
  Rect r{points[0].x, points[0].y, points[0].x, points[0].y};
  for (const Point p : points)
    r = {std::min(r.left, p.x), std::min(r.top, p.y), std::max(r.right, p.x), std::max(r.bottom, p.y)};
  const Point low = Near({r.left, r.top}), high = Near({r.right, r.bottom});
  return {low.x - margin, low.y - margin, high.x + margin + 1, high.y + margin + 1};
}

// Even-odd. Every edge flips the rest of each row that it crosses.
void FillPolygon(const Surface& s, std::span<const Point> points, const Brush& brush) {
  if (brush.style == BrushStyle::Clear) return;
  const Rect& c = s.clip;
  const int width = c.Width();
  std::vector<std::uint8_t> flips(static_cast<std::size_t>(width) * static_cast<std::size_t>(c.Height()));
  for (std::size_t i = 0; i < points.size(); ++i) {
    Point a = Near(points[i]), b = Near(points[(i + 1) % points.size()]);
    if (a.y > b.y) std::swap(a, b);
    const std::int64_t dx = b.x - a.x, dy = b.y - a.y;
    for (int y = std::max(a.y, c.top); y < std::min(b.y, c.bottom); ++y) {
      const std::int64_t x = std::max<std::int64_t>(a.x + CeilDivide((y - a.y) * dx, dy), c.left);
      if (x < c.right) flips[static_cast<std::size_t>((y - c.top) * std::int64_t{width} + x - c.left)] ^= 1;
    }
  }
  const std::uint8_t* flip = flips.data();
  for (int y = c.top; y < c.bottom; ++y, flip += width)
    for (int x = 0; x < width;) {
      while (x < width && !flip[x]) ++x;
      int end = std::min(x + 1, width);
      while (end < width && !flip[end]) ++end;
      if (x < width) FillBox(s, {c.left + x, y, c.left + end, y + 1}, brush);
      x = end + 1;
    }
}

// The shapes that have no loop of their own here.
class QtPainter {
 public:
  QtPainter(const Surface& s, const Pen& pen, const Brush& brush)
      : image_(reinterpret_cast<uchar*>(s.data), s.clip.Width(), s.clip.Height(), s.stride * 4,
               QImage::Format_ARGB32_Premultiplied),
        painter_(&image_) {
    painter_.translate(-s.clip.left, -s.clip.top);
    QPen qt_pen(QtColor(pen.color), std::max(1, pen.width), Qt::SolidLine, Qt::FlatCap, Qt::RoundJoin);
    static const QList<qreal> kDashes[] = {{}, {6, 2}, {1, 1}, {3, 2, 1, 2}, {3, 1, 1, 1, 1, 1}};
    if (pen.style != PenStyle::Solid) {
      QList<qreal> dashes = kDashes[static_cast<int>(pen.style)];
      if (pen.width < 3)
        for (qreal& part : dashes) part *= 3;
      qt_pen.setDashPattern(dashes);
    }
    painter_.setPen(qt_pen);
    static constexpr Qt::BrushStyle kStyles[] = {Qt::SolidPattern, Qt::NoBrush, Qt::CrossPattern, Qt::DiagCrossPattern};
    painter_.setBrush(QBrush(QtColor(brush.color), kStyles[static_cast<int>(brush.style)]));
  }
  QPainter* operator->() { return &painter_; }

 private:
  QImage image_;
  QPainter painter_;
};

QList<QPoint> QtPoints(std::span<const Point> points) {
  QList<QPoint> result;
  result.reserve(static_cast<qsizetype>(points.size()));
  for (const Point p : points) result.append({p.x, p.y});
  return result;
}

}  // namespace

QImage QtImage(const Canvas& canvas) {
  return {reinterpret_cast<const uchar*>(canvas.Pixels().data()), canvas.Width(), canvas.Height(),
          std::ptrdiff_t{canvas.Width()} * 4, QImage::Format_RGB32};
}

Canvas CanvasOf(const QImage& image) {
  const QImage source = image.convertToFormat(QImage::Format_RGB32);
  Canvas canvas(source.width(), source.height());
  auto to = canvas.Pixels().begin();
  for (int y = 0; y < source.height(); ++y) {
    const auto* line = reinterpret_cast<const std::uint32_t*>(source.constScanLine(y));
    to = std::transform(line, line + source.width(), to, [](std::uint32_t pixel) { return pixel | 0xFF000000; });
  }
  return canvas;
}

std::uint32_t PixelOf(Color color) {
  if (color & 0x80000000) {
    const std::uint32_t number = color & 0xFF;
    return 0xFF000000 | (number < std::size(kDesktopColors) ? kDesktopColors[number] : 0);
  }
  return 0xFF000000 | (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}

void Canvas::Watch::Add(const Rect& r) {
  if (Empty(r)) return;
  if (Empty(area)) {
    area = r;
    if (changed) changed();
  } else {
    area = {std::min(area.left, r.left), std::min(area.top, r.top), std::max(area.right, r.right),
            std::max(area.bottom, r.bottom)};
  }
}

Canvas::Watch& Canvas::Watch::operator=(const Watch&) {
  Add({0, 0, 1 << 28, 1 << 28});
  return *this;
}

Canvas::Canvas(int width, int height, Color fill) { Resize(width, height, fill); }

void Canvas::Resize(int width, int height, Color fill) {
  width = std::max(0, width), height = std::max(0, height);
  if (width == width_ && height == height_) return;
  std::vector<std::uint32_t> pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height), PixelOf(fill));
  for (int y = 0; y < std::min(height, height_); ++y)
    std::copy_n(pixels_.begin() + std::ptrdiff_t{y} * width_, std::min(width, width_),
                pixels.begin() + std::ptrdiff_t{y} * width);
  pixels_ = std::move(pixels);
  width_ = width, height_ = height;
  watch_.Add(All());
}

// Runs `paint` on the part of the picture within `bounds`. In Mode::Xor the shape is made on its own first: pixels
// that it meets twice must not cancel out.
template <class Paint>
void Canvas::Shape(const Rect& bounds, Paint paint) {
  const Rect r = Common(bounds, All());
  if (Empty(r)) return;
  watch_.Add(r);
  std::uint32_t* const at = pixels_.data() + std::ptrdiff_t{r.top} * width_ + r.left;
  if (pen.mode == Mode::Copy) return paint(Surface{at, width_, r});
  const int width = r.Width();
  std::vector<std::uint32_t> shape(static_cast<std::size_t>(width) * static_cast<std::size_t>(r.Height()));
  paint(Surface{shape.data(), width, r});
  for (int y = 0; y < r.Height(); ++y)
    for (int x = 0; x < width; ++x)
      at[std::ptrdiff_t{y} * width_ + x] ^= shape[static_cast<std::size_t>(std::ptrdiff_t{y} * width + x)] & 0xFFFFFF;
}

void Canvas::LineTo(int x, int y) {
  Line(position_.x, position_.y, x, y);
  position_ = {x, y};
}

void Canvas::Line(int x1, int y1, int x2, int y2) {
  const Point ends[] = {Near({x1, y1}), Near({x2, y2})};
  const auto [a, b] = ends;
  if (a == b) return;
  const Surface all{pixels_.data(), width_, All()};
  const int width = std::max(1, pen.width);
  if (pen.style == PenStyle::Solid && (a.x == b.x || a.y == b.y)) {
    Rect r;
    if (a.x == b.x) {
      r = Rect::Box(a.x - width / 2, a.y < b.y ? a.y : b.y + 1, width, std::abs(b.y - a.y));
    } else {
      r = Rect::Box(a.x < b.x ? a.x : b.x + 1, a.y - width / 2, std::abs(b.x - a.x), width);
    }
    watch_.Add(Common(r, All()));
    FillBox(all, r, {pen.color}, pen.mode);
  } else if (width > 2) {
    Polyline(ends);
  } else {
    watch_.Add(Common(Around(ends, 1), All()));
    if (pen.mode == Mode::Copy)
      PlainLine<false>(all, a, b, pen, 0);
    else
      PlainLine<true>(all, a, b, pen, 0);
  }
}

void Canvas::Polyline(std::span<const Point> points) {
  if (points.size() < 2) return;
  Shape(Around(points, std::max(1, pen.width)), [&](const Surface& s) {
    if (pen.width > 2) {
      const QList<QPoint> list = QtPoints(points);
      QtPainter(s, pen, brush)->drawPolyline(list.data(), static_cast<int>(list.size()));
      return;
    }
    int phase = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
      phase = PlainLine<false>(s, Near(points[i - 1]), Near(points[i]), pen, phase);
  });
}

void Canvas::Polygon(std::span<const Point> points) {
  if (points.size() < 2) return;
  Shape(Around(points, std::max(1, pen.width)), [&](const Surface& s) {
    FillPolygon(s, points, brush);
    if (pen.width > 2) {
      const QList<QPoint> list = QtPoints(points);
      QtPainter(s, pen, {kBlack, BrushStyle::Clear})->drawPolygon(list.data(), static_cast<int>(list.size()));
      return;
    }
    int phase = 0;
    for (std::size_t i = 0; i < points.size(); ++i)
      phase = PlainLine<false>(s, Near(points[i]), Near(points[(i + 1) % points.size()]), pen, phase);
  });
}

void Canvas::Rectangle(const Rect& r) {
  if (Empty(r)) return;
  const int width = std::max(1, pen.width), before = width / 2;
  const Rect outer{r.left - before, r.top - before, r.right - 1 - before + width, r.bottom - 1 - before + width};
  if (pen.style != PenStyle::Solid) {
    Shape(outer, [&](const Surface& s) {
      FillBox(s, r, brush);
      const Point corners[] = {
          {r.left, r.top}, {r.right - 1, r.top}, {r.right - 1, r.bottom - 1}, {r.left, r.bottom - 1}};
      int phase = 0;
      for (int i = 0; i < 4; ++i) phase = PlainLine<false>(s, Near(corners[i]), Near(corners[(i + 1) % 4]), pen, phase);
    });
    return;
  }
  watch_.Add(Common(outer, All()));
  const Surface s{pixels_.data(), width_, All()};
  const Brush edge{pen.color};
  const Rect inner{outer.left + width, outer.top + width, outer.right - width, outer.bottom - width};
  if (Empty(inner)) return FillBox(s, outer, edge, pen.mode);
  FillBox(s, {outer.left, outer.top, outer.right, inner.top}, edge, pen.mode);
  FillBox(s, {outer.left, inner.top, inner.left, inner.bottom}, edge, pen.mode);
  FillBox(s, {inner.right, inner.top, outer.right, inner.bottom}, edge, pen.mode);
  FillBox(s, {outer.left, inner.bottom, outer.right, outer.bottom}, edge, pen.mode);
  FillBox(s, inner, brush, pen.mode);
}

void Canvas::Ellipse(const Rect& r) {
  if (r.Width() < 3 || r.Height() < 3) return Rectangle(r);
  Shape(Around(std::array{Point{r.left, r.top}, Point{r.right, r.bottom}}, pen.width),
        [&](const Surface& s) { QtPainter(s, pen, brush)->drawEllipse(r.left, r.top, r.Width() - 1, r.Height() - 1); });
}

void Canvas::Pie(const Rect& r, Point from, Point to) {
  if (r.Width() < 3 || r.Height() < 3) return;
  const auto angle = [&](Point p) {
    const double x = (p.x - (r.left + r.right) / 2.0) / r.Width(), y = ((r.top + r.bottom) / 2.0 - p.y) / r.Height();
    return static_cast<int>(std::lround(std::atan2(y, x) * 180 * 16 / std::numbers::pi));
  };
  const int start = angle(from), whole = 360 * 16;
  const int span = (angle(to) - start + whole - 1) % whole + 1;  // the same ray twice is the whole ellipse
  Shape(Around(std::array{Point{r.left, r.top}, Point{r.right, r.bottom}}, pen.width), [&](const Surface& s) {
    QtPainter(s, pen, brush)->drawPie(r.left, r.top, r.Width() - 1, r.Height() - 1, start, span);
  });
}

void Canvas::FillRect(const Rect& r) {
  const Rect part = Common(r, All());
  if (Empty(part) || brush.style == BrushStyle::Clear) return;
  watch_.Add(part);
  FillBox({pixels_.data(), width_, All()}, part, brush);
}

Color Canvas::Pixel(int x, int y) const {
  if (!All().Contains({x, y})) return kBlack;
  const std::uint32_t p = pixels_[static_cast<std::size_t>(std::ptrdiff_t{y} * width_ + x)];
  return (p & 0xFF) << 16 | (p & 0xFF00) | (p >> 16 & 0xFF);
}

void Canvas::SetPixel(int x, int y, Color color) {
  if (!All().Contains({x, y})) return;
  watch_.Add(Rect::Box(x, y, 1, 1));
  pixels_[static_cast<std::size_t>(std::ptrdiff_t{y} * width_ + x)] = PixelOf(color);
}

Size Canvas::TextSize(std::string_view text) const {
  Face& face = FaceOf(font);
  int width = 0;
  for (std::size_t i = 0; i < text.size();) width += face.At(NextCharacter(text, i)).advance;
  return {width, face.Height()};
}

void Canvas::Text(const Rect& r, std::string_view text, int h_align, int v_align) {
  const Rect clip = Common(r, All());
  if (Empty(clip) || text.empty()) return;
  if (TextWatcher) TextWatcher(*this, text);
  Face& face = FaceOf(font);
  const int width =
      h_align || brush.style == BrushStyle::Solid || font.style & (kUnderline | kStrikeOut) ? TextSize(text).width : 0;
  const int left = h_align == 0 ? r.left : h_align == 1 ? r.right - width : r.left + (r.Width() - width) / 2;
  const int spare = r.Height() - face.Height();
  const int top = r.top + (v_align == 0 ? 0 : v_align == 1 ? spare / 2 : spare);
  watch_.Add(clip);
  const Surface s{pixels_.data(), width_, All()};
  if (brush.style == BrushStyle::Solid) FillBox(s, Common(Rect::Box(left, top, width, face.Height()), clip), brush);

  const std::uint32_t color = PixelOf(font.color);
  const std::uint32_t red_blue = color & 0xFF00FF, green = color & 0xFF00;
  int x = left;
  for (std::size_t i = 0; i < text.size() && x < clip.right;) {
    const Glyph& glyph = face.At(NextCharacter(text, i));
    const Rect box{x + glyph.box.left, top + glyph.box.top, x + glyph.box.right, top + glyph.box.bottom};
    x += glyph.advance;
    const Rect part = Common(box, clip);
    if (Empty(part)) continue;
    const int mask_width = glyph.box.Width();
    for (int y = part.top; y < part.bottom; ++y) {
      const std::uint8_t* mask = glyph.mask.data() + (y - box.top) * mask_width + (part.left - box.left);
      std::uint32_t* pixel = s.At(part.left, y);
      for (int n = part.Width(); n > 0; --n, ++mask, ++pixel) {
        if (*mask == 0) continue;
        const std::uint32_t a = *mask + (*mask >> 7), b = 256 - a, under = *pixel;
        *pixel = 0xFF000000 | ((red_blue * a + (under & 0xFF00FF) * b) >> 8 & 0xFF00FF) |
                 ((green * a + (under & 0xFF00) * b) >> 8 & 0xFF00);
      }
    }
  }
  for (const auto& [style, y] : {std::pair(kUnderline, face.Underline()), std::pair(kStrikeOut, face.StrikeOut())})
    if (font.style & style) FillBox(s, Common(Rect::Box(left, top + y, width, 1), clip), {font.color});
}

void Canvas::Draw(const Rect& to, const Canvas& from, Mode mode) { Draw(to, from, from.All(), mode); }

void Canvas::Draw(const Rect& to, const Canvas& from, const Rect& part, Mode mode) {
  const Rect view = Common(to, All());
  if (Empty(view) || Empty(part)) return;
  if (to.Width() != part.Width() || to.Height() != part.Height()) {
    const QImage whole = QtImage(from).copy(part.left, part.top, part.Width(), part.Height());
    return Draw(to,
                CanvasOf(whole.scaled(to.Width(), to.Height(), Qt::IgnoreAspectRatio,
                                      mode == Mode::Copy ? Qt::SmoothTransformation : Qt::FastTransformation)),
                mode);
  }
  if (&from == this && mode != Mode::Copy) return Draw(to, Canvas(from), part, mode);
  // What of the part lies outside its canvas leaves the place as it is.
  const int dx = part.left - to.left, dy = part.top - to.top;
  const Rect r = Common(view, {-dx, -dy, from.width_ - dx, from.height_ - dy});
  watch_.Add(r);
  const bool upwards = &from == this && dy < 0;  // a picture that moves down over itself
  for (int row = 0; row < r.Height(); ++row) {
    const int y = upwards ? r.bottom - 1 - row : r.top + row;
    const std::uint32_t* source = from.pixels_.data() + std::ptrdiff_t{y + dy} * from.width_ + r.left + dx;
    std::uint32_t* target = pixels_.data() + std::ptrdiff_t{y} * width_ + r.left;
    if (mode == Mode::Copy)
      std::memmove(target, source, sizeof *source * static_cast<std::size_t>(r.Width()));
    else
      for (int n = r.Width(); n > 0; --n) Put<true>(*target++, *source++);
  }
}

bool Canvas::Decode(const Bytes& file) {
  const QImage image = QImage::fromData(file.data(), static_cast<int>(file.size()));
  if (image.isNull()) return false;
  Resize(image.width(), image.height(), brush.color);
  std::ranges::fill(pixels_, PixelOf(brush.color));  // behind what is transparent
  QImage target(reinterpret_cast<uchar*>(pixels_.data()), width_, height_, std::ptrdiff_t{width_} * 4,
                QImage::Format_RGB32);
  QPainter(&target).drawImage(0, 0, image);
  watch_.Add(All());
  return true;
}

Bytes Canvas::Encode(const char* format) const {
  QBuffer buffer;
  buffer.open(QIODevice::WriteOnly);
  constexpr int kQuality = 92;  // letters stay clean; only JPEG asks for it
  if (!QtImage(*this).save(&buffer, format, std::string_view(format) == "JPG" ? kQuality : -1)) return {};
  return {buffer.data().begin(), buffer.data().end()};
}

std::span<std::uint32_t> Canvas::Pixels() {
  watch_.Add(All());
  return pixels_;
}

}  // namespace ui
