#include "security_calc/TsoSRD_CalcPredictPrice.h"

#include "security_calc/lines/lines.h"

using namespace secu_calc;

namespace TsoSRD_CalcPredictPrice {
namespace {

using Prediction = ToSecuRawData::Prediction;
constexpr float kOutOfReach = 1.7e38f;

struct Question {
  Evaluation& evaluation;
  std::span<const float> par;
  int q;  // the last bar

  const Bars& bars() const { return evaluation.bars(); }
  int n(std::size_t i) const { return Call{evaluation, 0, par, {}}.n(i); }
  double line(int code, int period, int back = 0) const {
    return At(evaluation.Get(code, {static_cast<float>(period)}), q - back);
  }

  // By the parameter: 1 upwards, -1 downwards, else 0.
  int direction(std::size_t i, int condition) const {
    return (n(i) == 0 || n(i) == condition) - (n(i) == 1 || n(i) == condition + 1);
  }

  // Over the period - 1 bars that the next window shares with this one; a NaN when there are not so many.
  template <class Combine>
  double shared(const Series& field, int period, double start, Combine combine) const {
    if (period < 1 || period - 1 > q + 1) return kNoValue;
    for (int k = 0; k < period - 1; ++k) start = combine(start, field[q - k]);
    return start;
  }
  double sum(int period) const { return shared(bars().close, period, 0, std::plus<double>()); }
};

Prediction Answer(bool pending, double price) {
  return HasValue(Tidy(price)) ? Prediction{pending, Tidy(price)} : Prediction();
}

// Whether a is still on the side of b from which it would pass it in that direction.
bool Short(int direction, double a, double b) { return direction * (b - a) > 0; }

double MeetingPrice(const Question& x, int a, int b) { return (a * x.sum(b) - b * x.sum(a)) / (b - a); }

Prediction AveragesMeet(const Question& x) {
  const int a = x.n(0), b = x.n(1);
  const double first = x.line(kCloseAverage, a), second = x.line(kCloseAverage, b);
  if (!Known(first + second)) return {};
  return Answer(Short(x.direction(x.par.size() - 1, 1036), first, second), MeetingPrice(x, a, b));
}

Prediction InOrder(const Question& x, int average) {
  const std::size_t periods = x.par.size() - 1;
  const int direction = x.direction(periods, average == kCloseAverage ? 1040 : 1038);
  if (x.n(0) < 1 || x.bars().size() < x.n(periods - 1)) return {};
  const auto shared = [&](std::size_t i, int back) { return x.line(average, std::max(x.n(i) - 1, 1), back); };
  bool pending = false;
  double price = direction < 0 ? kOutOfReach : 0;
  for (std::size_t i = 1; i < periods; ++i) {
    if (x.n(i) <= x.n(i - 1) || !Known(shared(i, 0))) return {};
    pending |= direction != 0 && direction * (shared(i, 1) - shared(i - 1, 1)) >= 0;
    const double meeting = MeetingPrice(x, x.n(i - 1), x.n(i));
    if (direction * (meeting - price) > 0) price = meeting;
  }
  return Answer(pending, average == kCloseAverage ? price : shared(1, 0));
}

Prediction RsiLevel(const Question& x) {
  const double level = x.par[1];
  if (level <= 0 || level >= 100) return {true, level <= 0 ? -1 : kOutOfReach};
  const auto moves = RsiMovesAt(x.bars(), x.n(0), x.q);
  if (!moves) return {};
  const double odds = level / (100 - level);
  const double move = level > moves->rsi() ? odds * moves->fall - moves->rise : moves->fall - moves->rise / odds;
  return Answer(true, x.bars().close[x.q] + move * (x.n(0) - 1));
}

Prediction RsisMeet(const Question& x) {
  const auto a = RsiMovesAt(x.bars(), x.n(0), x.q), b = RsiMovesAt(x.bars(), x.n(1), x.q);
  if (!a || !b) return {};
  const bool falling = x.par[2] != 0;
  const double d = x.n(0) - 1, e = x.n(1) - 1;
  const double move = (b->rise * a->fall - a->rise * b->fall) * d * e /
                      (falling ? b->rise * e - a->rise * d : b->fall * e - a->fall * d);
  return Answer(Short(falling ? -1 : 1, a->rsi(), b->rsi()), x.bars().close[x.q] + move);
}

// The close at that percent of the next bar's range, which also holds the two given prices.
Prediction InNextRange(const Question& x, bool pending, std::size_t first_price, double percent) {
  const double high =
      x.shared(x.bars().high, x.n(0), x.par[first_price], [](double a, double b) { return std::max(a, b); });
  const double low =
      x.shared(x.bars().low, x.n(0), x.par[first_price + 1], [](double a, double b) { return std::min(a, b); });
  return Answer(pending, high <= low ? 0 : low + percent / 100 * (high - low));
}

Prediction StochasticsMeet(const Question& x) {
  const int m = x.n(1);
  const double k = At(x.evaluation.Get(kStochasticK, x.par.first(2)), x.q),
               d = At(x.evaluation.Get(kStochasticD, x.par.first(2)), x.q);
  return InNextRange(x, Short(x.direction(4, 1044), k, d), 2, m * d - (m - 1) * k);
}

Prediction WilliamsLevel(const Question& x) {
  const double williams = x.line(kWilliamsR, x.n(0));
  return Known(williams) ? InNextRange(x, Short(x.direction(4, 1054), williams, x.par[3]), 1, 100.0 - x.par[3])
                         : Prediction();
}

Prediction MacdMeetsSignal(const Question& x) {
  const TArraysOfSingle lines = Macd(x.bars(), x.q, x.n(2), x.n(0), x.n(1));
  const int direction = x.direction(3, 1042);
  if (lines.empty() || (direction != 0 && !Short(direction, lines[2].back(), 0))) return {};
  // Measured from the slow average, since the difference of the two is known more exactly than each.
  const double fast = 2.0 / (x.n(0) + 1), slow = 2.0 / (x.n(1) + 1);
  return Answer(true, lines.back()[1] + (lines[1].back() - lines[0].back() * (1 - fast)) / (fast - slow));
}

Prediction MomentumLevel(const Question& x) {
  if (x.n(0) < 1 || x.bars().size() <= x.n(0)) return {};
  return Answer(true, (x.par[1] / 100.0 + 1) * At(x.bars().close, x.q - x.n(0) + 1));
}

Prediction PivotLevel(const Question& x) {
  constexpr int kHighestLevel = 0x229;
  return x.n(0) >= 0 && x.n(0) <= 4 ? Answer(true, At(x.evaluation.Get(kHighestLevel + x.n(0)), x.q)) : Prediction();
}

// With the mean m and the squared distances S of the other n - 1 closes, a close at m + y lies y (n - 1) / n from the
// new mean, and the new variance is S / (n - 1) + y y / n.
Prediction ChannelEdge(const Question& x) {
  const double n = x.n(0), k = x.par[1], mean = x.sum(x.n(0)) / (n - 1);
  const double squares = x.shared(x.bars().close, x.n(0), 0,
                                  [mean](double sum, double close) { return sum + (close - mean) * (close - mean); });
  const double room = std::pow((n - 1) / n, 2) - k * k / n;
  return room > 0 && x.bars().size() >= n ? Answer(true, mean + k * std::sqrt(squares / (n - 1) / room)) : Prediction();
}

Prediction DirectionsMeet(const Question& x) {
  const int direction = x.direction(3, 1052);
  const TArraysOfSingle lines = DirectionalMovement(x.bars(), x.q, x.n(0));
  if (direction == 0 || lines.empty()) return {};
  const double high = x.bars().high[x.q], low = x.bars().low[x.q];
  const double up = std::max(x.par[1] - high, 0.0), down = std::max(low - x.par[2], 0.0);
  return Answer(Short(direction, down, up),
                (up > down ? high : low) - (1.0 * lines.back()[0] - lines.back()[1]) * (x.n(0) - 1));
}

constexpr struct {
  Code code;
  std::size_t parameters;  // at least
  Prediction (*predict)(const Question&);
} kPredictions[] = {
    {kAveragesMeet, 3, AveragesMeet},
    {kAveragesInOrder, 3, [](const Question& x) { return InOrder(x, kCloseAverage); }},
    {kVolumesInOrder, 3, [](const Question& x) { return InOrder(x, kVolumeAverage); }},
    {kRsiLevel, 2, RsiLevel},
    {kRsisMeet, 3, RsisMeet},
    {kStochasticsMeet, 5, StochasticsMeet},
    {kMacdMeetsSignal, 4, MacdMeetsSignal},
    {kWilliamsLevel, 5, WilliamsLevel},
    {kMomentumLevel, 2, MomentumLevel},
    {kPivotLevel, 1, PivotLevel},
    {kChannelEdge, 2, ChannelEdge},
    {kDirectionsMeet, 4, DirectionsMeet},
};

}  // namespace

Prediction CalcPredictPrice(Evaluation& evaluation, int code, std::span<const float> parameters, int index) {
  if (index < 0 || index >= evaluation.bars().size()) return {};
  if (code != kRsisMeet) code %= 1 << 20;
  for (const auto& prediction : kPredictions)
    if (prediction.code == code && parameters.size() >= prediction.parameters)
      return prediction.predict({evaluation, parameters, index});
  return {};
}

}  // namespace TsoSRD_CalcPredictPrice

ToSecuRawData::Prediction ToSecuRawData::CalcPredictPrice(int code, int period, std::span<const float> parameters,
                                                          int index) {
  Evaluation evaluation(*this, period);
  return TsoSRD_CalcPredictPrice::CalcPredictPrice(evaluation, code, parameters, index);
}
