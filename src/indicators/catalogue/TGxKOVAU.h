#pragma once
// What chart panes ask of several series at once: the highest and lowest value of a window, and the value range with
// its margins.
#include <initializer_list>
#include <span>

#include "foundation/Series.h"
#include "indicators/catalogue/TrDispInfo.h"

namespace TGxKOVAU {

inline TArraysOfSingle MakeArrays(std::initializer_list<TArrayOfSingle> series) { return series; }
inline TArrayOfInteger IntsToArray(std::initializer_list<std::int32_t> values) { return values; }
TArraysOfSingle SelectArrays(std::span<const TArrayOfSingle> list, std::span<const int> selectors);

// The extreme value of the selected series from index `from` to `to`, and its index; of equal ones the first series'
// highest index. False, a missing value and -1 when there is none.
bool HighestOf(std::span<const TArrayOfSingle> list, bool include_zeros, float& value, int& position, int to, int from,
               std::span<const int> selectors);
bool LowestOf(std::span<const TArrayOfSingle> list, bool include_zeros, float& value, int& position, int to, int from,
              std::span<const int> selectors);

constexpr bool InRange(float value, float low, float high) { return low <= value && value <= high; }

// The range of one item of a pane with its 32 series; the position is that of the lowest value.
bool HighLowOfSlot(const TrDispInfo& record, std::span<const TArrayOfSingle> series, bool include_zeros, float& low,
                   float& high, int& position, int to, int from, int item);

// Is the pane drawn on a logarithmic scale? The prices in the record's WorldTop and WorldBottom have a say in it: the
// chart sets both before it asks this, widens a range or draws.
bool IsValidRecord(const TrDispInfo& record, bool log_scale);

// Widens the range so that `margin` of `total` pixels stay free at each end. False when it holds nothing.
bool PadValueRange(const TrDispInfo* record, int total, bool log_scale, float& high, float& low, int margin);

// The items of an indicator that decide its pane's value range, one bit each.
int FieldPeriodMask(int period, int indicator);

}  // namespace TGxKOVAU
