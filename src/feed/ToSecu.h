#pragma once
// One security of the live market: its quote, today's trades and the minute bars made of them. Any thread may ask;
// every answer is a copy taken under the security's own lock. An object stays whole when its list drops it, but must
// not be used after its kernel has gone. Questions may make the kernel ask the backfill host for what is missing.
#include <optional>
#include <string>
#include <vector>

#include "feed/TrTick.h"
#include "feed/quote_areas.h"
#include "foundation/market/calc_codes.h"
#include "foundation/time/TGxPRD.h"
#include "foundation/time/TGxUnionDate.h"

enum SecuType : int {
  kUnknownSecu = -1,
  kStockSecu = 0,
  kFutureSecu = 1,
  kOptionSecu = 2,
  kIndexSecu = 3,
  kEmergingSecu = 4,
  kCoBrandSecu81 = 16,  // by their leading byte; as with stocks, the low four bits are 0
  kCoBrandSecu82 = 32,
  kCoBrandSecu83 = 48,
};

struct TradeSession {
  int start = kOpeningMinute, length = kSessionMinutes;  // minutes after midnight; minutes
};

struct MinuteBar {
  float Close = 0, Open = 0, High = 0, Low = 0, Volume = 0;
  float InsideVolume = 0, OutsideVolume = 0;  // at the bid, at the ask
};
struct MinuteBars {
  TrDateW Date = 0;
  // From the session's start to now, or as far as its trades are known. One without a trade is flat at the last close.
  std::vector<MinuteBar> Bars;
};

struct TickWindow {
  std::vector<TrTick> Ticks;  // oldest first, with each trade's own volume in VolumeAfter
  int First = -1;             // the index of Ticks[0]
  int Total = 0;              // of the day
};

class ToSecu {
 public:
  virtual ~ToSecu() = default;

  virtual const std::string& SecurityID() const = 0;
  virtual SecuType Type() const = 0;
  virtual TradeSession GetTradeSession() const = 0;
  virtual bool HasSeries() const { return false; }  // an index whose volumes are those of its whole market

  // The field of that live::Code; kNoValue when this kind has none, and during the market clear. `n` is a level, a slot
  // or a number of trades; conditions on trades look `seconds` back, and count those above `threshold`.
  virtual float GET_REAL_DATA(int code, int n = kNoParameter, int seconds = kWholeSession, int threshold = 0) = 0;

  // Today's bar, all of one moment, under the trading date. A price that there is not yet is the reference. The volume
  // is in lots; that of an index is its turnover in 100 millions. Stocks, futures and options have an inner and an
  // outer volume.
  virtual TrSTKDATA GetQuoteSummary() = 0;
  virtual float GetRefPriceOrPrevClose() = 0;
  virtual TrSTKDATA GetPreStkData() = 0;  // the trading day before; its date is 0 when there is none
  virtual bool IsTradePaused() { return false; }

  // The whole quote, of the kind that it is.
  virtual std::optional<TrSecu_STK> StockQuote() { return {}; }
  virtual std::optional<TrSecu_FUT> FutureQuote() { return {}; }  // indices too
  virtual std::optional<TrSecu_OPT> OptionQuote() { return {}; }

  virtual int GetTickCount() = 0;
  virtual std::vector<TrTick> Ticks(int first = 0) = 0;  // as they are stored, from that index on
  // At most `count` trades that end at index `last`; a negative one counts from the end. Prices and volumes are in the
  // units that people read.
  virtual TickWindow getTickList(int last, int count) = 0;

  virtual MinuteBars GetRealData_M01() = 0;
  virtual MinuteBars GetRealData_M05() = 0;
};
