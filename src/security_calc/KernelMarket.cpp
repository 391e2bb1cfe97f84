#include "security_calc/KernelMarket.h"

#include "feed/ToKernel.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/number_ranges.h"

namespace {

float Or0(float value) { return std::isfinite(value) ? value : 0; }

float SumOf(const F32 (&levels)[5]) {
  float sum = 0;
  for (const float volume : levels) sum += volume;
  return sum;
}

// ---- Live fields

using Answer = std::optional<float>;

// What stands in the quotes of stocks, futures, indices and options as the host sent it.
template <class Area>
Answer FieldOfQuote(const Area& quote, int code, int level) {
  switch (code) {
    case live::kBid:
      return quote.Bid[level];
    case live::kAsk:
      return quote.Ask[level];
    case live::kBidVolume:
      return quote.BidVolume[level];
    case live::kAskVolume:
      return quote.AskVolume[level];
    case live::kReference:
      return quote.Reference;
    case live::kLimitUp:
      return quote.LimitUp;
    case live::kLimitDown:
      return quote.LimitDown;
    case live::kTickVolume:
      return quote.TickVolume;
    case live::kTradeStamp:
      return std::bit_cast<float>(
          TGxU::PackCode(quote.TradeTime >> 16, quote.TradeTime >> 8, quote.TradeTime, quote.Sequence));
    default:
      return {};
  }
}

Answer FieldOfStock(const TrSecu_STK& quote, int code) {
  const auto bits = [](int byte, int first, int count) {
    return static_cast<float>(byte >> first & ((1 << count) - 1));
  };
  switch (code) {
    case live::kBoughtVolume:
      return quote.BoughtVolume;
    case live::kSoldVolume:
      return quote.SoldVolume;
    case live::of_stock::kTrialPrice:
      return quote.TrialPrice;
    case live::of_stock::kTrialVolume:
      return quote.TrialVolume;
    case live::of_stock::kNotice:
      return bits(quote.Status, 4, 4);
    case live::of_stock::kBidVolumeSum:
      return SumOf(quote.BidVolume);
    case live::of_stock::kAskVolumeSum:
      return SumOf(quote.AskVolume);
    case live::of_stock::kPaused:
      return bits(quote.Status, 0, 2);
    case live::of_stock::kOpeningDelayed:
      return static_cast<std::int8_t>(quote.OpeningDelayed);
    case live::of_stock::kClosingDelayed:
      return static_cast<std::int8_t>(quote.ClosingDelayed);
    case live::of_stock::kAttributes:
      return quote.Attributes;
    case live::of_stock::kMatchInterval:
      return quote.MatchInterval;
    case live::of_stock::kAttributeBit0:
      return bits(quote.Attributes, 0, 1);
    case live::of_stock::kAttributeBit1:
      return bits(quote.Attributes, 1, 1);
    case live::of_stock::kAttributeBit2:
      return bits(quote.Attributes, 2, 1);
    case live::of_stock::kDayTrading:
      return bits(quote.Attributes, 3, 2);
    case live::of_stock::kShortSaleAllowed:
      return bits(quote.Attributes, 5, 1);
    case live::of_stock::kLentSaleAllowed:
      return bits(quote.Attributes, 6, 1);
    case live::of_stock::kPrevEarlyBidVolume:
      return quote.PrevEarlyBidVolume;
    case live::of_stock::kPrevEarlyAskVolume:
      return quote.PrevEarlyAskVolume;
    case live::of_stock::kEarlyBidVolume:
      return quote.EarlyBidVolume;
    case live::of_stock::kEarlyAskVolume:
      return quote.EarlyAskVolume;
    default:
      return {};
  }
}

// Orders, their limits and single trades: an index has none.
constexpr NumberRange kOfOrders[] = {{live::kBid, live::kAskVolume},
                                     {live::kLimitUp, live::kTickVolume},
                                     live::kStatus,
                                     {live::kOpenInterest, live::kLotsPerTradeDifference},
                                     {live::kSecondBid, live::kSecondAskVolume + 3},
                                     {live::kAtLimitUp, live::kLockedDown},
                                     live::kLargeTrades};
constexpr NumberRange kOfTrades[] = {live::kLast, {live::kOpen, live::kLow}, live::kTradeStamp};
// What a contract has or does not have, but never as 0; options answer the last two with it.
constexpr NumberRange kNeverZero[] = {{live::kLimitUp, live::kLimitDown},
                                      {live::kSecondBid, live::kSecondBid + 3},
                                      {live::kSecondAsk, live::kSecondAsk + 3},
                                      {live::kNoneAtAsk, live::kNoneAtBid}};

template <class Area>
bool IsQuoted(const Area& quote) {  // since the market was cleared
  return quote.Reference != 0 || quote.TradeTime != 0 || quote.BidVolume[0] != 0 || quote.AskVolume[0] != 0;
}

// A 0 is what the market says, such as that no lots are offered, or it stands for nothing, and would lie below every
// price.
template <class Area>
bool IsKnownZero(const Area& quote, int code, int level) {
  if (!IsQuoted(quote) || code == live::kReference || code == live::kAveragePrice) return false;
  if constexpr (std::is_same_v<Area, TrSecu_STK>) return true;  // criteria find locked stocks by an ask or bid of 0
  if (code == live::kBid) return quote.BidVolume[level] != 0;   // a spread may be offered at 0, and trade there
  if (code == live::kAsk) return quote.AskVolume[level] != 0;
  return IsIn(code, kOfTrades) ? quote.TradeTime != 0 : !IsIn(code, kNeverZero);
}

}  // namespace

