#include "dialogs/likeness/likeness_trial.h"

#include <algorithm>

LikenessTrial TryLikeness(const TArrayOfSingle& likeness, const TArrayOfSingle& closes, float threshold,
                          const TArrayOfInteger& bars_after) {
  TArrayOfInteger matches;
  for (int i = 0; i < std::ssize(likeness); ++i)
    if (HasValue(likeness[i]) && likeness[i] > threshold) matches.push_back(i);

  const auto has_close = [&](int i) { return i >= 0 && i < std::ssize(closes) && HasValue(closes[i]); };
  LikenessTrial trial{static_cast<int>(matches.size()), {}};
  for (const int bars : bars_after) {
    double sum = 0;
    int count = 0;
    for (const int i : matches)
      if (bars > 0 && has_close(i) && closes[i] != 0 && has_close(i - bars))
        sum += double{closes[i - bars]} / closes[i] - 1, ++count;
    trial.rises.push_back(sum * 100 / std::max(count, 1));
  }
  return trial;
}
