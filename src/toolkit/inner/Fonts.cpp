#include "toolkit/inner/Fonts.h"

#include <QFontDatabase>
#include <QFontMetricsF>
#include <QImage>
#include <QPainter>
#include <algorithm>
#include <cmath>

#include "foundation/text/Text.h"
#include "toolkit/Canvas.h"

namespace ui {
namespace {

// The face behind a name. `em` is the size of a character in a line that is 1 high; the characters of a grid face are
// exactly one or two digits wide.
struct Behind {
  QString family;
  double em;
  bool grid;
};

Behind BehindName(const std::string& name) {
  static constexpr struct {
    const char* name;
    const char* family;
    double em;
    bool grid;
  } kSubstitutes[] = {
      {"細明體", "Noto Sans Mono CJK TC", 0.925, true},    {"新細明體", "Noto Sans Mono CJK TC", 0.925, true},
      {"MS Gothic", "Noto Sans Mono CJK TC", 0.925, true}, {"標楷體", "AR PL UKai TW", 1.0, true},
      {"ARIAL", "Liberation Sans", 0.87, false},           {"Tahoma", "Liberation Sans", 0.87, false},
  };
  for (const auto& s : kSubstitutes)
    if (SameText(s.name, name) || s.family == name) return {s.family, s.em, s.grid};
  const QString family = QString::fromStdString(name);
  if (!QFontDatabase::hasFamily(family)) return BehindName(kSubstitutes[0].name);  // chosen on another computer
  QFont font(family);
  font.setPixelSize(1000);
  const QFontMetricsF metrics(font);
  // Faces with Chinese characters leave room for lines of other scripts, which would make their texts tiny.
  return {family, std::max(0.85, 1000 / (metrics.ascent() + metrics.descent())), false};
}

QFont MakeFont(const Font& font, const Behind& face) {
  QFont made;
  made.setFamilies({face.family, QString::fromStdString(font.name), "Noto Sans Mono CJK TC", "Noto Sans CJK TC"});
  made.setBold(font.style & kBold);
  made.setItalic(font.style & kItalic);
  // Full hinting would change the width of digits; the screen's sub-pixels are unknown to a picture.
  made.setHintingPreference(QFont::PreferVerticalHinting);
  made.setStyleStrategy(QFont::StyleStrategy(QFont::PreferAntialias | QFont::NoSubpixelAntialias));
  const int height = std::clamp(std::abs(font.height), 2, 1000);
  int size = font.height < 0 ? height : static_cast<int>(height * face.em);
  if (face.grid) size &= ~1;  // half a character has no half pixel
  made.setPixelSize(std::max(size, 2));
  return made;
}

}  // namespace

Face::Face(const Font& font) {
  const Behind face = BehindName(font.name);
  font_ = MakeFont(font, face);
  const QFontMetricsF metrics(font_);
  const int size = font_.pixelSize();
  height_ = font.height < 0 ? static_cast<int>(std::lround(size / face.em)) : std::clamp(font.height, 2, 1000);
  // A Chinese character stands from 0.88 above the base line to 0.12 below; letters reach a little lower.
  const double above = face.grid ? 0.88 * size : std::min(metrics.ascent(), 0.95 * size);
  const double below = face.grid ? 0.2 * size : std::min(metrics.descent(), 0.25 * size);
  ascent_ = static_cast<int>(std::lround((height_ + above - below) / 2));
  if (face.grid) half_ = size / 2;
  underline_ = std::min(ascent_ + 1, height_ - 1);
  strike_out_ = ascent_ - static_cast<int>(size * 0.3);
}

const Glyph& Face::Load(char32_t c) {
  const auto [found, fresh] = glyphs_.try_emplace(c);
  if (fresh) found->second = Draw(c);
  if (c < ascii_.size()) ascii_[c] = &found->second;
  return found->second;
}

Glyph Face::Draw(char32_t c) const {
  Glyph glyph;
  if (c < 32 || c == 127) return glyph;
  const char32_t shown = ShownCharacter(c);
  const QString text = QString::fromUcs4(&shown, 1);
  const double natural = QFontMetricsF(font_).horizontalAdvance(text);
  double shift = 0;
  if (half_) {
    std::string one;
    AppendCharacter(one, c);
    glyph.advance = half_ * Columns(one);
    shift = (glyph.advance - natural) / 2;
    if (std::abs(shift) < 0.5) shift = 0;
  } else {
    glyph.advance = static_cast<int>(std::lround(natural));
  }
  const int margin = font_.pixelSize() / 2 + 2;
  QImage image(static_cast<int>(std::ceil(std::max<double>(natural, glyph.advance))) + 2 * margin, height_ + 2 * margin,
               QImage::Format_Alpha8);
  image.fill(0);
  QPainter painter(&image);
  painter.setFont(font_);
  painter.drawText(QPointF(margin + shift, margin + ascent_), text);
  painter.end();
  Rect ink{image.width(), image.height(), 0, 0};
  for (int y = 0; y < image.height(); ++y) {
    const std::uint8_t* line = image.constScanLine(y);
    for (int x = 0; x < image.width(); ++x)
      if (line[x])
        ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x + 1), std::max(ink.bottom, y + 1)};
  }
  if (ink.right <= ink.left) return glyph;
  for (int y = ink.top; y < ink.bottom; ++y)
    glyph.mask.insert(glyph.mask.end(), image.constScanLine(y) + ink.left, image.constScanLine(y) + ink.right);
  // Rows of lists are as high as their font: a comma or a g that would lose its foot there moves up instead.
  const auto faint = [&](int y) {
    return std::all_of(image.constScanLine(y) + ink.left, image.constScanLine(y) + ink.right,
                       [](std::uint8_t m) { return m < 64; });
  };
  int top = ink.top, bottom = ink.bottom;
  while (top + 1 < bottom && faint(top)) ++top;
  while (top + 1 < bottom && faint(bottom - 1)) --bottom;
  const int up = std::max(margin, std::min(bottom, margin + height_) - (bottom - top)) - top;
  const int move = top < margin || bottom > margin + height_ ? up : 0;
  glyph.box = {ink.left - margin, ink.top - margin + move, ink.right - margin, ink.bottom - margin + move};
  return glyph;
}

Face& FaceOf(const Font& font) {
  struct Known {
    std::string name;
    int height;
    unsigned style;
    Face face;
  };
  // A screen uses a handful of fonts, mostly the same one many times in a row: the latest is looked at first.
  // Never freed: Qt may be gone before the last static object.
  static auto& known = *new std::vector<std::unique_ptr<Known>>;
  const unsigned style = font.style & (kBold | kItalic);
  for (std::size_t i = known.size(); i-- > 0;) {
    if (known[i]->height != font.height || known[i]->style != style || known[i]->name != font.name) continue;
    if (i + 1 < known.size()) std::swap(known[i], known.back());
    return known.back()->face;
  }
  known.push_back(std::make_unique<Known>(Known{font.name, font.height, style, Face(font)}));
  return known.back()->face;
}

QFont QtFont(const Font& font) {
  QFont made = MakeFont(font, BehindName(font.name));
  made.setUnderline(font.style & kUnderline);
  made.setStrikeOut(font.style & kStrikeOut);
  return made;
}

QColor QtColor(Color color) { return QColor::fromRgb(PixelOf(color)); }

}  // namespace ui
