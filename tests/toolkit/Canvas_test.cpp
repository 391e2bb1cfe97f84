#include "toolkit/Canvas.h"

#include <gtest/gtest.h>

#include <array>
#include <climits>
#include <string>
#include <vector>

#include "foundation/text/Text.h"

using namespace ui;

namespace {

Canvas Speckled(int width, int height) {
  Canvas canvas(width, height);
  std::uint32_t seed = 1;
  for (std::uint32_t& pixel : canvas.Pixels()) pixel = 0xFF000000 | (seed = seed * 1664525 + 1013904223) >> 8;
  return canvas;
}

bool SamePixels(const Canvas& a, const Canvas& b) { return std::ranges::equal(a.Pixels(), b.Pixels()); }

// The picture in letters: "." where it is black.
std::string Sketch(const Canvas& canvas) {
  std::string rows;
  for (int y = 0; y < canvas.Height(); ++y) {
    for (int x = 0; x < canvas.Width(); ++x) {
      const Color c = canvas.Pixel(x, y);
      rows += c == kBlack ? '.' : c == kRed ? 'r' : c == kBlue ? 'b' : '?';
    }
    rows += '\n';
  }
  return rows;
}

}  // namespace

TEST(Canvas, DrawnTwiceInXorIsGone) {
  const std::vector<Point> star = {{10, 5}, {60, 20}, {12, 50}, {30, 2}, {58, 55}, {10, 5}};
  const Canvas picture = Speckled(9, 7);
  const std::pair<const char*, std::function<void(Canvas&)>> shapes[] = {
      {"cross-hair", [](Canvas& c) { c.Line(20, 0, 20, 60), c.Line(0, 20, 70, 20); }},
      {"line", [](Canvas& c) { c.Line(5, 5, 60, 33); }},
      {"line from far to far", [](Canvas& c) { c.Line(-2000000000, -9, 2000000000, 80); }},
      {"polyline to as far as a number goes",
       [](Canvas& c) {
         c.Polyline(std::array{Point{5, 5}, Point{30, INT_MAX}, Point{INT_MIN, 7}});
       }},
      {"polyline that meets itself", [&](Canvas& c) { c.Polyline(star); }},
      {"polygon", [&](Canvas& c) { c.Polygon(star); }},
      {"rectangle",
       [](Canvas& c) {
         c.Rectangle({5, 5, 40, 30});
       }},
      {"rectangle over the edge",
       [](Canvas& c) {
         c.Rectangle({-5, 40, 90, 90});
       }},
      {"rectangle 1 wide",
       [](Canvas& c) {
         c.Rectangle({5, 5, 6, 30});
       }},
      {"ellipse",
       [](Canvas& c) {
         c.Ellipse({5, 5, 50, 70});
       }},
      {"pie",
       [](Canvas& c) {
         c.Pie({5, 5, 50, 40}, {50, 10}, {5, 40});
       }},
      {"picture",
       [&](Canvas& c) {
         c.Draw({30, 30, 80, 80}, picture, Mode::Xor);
       }},
  };
  const Canvas before = Speckled(70, 60);
  for (const auto& [name, draw] : shapes)
    for (int width : {1, 2, 3, 6})
      for (int style = 0; style < 5; ++style)
        for (int brush = 0; brush < 4; ++brush) {
          Canvas canvas = before;
          canvas.pen = {kFuchsia, width, PenStyle(style), Mode::Xor};
          canvas.brush = {kYellow, BrushStyle(brush)};
          draw(canvas);
          ASSERT_FALSE(SamePixels(canvas, before)) << name << width << style << brush;
          draw(canvas);
          ASSERT_TRUE(SamePixels(canvas, before)) << name << width << style << brush;
        }
}

