#pragma once
// How many lots were traded at each price, over stored days and today.
#include "application/requests.h"

struct HeldService;

class ToGetPqlData {
 public:
  ToGetPqlData(const HeldService& service, TrDateW trading_date) : service_(service), trading_date_(trading_date) {}

  // The dates in any order. The trading date comes from today's trades until its record is stored.
  PriceVolume GetRangeDistribution(std::string_view id, TrDateW first, TrDateW last) const;

 private:
  const HeldService& service_;
  TrDateW trading_date_;
};
