#pragma once
// What the trend screen and the boards know of one security today, and the loaders that ask for it.
#include <array>
#include <map>
#include <string>

#include "application/requests.h"
#include "foundation/market/calc_codes.h"
#include "foundation/time/TGxPRD.h"
#include "screens/base/cells/cell_text.h"
#include "screens/base/securities.h"

inline constexpr int kMinutesOfStocks = kSessionMinutes + 1;  // the closing prices have a minute too
// Most open so many minutes earlier, and close as much later.
inline constexpr int kLeadOfContracts = kOpeningMinute - kFuturesOpeningMinute;

// What the listed market sold at the bid and bought at the ask in each minute, and the balance of both in percent.
inline constexpr std::array<int, 3> kFlowOfVolumes{live::of_market::kLotsAtBid, live::of_market::kLotsAtAsk,
                                                   live::of_market::kLotsBalancePercent},
    kFlowOfValues{live::of_market::kAmountAtBid, live::of_market::kAmountAtAsk, live::of_market::kAmountBalancePercent};

inline bool HasPrice(float value) { return HasValue(value) && value != 0; }  // that of a spread may be negative
inline bool IsPositive(float value) { return HasValue(value) && value > 0; }

struct PriceLimits {
  static constexpr float kNoLimit = 9994;        // the feed sends more than this for a security without one
  float reference = kNoValue, up = 0, down = 0;  // a limit of 0: there is none
  TGxSTKPRC::Grid grid = {};                     // on which they and all other prices lie
  CellColors ColorsOf(float price, ui::Color otherwise = ui::kWhite) const;
};

struct SecurityQuote {
  std::string id = {}, name = {};
  SecuKind kind = SecuKind::Stock;
  std::map<int, float> values = {};  // by live::Code

  float operator[](int code) const;  // kNoValue: there is none
  PriceLimits Limits() const;
  bool IsStatusQuote() const { return HasQuoteFlags((*this)[live::kStatus]); }  // trial matching and the like
  int StatusColorKind() const;                                                  // for ToLEH::GetStockColor
  std::string PriceText(float price, int width = 0) const;                      // blank for 0 and for none
  std::string OfferText(int side, float price, int width = 0) const;            // likewise; it may be at the market
  TickKind Ticks() const { return TickKindOf(kind); }
};
SecurityQuote LoadQuote(const std::string& id);

struct BookLevel {
  float bid = kNoValue, ask = kNoValue, bid_volume = kNoValue, ask_volume = kNoValue;
};
using OrderBook = std::vector<BookLevel>;  // the best first
OrderBook LoadOrderBook(const std::string& id, int levels = 5);

struct MinuteSeries {  // oldest first, from the opening; a minute without a price has no value
  TArrayOfSingle highs = {}, lows = {}, closes = {}, volumes = {};
  TArrayOfSingle inner = {}, outer = {};  // traded at the bid and at the ask; an index has none
};
MinuteSeries LoadMinuteSeries(const std::string& id);
TArrayOfSingle LoadMinuteCloses(const std::string& id);
float LoadReference(const std::string& id);

// What lies under a stock's price line.
struct StockOverlay {
  enum Kind { kNone, kVolumeByPrice, kCdp, kMarketIndex, kSectorIndex, kKinds };  // the tens of a display mode
  Kind kind = kNone;
  PriceVolume by_price = {};
  TArrayOfSingle cdp = {};  // AH, NH, CDP, NL, AL
  TArrayOfSingle index = {};
  float index_reference = kNoValue;
};
StockOverlay LoadStockOverlay(StockOverlay::Kind kind, const std::string& id, bool otc);

std::string IndustryText(const std::string& id);  // its code and name, cut short
struct TrFUNDDATA;
std::string DescriptionText(const std::string& id, const TrFUNDDATA* company);  // how it may be traded; its products
