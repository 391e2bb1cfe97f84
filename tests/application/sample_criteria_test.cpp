// The criteria and columns that come with the sample market, through the whole program below its windows.
#include <gtest/gtest.h>

#include <algorithm>

#include "foundation/market/calc_codes.h"
#include "sample/folder/candle_sheets.h"
#include "screening/ToCriGrpMgr.h"
#include "support/SampleMarket.h"
#include "support/Tokens.h"

namespace {

// Some patterns of the sheets come once in years, and so does any of the longest ones.
bool IsRare(const std::string& name) {
  for (const sample::CandleSheet& sheet : sample::CandleSheets())
    for (const auto& [screen, pattern] : sheet.cells)
      if (pattern.name == name || (sheet.name == name && pattern.candles.size() > 4)) return true;
  return false;
}

TEST(SampleCriteria, EveryConditionIsMetNowAndThenAndEveryColumnHasAValue) {
  SampleMarket market;
  ToCriGrpMgr& manager = KOVA().Criteria();
  const PackedDateTime first = market.model.Dates().end()[-50] << 16, last = market.model.LastDay() << 16;
  const auto values = [&](const std::string& group, const std::string& formula, const std::string& id) {
    return KOVA().GetFormulaSeries(manager.GetCalcFormula(group, formula).lines.Text(), 0, id, first, last, "");
  };
  ToCriGrp patterns(manager, "KTYPES");
  for (ToCriGrp* group : {&patterns, &manager.GetActiveCriGrp()})
    for (const ToCri* cri : group->GetOrderedCriList('C')) {
      int met = 0, bars = 0;
      for (const sample::Security* s : market.model.OfKind(sample::Kind::Stock))
        for (const float value : values(manager.GetActiveCriGrp().Id(), cri->Formula, s->id))
          ++bars, met += HasValue(value) && value != 0;
      EXPECT_TRUE((met > 0 || IsRare(cri->Name())) && met < bars * 0.8) << cri->Name() << ": " << met << " of " << bars;
    }
  const auto williams = [&](int n) { return values("", Format("[532,0,X,%d]", n), sample::kBlueChip); };
  const TArrayOfSingle fast = williams(5), slow = williams(10);
  const TArrayOfSingle breaks =
      values(manager.GetActiveCriGrp().Id(), patterns.FindCriByName("威廉向上突破")->Formula, sample::kBlueChip);
  for (std::size_t i = 0; i < breaks.size(); ++i)
    EXPECT_TRUE(breaks[i] == 0 || fast[i] < slow[i]) << "it is 0 at the top of the range";
  for (const ToCriGrp* group : {&manager.GetActiveCriGrp(), manager.FindCriGrp("010516")})
    for (const ToDispField& field : group->DispFields.GetFieldSet(0))
      EXPECT_TRUE(HasValue(values(field.GroupId, field.Criteria, sample::kBlueChip).at(0))) << field.Criteria;
  EXPECT_EQ(market.Errors(), "");
}

// What a formula says must not hold because nothing is known.
TEST(SampleCriteria, TodayListsOnlyStocksOfWhichItIsTrue) {
  SampleMarket market;
  const auto stocks = market.model.OfKind(sample::Kind::Stock);
  const PackedDateTime today = market.model.Today() << 16, yesterday = market.model.LastDay() << 16;
  const auto matches = [&](const std::string& formula, PackedDateTime day) {
    return std::ranges::count_if(stocks, [&](const sample::Security* s) {
      const TArrayOfSingle values = KOVA().GetFormulaSeries(Tokens(formula), 0, s->id, day, day, "");
      return !values.empty() && HasValue(values[0]) && values[0] != 0;
    });
  };
  for (const char* formula : {"106500 > 106518", "106500 > 106502", "106500 > 106496", "110594 == #0"})
    EXPECT_EQ(matches(formula, today), 0) << formula << " before the first quote";

  market.PlayUntil(sample::At(13, 30));
  for (const char* formula : {"4 > 32782", "45075 <= #0", "7 < #1", "543 < #1", "4102 < #1", "4 >"})
    EXPECT_EQ(matches(formula, today), 0) << formula;
  for (const char* formula : {"45075 <= #0", "4102 + 28673 < #1"}) EXPECT_GT(matches(formula, yesterday), 5) << formula;
  for (const char* reports : {"983051(#2)", "983296(77873;#1)", "983301(77873;#2)", "983312(77858;#1)"}) {
    const auto count = matches(reports, today);
    EXPECT_TRUE(count > 5 && count < 50) << reports << ": " << count;
  }
  EXPECT_GT(matches("110594 > #0", today), 0) << "at its limit now";
  EXPECT_EQ(matches("110594 > #0", yesterday), 0);

  const TArrayOfSingle average = KOVA().GetFormulaSeries(Tokens("106518"), 0, sample::kBlueChip, today, today, "");
  EXPECT_EQ(average, KOVA().GetRealDataBatch(sample::kBlueChip, {"106518"}));
  EXPECT_EQ(market.Errors(), "");
}

}  // namespace