TEST(Canvas, EdgesOfShapes) {
  const struct {
    const char* what;
    std::function<void(Canvas&)> draw;
    const char* picture;
  } cases[] = {
      {"a line has no last pixel, in any direction",
       [](Canvas& c) {
         c.Line(0, 0, 3, 0);
         c.Line(7, 1, 4, 1);
         c.Line(0, 4, 0, 2);
         c.Line(2, 2, 4, 4);
       },
       "rrr.....\n.....rrr\n..r.....\nr..r....\nr.......\n"},
      {"right and bottom of a rectangle lie outside, its inside is the brush's",
       [](Canvas& c) {
         c.Rectangle({1, 1, 6, 5});
       },
       "........\n.rrrrr..\n.rbbbr..\n.rbbbr..\n.rrrrr..\n"},
      {"a rectangle that is all edge",
       [](Canvas& c) {
         c.Rectangle({1, 1, 2, 4}), c.Rectangle({3, 3, 7, 4});
       },
       "........\n.r......\n.r......\n.r.rrrr.\n........\n"},
      {"a line 2 wide has the second pixel before it",
       [](Canvas& c) {
         c.pen.width = 2;
         c.Line(2, 0, 2, 3);
         c.Line(4, 4, 8, 4);
       },
       ".rr.....\n.rr.....\n.rr.....\n....rrrr\n....rrrr\n"},
      {"filling takes the brush alone and nothing outside",
       [](Canvas& c) {
         c.pen.mode = Mode::Xor;
         c.FillRect({6, 3, 99, 99});
         c.FillRect({3, 3, 1, 1});
       },
       "........\n........\n........\n......bb\n......bb\n"},
      {"a polygon is filled where it is crossed an odd number of times",
       [](Canvas& c) {
         c.pen = {kBlue};
         c.Polygon(
             std::array<Point, 10>{{{0, 0}, {7, 0}, {7, 4}, {0, 4}, {0, 0}, {2, 1}, {5, 1}, {5, 3}, {2, 3}, {2, 1}}});
       },
       "bbbbbbbb\nbbbbbbbb\nbbb..bbb\nbbbbbbbb\nbbbbbbbb\n"},
  };
  for (const auto& c : cases) {
    Canvas canvas(8, 5);
    canvas.pen = {kRed};
    canvas.brush = {kBlue};
    c.draw(canvas);
    EXPECT_EQ(Sketch(canvas), c.picture) << c.what;
  }
}

// A chart draws series that leave the pane on all sides: what is in view must not depend on how much is not.
TEST(Canvas, ClippedLinesKeepTheirPixels) {
  std::uint32_t seed = 7;
  const auto next = [&] { return static_cast<int>((seed = seed * 1664525 + 1013904223) >> 16) % 300; };
  for (int i = 0; i < 2000; ++i) {
    const Point a{next(), next()}, b{next(), next()};
    Canvas whole(300, 300), part(40, 30), cut(40, 30);
    whole.pen = part.pen = {kRed, 1 + i % 2, PenStyle(i % 5), i % 3 ? Mode::Copy : Mode::Xor};
    whole.Line(a.x, a.y, b.x, b.y);
    part.Line(a.x - 130, a.y - 140, b.x - 130, b.y - 140);
    cut.Draw({0, 0, 40, 30}, whole, Rect::Box(130, 140, 40, 30));
    ASSERT_TRUE(SamePixels(part, cut)) << a.x << ' ' << a.y << ' ' << b.x << ' ' << b.y;
  }
}

TEST(Canvas, ChineseCharactersAreTwoDigitsWide) {
  std::string wide;
  for (int lead = 0xA1; lead < 0xFA; ++lead)
    for (int trail = 0x40; trail < 0xFF; trail += 41)
      if (trail < 0x7F || trail > 0xA0)
        wide += FromBig5(Bytes{static_cast<std::uint8_t>(lead), static_cast<std::uint8_t>(trail)});
  for (const char* name : {"細明體", "新細明體", "標楷體", "MS Gothic"})
    for (const int height : {12, 13, 16, 19, 24, -15}) {
      Canvas canvas;
      canvas.font = {name, height};
      const int digit = canvas.TextSize("0").width;
      EXPECT_EQ(canvas.TextSize("8.%iW").width, 5 * digit);
      for (std::size_t i = 0; i < wide.size();) {
        const std::size_t from = i;
        NextCharacter(wide, i);
        const std::string_view one = std::string_view(wide).substr(from, i - from);
        ASSERT_EQ(canvas.TextSize(one).width, 2 * digit) << name << height << one;
      }
      if (height > 0) {
        EXPECT_EQ(canvas.TextSize(wide).height, height);
      }
    }
}

