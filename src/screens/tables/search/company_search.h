#pragma once
// Finding companies by words in their data, and the list of the keys that the user has searched for.
#include <functional>
#include <optional>
#include <string>

#include "foundation/Series.h"

struct TrFUNDDATA;

enum class CompanyPart { Products, Holders, Investments };

TArrayOfString SearchWords(const std::string& key);  // between its commas, if any, else its blanks; of either width
// One of the words is enough. Only products are compared without regard to letter case.
bool Mentions(const TrFUNDDATA& company, CompanyPart part, const TArrayOfString& words);

// The provider's index of products has the lines "keyword id,id,...". The other parts have none.
TArrayOfString LoadKeywordIndex(CompanyPart part);
TArrayOfString IdsInIndex(const TArrayOfString& index, const TArrayOfString& words);

// Through the index and the data of all stocks; the ids are sorted. None: `go_on` answered false.
using SearchProgress = std::function<bool(int percent, int found)>;
std::optional<TArrayOfString> SearchAllStocks(CompanyPart part, const std::string& key, const SearchProgress& go_on);

// Keys, the most recently used first.
TArrayOfString MergedKeys(const TArrayOfString& own, const TArrayOfString& index);  // without blank ones
void RememberKey(TArrayOfString& keys, const std::string& key);
TArrayOfString KeysFor(TArrayOfString keys, const std::string& typed);  // those that contain it come first
