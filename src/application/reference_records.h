#pragma once
// The rows of the tables in which codes are looked up. All texts are trimmed.
#include <cstdint>
#include <string>
#include <vector>

struct TrStkInfoRec;  // records/layouts/list_records.h, as the next
struct TrNdxIdLst;

// TrSecuInfo::Market.
enum MarketByte : std::uint8_t {
  kMarketListed = 0,
  kMarketOtc = 1,
  kMarketFutures = 2,
  kMarketOption = 4,
  kMarketEmerging = 5,
  kMarketIndex = 16,
  kMarketUnknown = 255,
};

struct TrFutInfoRec {
  std::string Code, Name;
  std::uint8_t Session = 0, Category = 0;  // the first two keys by which the feed names the contract
  std::string Underlying;
  std::uint8_t SecondContract = 0xFF;  // the third key; set for a combined contract only
  std::uint8_t ScaleCode = 0;

  bool IsCombined() const { return SecondContract != 0xFF; }
};
using TarFutInfoRec = std::vector<TrFutInfoRec>;

struct TrBrokerInfo {
  std::string Code, Name;
  bool Closed = false;
  bool UserList = false;  // no broker, but one of the user's lists of them; these stand at the end of the table
};
using TarBrokerInfo = std::vector<TrBrokerInfo>;
using TrDealerInfo = TrBrokerInfo;

// The groups that the program makes from its tables.
enum class SystemGroup {
  kBothBoards,
  kListed,
  kOverTheCounter,
  kNewListings,
  kEmerging,
  kIndices,
  kFutures,
  kForeignIndices,
  kCallWarrants,
  kPutWarrants,
  kSpacedBonds,
  kBonds,
  kCertificates,
  kReceipts,
};

// A choice of securities that a menu or picker offers.
struct Category {
  std::string name;
  int id = -1;
  bool operator==(const Category&) const = default;
};
using Categories = std::vector<Category>;
