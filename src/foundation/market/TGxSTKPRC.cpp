#include "foundation/market/TGxSTKPRC.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "foundation/files/utility_files.h"
#include "foundation/text/StringList.h"
#include "foundation/text/Text.h"

namespace {

constexpr std::string_view kBuiltIn =
#include "foundation/market/dwinfo.inc"
    ;
constexpr std::string_view kVersion = kBuiltIn.substr(0, 8);

// A part of a tick that the rounding of a float may take off a price on the grid, or half-way between two on it.
constexpr double kSlack = 0.0001;

struct Ticks {
  std::vector<double> edges, ticks;  // tick k holds from edge k up to edge k + 1
  std::vector<int> bases;            // the ticks from price 0 to each edge
};
struct Rules {
  std::array<Ticks, 4> grids;
  float limit = 0;
};

Rules Read(const StringList& lines) {
  const auto number = [&](const std::string& name) {
    auto value = ParseFloat(lines.Value(name));
    if (value) *value = std::round(*value * 100) / 100;
    return value;
  };
  const auto table = [&](std::string_view name, int grid) {
    std::vector<double> values;
    for (int i = 0; i < 20; ++i) {
      const auto value = number(Format(name, grid, i));
      if (!value) break;
      values.push_back(*value);
    }
    return values;
  };
  Rules rules;
  rules.limit = static_cast<float>(number("CeilFloorScale").value_or(0.1));
  for (int number_in_file = 0; Ticks & grid : rules.grids) {
    grid = {table("DWBasePrc_%d_%d", number_in_file), table("DWPrcTick_%d_%d", number_in_file), {}};
    if (grid.edges.empty()) grid = rules.grids[0];
    grid.ticks.resize(std::min(grid.ticks.size(), grid.edges.size()));
    int base = 0;
    for (std::size_t k = 0; k < grid.ticks.size(); ++k) {
      grid.bases.push_back(base);
      if (k + 1 < grid.edges.size() && grid.ticks[k] > 0)
        base += RoundToInteger((grid.edges[k + 1] - grid.edges[k]) / grid.ticks[k]);
    }
    ++number_in_file;
  }
  return rules;
}

Rules& Current() {  // replaced once, before other threads start
  static Rules rules = [] {
    StringList lines;
    lines.SetText(kBuiltIn);
    return Read(lines);
  }();
  return rules;
}
const Ticks& TicksOf(TGxSTKPRC::Grid grid) { return Current().grids[static_cast<std::size_t>(grid)]; }
const Ticks& OfStocks() { return TicksOf(TGxSTKPRC::Grid::kStocks); }

// The band that begins at or, strictly, below the price; -1: none.
int BandOf(const Ticks& grid, float price, bool strict = false) {
  if (!HasValue(price)) return -1;
  const auto begun = [&](double edge) {
    return strict ? static_cast<float>(edge) < price : static_cast<float>(edge) <= price;
  };
  return static_cast<int>(std::partition_point(grid.edges.begin(), grid.edges.end(), begun) - grid.edges.begin()) - 1;
}

template <class T>
T At(const std::vector<T>& values, int i) {  // 0 outside
  return i >= 0 && i < std::ssize(values) ? values[static_cast<std::size_t>(i)] : T();
}

}  // namespace

void TGxSTKPRC::Create() {
  StringList lines;
  TGxU::LoadVersionedText(lines, "DWINFO.TXT", kBuiltIn, kVersion);
  Current() = Read(lines);
}

float TGxSTKPRC::LimitScale() { return Current().limit; }
float TGxSTKPRC::BandStart(float price) { return static_cast<float>(At(OfStocks().edges, BandOf(OfStocks(), price))); }
double TGxSTKPRC::GetTick(bool strict, float price, Grid grid) {
  const Ticks& ticks = TicksOf(grid);
  return At(ticks.ticks, BandOf(ticks, price, strict));
}

float TGxSTKPRC::FloorToTick(double tick, double price) {
  return tick > 0 ? static_cast<float>(std::trunc(price / tick + kSlack) * tick) : 0;
}

TGxSTKPRC::Rounded TGxSTKPRC::RoundWithTicks(float price, Grid grid) {
  if (!HasValue(price)) return {price, 0, 0};
  const float rounded = FloorToTick(GetTick(false, price, grid), price);
  return {rounded, static_cast<float>(GetTick(false, rounded, grid)), static_cast<float>(GetTick(true, rounded, grid))};
}

float TGxSTKPRC::ScaledPrice(double scale, float price, Grid grid) {
  return HasValue(price) ? RoundWithTicks(static_cast<float>((1 + scale) * price), grid).price : price;
}

