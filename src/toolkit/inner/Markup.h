#pragma once
// Inside the toolkit: the texts of cells, with colours and line breaks. <FONT COLOR="clRed"> and </FONT> colour what
// stands between them, <BR> breaks the line, <E> and </E> are not shown; any other < is text.
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "toolkit/Canvas.h"

namespace ui {

class Markup {
 public:
  explicit Markup(std::string_view text);
  void Wrap(const Canvas& canvas, int width);  // between words and between Chinese characters
  Size SizeOn(const Canvas& canvas) const;
  void Draw(Canvas& canvas, const Rect& r, int h_align, int v_align) const;
  std::string Plain() const;  // lines joined by line feeds
  std::string Html() const;

 private:
  struct Part {
    std::string text;
    std::optional<Color> color;
  };
  using Line = std::vector<Part>;
  std::vector<Line> lines_;
};

}  // namespace ui
