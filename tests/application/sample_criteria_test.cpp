// The criteria and columns that come with the sample market, through the whole program below its windows.
#include <gtest/gtest.h>

#include <algorithm>

#include "sample/folder/candle_sheets.h"
#include "screening/ToCriGrpMgr.h"
#include "support/SampleMarket.h"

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

}  // namespace
