#pragma once
// Who is in the market, before anything has happened to them. Every name is invented.
#include <span>

#include "sample/market/Market.h"
#include "sample/market/Random.h"

namespace sample {

struct Industry {
  int code;
  const char *trade, *products;   // the end of a company's long name; what it makes, with "、" between
  int listed_number, otc_number;  // of its sector indices; 0: the board has none
  int first_id;                   // of its listed companies
};
std::span<const Industry> Industries();
const Industry& IndustryOf(int code);

std::vector<Security> Cast(const Recipe& recipe);  // without options, which depend on where the index stands
std::vector<Firm> BrokerCast();
std::vector<Firm> DealerCast();

std::string PlaceName(int i);  // two characters, different for each i below 1,200
std::string PersonName(Random& random);

}  // namespace sample
