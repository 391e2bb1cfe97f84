#pragma once
// The common course of the kernels that compute all lines of an indicator at once.
#include <functional>

#include "indicators/kernels/TGxIDXCALC.h"

namespace TGxIDXCALC {

// Has the call so many series of one length, and lines with a place for them?
bool HasSeries(const BatchCall& call, std::size_t count);
// The answer to a call that lacks something.
bool Nothing(TArraysOfSingle& lines, TArrayOfSingle& extra);

// The lines kept for the same call, parameters and series, or else what `compute` makes of them, which is kept in turn.
// It is given `lines` with a series of missing values for each code, and may have an extra series to fill.
void TakeOrCompute(const BatchCall& call, std::span<const int> codes, std::vector<int> parameters,
                   TArraysOfSingle& lines, TArrayOfSingle* extra, const std::function<void()>& compute);

}  // namespace TGxIDXCALC
