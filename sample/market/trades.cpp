#include "sample/market/trades.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "sample/market/Random.h"
#include "sample/market/day_bars.h"

namespace sample {
namespace {

bool IsIndex(const Security& s) { return s.kind == Kind::Index || s.kind == Kind::QuotedIndex; }
bool OpensEarly(const Security& s) { return s.kind == Kind::Future || s.kind == Kind::Option; }
int OpeningOf(const Security& s) { return OpensEarly(s) ? kFuturesOpening : kOpening; }
int ClosingOf(const Security& s) { return OpensEarly(s) ? kFuturesClosing : kClosing; }

// Busy after the opening and before the close; stocks rest for five minutes before their closing auction.
void SetTimes(std::vector<Trade>& trades, const Security& s, Random& random) {
  const int opening = OpeningOf(s), span = ClosingOf(s) - opening - (s.InStockList() ? 301 : 1);
  const double n = static_cast<double>(trades.size());
  for (int i = 0; Trade & trade : trades) {
    const double x = (i++ + random.Unit()) / n;
    trade.second = opening + ToInteger(span * (IsIndex(s) ? x : 0.45 * x + 0.55 * x * x * (2.2 - 1.2 * x)));
  }
  trades.front().second = opening, trades.back().second = ClosingOf(s);
}

// A walk of this security's own on top of the one that all share, from 0 back to 0.
std::vector<double> Walk(const std::vector<Trade>& trades, TrDateW date, std::uint32_t seed, Random& random) {
  constexpr int kMinutes = (kFuturesClosing - kFuturesOpening) / 60;
  Random shared(seed, "mood", {}, date);
  std::array<double, kMinutes + 2> mood{};
  for (std::size_t m = 1; m < mood.size(); ++m) mood[m] = mood[m - 1] + shared.Normal() / std::sqrt(kMinutes);
  const auto last = trades.size() - 1;
  const double step = 1 / std::sqrt(static_cast<double>(last));
  std::vector<double> walk;
  walk.reserve(trades.size());
  for (double own = 0; const Trade& trade : trades) {
    const auto [minute, second] = std::div(trade.second - kFuturesOpening, 60);
    walk.push_back((own += random.Normal() * step) + std::lerp(mood[minute], mood[minute + 1], second / 60.0));
  }
  const double from = walk.front(), slope = (walk.back() - from) / static_cast<double>(last);
  for (double i = 0; double& x : walk) x -= from + slope * i++;
  return walk;
}

// The walk, stretched to the bar's height and bent through its four prices.
void SetPrices(std::vector<Trade>& trades, const Security& s, const TrSTKDATA& bar, std::vector<double> walk) {
  const int last = static_cast<int>(walk.size()) - 1;
  const float open = bar.Open, high = bar.High, low = bar.Low, close = bar.Close;
  const auto [least, most] = std::ranges::minmax(walk);
  const double scale = std::max((high - low) * 0.55, high - low - std::abs(close - open) * 0.6) / (most - least);
  for (int i = 0; i <= last; ++i) walk[i] = open + (close - open) * i / last + walk[i] * scale;

  const bool locked = std::abs(bar.Change) > (close - bar.Change) * 0.094 && (close == high || close == low);
  const int end = locked ? std::max(3, last / 6) : last;  // from there on the price is the close
  const auto inner_begin = walk.begin() + 1, inner_end = walk.begin() + end;
  int top = static_cast<int>(std::max_element(inner_begin, inner_end) - walk.begin());
  int bottom = static_cast<int>(std::min_element(inner_begin, inner_end) - walk.begin());
  if (top == bottom) top = 1, bottom = 2;
  std::vector<std::pair<int, float>> pins = {{0, open}, {end, close}};
  if (high != open && high != close) pins.emplace_back(top, high);
  if (low != open && low != close) pins.emplace_back(bottom, low);
  std::ranges::sort(pins);
  for (std::size_t p = 1; p < pins.size(); ++p) {
    const auto [from, from_price] = pins[p - 1];
    const auto [to, to_price] = pins[p];
    const double from_gap = from_price - walk[from], to_gap = to_price - walk[to];
    for (int i = from + 1; i < to; ++i) {
      double price = walk[i] + from_gap + (to_gap - from_gap) * (i - from) / (to - from);
      price = price > high ? 2 * high - price : price < low ? 2 * low - price : price;
      trades[i].price = OnGrid(s, std::clamp<double>(price, low, high));
    }
    trades[from].price = from_price;
  }
  for (int i = end; i <= last; ++i) trades[i].price = close;
}

// Mostly small, now and then a block; the two auctions are large.
void SetVolumes(std::vector<Trade>& trades, int volume, Random& random) {
  std::vector<double> sums;
  sums.reserve(trades.size());
  double sum = 0;
  for (std::size_t i = 0; i < trades.size(); ++i) {
    const double u = random.Unit();
    const bool auction = i == 0 || i + 1 == trades.size();
    sums.push_back(sum += auction ? static_cast<double>(trades.size()) * 0.012 : u > 0.99 ? 6 : u * u * u);
  }
  const int spare = volume - static_cast<int>(trades.size());  // each has one lot
  for (int i = 0, before = 0; Trade & trade : trades) {
    trade.total = i + 1 + RoundToInteger(spare * (sums[i] / sum));
    trade.volume = trade.total - before;
    before = trade.total, ++i;
  }
}

}  // namespace

std::vector<Trade> TradesOfBar(const Security& security, const TrSTKDATA& bar, int count, std::uint32_t seed) {
  Random random(seed, "trades", security.id, bar.Date);
  const int volume = ToInteger(bar.Volume);
  std::vector<Trade> trades(std::max(4, IsIndex(security) ? count : std::min(count, volume)));
  SetTimes(trades, security, random);
  SetPrices(trades, security, bar, Walk(trades, bar.Date, seed, random));
  if (!IsIndex(security)) SetVolumes(trades, volume, random);
  return trades;
}

std::vector<TrRealItem> MinuteItems(const Security& security, const std::vector<Trade>& trades, int minutes) {
  const int opening = OpeningOf(security), slots = (ClosingOf(security) - opening) / 60 / minutes;
  std::vector<TrRealItem> items(slots);
  for (const Trade& trade : trades) {
    TrRealItem& item = items[std::min(slots - 1, (trade.second - opening) / 60 / minutes)];
    if (item.Close == 0) item.Open = item.High = item.Low = trade.price;
    item.Close = trade.price;
    item.High = std::max<float>(item.High, trade.price), item.Low = std::min<float>(item.Low, trade.price);
    item.Volume = item.Volume + static_cast<float>(trade.volume);
  }
  for (int i = 1; i < slots; ++i)
    if (TrRealItem& item = items[i]; item.Close == 0)
      item.Close = item.Open = item.High = item.Low = items[i - 1].Close;
  return items;
}

}  // namespace sample
