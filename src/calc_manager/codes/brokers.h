#pragma once
// What brokers and dealers traded of a security. Item k of a record belongs to entry k of their list.
#include "calc_manager/codes/own_codes.h"

struct Trades {
  double bought = 0, sold = 0;  // lots
  double paid = 0, got = 0;     // lots times prices

  static Trades Of(const TrInOutItem& item);
  Trades& operator+=(const Trades& more);
  double Net() const { return bought - sold; }
  double BuyingPrice() const { return bought > 0 ? paid / bought : 0; }
  double SellingPrice() const { return sold > 0 ? got / sold : 0; }
};
inline void Add(std::optional<Trades>& sum, const Trades& more) { (sum ? *sum : sum.emplace()) += more; }

// Of the brokers in the request's tag together. None: no record in the window, or no such broker.
std::optional<Trades> TradesOfBrokers(const OwnCall& call, const Bars& bars, BarSpan window);

bool IsCodeOfFirms(int code);
// The value of such a code at one bar for each broker or dealer of the tag, in its order.
TArrayOfSingle ValuesOfEachFirm(const OwnCall& call, int bar);