float TGxSTKPRC::RoundToTick(int mode, float price, Grid grid) {
  if (!HasValue(price)) return price;
  const double tick = GetTick(false, price, grid);
  if (tick < 0.0001) return 0;
  const double ticks = price / tick;
  const double whole = mode == -1  ? std::floor(ticks + kSlack)
                       : mode == 1 ? std::ceil(ticks - kSlack)
                                   : std::floor(ticks + 0.5 + kSlack);
  return static_cast<float>(whole * tick);
}

// A reference has whole cents, and a limit whole hundredths of a percent: counted in millionths of a 元 the limit price
// is exact, and so is what it lacks to the next tick.
static float LimitOnGrid(double scale, float reference, TGxSTKPRC::Grid grid, double (*to_whole)(double)) {
  if (!HasValue(reference)) return reference;
  constexpr double kWhole = 1e6;
  const double limit = std::round(reference * 100.0) * std::round(scale * 1e4);
  const double tick = std::round(TGxSTKPRC::GetTick(false, static_cast<float>(limit / kWhole), grid) * kWhole);
  return tick > 0 ? static_cast<float>(to_whole(limit / tick) * tick / kWhole) : 0;
}

float TGxSTKPRC::StepPrice(int ticks, float price, Grid grid) {
  if (GetTick(false, price, grid) <= 0) return price;
  price = RoundToTick(0, price, grid);
  for (; ticks > 0; --ticks) price = RoundToTick(0, price + static_cast<float>(GetTick(false, price, grid)), grid);
  for (; ticks < 0; ++ticks) price = RoundToTick(0, price - static_cast<float>(GetTick(true, price, grid)), grid);
  return price;
}

float TGxSTKPRC::UpperLimit(double part, float reference, Grid grid) {
  return LimitOnGrid(1 + part, reference, grid, std::floor);
}
float TGxSTKPRC::LowerLimit(double part, float reference, Grid grid) {
  return LimitOnGrid(1 - part, reference, grid, std::ceil);
}

std::int64_t TGxSTKPRC::RoundHalfUp(double value) { return ToInteger<std::int64_t>(value + 0.5); }

int TGxSTKPRC::TickCountBelow(float price) {
  const auto& bases = OfStocks().bases;
  return At(bases, std::min(BandOf(OfStocks(), price), static_cast<int>(bases.size()) - 1));
}
int TGxSTKPRC::TickBaseOf(float price) { return At(OfStocks().bases, BandOf(OfStocks(), price)); }

int TGxSTKPRC::PriceToTickIndex(int mode, float price, Grid grid) {
  if (!HasValue(price) || price == 0) return 0;
  const float size = std::fabs(price);
  const Ticks& steps_of = TicksOf(grid);
  const int band = BandOf(steps_of, size);
  const double tick = At(steps_of.ticks, band);
  if (tick <= 0) return 0;
  const double steps = (size - At(steps_of.edges, band)) / tick + At(steps_of.bases, band);
  const int index = ToInteger(steps + (mode == 0 ? 0.5 : mode == 1 ? 1 : 0) + kSlack);
  return price < 0 ? -index : index;
}

float TGxSTKPRC::TickIndexToPrice(int i) {
  constexpr struct {
    int base;
    double price, tick;
  } kBands[] = {{3600, 1000, 5}, {3100, 500, 1}, {2300, 100, 0.5}, {1800, 50, 0.1}, {1000, 10, 0.05}, {0, 0, 0.01}};
  const double steps = std::fabs(static_cast<double>(i));
  const auto& band = *std::ranges::find_if(kBands, [&](const auto& b) { return steps >= b.base; });
  const double price = band.price + (steps - band.base) * band.tick;
  return static_cast<float>(i < 0 ? -price : price);
}

float TGxSTKPRC::SnapToTickGrid(float price) {
  return HasValue(price) ? TickIndexToPrice(PriceToTickIndex(0, price)) : price;
}

float TGxSTKPRC::DecodeScaledPrice(std::uint16_t word) {
  constexpr double kScale[] = {0.1, 1, 10, 1000};
  return static_cast<float>((word & 0x1FFF) * kScale[word >> 13 & 3]);
}

float TGxSTKPRC::DecodeCompactPrice(std::uint16_t word) {
  constexpr struct { double price, tick; } kRanges[] = {{0, 0.01}, {163.8, 0.05}, {982.9, 0.1}, {2612, 0.5}};
  const auto& range = kRanges[word >> 14];
  return static_cast<float>(range.price + (word & 0x3FFF) * range.tick);
}
