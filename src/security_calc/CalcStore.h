#pragma once
// What a security's calculation object needs of the world: the store that owns it, and today's market. Both are called
// from any thread, and never while the object holds its own lock, but for SkipsBarsWithoutVolume.
#include <bitset>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "security_calc/bars.h"

class ToSecuRawData;

// Today's market. KernelMarket is the real one.
class LiveMarket {
 public:
  virtual ~LiveMarket() = default;

  struct Listing {
    int type = -1;               // a SecuType
    std::uint8_t status = 0xFF;  // of stocks: 0 listed, 0x40 over the counter
    bool market_index = false;   // its chip records count money of a whole market
    int opening_minute = kOpeningMinute, trade_minutes = kSessionMinutes;  // after midnight; of the day
  };
  virtual Listing ListingOf(std::string_view id) = 0;
  virtual TrDateW TradeDate() = 0;  // 0: unknown

  // Dates and the change are left to the caller. None or empty: the market does not know the security.
  virtual std::optional<TrZdtStkData> DayBar(std::string_view id) = 0;
  virtual TarZdtStkData MinuteSlots(std::string_view id) = 0;  // from the first minute on, each with its own volume
  virtual TarZdtStkData TickBars(std::string_view id) = 0;

  // A live::Code of the security; `n` is a level of the order book, from 0, or a number of trades: the last ones within
  // so many seconds, above that volume. kNoValue: nothing is known of it yet. None: the security has no such field.
  virtual std::optional<float> LiveField(std::string_view id, int code, int n, int seconds, int threshold) = 0;
};

using DaySet = std::bitset<1 << 16>;  // by date word

class CalcStore {
 public:
  virtual ~CalcStore() = default;

  // The records of a history file, oldest first, without its header; empty: there are none. Asked once for each
  // object, when first needed: bars (periods 0 to 2), the seven kinds of chip records (period 0), and the
  // company's TrFUNDDATA.
  virtual Bytes ReadRecords(std::string_view id, int type, int period) = 0;
  // All days of the five-minute (period 3) or the one-minute file (11), oldest first; see AppendSlots.
  virtual TarZdtStkData ReadSlots(std::string_view id, int period) = 0;

  // The days on which the chip records of that code::family name anyone of the security's board.
  virtual std::shared_ptr<const DaySet> ChipDays(std::string_view id, int family) = 0;

  virtual std::shared_ptr<ToSecuRawData> FindSecuData(std::string_view id) = 0;  // made when missing; null: no such id
  virtual std::string WeightIndexId() { return "0000"; }
  virtual bool SkipsBarsWithoutVolume() { return false; }
  virtual float CapitalTotal(int /*market*/) {
    return 0;
  }                                                 // 0 listed, 1 over the counter; in units of Identity::capital
  virtual LiveMarket* Market() { return nullptr; }  // null: history only
};
