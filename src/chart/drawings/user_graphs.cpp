#include "chart/drawings/user_graphs.h"

#include "foundation/text/Text.h"

namespace {

template <class... T>
ToGraph* AddOneOf(std::string_view keyword, TolGraph& list, const TGenericGraphEnv& env, const std::string& line) {
  ToGraph* added = nullptr;
  (void)((keyword == T::kKeyword && (added = &list.CreateFromText<T>("", line, env))) || ...);
  return added;
}

}  // namespace

ToGraph* AddSavedGraph(TolGraph& list, const TGenericGraphEnv& env, const std::string& line, int series_a,
                       int series_b) {
  const std::string keyword = GraphLine(line).Text(0);
  if (keyword == TGenericGraphPriceLabel::kKeyword)
    return &list.CreateFromText<TGenericGraphPriceLabel>("", line, env, series_a, series_b);
  return AddOneOf<TGenericDrawLine, TGenericSegment, TGenericDrawStockBox, TGenericDrawStockBox2, TGenericDrawGoldLine,
                  TGenericDrawGoldPeriod, TGenericDrawGoldPeriod2>(keyword, list, env, line);
}
