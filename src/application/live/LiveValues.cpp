#include "application/live/LiveValues.h"

#include "application/HeldService.h"

float ToStkValue::Get(const std::string& item) const {
  const auto found = values_.find(item);
  return found == values_.end() ? 0 : found->second;
}

void ToStkValue::Put(const std::string& item, float value) { values_[item] = HasValue(value) ? value : 0; }

TArrayOfSingle LiveValues::Get(const HeldService& service, const std::string& id, const TArrayOfString& items) {
  ToStkValue* held = id.empty() ? nullptr : &securities_[id];
  TArrayOfSingle values;
  for (std::size_t i = 0; held && i < items.size() && held->Get(items[i]) > 0; ++i)
    values.push_back(held->Get(items[i]));
  if (values.size() == items.size()) return values;

  // All are asked for and all are taken, so that a price and its change are of one moment.
  values = Ask(service, id, items);
  if (values.size() != items.size()) return TArrayOfSingle(items.size(), kNoValue);
  for (std::size_t i = 0; held && i < items.size(); ++i) held->Put(items[i], values[i]);
  return values;
}

TArrayOfSingle LiveValues::Ask(const HeldService& service, std::string_view id, const TArrayOfString& items) {
  return items.empty() ? TArrayOfSingle() : service.Series(&IKovadata::GET_REAL_DATA_Batch, id, Join(items, "\r\n"));
}
