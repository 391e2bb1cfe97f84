// Who bought and sold: brokers, institutions, margin accounts. They lean the way the price went, and the listed stocks
// add up to the index.
#include <algorithm>
#include <array>
#include <cmath>

#include "sample/folder/Output.h"
#include "sample/market/Random.h"

namespace sample {
namespace {

constexpr int kBrokers = 45, kDealers = 5, kMainForce = 8;  // those that are not closed; the largest on each side

std::uint16_t PriceWord(double price) {  // tenths, or from 819.2 on whole 元
  return static_cast<std::uint16_t>(price < 819.1 ? RoundToInteger(price * 10)
                                                  : 0x2000 | std::min(0x1FFF, RoundToInteger(price)));
}

void Fill(TrInOutItem& item, int bought, double buy_price, int sold, double sell_price) {
  item.BuyVolume = static_cast<std::uint16_t>(std::min(bought, 0xFFFF));
  item.SellVolume = static_cast<std::uint16_t>(std::min(sold, 0xFFFF));
  item.BuyPrice = bought ? PriceWord(buy_price) : 0;
  item.SellPrice = sold ? PriceWord(sell_price) : 0;
}

void Add(I32& sum, double value) { sum = sum + RoundToInteger(value); }

using Shares = std::array<int, kBrokers>;
Shares Split(int volume, std::array<double, kBrokers> weights) {  // adds up exactly
  for (int k = 1; k < kBrokers; ++k) weights[k] += weights[k - 1];
  Shares shares;
  for (int k = 0, given = 0; k < kBrokers; given += shares[k++])
    shares[k] = ToInteger(volume * (weights[k] / weights.back()) + 0.5) - given;
  return shares;
}

struct Chips {  // of one security, a record a day
  TarFORDATA foreign;
  TarTRUDATA trusts;
  TarDSLFDATA dealers;
  TarOFFDATA day_trades;
  TarBRKSAVDATA main_force;
  TarTRIDATA classes;
  TarMARDATA margin;
  TarBRKDATA brokers;

  void AddDay(TrDateW date) {
    foreign.emplace_back().Date = trusts.emplace_back().Date = dealers.emplace_back().Date = date;
    day_trades.emplace_back().Date = main_force.emplace_back().Date = classes.emplace_back().Date = date;
  }
  void Write(Output& out, const Security& s) const {
    out.Dated("FORDATA", s, ".B", foreign);
    out.Dated("TRUDATA", s, "", trusts);
    out.Dated("DSLFDATA", s, "", dealers);
    out.Dated("OFFDATA", s, "", day_trades);
    out.Dated("BRKDATA.SAV", s, "", main_force);
    out.Dated("BRKDATA.SAV", s, ".TRI", classes);
    out.Dated("MARDATA", s, "", margin);
    out.Dated("BRKDATA", s, ".8", brokers);
  }
};

// The day's margin record after `before`. Balances drift back to those of `usual`.
TrMARDATA NextMargin(const TrMARDATA& before, const TrMARDATA& usual, const TrSTKDATA& bar, double lean,
                     Random& random) {
  const auto step = [&](auto& side, I32& opened, I32& closed, double part, int usual_balance, double push) {
    const double lots = bar.Volume * part, excess = side.Balance - usual_balance;
    opened = RoundToInteger(lots * std::max(0.2, 1 + push + random.Normal() * 0.2));
    closed = std::clamp<int>(RoundToInteger(lots * random.Between(0.7, 1.2) + excess * 0.03), 0, side.Balance + opened);
    side.Repay = std::min(RoundToInteger(lots * random.Between(0, 0.06)), side.Balance + opened - closed);
    side.Balance = side.Balance + opened - closed - side.Repay;
  };
  TrMARDATA day = before;
  day.Date = bar.Date;
  step(day.Margin, day.Margin.Buy, day.Margin.Sell, 0.11, usual.Margin.Balance, -lean * 0.3);
  step(day.Short, day.Short.Sell, day.Short.Buy, 0.02, usual.Short.Balance, lean * 0.5);
  return day;
}

double LeanOf(const TrSTKDATA& bar) { return std::clamp(bar.Change / bar.Close * 35.0, -1.0, 1.0); }

class ChipWriter {
 public:
  ChipWriter(Output& out, const Market& market) : out_(out), market_(market), recipe_(market.Made()) {
    const std::vector<TrDateW>& dates = market.Dates();
    dates_.assign(dates.end() - std::min<int>(recipe_.chip_days, std::ssize(dates)), dates.end());
    first_broker_day_ = dates_.end()[-std::min<int>(recipe_.broker_days, std::ssize(dates_))];
    for (const TrDateW date : dates_) {
      listed_.AddDay(date);
      margin_.emplace_back().Date = date;
    }
    turnover_.resize(dates_.size());
  }

