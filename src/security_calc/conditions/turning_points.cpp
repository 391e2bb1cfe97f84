// The conditions on peaks and troughs of the close: breakouts, double and triple bottoms and tops, N shapes.
#include "security_calc/conditions/cursor.h"

namespace secu_calc {
namespace {

enum Shape { kBreakout = 2, kLetterN = 3, kDouble = 4, kTriple = 6 };  // by their turning points
enum Side { kBottom, kTop };                                           // the newest one

struct Pattern {
  int code;
  Shape shape;
  Side side;
  double percent;  // that makes two prices different
};
constexpr Pattern kPatterns[] = {
    {1001, kBreakout, kBottom, 4}, {1002, kBreakout, kTop, 4},     {1024, kDouble, kBottom, 5},
    {1025, kTriple, kBottom, 5},   {1093, kTriple, kBottom, 5},    {1026, kDouble, kTop, 5},
    {1027, kTriple, kTop, 5},      {1032, kLetterN, kBottom, 4},   {1033, kLetterN, kBottom, 4},
    {1034, kLetterN, kBottom, 4},  {1253, kLetterN, kBottom, 0.3}, {1254, kLetterN, kBottom, 0.3},
    {1255, kLetterN, kTop, 0.3},   {1277, kDouble, kBottom, 0.8},  {1278, kTriple, kBottom, 0.8},
    {1279, kDouble, kTop, 0.8},    {1280, kTriple, kTop, 0.8},
};

constexpr int kWidth = 5;

// Beyond the five closes before it, and those behind it as far as there are any yet.
bool IsTurningPoint(Cursor b, int back, Side side) {
  return All(std::max(back - kWidth, 0), back + kWidth, [&](int k) {
    return k == back || (side == kTop ? b.close(back) > b.close(k) : b.close(back) < b.close(k));
  });
}

// Their closes, newest first. They must come by turns, and each may lie so much further back as the first.
std::optional<std::array<Num, kTriple>> FindTurningPoints(Cursor b, const Pattern& pattern) {
  const int reach = pattern.shape == kBreakout ? 50 : 200, spacing = reach / pattern.shape;
  std::array<Num, kTriple> points;
  int found = 0;
  for (int back = 1; back <= (found + 1) * spacing && b.i - back >= kWidth; ++back) {
    const bool top = (pattern.side == kTop) == (found % 2 == 0);
    if (IsTurningPoint(b, back, top ? kBottom : kTop)) return {};
    if (IsTurningPoint(b, back, top ? kTop : kBottom)) points[found++] = b.close(back);
    if (found == pattern.shape) return points;
  }
  return {};
}

}  // namespace

bool Family1093(Cursor b, const Par& p) {
  const auto* pattern = std::find_if(std::begin(kPatterns), std::end(kPatterns),
                                     [&](const Pattern& one) { return one.code == p.code(); });
  const auto points = pattern != std::end(kPatterns) ? FindTurningPoints(b, *pattern) : std::nullopt;
  if (!points) return false;
  const auto& x = *points;
  const bool bottom = pattern->side == kBottom;
  // For tops everything is mirrored: "beyond" is below, and the two factors change places.
  const auto beyond = [bottom](Num a, Num c) { return bottom ? a > c : a < c; };
  const Num up = Up(pattern->percent), down = Down(pattern->percent), on = bottom ? up : down, off = bottom ? down : up;
  const auto level = [&](int a, int c) { return Within(x[a], down * x[c], up * x[c]); };
  if (!beyond(bottom ? b.high() : b.low(), x[1])) return false;
  switch (pattern->shape) {
    case kLetterN:
      if (beyond(on * x[2], x[0])) return false;
      [[fallthrough]];
    case kBreakout:
      return beyond(b.close(), on * x[0]) && !beyond(x[0], off * x[1]);
    case kDouble:
      return beyond(b.close(), x[0]) && beyond(b.close(), x[2]) && beyond(x[3], on * x[1]) && level(0, 2);
    case kTriple:
      return beyond(bottom ? b.high() : b.low(), x[3]) && level(0, 2) && level(0, 4) && level(2, 4) &&
             beyond(x[5], x[1]) && beyond(x[5], x[3]);
  }
  return false;
}

}  // namespace secu_calc
