#pragma once
// Inside the toolkit: the faces behind the names that settings store, and their glyphs.
#include <QColor>
#include <QFont>
#include <array>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "toolkit/Types.h"

class QImage;

namespace ui {

class Canvas;

struct Glyph {
  int advance = 0;
  Rect box;  // of the mask, from the pen's place and the top of the line
  std::vector<std::uint8_t> mask;
};

class Face {
 public:
  explicit Face(const Font& font);
  const Glyph& At(char32_t c) {
    if (c < ascii_.size() && ascii_[c]) return *ascii_[c];
    return Load(c);
  }
  int Height() const { return height_; }
  int Underline() const { return underline_; }
  int StrikeOut() const { return strike_out_; }

 private:
  const Glyph& Load(char32_t c);
  Glyph Draw(char32_t c) const;

  QFont font_;
  int height_ = 0, ascent_ = 0, underline_ = 0, strike_out_ = 0;
  int half_ = 0;  // the width of a digit in the faces where a Chinese character has two of them, else 0
  std::array<const Glyph*, 128> ascii_{};
  std::unordered_map<char32_t, Glyph> glyphs_;
};

Face& FaceOf(const Font& font);  // kept for the life of the program

QFont QtFont(const Font& font);        // the face and size that a canvas takes for it
QColor QtColor(Color color);           // also the colours of the desktop
QImage QtImage(const Canvas& canvas);  // reads its pixels, which must stay
Canvas CanvasOf(const QImage& image);

}  // namespace ui
