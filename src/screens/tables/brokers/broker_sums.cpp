#include "screens/tables/brokers/broker_sums.h"

#include <algorithm>

#include "foundation/market/TGxSTKPRC.h"
#include "foundation/time/TGxDTU.h"
#include "screens/base/results/result_header.h"

namespace {
constexpr int kHorizons[] = {3, 6, BrokerSums::kLongestHorizon};
double Amount(float value) { return HasValue(value) && value > 0 ? value : 0; }
}  // namespace

BrokerSums::Side& BrokerSums::Side::operator+=(const Side& more) {
  lots += more.lots;
  money += more.money;
  return *this;
}

void BrokerSums::AddDay(int back, int range_days, const Day& day) {
  const Side bought{Amount(day.bought), Amount(day.bought) * Amount(day.buy_price)};
  const Side sold{Amount(day.sold), Amount(day.sold) * Amount(day.sell_price)};
  if (back < range_days) bought_ += bought, sold_ += sold;
  if (back < kHorizons[0]) recent_bought_ += bought, recent_sold_ += sold;
  for (std::size_t i = 0; i < std::size(kHorizons); ++i)
    if (back < kHorizons[i]) nets_[i] += bought.lots - sold.lots;
}

BrokerSums& BrokerSums::operator+=(const BrokerSums& member) {
  bought_ += member.bought_;
  sold_ += member.sold_;
  recent_bought_ += member.recent_bought_;
  recent_sold_ += member.recent_sold_;
  for (std::size_t i = 0; i < std::size(nets_); ++i) nets_[i] += member.nets_[i];
  return *this;
}

void BrokerSums::Fill(TrKovaFile& row) const {
  using namespace broker_slots;
  const auto set = [&](int slot, double value) { row.Values[slot] = static_cast<float>(value); };
  ClearValues(row);
  set(kBought, bought_.lots);
  set(kSold, sold_.lots);
  set(kNet, bought_.lots - sold_.lots);
  set(kNetShare, LotTotals{bought_.lots, sold_.lots}.Rate());
  set(kBuyCost, bought_.Cost());
  set(kSellCost, sold_.Cost());
  set(kRecentBuyCost, recent_bought_.Cost());
  set(kRecentSellCost, recent_sold_.Cost());
  set(kNet3, nets_[0]);
  set(kNet6, nets_[1]);
  set(kNet9, nets_[2]);
  set(kScore, 0);
  set(kRecentBought, recent_bought_.lots);
  set(kRecentSold, recent_sold_.lots);
}

BrokerSpan SpanOfRange(const TArrayOfSingle& dates, TrDateW one_end, TrDateW other_end) {
  const auto count_after = [&](int day) {
    const auto later = [&](float date) { return TGxDTU::DateWordOf(AsDateTime(date)) > day; };
    return static_cast<int>(std::ranges::find_if_not(dates, later) - dates.begin());
  };
  BrokerSpan span{.first = count_after(std::max(one_end, other_end))};
  span.range_days = count_after(std::min(one_end, other_end) - 1) - span.first;
  span.days =
      std::min(std::max(span.range_days, BrokerSums::kLongestHorizon), static_cast<int>(dates.size()) - span.first);
  return span;
}

LotTotals TotalsOfEnds(std::span<const TrKovaFile> rows, int count) {
  LotTotals totals;
  for (int i = 0; const TrKovaFile& row : rows) {
    if (i < count || i >= std::ssize(rows) - count) {
      totals.bought += Amount(row.Values[broker_slots::kBought]);
      totals.sold += Amount(row.Values[broker_slots::kSold]);
    }
    ++i;
  }
  return totals;
}

LotTotals TotalsFrom(std::span<const TrKovaFile> rows, float least) {
  const auto counted = [&](float lots) { return Amount(lots) >= least ? Amount(lots) : 0; };
  LotTotals totals;
  for (const TrKovaFile& row : rows) {
    totals.bought += counted(row.Values[broker_slots::kBought]);
    totals.sold += counted(row.Values[broker_slots::kSold]);
  }
  return totals;
}

void HotTrades::Offer(const TrSecuInfo& stock, float volume, const std::string& broker, const TrInOutItem& trades) {
  const float bought = trades.BuyVolume, sold = trades.SellVolume;
  if (!HasValue(volume) || volume < kLeastVolume || bought + sold == 0) return;
  const float amount = measure_ == kNet      ? bought - sold
                       : measure_ == kBought ? bought
                       : measure_ == kSold   ? sold
                                             : bought + sold;
  const auto share = static_cast<float>(amount * 100.0 / volume);
  const auto place = std::ranges::partition_point(
      rows_, [&](const TrKovaFile& kept) { return kept.Values[hot_slots::kShare] >= share; });
  if (place == rows_.end() && rows_.size() == kKept) return;

  TrKovaFile& row = *rows_.insert(place, TrKovaFile{stock, {}});
  ClearValues(row);
  row.Values[hot_slots::kBought] = bought;
  row.Values[hot_slots::kSold] = sold;
  row.Values[hot_slots::kTotal] = bought + sold;
  row.Values[hot_slots::kNet] = bought - sold;
  row.Values[hot_slots::kVolume] = volume;
  row.Values[hot_slots::kShare] = share;
  row.Values[hot_slots::kBuyPrice] = TGxSTKPRC::DecodeScaledPrice(trades.BuyPrice);
  row.Values[hot_slots::kSellPrice] = TGxSTKPRC::DecodeScaledPrice(trades.SellPrice);
  row.BrokerText().Code.set(broker);
  if (rows_.size() > kKept) rows_.pop_back();
}

TarKovaFile HotTrades::Rows(const std::function<std::string(const std::string& broker)>& name_of) const {
  TarKovaFile rows = rows_;
  for (TrKovaFile& row : rows) row.BrokerText().Name.set(name_of(row.BrokerText().Code.str()));
  return rows;
}
