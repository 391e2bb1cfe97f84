#include "sample/market/day_bars.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "foundation/market/TGxSTKPRC.h"
#include "sample/market/cast.h"

namespace sample {
namespace {

using Path = std::vector<double>;  // logarithms, one for each day of history and one for the played day

// Trends and ranges take turns, and a weak pull to the middle keeps ten years within reason.
Path Wander(Random random, std::size_t days, double deviation) {
  Path path(days);
  double level = 0, drift = 0, mood = 1;
  int left = 0;
  for (double& x : path) {
    if (--left < 0) {
      left = 15 + random.Below(60);
      drift = random.Chance(0.35) ? 0 : random.Normal() * deviation * 0.2;
      mood = random.Between(0.6, 1.4);
    }
    x = level += drift + random.Normal() * deviation * mood - level * 0.004;
  }
  return path;
}

double TickOf(const Security& s, double price) {
  switch (s.kind) {
    case Kind::Index:
    case Kind::QuotedIndex:
      return 0.01;
    case Kind::Future:
      return 1;
    case Kind::Option:
      return price < 10 ? 0.1 : price < 50 ? 0.5 : price < 500 ? 1 : price < 1000 ? 5 : 10;
    case Kind::Certificate:
      return TGxSTKPRC::GetTick(false, static_cast<float>(price), TGxSTKPRC::Grid::kBeneficiaries);
    default:
      return TGxSTKPRC::GetTick(false, static_cast<float>(price));
  }
}

float Cents(double value) { return static_cast<float>(std::round(value * 100) / 100); }

void SetLimits(Security& s, float reference) {
  s.reference = reference;
  const double up = reference * 1.1, down = reference * 0.9;
  s.limit_up = Cents(std::floor(up / TickOf(s, up) + 1e-4) * TickOf(s, up));
  s.limit_down = Cents(std::ceil(down / TickOf(s, down) - 1e-4) * TickOf(s, down));
}

// A bar towards `aim`, within the limits that the security has at the moment.
TrSTKDATA Bar(const Security& s, TrDateW date, double aim, double spread, double usual_volume, Random& random) {
  const auto price = [&](double p) { return OnGrid(s, std::clamp<double>(p, s.limit_down, s.limit_up)); };
  const float close = price(aim);
  const double move = close / s.reference - 1;
  const bool gap = std::abs(move) > 2 * spread && random.Chance(0.5);
  const float open =
      price(s.reference * (1 + move * (gap ? 0.7 : random.Between(-0.1, 0.45)) + random.Normal() * spread * 0.2));
  const double lots = usual_volume * std::exp(random.Normal() * 0.25) * (0.7 + 0.35 * std::abs(move) / spread);
  const int volume = ToInteger(std::clamp(lots, 20.0, 300'000.0));
  const int outer = ToInteger(volume * std::clamp(0.5 + move * 4 + random.Normal() * 0.05, 0.1, 0.9));
  TrSTKDATA bar{};
  bar.Date = date, bar.Open = open, bar.Close = close;
  bar.High = price(std::max(open, close) * (1 + std::abs(random.Normal()) * spread * 0.45));
  bar.Low = price(std::min(open, close) * (1 - std::abs(random.Normal()) * spread * 0.45));
  bar.Change = Cents(close - s.reference);
  bar.Volume = static_cast<float>(volume);
  bar.TradeCount = std::max(5, ToInteger(volume / random.Between(2.2, 4.5)));
  bar.OuterVolume = outer, bar.InnerVolume = volume - outer;
  return bar;
}

class History {
 public:
  History(const std::vector<TrDateW>& dates, const Recipe& recipe) : recipe_(recipe), dates_(dates) {
    dates_.push_back(recipe.today);
    market_ = Wander({recipe.seed, "market"}, dates_.size(), 0.008);
    for (int d = 0; double& x : market_) x += 0.0004 * d++;
    market_.back() = market_[market_.size() - 2] + 0.005;
    for (const Industry& industry : Industries())
      sectors_[industry.code] = Wander({recipe.seed, "sector", {}, industry.code}, dates_.size(), 0.006);
  }

  void OfTraded(Security& s) const {
    Random random(recipe_.seed, "days", s.id);
    const bool large = s.id == kBlueChip || s.id == kListedStock, bond = s.kind == Kind::Bond;
    const double calm = bond ? 0.25 : s.kind == Kind::Warrant ? 2 : 1;
    const double own = (large ? 0.009 : s.kind == Kind::Certificate ? 0.001 : random.Between(0.009, 0.02)) * calm;
    const double beta = random.Between(0.8, 1.25) * calm, spread = std::hypot(own, 0.009 * calm);
    const double usual_volume = bond ? 150 : large ? 22'000 : 900 + s.capital * random.Between(30, 110);

    Path path = Wander({recipe_.seed, "own", s.id}, dates_.size(), own);
    for (int d = 0; d <= Today(); ++d) path[d] += beta * market_[d] + (s.industry ? sectors_.at(s.industry)[d] : 0);
    const std::vector<double> yields = Yields(s, random);
    double shift = 0;
    for (int d = 0; d <= Today(); ++d) {
      if (s.kind == Kind::Stock && !large && d < Today() - 1 && random.Chance(0.004))  // news, often a limit day
        shift += random.Between(0.06, 0.13) * (random.Chance(0.6) ? 1 : -1);
      shift += ForcedMove(s, d) - yields[d] - shift * 0.004;
      path[d] += shift;
    }

    const double scale = FinalPrice(s, random) / std::exp(path[Today() - 1]);
    const int first = std::max(0, s.id == kNewListing ? Today() - 45 : s.id == kFewBars ? Today() - 3 : 0);
    float close = OnGrid(s, scale * std::exp(path[first]));
    double interest = 0;
    s.days.reserve(dates_.size() - first);
    for (int d = first; d <= Today(); ++d) {
      if (yields[d] > 0 && !Halted(s, d)) close = PayDividend(s, d, close, yields[d], random);
      SetLimits(s, close);
      if (Halted(s, d)) continue;
      double aim = std::max(0.1, scale * std::exp(path[d]));
      if (const double forced = ForcedMove(s, d)) aim = close * (1 + 2 * forced);
      if (s.id == kLastDayFlat && d == Today() - 1) aim = close;
      interest = interest * 0.93 + random.Normal() * 0.1;
      const TrSTKDATA bar = Bar(s, dates_[d], aim, spread, usual_volume * std::exp(interest), random);
      close = bar.Close;
      (d == Today() ? s.plan : s.days.emplace_back()) = bar;
    }
  }

  // Weighted by what the members are worth; their dividends and new members move nothing.
  void OfIndex(Security& index, const std::vector<Security>& all) const {
    struct Sums {
      double reference, open, high, low, close, money, inner, outer, trades;
    };
    std::vector<Sums> sums(Today());
    for (const int member : index.members) {
      const double weight = all[member].capital;
      for (int d = 0; const TrSTKDATA& bar : all[member].days) {
        while (dates_[d] != bar.Date) ++d;
        Sums& sum = sums[d];
        sum.reference += weight * (bar.Close - bar.Change), sum.close += weight * bar.Close;
        sum.open += weight * bar.Open, sum.high += weight * bar.High, sum.low += weight * bar.Low;
        const double lot = (bar.High + bar.Low + bar.Close) / 3 * 1e-5;  // in 億
        sum.money += lot * bar.Volume, sum.inner += lot * bar.InnerVolume, sum.outer += lot * bar.OuterVolume;
        sum.trades += bar.TradeCount;
      }
    }
    Random random(recipe_.seed, "level", index.id);
    double level = index.id == kListedIndex   ? random.Between(21'500, 22'500)
                   : index.id == kQuotedIndex ? 18'000
                                              : std::exp(random.Between(4.8, index.id == kOtcIndex ? 5.8 : 7));
    for (const Sums& sum : sums) level *= sum.reference / sum.close;
    index.days.reserve(sums.size());
    for (int d = 0; const Sums& sum : sums) {
      const double unit = level / sum.reference;
      const double top = std::max(sum.open, sum.close), bottom = std::min(sum.open, sum.close);
      TrSTKDATA& bar = index.days.emplace_back();
      bar.Date = dates_[d++], bar.Open = Cents(unit * sum.open), bar.Close = Cents(unit * sum.close);
      bar.High = Cents(unit * (top + (sum.high - top) * 0.35));  // members do not reach theirs at the same moment
      bar.Low = Cents(unit * (bottom - (bottom - sum.low) * 0.35));
      bar.Change = Cents(bar.Close - Cents(level));
      bar.Volume = static_cast<float>(sum.money);
      bar.TradeCount = ToInteger(sum.trades);
      bar.InnerVolume = RoundToInteger(sum.inner), bar.OuterVolume = RoundToInteger(sum.outer);
      level = unit * sum.close;
    }
    index.reference = index.days.back().Close;
  }

  void OfFuture(Security& s, const Security& index) const {
    Random random(recipe_.seed, "days", s.id);
    const double usual_volume = s.month == FrontMonth(recipe_.today).month ? 90'000 : 12'000;
    double basis = 0;
    float close = OnGrid(s, index.days[0].Close - index.days[0].Change);
    for (int d = 0; d < Today(); ++d) {
      SetLimits(s, close);
      basis = basis * 0.8 + random.Normal() * 0.001;
      s.days.push_back(Bar(s, dates_[d], index.days[d].Close * (1 + basis), 0.008, usual_volume, random));
      close = s.days.back().Close;
    }
    SetLimits(s, close);
    s.plan.Date = recipe_.today;  // its prices follow the index
    s.plan.Volume = static_cast<float>(usual_volume);
  }

 private:
  int Today() const { return static_cast<int>(dates_.size()) - 1; }

  bool Halted(const Security& s, int d) const {
    const int ago = Today() - d;
    return (s.id == kSuspended && ago <= 3) || (s.id == kResumed && ago >= 80 && ago < 90);
  }

  double ForcedMove(const Security& s, int d) const {
    if (d == Today()) return s.id == kTodayLimitUp ? 0.095 : s.id == kTodayLimitDown ? -0.105 : 0;
    if (d == Today() - 1) return s.id == kLastDayLimitUp ? 0.095 : s.id == kLastDayLimitDown ? -0.105 : 0;
    return 0;
  }

  static double FinalPrice(const Security& s, Random& random) {
    if (s.id == kBlueChip) return 580;
    if (s.id == kListedStock) return 105;
    switch (s.kind) {
      case Kind::Bond:
        return random.Between(102, 125);
      case Kind::Warrant:
        return 2.5;
      case Kind::Certificate:
        return 160;
      default:
        return std::exp(random.Between(2.7, s.capital > 60 ? 4.3 : 5.6));
    }
  }

  std::vector<double> Yields(const Security& s, Random& random) const {  // once a year
    std::vector<double> yields(dates_.size());
    if (s.kind != Kind::Stock || s.id == kNewListing || s.id == kFewBars) return yields;
    for (int d = Today() - (s.id == kBlueChip ? 40 : 10 + random.Below(200)); d > 0; d -= 250 + random.Below(10))
      yields[d] = s.id == kBlueChip ? 0.07 : random.Between(0.015, 0.06);
    return yields;
  }

  float PayDividend(Security& s, int d, float close, double yield, Random& random) const {
    const float stock = yield > 0.045 && (s.id == kBlueChip || random.Chance(0.5)) ? 0.3f : 0;
    const float cash = std::max(0.05f, Cents(std::round(close * (yield - stock / 10) * 20) / 20));
    s.dividends.push_back({dates_[d], cash, stock});
    return OnGrid(s, (close - cash) / (1 + stock / 10));
  }

  const Recipe& recipe_;
  std::vector<TrDateW> dates_;  // with the played day
  Path market_;
  std::map<int, Path> sectors_;
};

// The front month's and January's, then those of the next months.
void AddOptions(std::vector<Security>& all, float index, const Recipe& recipe) {
  const TrDateW today = recipe.today;
  const Ymd now = FrontMonth(today);
  std::vector<int> months = {now.month, now.month == 1 ? 2 : 1};
  for (int month = now.month; std::ssize(months) < recipe.option_months;)
    if (month = month % 12 + 1; !std::ranges::count(months, month)) months.push_back(month);
  const int lowest = (RoundToInteger(index / 100) - recipe.strikes / 2) * 100;
  std::vector<Security> options;
  for (const int month : months)
    for (const bool call : {true, false})
      for (int strike = lowest; strike < lowest + recipe.strikes * 100; strike += 100) {
        Security& s = options.emplace_back();
        s.kind = Kind::Option, s.call = call, s.strike = strike;
        s.month = month, s.year = now.year + 1911 + (month < now.month);
        s.id = s.name = s.long_name = Format("TXO%s%d", std::string(1, s.MonthLetter()), strike);
        s.reference = OptionValue(s, index, today);
        s.limit_up = OnGrid(s, s.reference + index * 0.1), s.limit_down = 0.1f;
      }
  std::ranges::sort(options, {}, &Security::id);
  all.insert(all.end(), options.begin(), options.end());
}

}  // namespace

float OnGrid(const Security& security, double price) {
  const double tick = TickOf(security, price);
  return Cents(std::max(1.0, std::round(price / tick)) * tick);
}

float NextPrice(const Security& security, float price, int direction) {
  return OnGrid(security, price + direction * TickOf(security, price + direction * 0.004));
}

TrDateW SettlementDay(int year, int month) {
  const TrDateW earliest = TGxUnionDate::Encode(year, month, 15);
  return AddDays(earliest, (10 - WeekdayOf(earliest)) % 7);
}

Ymd FrontMonth(TrDateW today) {
  const Ymd now = TGxUnionDate::Decode(today);
  const TrDateW settlement = SettlementDay(now.year, now.month);
  return today <= settlement ? now : TGxUnionDate::Decode(AddDays(settlement, 20));
}

// The underlying ends anywhere in a bell around where it is now.
float OptionValue(const Security& option, double underlying, TrDateW today) {
  const Ymd now = TGxUnionDate::Decode(today);
  const int days = ((option.year - now.year - 1911) * 12 + option.month - now.month) * 30 + 18 - now.day;
  const double width = underlying * 0.16 * std::sqrt(std::max(days, 8) / 365.0);
  const double z = (option.call ? underlying - option.strike : option.strike - underlying) / width;
  return OnGrid(option, width * (z * std::erfc(-z / std::sqrt(2.0)) / 2 + 0.3989 * std::exp(-z * z / 2)));
}

void LiveThrough(std::vector<Security>& all, const std::vector<TrDateW>& dates, const Recipe& recipe) {
  const History history(dates, recipe);
  const Security& listed = *std::ranges::find(all, std::string(kListedIndex), &Security::id);
  for (Security& s : all)  // members stand before their indices, and those before the contracts
    if (s.kind == Kind::Future)
      history.OfFuture(s, listed);
    else if (s.kind == Kind::Index || s.kind == Kind::QuotedIndex)
      history.OfIndex(s, all);
    else
      history.OfTraded(s);
  AddOptions(all, listed.reference, recipe);
}

}  // namespace sample
