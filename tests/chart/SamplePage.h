#pragma once
// Pictures to look at, side by side on a page with their names. The environment variable SAMPLES names the folder in
// which the pages stay: SAMPLES=/tmp/pages build/release/tests/chart_test --gtest_filter='Samples*'
#include <cstdlib>
#include <string>

#include "foundation/files/Files.h"
#include "toolkit/Canvas.h"

class SamplePage {
 public:
  SamplePage(int columns, ui::Size picture)
      : columns_(columns), picture_(picture), page_(columns * (picture.width + kGap) + kGap, 0, kBack) {}

  void Add(const std::string& name, const ui::Canvas& picture) {
    const int column = count_ % columns_, row = count_ / columns_;
    const int x = kGap + column * (picture_.width + kGap), y = row * (picture_.height + kTitle) + kTitle;
    if (column == 0) page_.Resize(page_.Width(), y + picture_.height + kGap, kBack);
    page_.font = {"細明體", 16, ui::kWhite};
    page_.brush = {kBack};
    page_.Text({x, y - kTitle, x + picture_.width, y}, name);
    page_.Draw(ui::Rect::Box(x, y, picture.Width(), picture.Height()), picture);
    ++count_;
  }
  bool Save(const std::string& name) const { return SavePicture(page_, name); }

  // Every test that leaves a picture does it here. Without SAMPLES nothing is written; false: the writing failed.
  static bool SavePicture(const ui::Canvas& picture, const std::string& name) {
    return !Folder() || Files::Save(Files::Combine(Folder(), name + ".png"), picture.Encode("PNG"));
  }
  static const char* Folder() { return std::getenv("SAMPLES"); }

 private:
  static constexpr int kGap = 12, kTitle = 24;
  static constexpr ui::Color kBack = 0x303030;
  int columns_, count_ = 0;
  ui::Size picture_;
  ui::Canvas page_;
};
