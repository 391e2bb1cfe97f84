#include "screens/chart/series/TolRealDataBuffList_F8.h"

#include <algorithm>
#include <utility>

#include "foundation/time/TGxPRD.h"

TArrayOfSingle& TolRealDataBuffList_F8::Values(const SeriesKey& key) {
  constexpr int kLongestSession = 300;  // minutes
  const int step = TGxPRD::MinutesPerStep(key.period);
  ToRealDataBuff_F8& entry = entries_[key];
  entry.values.resize(step ? kLongestSession / step + 1 : 1, kNoValue);
  entry.cleared = false;
  return entry.values;
}

void TolRealDataBuffList_F8::ClearLastValue(const std::string& code) {
  for (auto& [key, entry] : entries_) {
    if (key.code != code || std::exchange(entry.cleared, true)) continue;
    const auto newest = std::find_if(entry.values.rbegin(), entry.values.rend(), HasValue);
    if (newest != entry.values.rend()) *newest = kNoValue;
  }
}

void TolRealDataBuffList_F8::Remove(const std::string& code) {
  std::erase_if(entries_, [&](const auto& entry) { return code.empty() || entry.first.code == code; });
}
