#include "chart/renderers/draw_text.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr ui::Rect kBox{10, 5, 90, 25};

class TextTest : public testing::Test {
 protected:
  ui::Canvas canvas{100, 30};
  TextTest() { canvas.font.height = 16; }
  ~TextTest() override { TGxDRAW::display = {}; }

  ui::Rect Extent(ui::Color color) const {  // of the pixels in that colour
    ui::Rect r{1000, 1000, 0, 0};
    for (int y = 0; y < canvas.Height(); ++y)
      for (int x = 0; x < canvas.Width(); ++x)
        if (canvas.Pixel(x, y) == color)
          r = {std::min(r.left, x), std::min(r.top, y), std::max(r.right, x + 1), std::max(r.bottom, y + 1)};
    return r;
  }
};

}  // namespace

TEST_F(TextTest, FaceByContent) {
  TGxDRAW::display.digit_styles = ui::kItalic;
  const struct {
    const char *text, *font, *face;
  } cases[] = {
      {"", "", "ARIAL"},      {".", "", "ARIAL"},      {"↑", "", "MS Gothic"}, {"-", "", "MS Gothic"},
      {"12.5", "", "ARIAL"},  {"ABC台", "", "細明體"}, {"↑1", "", "細明體"},   {"台積電", "標楷體", "標楷體"},
      {"漲\1", "", "細明體"},
  };
  for (const auto& c : cases) {
    TGxDRAW::DrawTextRectFull(canvas, SetTextRectInfo(kBox, c.text, 0, 0, 0, 1, false, {}, 0, c.font), false);
    EXPECT_EQ(canvas.font.name, c.face) << c.text;
    EXPECT_EQ(canvas.font.height, 16) << "height and style are put back";
    EXPECT_EQ(canvas.font.style, 0u);
  }
}

TEST_F(TextTest, FillsAndWidthTemplate) {
  TGxDRAW::DrawTextValue(canvas, SetTextRectInfo(kBox, "", ui::kWhite, ui::kNavy));
  EXPECT_EQ(Extent(ui::kNavy), kBox);

  // The whole box in the template's colour, the text in a part as wide as the template and 4 pixels.
  TGxDRAW::DrawTextValue(canvas, SetTextRectInfo(kBox, "7", ui::kWhite, ui::kNavy, 1, 1, false, "99999", ui::kTeal));
  const int end = kBox.left + canvas.TextSize("99999").width + 4;
  EXPECT_EQ(Extent(ui::kNavy), (ui::Rect{kBox.left, kBox.top, end, kBox.bottom}));
  EXPECT_EQ(Extent(ui::kTeal), (ui::Rect{end, kBox.top, kBox.right, kBox.bottom}));
}

TEST_F(TextTest, Marks) {
  const struct {
    const char* text;
    int h_align, left, top, bottom;
  } cases[] = {
      {"1\1", 0, 78, 9, 20},  // down
      {"1\2", 2, 78, 9, 22},  // twice down
      {"1\3", 1, 15, 9, 20},  // up, at the left of a text that ends at the right
      {"1\4", 0, 78, 9, 22},
  };
  for (const auto& c : cases) {
    TGxDRAW::DrawTextRectFull(canvas, SetTextRectInfo(kBox, c.text, ui::kWhite, ui::kNavy, c.h_align), false);
    EXPECT_EQ(Extent(ui::kLime), (ui::Rect{c.left, c.top, c.left + 7, c.bottom})) << int{c.text[1]};
  }
}

TEST_F(TextTest, InvertingTextDisappearsWhenDrawnAgain) {
  canvas.brush = {ui::kButtonFace};
  canvas.FillRect({0, 0, 100, 30});
  const std::vector<std::uint32_t> before(canvas.Pixels().begin(), canvas.Pixels().end());
  const auto draw = [&](bool bold) {
    TGxDRAW::DrawTextBitmap(canvas, kBox, "台積電 588", ui::kRed, ui::kButtonFace, 2, 1, bold);
  };
  draw(false);
  const auto plain = std::ranges::count(canvas.Pixels(), ui::PixelOf(ui::kRed));
  EXPECT_GT(plain, 20);  // in the colour asked for
  draw(false);
  EXPECT_TRUE(std::ranges::equal(canvas.Pixels(), before));
  draw(true);
  EXPECT_GT(std::ranges::count(canvas.Pixels(), ui::PixelOf(ui::kRed)), plain);
}

TEST_F(TextTest, BoldTextsShrinkByTheirOwnWidth) {
  canvas.font.name = "ARIAL";
  const ui::Rect box = ui::Rect::Box(0, 0, canvas.TextSize("nnnnnn").width + 2, 20);
  TGxDRAW::display.bold = true;
  TGxDRAW::DrawTextRectFull(canvas, SetTextRectInfo(box, "nnnnnn", ui::kWhite, ui::kBlack, 0), true);
  for (int y = 0; y < 20; ++y) EXPECT_EQ(canvas.Pixel(box.right - 1, y), ui::kBlack) << "the last letter is cut";
}

TEST_F(TextTest, FontsShrinkDownTo7) {
  canvas.font.name = "細明體";
  for (const int sign : {1, -1}) {
    canvas.font.height = 16 * sign;
    TGxDRAW::ShrinkFontToFit(canvas, {0, 0, 62, 20}, "1234567890");
    EXPECT_LE(canvas.TextSize("1234567890").width, 60);
    EXPECT_GT(canvas.font.height * sign, 7);
    TGxDRAW::ShrinkFontToFit(canvas, {0, 0, -5, 20}, "1234567890");
    EXPECT_EQ(canvas.font.height, 7 * sign);
  }
  EXPECT_EQ(TGxDRAW::FitFontHeight({0, 0, 100, 20}, "台積電1234"), 20);
  EXPECT_EQ(TGxDRAW::FitFontHeight({0, 0, 30, 20}, "台積電1234"), 6);
  EXPECT_EQ(TGxDRAW::FitFontHeight({0, 0, 30, 20}, ""), 0);
}