  void Run() {
    for (const Security& s : market_.Securities())
      if (s.kind <= Kind::Certificate) OfStock(s);
    for (const Security* s : market_.OfKind(Kind::Future)) OfFuture(*s);
    OfIndex();
  }

 private:
  std::span<const TrSTKDATA> Days(const Security& s) const {
    return {std::ranges::find_if(s.days, [&](const TrSTKDATA& bar) { return bar.Date >= dates_[0]; }), s.days.end()};
  }

  void OfStock(const Security& s) {
    Random random(recipe_.seed, "chips", s.id);
    const int lots = ToInteger(s.capital * 10'000);
    int holding = ToInteger(lots * random.Between(0.08, s.capital > 100 ? 0.7 : 0.35));
    TrMARDATA margin{};
    margin.Margin.Limit = margin.Short.Limit = lots / 4;
    margin.Margin.Balance = ToInteger(lots * (0.02 + 0.2 * std::pow(random.Unit(), 2))),
    margin.Short.Balance = ToInteger(lots * random.Between(0.001, 0.015));
    const TrMARDATA usual = margin;
    const int collector = random.Below(kBrokers);  // the branch that buys this stock when it rises
    double foreign_mood = 0, trust_mood = 0;
    Chips chips;
    for (const TrSTKDATA& bar : Days(s)) {
      chips.AddDay(bar.Date);
      const double volume = bar.Volume, lean = LeanOf(bar);
      foreign_mood = std::clamp(foreign_mood * 0.6 + lean * 0.3 + random.Normal() * 0.15, -0.9, 0.9);
      trust_mood = trust_mood * 0.85 + lean * 0.1 + random.Normal() * 0.15;
      TrFORDATA& foreign = chips.foreign.back();
      foreign.BuyVolume = std::min(ToInteger(volume * 0.22 * (1 + foreign_mood)), lots - holding);
      foreign.SellVolume = std::min(ToInteger(volume * 0.22 * (1 - foreign_mood)), holding);
      foreign.Holding = holding += foreign.BuyVolume - foreign.SellVolume;
      foreign.Investable = lots - holding;
      chips.trusts.back().NetBuy = ToInteger(volume * 0.05 * trust_mood);
      chips.dealers.back().BuyVolume = ToInteger(volume * random.Between(0.02, 0.05) * (1 + lean * 0.3));
      chips.dealers.back().SellVolume = ToInteger(volume * random.Between(0.02, 0.05) * (1 - lean * 0.3));
      chips.day_trades.back().DayTradeVolume = ToInteger(volume * (random.Between(0.08, 0.25) + std::abs(lean) * 0.15));
      chips.margin.push_back(margin = NextMargin(margin, usual, bar, lean, random));
      const std::size_t day = std::ranges::lower_bound(dates_, TrDateW{bar.Date}) - dates_.begin();
      AddBrokers(chips, bar, collector, turnover_[day], random);
      if (s.kind == Kind::Stock && s.board == Exchange::Listed) AddToIndex(chips, bar, day);
    }
    chips.Write(out_, s);
    WriteWeeks(s, chips, random);
  }

  void AddBrokers(Chips& chips, const TrSTKDATA& bar, int collector, auto& turnover, Random& random) const {
    std::array<double, kBrokers> buying, selling;
    for (int k = 0; k < kBrokers; ++k) {
      const double size = (k % 3 ? 1 : 3) * (1.5 - k / 45.0);
      buying[k] = size * random.Between(0.2, 1.8), selling[k] = size * random.Between(0.2, 1.8);
    }
    const double lean = LeanOf(bar);
    (lean > 0 ? buying : selling)[collector] += 9 * std::abs(lean);
    const Shares bought = Split(ToInteger(bar.Volume), buying), sold = Split(ToInteger(bar.Volume), selling);
    if (bar.Date >= first_broker_day_) {
      TrBRKDATA& record = chips.brokers.emplace_back();
      record.Date = bar.Date;
      const auto price = [&] { return bar.Low + (bar.High - bar.Low) * random.Between(0.25, 0.75); };
      for (int k = 0; k < kBrokers; ++k) {
        const double buy_price = price(), sell_price = price();
        Fill(record.Items[k], bought[k], buy_price, sold[k], sell_price);
        turnover[k].bought += bought[k], turnover[k].paid += bought[k] * buy_price;
        turnover[k].sold += sold[k], turnover[k].got += sold[k] * sell_price;
      }
    }
    Shares net;
    for (int k = 0; k < kBrokers; ++k) net[k] = bought[k] - sold[k];
    std::ranges::sort(net);
    int main_buy = 0, main_sell = 0;
    for (int k = 0; k < kMainForce; ++k) main_buy += std::max(0, net.end()[-1 - k]), main_sell += std::max(0, -net[k]);
    chips.main_force.back().MainBuy = static_cast<float>(main_buy);
    chips.main_force.back().MainSell = static_cast<float>(main_sell);
    TrTRIDATA& classes = chips.classes.back();
    classes.BuyerCount = static_cast<std::int16_t>(std::ranges::count_if(net, [](int n) { return n > 0; }));
    classes.SellerCount = static_cast<std::int16_t>(std::ranges::count_if(net, [](int n) { return n < 0; }));
    classes.Main = static_cast<float>(main_buy - main_sell);
    classes.Solid = std::round(static_cast<float>(bar.Volume * 0.01 * random.Normal()));
    classes.Retail = -classes.Main - classes.Solid;
  }

  void AddToIndex(const Chips& chips, const TrSTKDATA& bar, std::size_t day) {
    const auto add = [&](auto family, auto... fields) {
      auto& sum = (listed_.*family)[day];
      const auto& part = (chips.*family).back();
      ((sum.*fields = sum.*fields + part.*fields), ...);
    };
    add(&Chips::foreign, &TrFORDATA::BuyVolume, &TrFORDATA::SellVolume, &TrFORDATA::Holding, &TrFORDATA::Investable);
    add(&Chips::trusts, &TrTRUDATA::NetBuy);
    add(&Chips::dealers, &TrDSLFDATA::BuyVolume, &TrDSLFDATA::SellVolume);
    add(&Chips::day_trades, &TrOFFDATA::DayTradeVolume);
    add(&Chips::main_force, &TrBRKSAVDATA::MainBuy, &TrBRKSAVDATA::MainSell);
    add(&Chips::classes, &TrTRIDATA::Retail, &TrTRIDATA::Solid, &TrTRIDATA::Main);
    I16& count = chips.classes.back().Main > 0 ? listed_.classes[day].BuyerCount : listed_.classes[day].SellerCount;
    count = static_cast<std::int16_t>(count + 1);

    const TrMARDATA& part = chips.margin.back();
    TrALLMARDATA& sum = margin_[day];
    const auto add_sums = [](auto& to, const auto& from, double unit) {
      Add(to.Buy, from.Buy * unit), Add(to.Sell, from.Sell * unit);
      if constexpr (requires { to.Balance; }) Add(to.Repay, from.Repay * unit), Add(to.Balance, from.Balance * unit);
    };
    add_sums(sum.Margin.Sheets, part.Margin, 1), add_sums(sum.Short.Sheets, part.Short, 1);
    add_sums(sum.Margin.Money, part.Margin, bar.Close * 0.3);  // thousands of 元 lent for a lot
    add_sums(sum.Short.Money, part.Short, bar.Close);
  }

  // The dealers one by one, and the lots in central custody: both come once a week.
  void WriteWeeks(const Security& s, const Chips& chips, Random& random) {
    std::vector<TrSELFDATA> weeks;
    std::vector<TrSAVDATA> custody;
    auto day = chips.dealers.begin();
    for (const TrSTKDATA& week : MergedBars({Days(s).begin(), Days(s).end()}, 1)) {
      int bought = 0, sold = 0;
      for (; day != chips.dealers.end() && day->Date <= week.Date; ++day)
        bought += day->BuyVolume, sold += day->SellVolume;
      TrSELFDATA& record = weeks.emplace_back();
      record.Date = custody.emplace_back().Date = week.Date;
      custody.back().Value = ToInteger(s.capital * random.Between(6900, 7100));
      for (int k = 0; k < kDealers; ++k) {
        const bool last = k == kDealers - 1;
        const int buys = last ? bought : random.Below(bought / 2 + 1), sells = last ? sold : random.Below(sold / 2 + 1);
        const double price = random.Between(week.Low, week.High);
        Fill(record.Items[k], buys, price, sells, (price + week.Close) / 2);
        bought -= buys, sold -= sells;
      }
    }
    out_.Dated("SELFDATA.BRK", s, ".8", weeks);
    out_.Dated("SAVDATA", s, "", custody);
  }

  void OfFuture(const Security& s) {  // the two balances together are the open interest
    Random random(recipe_.seed, "chips", s.id);
    TarMARDATA days;
    TrMARDATA day{};
    day.Margin.Limit = day.Short.Limit = ToInteger(s.plan.Volume * 3);
    day.Margin.Balance = day.Margin.Limit / 4, day.Short.Balance = day.Short.Limit / 30;
    const TrMARDATA usual = day;
    for (const TrSTKDATA& bar : Days(s)) days.push_back(day = NextMargin(day, usual, bar, LeanOf(bar), random));
    out_.Dated("MARDATA", s, "", days);
  }

  void OfIndex() {
    for (std::size_t day = 0; day < dates_.size(); ++day) {
      if (dates_[day] < first_broker_day_) continue;
      TrBRKDATA& record = listed_.brokers.emplace_back();
      record.Date = dates_[day];
      int unit = 1;  // what a record cannot hold becomes fewer lots at a higher price: money and ranks stay
      for (const Turnover& t : turnover_[day]) unit = std::max(unit, 1 + std::max(t.bought, t.sold) / 0xFFFF);
      for (int k = 0; const Turnover& t : turnover_[day])
        Fill(record.Items[k++], t.bought / unit, t.paid / t.bought * unit, t.sold / unit, t.got / t.sold * unit);
    }
    for (std::size_t day = 1; day < margin_.size(); ++day) {  // a loan does not follow the price of what it bought
      TrMarginSums& lent = margin_[day].Margin.Money;
      lent.Balance = margin_[day - 1].Margin.Money.Balance + lent.Buy - lent.Sell - lent.Repay;
    }
    const Security& index = market_[kListedIndex];
    listed_.Write(out_, index);
    out_.Dated("MARDATA", index, "", margin_);
  }

  struct Turnover {
    int bought = 0, sold = 0;
    double paid = 0, got = 0;
  };
  Output& out_;
  const Market& market_;
  const Recipe& recipe_;
  std::vector<TrDateW> dates_;
  TrDateW first_broker_day_;
  Chips listed_;  // the sums, as dates_
  std::vector<TrALLMARDATA> margin_;
  std::vector<std::array<Turnover, kBrokers>> turnover_;
};

}  // namespace

void WriteChips(Output& out, const Market& market) { ChipWriter(out, market).Run(); }

}  // namespace sample
