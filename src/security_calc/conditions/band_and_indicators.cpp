// The family of conditions on narrow bands and on the state of indicators.
#include "indicators/series/TGxCALC.h"
#include "security_calc/conditions/cursor.h"

namespace secu_calc {
namespace {

enum OwnLine { kParabolic = -1145, kParabolicTurns, kThreeWhiteTurn = -1121 };

struct Parabolic {
  Series stop, turned_up;
};

// This one turns a bar after the price has passed it, unlike the chart's.
Parabolic CalcParabolic(const Bars& bars, int n, double step) {
  constexpr double kFastest = 0.2;
  const Series highest = TGxCALC::Highest(bars.high, n), lowest = TGxCALC::Lowest(bars.low, n);
  if (bars.size() < n || highest.empty() || lowest.empty()) return {};
  Parabolic result{Series(bars.size(), kNoValue), Series(bars.size(), 0)};
  double stop = lowest[n - 1], extreme = bars.high[n - 1], speed = step;
  bool up = true;
  for (int j = n; j < bars.size(); ++j) {
    if (up ? !(stop <= bars.low[j - 1]) : !(stop >= bars.high[j - 1])) {
      up = !up;
      stop = up ? lowest[j] : highest[j];
      extreme = up ? bars.high[j] : bars.low[j];
      speed = step;
      result.turned_up[j] = up;
    } else {
      const Series& ahead = up ? bars.high : bars.low;
      stop += speed * (ahead[j - 1] - stop);
      if (up ? ahead[j] > extreme : ahead[j] < extreme) extreme = ahead[j], speed = std::min(speed + step, kFastest);
    }
    result.stop[j] = Tidy(stop);
  }
  return result;
}

bool ParabolicSupports(Cursor b, const Par& p) {
  const auto line = [&](OwnLine key, Series Parabolic::*which) -> const Series& {
    return b.lines.Kept(key, {p.values[0], p.values[1]}, [&] { return CalcParabolic(b.bars(), p.n(0), p[1]).*which; });
  };
  const Series& stop = line(kParabolic, &Parabolic::stop);
  if (!(b.of(stop) <= b.low() && b.of(stop, 1).known())) return false;
  if (p.n(2) == 0) return b.of(line(kParabolicTurns, &Parabolic::turned_up)) > 0;
  return p.n(2) != 1 || b.of(stop, 1) <= b.low(1);
}

// 1 while the newest block of closes is the first that rises after three or more that fell.
Series CalcThreeWhiteTurn(const Bars& bars) {
  struct Block {
    float base, top;
  };
  std::vector<Block> blocks;
  bool up = true;
  return PerBar(bars.all(), [&](int i) {
    const float close = bars.close[i];
    if (!HasValue(close)) {
    } else if (blocks.empty()) {
      blocks.push_back({bars.reference[i], close});
      up = bars.change[i] >= 0;
    } else if (const Block last = blocks.back(); up ? close > last.top : close < last.top) {
      blocks.push_back({last.top, close});
    } else if (std::all_of(
                   blocks.end() - std::min<std::ptrdiff_t>(3, std::ssize(blocks)), blocks.end(), [&](Block block) {
                     return up ? close < std::min(block.base, block.top) : close > std::max(block.base, block.top);
                   })) {
      blocks.push_back({last.base, close});
      up = !up;
    }
    return blocks.size() > 3 && blocks.back().top > blocks.back().base &&
           std::all_of(blocks.end() - 4, blocks.end() - 1, [](Block block) { return block.top < block.base; });
  });
}

// The distance from the average, in units of what that distance has been.
Num DeviationScore(Cursor b, int n) {
  if (n < 2 || !b.ma(n, n - 1).known()) return {};
  double squares = 0;
  for (int k = 0; k < n; ++k) squares += std::pow((b.close(k) - b.ma(n, k)).v, 2);
  return (b.close() - b.ma(n)) / std::sqrt(squares / (n - 1));
}

Num Sonar(Cursor b, int n, int back = 0) { return (b.ma(n, back) / b.ma(n, back + 1) - 1) * 100; }

bool SonarCrosses(Cursor b, int n, int m) {
  if (m < 1 || m > b.i) return false;
  Num sum = 0;
  for (int k = 1; k < m; ++k) sum = sum + Sonar(b, n, k);
  const Num now = Sonar(b, n), before = Sonar(b, n, 1);
  return sum + now < m * now && sum + before > m * before;
}

bool OnBalanceVolumeBreaksOut(Cursor b, int n) {
  Num gained = 0;  // since k + 1 bars back
  return b.rise() > 0 && n >= 1 && n <= b.i + 1 &&
         All(0, n - 2, [&](int k) { return (gained = gained + b.line(kSignedVolume, {}, k)) > 0; });
}

Num StochasticRsi(Cursor b, int n, int m) {
  double high = 0, low = 100;
  for (int k = 0; k < std::min(m, b.i); ++k)
    if (const Num rsi = b.rsi(n, k); rsi.known()) high = std::max(high, rsi.v), low = std::min(low, rsi.v);
  return high > low ? (b.rsi(n) - low) / (high - low) * 100 : Num();
}

// The close's bias from the average of n bars passes that from the average of m.
bool BiasCrosses(Cursor b, int n, int m) {
  return b.close() / b.ma(n) > b.close() / b.ma(m) && b.close(1) / b.ma(n, 1) < b.close(1) / b.ma(m, 1);
}

bool WilliamsIn(Cursor b, const Par& p) {
  const Num now = b.williams(p.n(0)), before = b.williams(p.n(0), 1);
  return Within(now, p[1], p[2]) && (p.n(3) == 1 ? now > before : p.n(3) != 2 || now < before);
}

// Bands of p0 bars within p1 percent of a close, and what follows them.
std::optional<bool> BandPattern(Cursor b, const Par& p) {
  const bool usual = p.is({1016, 1028, 1029, 1167});
  const int n = p.code() == 1015 ? 5 : usual || p.code() == 1271 ? 10 : p.n(0);
  const double percent = p.code() == 1015 ? 3 : usual ? 5 : p.code() == 1271 ? 1 : p[1];
  const auto band_before = [&](int back) {
    return b.i >= n + back && IsWithinBand(b.before(back), percent, percent, n, b.close(back));
  };
  const auto three_white = [&] { return b.white() && b.white(1) && b.white(2) && band_before(3); };
  switch (p.code()) {
    case 1011:
    case 1012:
    case 1075:
    case 1167:
    case 1256:
      return IsWithinBand(b, percent, percent, n, b.close());
    case 1013:
    case 1015:
    case 1016:
      return b.close() >= b.line(kLimitUp) && band_before(1);
    case 1014:
    case 1257:
      return b.above_highs(b.low(), n - 1) && band_before(1);
    case 1023:
      return b.ma(p.n(0)).known() && IsWithinBand(b.before(-1), p[2] - 100, 100 - p[1], p.n(3) + 1, b.ma(p.n(0)));
    case 1028:
    case 1271:
      return three_white();
    case 1029:
      return three_white() && All(0, 2, [&](int k) { return b.low(k) > b.high(k + 1); });
  }
  return {};
}

}  // namespace

bool Family1011(Cursor b, const Par& p) {
  if (const auto holds = BandPattern(b, p)) return *holds;
  const int n = p.n(0), m = p.n(1);
  const auto in_range = [&](Num x) { return Within(x, p[1], p[2]); };         // behind one period
  const auto in_second_range = [&](Num x) { return Within(x, p[2], p[3]); };  // behind two
  switch (p.code()) {
    case 1083:
      return DeviationScore(b, n) < p[1];
    case 1138:
      return in_range(DeviationScore(b, n));
    case 1121:
      return b.of(b.lines.Kept(kThreeWhiteTurn, {}, [&] { return CalcThreeWhiteTurn(b.bars()); })) > 0;
    case 1122:
      return SonarCrosses(b, n, m);
    case 1123:
      return b.rsi(n, 1) < b.rsi(n) && b.rsi(n, 1) <= b.rsi(n, 2);
    case 1125:
      return in_range(Sonar(b, n));
    case 1126:
      return b.ma(n) > b.ma(n, 1) && b.ma(n, 1) <= b.ma(n, 2);
    case 1127:
      return b.ma(n) < b.ma(n, 1) && b.ma(n, 1) >= b.ma(n, 2);
    case 1128:
      return OnBalanceVolumeBreaksOut(b, n);
    case 1129:
      return in_range(b.line(kPsychological, {n}));
    case 1130:
      return in_range(b.line(kBiasRatio, {n}));
    case 1132:
      return in_range(b.line(kVolumeRatio, {n}));
    case 1134:
      return in_range(b.rsi(n));
    case 1135:
      return in_second_range((b.ma(n) / b.ma(m) - 1) * 100);
    case 1137:
      return in_second_range(b.line(kStochasticK, {n, m}));
    case 1139:
      return in_range(b.line(kCci, {n}));
    case 1141:
      return in_second_range(StochasticRsi(b, n, m));
    case 1142:
      return BiasCrosses(b, n, m);
    case 1145:
      return ParabolicSupports(b, p);
    case 1172:
      return WilliamsIn(b, p);
  }
  return false;
}

}  // namespace secu_calc