LiveMarket::Listing KernelMarket::ListingOf(std::string_view id) {
  const auto security = kernel_.CaseOfSecuType(id);
  if (!security) return {};
  const auto [opening, length] = security->GetTradeSession();
  return {security->Type(), static_cast<std::uint8_t>(kernel_.GetStkStatusByte(id)), security->HasSeries(), opening,
          length};
}

TrDateW KernelMarket::TradeDate() { return kernel_.DuringClearMarket() ? 0 : kernel_.GetClearDate(); }

std::optional<TrZdtStkData> KernelMarket::DayBar(std::string_view id) {
  const auto security = kernel_.CaseOfSecuType(id);
  if (!security) return {};
  const TrSTKDATA quote = security->GetQuoteSummary();
  return TrZdtStkData{.fClose = Or0(quote.Close),
                      .fOpen = Or0(quote.Open),
                      .fHigh = Or0(quote.High),
                      .fLow = Or0(quote.Low),
                      .fVolume = Or0(quote.Volume),
                      .fRef = Or0(security->GetRefPriceOrPrevClose()),
                      .iInnerVol = quote.InnerVolume,
                      .iOuterVol = quote.OuterVolume};
}

TarZdtStkData KernelMarket::MinuteSlots(std::string_view id) {
  const auto security = kernel_.CaseOfSecuType(id);
  TarZdtStkData slots;
  if (!security) return slots;
  for (const MinuteBar& bar : security->GetRealData_M01().Bars)
    slots.push_back({.wTime = static_cast<TrTimeW>(slots.size() + 1),
                     .fClose = Or0(bar.Close),
                     .fOpen = Or0(bar.Open),
                     .fHigh = Or0(bar.High),
                     .fLow = Or0(bar.Low),
                     .fVolume = Or0(bar.Volume),
                     .iInnerVol = RoundToInteger(bar.InsideVolume),
                     .iOuterVol = RoundToInteger(bar.OutsideVolume)});
  return slots;
}

TarZdtStkData KernelMarket::TickBars(std::string_view id) {
  const auto security = kernel_.CaseOfSecuType(id);
  TarZdtStkData bars;
  if (!security) return bars;
  for (const TrTick& tick : security->getTickList(-1, security->GetTickCount()).Ticks)
    bars.push_back({.wTime = static_cast<TrTimeW>(tick.Hour * 64 + tick.Minute),
                    .fClose = tick.Price,
                    .fOpen = tick.Price,
                    .fHigh = tick.Price,
                    .fLow = tick.Price,
                    .fVolume = tick.VolumeAfter,
                    .iTrades = tick.Second * 1024 + tick.Sequence % 1024});
  return bars;
}

std::optional<float> KernelMarket::LiveField(std::string_view id, int code, int n, int seconds, int threshold) {
  const auto security = kernel_.CaseOfSecuType(id);
  if (!security) return {};
  const int level = std::clamp(n, 0, 4);
  const auto answer = [&](const auto& quote, Answer value) -> Answer {
    if (!value) value = FieldOfQuote(quote, code, level);
    if (!value) value = security->GET_REAL_DATA(code, n, seconds, threshold);
    if (*value == 0) return IsKnownZero(quote, code, level) ? value : kNoValue;
    return HasValue(*value) ? value : std::nullopt;
  };
  if (const auto stock = security->StockQuote()) return answer(*stock, FieldOfStock(*stock, code));
  if (const auto option = security->OptionQuote()) return answer(*option, {});
  if (const auto future = security->FutureQuote()) {
    const bool is_index = security->Type() == kIndexSecu || !future->IsContract();
    return is_index && IsIn(code, kOfOrders) ? Answer() : answer(*future, {});
  }
  const float value = security->GET_REAL_DATA(code, n, seconds, threshold);
  if (!HasValue(value)) return {};
  const auto any = [&](int of) { return security->GET_REAL_DATA(of) > 0; };
  const bool is_quoted = any(live::kBid) || any(live::kAsk) || any(live::kVolume);
  const bool is_price = code == live::kBid || code == live::kAsk || code == live::kReference;
  return is_quoted && (value != 0 || !is_price) ? value : kNoValue;
}
