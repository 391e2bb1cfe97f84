#pragma once
// The quotes that were asked for since the feed last changed any, so that repainting a table does not ask again.
#include <unordered_map>

#include "foundation/Series.h"

struct HeldService;

class ToStkValue {  // of one security, by the whole item: its code and its arguments
 public:
  float Get(const std::string& item) const;  // not above 0: not held
  void Put(const std::string& item, float value);

 private:
  std::unordered_map<std::string, float> values_;
};

class LiveValues {
 public:
  // One value for each item, kNoValue where there is none. Those of the market (no id) are never kept.
  TArrayOfSingle Get(const HeldService& service, const std::string& id, const TArrayOfString& items);
  static TArrayOfSingle Ask(const HeldService& service, std::string_view id, const TArrayOfString& items);  // or empty
  void Clear() { securities_.clear(); }

 private:
  std::unordered_map<std::string, ToStkValue> securities_;
};
