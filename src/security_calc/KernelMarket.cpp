#include "security_calc/KernelMarket.h"

#include "feed/ToKernel.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"

namespace {

float Or0(float value) { return std::isfinite(value) ? value : 0; }

float SumOf(const F32 (&levels)[5]) {
  float sum = 0;
  for (const float volume : levels) sum += volume;
  return sum;
}

float FieldOf(const TrSecu_STK& quote, int code, int level) {
  const auto bits = [](int byte, int first, int count) {
    return static_cast<float>(byte >> first & ((1 << count) - 1));
  };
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
    case live::kTradeStamp:
      return std::bit_cast<float>(
          TGxU::PackCode(quote.TradeTime >> 16, quote.TradeTime >> 8, quote.TradeTime, quote.Sequence));
  }
  return kNoValue;
}

}  // namespace

float LiveValueIfKnown(ToSecu& security, int code, float value) {
  if (value != 0) return value;
  if (code == live::kReference || code == live::kAveragePrice) return kNoValue;
  const auto quote = security.StockQuote();
  return !quote || quote->Reference > 0 || quote->Last > 0 ? value : kNoValue;
}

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

std::optional<float> KernelMarket::QuoteField(std::string_view id, int code, int level) {
  const auto stock = kernel_.FindSecurityObject(kStockSecu, id);
  const auto quote = stock ? stock->StockQuote() : std::nullopt;
  if (!quote) return {};
  return LiveValueIfKnown(*stock, code, FieldOf(*quote, code, std::clamp(level, 0, 4)));
}

std::optional<float> KernelMarket::TickField(std::string_view id, int code, int count, int seconds, int threshold) {
  const auto security = kernel_.CaseOfSecuType(id);
  if (!security || (security->Type() & 15) != kStockSecu) return {};
  return LiveValueIfKnown(*security, code, security->GET_REAL_DATA(code, count, seconds, threshold));
}
