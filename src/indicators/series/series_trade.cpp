// Turns of a trading signal, the entry price of its position, and what each bar earned.
#include <algorithm>
#include <cmath>

#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxCALC {
namespace {

constexpr double kBought = 1.0015, kSold = 0.9955;  // prices with the cost of the trade

int turnAt(const Series& s, int i) {  // 1 from short to long, -1 from long to short
  const float now = at(s, i), before = at(s, i - 1);
  if (!HasValue(now) || !HasValue(before)) return 0;
  return now > 0 && before < 0 ? 1 : now < 0 && before > 0 ? -1 : 0;
}

// The price `lag` bars before the last turn, negative for a short position. It is held over missing bars, which have
// none themselves.
Series entryPrice(const Series& long_price, const Series& short_price, const Series& s, int lag) {
  const int first = FirstValidIndex(s);
  if (first < 0 || !SameLengthSeries({long_price, short_price, s})) return {};
  Series result(s.size(), kNoValue);
  float entry = kNoValue;
  for (int i = std::max(first, lag); i < std::ssize(s); ++i) {
    if (!haveValues({long_price[i - lag], short_price[i - lag], s[i], s[i - 1]})) continue;
    if (const int turn = turnAt(s, i)) entry = turn > 0 ? long_price[i - lag] : -short_price[i - lag];
    result[i] = entry;
  }
  return result;
}

// The return of the bars on which the position does not turn. The entry price of that many bars before must be a price.
Series heldReturn(const Series& p, const Series& e, int guarded) {
  const int first = FirstValidIndex(e);
  if (first < 0 || p.size() != e.size()) return {};
  Series result(p.size(), kNoValue);
  for (int i = first; i < std::ssize(p); ++i) {
    result[i] = 0;
    if (i == 0 || !haveValues({p[i], p[i - 1], e[i], e[i - 1]}) || AnyNaNOrNearZero({e[i - guarded]})) continue;
    if ((e[i] > 0 && e[i - 1] > 0) || (e[i] < 0 && e[i - 1] < 0))
      result[i] = static_cast<float>((static_cast<double>(p[i]) - p[i - 1]) / e[i] * 100);
  }
  return result;
}

// The return of the bars on which the position turns: from the close before to the exit for the old one, from the entry
// to the close for the new one. They trade at the prices of `lag` bars before.
Series turnReturn(const Series& p, const Series& buy, const Series& sell, const Series& e, int lag) {
  const int first = FirstValidIndex(e);
  if (first < 0 || !SameLengthSeries({p, buy, sell, e})) return {};
  Series result(p.size(), kNoValue);
  for (int i = first; i < std::ssize(p); ++i) {
    result[i] = 0;
    const int turn = turnAt(e, i);
    if (turn == 0 || i < lag || !haveValues({p[i], buy[i], sell[i]}) ||
        AnyNaNOrNearZero({p[i - 1], buy[i - lag], sell[i - lag], e[i - 1]}))
      continue;
    const double price = turn > 0 ? buy[i - lag] : sell[i - lag], paid = price * (turn > 0 ? kBought : kSold);
    result[i] = static_cast<float>(turn * ((p[i] - paid) / price + (p[i - 1] - paid) / std::fabs(e[i - 1])) * 100);
  }
  return result;
}

}  // namespace

Series SignTurnsUp(const Series& x) {
  const int first = FirstValidIndex(x);
  if (first < 0) return {};
  Series result(x.size(), kNoValue);
  for (int i = first; i < std::ssize(x); ++i) result[i] = turnAt(x, i) > 0 ? 1.f : 0.f;
  return result;
}

Series SignDropMark(const Series& x, const Series& s) {
  const int first = FirstValidIndex(x);
  if (first < 0 || x.size() != s.size()) return {};
  Series result(x.size(), kNoValue);
  for (std::size_t i = first + 1; i < x.size(); ++i)
    if (haveValues({x[i], x[i - 1], s[i]})) result[i] = turnAt(x, static_cast<int>(i)) < 0 ? -1 : s[i];
  return result;
}

Series EntryPriceCarry(const Series& p, const Series& s) {
  Series result = FirstValidIndex(p) < 0 ? Series() : entryPrice(p, p, s, 1);
  for (std::size_t i = 0; i < result.size(); ++i)
    if (!HasValue(p[i])) result[i] = kNoValue;
  return result;
}

Series EntryPrice(const Series& long_price, const Series& short_price, const Series& s) {
  return entryPrice(long_price, short_price, s, 1);
}
Series EntryPriceLag2(const Series& long_price, const Series& short_price, const Series& s) {
  return entryPrice(long_price, short_price, s, 2);
}

Series HeldReturn(const Series& p, const Series& e) { return heldReturn(p, e, 1); }
Series HeldReturnB(const Series& p, const Series& e) { return heldReturn(p, e, 0); }

Series TurnReturn(const Series& p, const Series& q, const Series& e) { return turnReturn(p, q, q, e, 1); }
Series TurnReturn2(const Series& p, const Series& buy, const Series& e, const Series& sell) {
  return turnReturn(p, buy, sell, e, 1);
}
Series TurnReturn2Lag2(const Series& p, const Series& buy, const Series& e, const Series& sell) {
  return turnReturn(p, buy, sell, e, 2);
}

}  // namespace TGxCALC
