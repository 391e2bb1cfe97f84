// The families of conditions on moving averages.
#include "security_calc/conditions/cursor.h"

namespace secu_calc {
namespace {

struct Averages {
  std::array<int, 5> periods;
  int count;
  int code = kCloseAverage;
  bool falling = false;  // the order asked for: each below the next longer one

  Num at(Cursor b, int k) const { return b.line(code, {periods[k]}); }
  bool InOrder(Cursor b) const {
    return All(1, count - 1, [&](int k) { return falling ? at(b, k - 1) < at(b, k) : at(b, k - 1) > at(b, k); });
  }
};

Averages ThreeGiven(const Par& p, int code, bool falling) { return {{p.n(0), p.n(1), p.n(2)}, 3, code, falling}; }

std::optional<Averages> OrderOf(const Par& p) {
  switch (p.code()) {
    case 1055:
      return Averages{{1, 3, 5, 10, 20}, 5, kVolumeAverage};
    case 1065:
    case 1066:
      return Averages{{5, 20, 60, 120, 240}, 5, kCloseAverage, true};
    case 1146:
    case 1147:
    case 1148:
    case 1149:
      return Averages{{5, 20, 60}, 3};
    case 1150:
    case 1151:
    case 1152:
    case 1153:
      return Averages{{5, 20, 60, 120}, 4};
    case 1243:
      return Averages{{1, 3, 5}, 3, kVolumeAverage};
    case 1248:
    case 1249:
      return Averages{{2, 20, 60, 120}, 4, kCloseAverage, p.code() == 1248};
    case 1263:
    case 1264:
    case 1265:
    case 1266:
      return ThreeGiven(p, kCloseAverage, p.is({1264, 1266}));
  }
  return {};
}

struct Support {
  int n;           // below 1: the price
  double percent;  // how near
  bool from_above = true;
};

Support SupportOf(const Par& p) {
  constexpr int kFixed[] = {20, 60, 120, 240};
  if (p.code() >= 1061 && p.code() <= 1064) return {kFixed[p.code() - 1061], p[0]};
  if (p.code() == 1175) return {5, 3};
  return {p.n(0), p[1], p.code() == 1250 || p[2] == 1};
}

}  // namespace

// The bias from an average is beyond a threshold.
bool Family1057(Cursor b, const Par& p) {
  const struct {
    int code, n;
    double threshold;
  } presets[] = {{1057, 20, -11}, {1089, 20, -11}, {1058, 60, -14}, {1059, 120, -17}, {1060, 240, -17}};
  int n = p.n(0);
  double threshold = p[1];
  for (const auto& preset : presets)
    if (preset.code == p.code()) n = preset.n, threshold = preset.threshold;
  if (b.i < n || (p.code() == 1089 && !(b.close() == b.open() && b.low() < 0.99 * b.close()))) return false;
  const Num bias = b.line(kBiasRatio, {n});
  return (threshold > 0 && bias > threshold) || (threshold < 0 && bias < threshold);
}

// Just above an average of p0 bars or the price p3; 1053: volumes that stay near their average.
bool Family1067(Cursor b, const Par& p) {
  const auto [n, percent, from_above] = SupportOf(p);
  if (n >= b.i) return false;
  if (p.code() == 1053)
    return All(0, n - 1, [&, n = n](int k) { return Within(b.volume(k), 0.5 * b.vma(n), 1.5 * b.vma(n)); });
  const Num level = n < 1 ? Num(p[3]) : b.ma(n);
  return Within(b.close(), level, level * Up(percent)) && (!from_above || b.close(1) >= b.ma(n, 1) * Up(percent));
}

// Crosses of two lines, which the numbered signals know.
bool Family1098(Cursor b, const Par& p) {
  switch (p.code()) {
    case 1098:
    case 1261:
      return CalcNumberedSignal(b, {{p[0], p[1], 0}, kAveragesCross});
    case 1099:
    case 1262:
      return CalcNumberedSignal(b, {{p[0], p[1], 1}, kAveragesCross});
    case 1110:
      return CalcNumberedSignal(b, {{p[0], p[1], 0}, kVolumeAveragesCross});
    case 1111:
      return CalcNumberedSignal(b, {{p[0], p[1], 1}, kVolumeAveragesCross});
    case 1140:
      return CalcNumberedSignal(b, {{p[0], p[1], p[2]}, kStochasticsCross});
    case 1144:
      return CalcNumberedSignal(b, {{p[2], p[0], p[1]}, kMacdCross});
  }
  return false;
}

// Three averages are in order, or have just come into it.
bool Family1100(Cursor b, const Par& p) {
  const Averages averages =
      ThreeGiven(p, p.is({1112, 1113, 1114, 1115}) ? kVolumeAverage : kCloseAverage, p.is({1101, 1103, 1113, 1115}));
  if (p.is({1102, 1103, 1114, 1115})) return averages.InOrder(b);
  return p.is({1100, 1101, 1112, 1113}) && averages.InOrder(b) && !averages.InOrder(b.before());
}

// Averages lie close together.
bool Family1108(Cursor b, const Par& p) {
  if (!p.is({1108, 1109, 1120, 1245, 1270})) return false;
  const bool volumes = p.is({1120, 1245});
  const Averages averages = ThreeGiven(p, volumes ? kVolumeAverage : kCloseAverage, false);
  const double percent = volumes ? p[2] : p[5];
  return averages.at(b, 0) > 0 && All(1, p.is({1108, 1109}) ? 2 : 1, [&](int k) {
           return Within(averages.at(b, 0) / averages.at(b, k), Down(percent), Up(percent));
         });
}

// Averages in order, and something more.
bool Family1146(Cursor b, const Par& p) {
  const auto averages = OrderOf(p);
  if (!averages || !averages->InOrder(b)) return false;
  const double x = p.code() >= 1263 ? p[3] : p[0];
  const auto each_pair = [&](auto test) {
    return All(1, averages->count - 1, [&](int k) { return test(averages->at(b, k - 1), averages->at(b, k)); });
  };
  const auto back_above = [&](int n) {
    return p.n(0) <= b.i && b.ma(n) > b.ma(20) && Any(1, p.n(0), [&](int k) { return b.ma(n, k) < b.ma(20, k); });
  };
  switch (p.code()) {
    case 1065:
    case 1066:
    case 1266:
      return each_pair([x](Num shorter, Num longer) { return shorter <= longer * Down(x); });
    case 1265:
      return each_pair([x](Num shorter, Num longer) { return shorter >= longer * Up(x); });
    case 1146:
    case 1150:
      return Family1067(b, {{20, x, 1}, p.code()});
    case 1147:
    case 1151:
      return Family1175(b, {{20, x, 1}, p.code()});
    case 1148:
    case 1152:
      return back_above(1);
    case 1149:
    case 1153:
      return back_above(5);
    case 1248:
      return b.close() < b.ma(20) * Down(x);
    case 1249:
      return b.close() > b.ma(20) * Up(x);
    case 1263:
    case 1264:
      return !averages->InOrder(b.before());
  }
  return true;
}

// The second close above the average of 20 bars.
bool Family1169(Cursor b, const Par&) {
  return b.close() > b.ma(20) && b.close(1) > b.ma(20, 1) && b.close(2) < b.ma(20, 2);
}

// A rise, or a gap, after the bar before came down to an average.
bool Family1175(Cursor b, const Par& p) {
  constexpr double kFixed[] = {5, 10, 20, 60};
  const int code = p.code();
  const Par support = code >= 1071 && code <= 1074     ? Par({kFixed[code - 1071], p[0], 1}, code)
                      : p.is({1096, 1170})             ? Par({20, 3, 1}, code)
                      : p.is({1069, 1070, 1156, 1251}) ? Par({p[0], p[1], 1}, code)
                                                       : p;
  return (code == 1156 ? b.low() > b.high(1) : b.rise() > 0 && b.white()) && Family1067(b.before(), support);
}

// An average turns up or down, rises or falls.
bool Family1178(Cursor b, const Par& p) {
  const int n = p.is({1096, 1178}) ? 5 : p.n(0), code = p.is({1116, 1117, 1118, 1119}) ? kVolumeAverage : kCloseAverage;
  const Num first = b.line(code, {n}, 2), second = b.line(code, {n}, 1), third = b.line(code, {n});
  if (p.is({1096, 1104, 1116, 1178, 2268})) return first > second && second < third;
  if (p.is({1105, 1117, 1267})) return first < second && second > third;
  if (p.is({1106, 1118, 1268})) return first < second && second < third;
  return p.is({1107, 1119, 1269}) && first > second && second > third;
}

}  // namespace secu_calc