// Rows of lists are exactly as high as their font.
TEST(Canvas, NothingOfATextIsCutOff) {
  for (const char* name : {"細明體", "標楷體", "ARIAL", "Tahoma"})
    for (int height = 12; height <= 30; ++height) {
      Canvas tight(700, 80), wide(700, 80);
      tight.font = wide.font = {name, height, kWhite};
      tight.brush = wide.brush = {kBlack, BrushStyle::Clear};
      const std::string text = "台積電鬱籲 gjpqy 1,085.00（）";
      tight.Text({4, 20, 700, 20 + height}, text);
      wide.Text({0, 0, 700, 40 + height}, text);
      int lost = 0;
      for (int y = 0; y < 80; ++y)
        for (int x = 0; x < 690; ++x) lost += (wide.Pixel(x, y) & 0xFF) > 100 && (tight.Pixel(x + 4, y) & 0xFF) <= 100;
      EXPECT_EQ(lost, 0) << name << height;
    }
}

TEST(Canvas, TextInItsPlace) {
  const auto ink = [](const Canvas& c) {
    Rect r{c.Width(), c.Height(), 0, 0};
    for (int y = 0; y < c.Height(); ++y)
      for (int x = 0; x < c.Width(); ++x)
        if (c.Pixel(x, y) != kBlack)
          r = {std::min(r.left, x), std::min(r.top, y), std::max(r.right, x + 1), std::max(r.bottom, y + 1)};
    return r;
  };
  Canvas canvas(100, 40);
  canvas.font = {"細明體", 16, kWhite};
  canvas.brush = {kRed};
  const int width = canvas.TextSize("2330").width;
  const struct {
    int h, v;
    Rect box;
  } cases[] = {{0, 0, Rect::Box(10, 5, width, 16)},
               {1, 2, Rect::Box(90 - width, 19, width, 16)},
               {2, 1, Rect::Box(50 - width / 2, 12, width, 16)}};
  for (const auto& c : cases) {
    Canvas shown = canvas;
    shown.Text({10, 5, 90, 35}, "2330", c.h, c.v);
    EXPECT_EQ(ink(shown), c.box) << c.h << c.v;
  }
  Canvas narrow = canvas;
  narrow.Text({10, 5, 20, 12}, "2330");
  EXPECT_EQ(ink(narrow), (Rect{10, 5, 20, 12}));

  // One of the pairs that double another looks like that one.
  Canvas odd = canvas, usual = canvas;
  odd.Text({0, 0, 100, 40}, FromBig5(Bytes{0xA2, 0xA4}));
  usual.Text({0, 0, 100, 40}, "═");
  EXPECT_TRUE(SamePixels(odd, usual));
}

TEST(Canvas, Pictures) {
  const Canvas picture = Speckled(30, 20);
  Canvas read;
  ASSERT_TRUE(read.Decode(picture.Encode("PNG")));
  EXPECT_TRUE(SamePixels(read, picture));
  ASSERT_TRUE(read.Decode(picture.Encode("BMP")));
  EXPECT_TRUE(SamePixels(read, picture));
  EXPECT_FALSE(read.Decode({'n', 'o'}));
  EXPECT_TRUE(SamePixels(read, picture));
  Canvas red(40, 30, kRed);
  ASSERT_TRUE(read.Decode(red.Encode("JPG")));
  EXPECT_EQ(read.Width(), 40);
  EXPECT_NEAR(static_cast<int>(read.Pixel(20, 20)), 0xFF, 3);

  // Scrolling: a canvas is its own source.
  Canvas scrolled;
  for (const Point by : {Point{0, 3}, {3, 0}, {-2, -1}, {1, 2}}) {
    Canvas moved = scrolled = picture;
    scrolled.Draw(Rect::Box(by.x, by.y, 30, 20), scrolled);
    moved.Draw(Rect::Box(by.x, by.y, 30, 20), picture);
    EXPECT_TRUE(SamePixels(scrolled, moved)) << by.x << by.y;
  }
  scrolled.Resize(5, 40, kBlue);
  EXPECT_EQ(scrolled.Pixel(4, 19), picture.Pixel(3, 17));
  EXPECT_EQ(scrolled.Pixel(4, 20), kBlue);
  Canvas large(60, 40);
  large.Draw({0, 0, 60, 40}, Canvas(3, 2, kRed));
  EXPECT_EQ(large.Pixel(59, 39), kRed);
  EXPECT_EQ(PixelOf(0x80000015), 0xFF696969u);
}
