#pragma once
// Colours, places, fonts and keys. Units are pixels of the screen.
#include <cstdint>
#include <string>
#include <vector>

namespace ui {

using Color = std::uint32_t;  // 0x00BBGGRR, or 0x800000nn: a colour of the desktop
inline constexpr Color kBlack = 0, kMaroon = 0x80, kGreen = 0x8000, kOlive = 0x8080, kNavy = 0x800000,
                       kPurple = 0x800080, kTeal = 0x808000, kGray = 0x808080, kSilver = 0xC0C0C0, kRed = 0xFF,
                       kLime = 0xFF00, kYellow = 0xFFFF, kBlue = 0xFF0000, kFuchsia = 0xFF00FF, kAqua = 0xFFFF00,
                       kWhite = 0xFFFFFF, kWindow = 0x80000005, kButtonFace = 0x8000000F;

struct Point {
  int x = 0, y = 0;
  bool operator==(const Point&) const = default;
};
struct Size {
  int width = 0, height = 0;
  bool operator==(const Size&) const = default;
};
struct Rect {  // right and bottom lie outside
  int left = 0, top = 0, right = 0, bottom = 0;
  static constexpr Rect Box(int x, int y, int width, int height) { return {x, y, x + width, y + height}; }
  constexpr int Width() const { return right - left; }
  constexpr int Height() const { return bottom - top; }
  constexpr bool Contains(Point p) const { return p.x >= left && p.x < right && p.y >= top && p.y < bottom; }
  bool operator==(const Rect&) const = default;
};

using TArrayOfColor = std::vector<Color>;
using TArrayOfRect = std::vector<Rect>;

inline constexpr unsigned kBold = 1, kItalic = 2, kUnderline = 4, kStrikeOut = 8;
struct Font {
  std::string name = "細明體";
  int height = 16;  // of the cell; negative: of the character
  Color color = kBlack;
  unsigned style = 0;  // the byte that the settings store
};

enum Key : int {  // letters and digits are their own codes: 'A', '0'
  kNoKey = 0,
  kBackspace = 8,
  kTab = 9,
  kEnter = 13,
  kEscape = 27,
  kSpace = 32,
  kPageUp,
  kPageDown,
  kEnd,
  kHome,
  kLeft,
  kUp,
  kRight,
  kDown,
  kInsert = 45,
  kDelete = 46,
  kF1 = 112,
  kF2,
  kF3,
  kF4,
  kF5,
  kF6,
  kF7,
  kF8,
  kF9,
  kF10,
  kF11,
  kF12
};
inline constexpr unsigned kShift = 1, kAlt = 2, kCtrl = 4, kLeftButton = 8, kRightButton = 16, kMiddleButton = 32,
                          kDouble = 64, kAnyShift = ~0u;  // what is down: a set
struct Mouse {
  int x = 0, y = 0;
  unsigned button = 0, shift = 0;  // button: the one that changed
};
enum class Cursor { Default, Arrow, Hand };
inline constexpr int kOk = 1, kCancel = 2;  // results of a modal form; any other number may be one too

}  // namespace ui
