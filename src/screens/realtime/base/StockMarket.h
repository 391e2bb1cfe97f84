#pragma once
// The listed and the over-the-counter market are one code path and these two constants.
#include <string>

#include "foundation/Series.h"

struct StockMarket {
  bool otc;
  char trades, orders;  // the letters of its events
  const char *index_id, *index_name;

  // Its own code for a statistic of the listed market. The codes of a security, and -1, stay.
  constexpr int Code(int listed) const {
    const int family = otc ? listed >> 8 : 0;
    return listed + (family == 0x1A1 ? 0x400 : family == 0x1A3 ? 0x300 : 0);
  }
  TArrayOfString Keys() const;                                     // for its index, its trades and its orders
  bool Concerns(char letter, const TArrayOfString& fields) const;  // is that event one of these?
};
inline constexpr StockMarket kListedMarket{false, 'B', 'D', "0000", "加權指數"};
inline constexpr StockMarket kOtcMarket{true, 'K', 'L', "00000", "櫃檯指數"};

// The request keys for all that is sent about one security; none for an unknown one.
TArrayOfString SecurityKeys(const std::string& id);
// Does that event tell of this security?
bool IsEventOf(const std::string& id, char letter, const TArrayOfString& fields);
