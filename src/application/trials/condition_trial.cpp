#include "application/trials/condition_trial.h"

RisesAfterHits TryCondition(const TArrayOfSingle& condition, const TArrayOfSingle& close,
                            const TArrayOfInteger& horizons) {
  const auto has_close = [&](std::size_t bar) { return bar < close.size() && HasValue(close[bar]) && close[bar] != 0; };
  std::vector<std::size_t> hits;
  for (std::size_t bar = 0; bar < condition.size(); ++bar)
    if (HasValue(condition[bar]) && condition[bar] != 0) hits.push_back(bar);

  RisesAfterHits result{static_cast<int>(hits.size()), {}};
  for (const int horizon : horizons) {
    const auto ahead = static_cast<std::size_t>(horizon);
    double sum = 0;
    int count = 0;
    for (const std::size_t bar : hits)
      if (horizon > 0 && bar >= ahead && has_close(bar) && has_close(bar - ahead))
        sum += static_cast<double>(close[bar - ahead]) / close[bar] - 1, ++count;
    result.percent.push_back(count > 0 ? sum * 100 / count : 0);
  }
  return result;
}

RisesAfterHits TryLikeness(TArrayOfSingle likeness, const TArrayOfSingle& close, float threshold,
                           const TArrayOfInteger& horizons) {
  for (float& value : likeness) value = HasValue(value) && value > threshold;
  return TryCondition(likeness, close, horizons);
}
