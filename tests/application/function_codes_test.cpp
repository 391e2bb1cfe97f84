// The function-code table against what is really calculated.
#include <gtest/gtest.h>

#include "indicators/formulas/TGxFCCodeMgr.h"
#include "indicators/formulas/TGxSOC.h"
#include "screening/formula_editing.h"
#include "screening/formula_text.h"
#include "support/SampleMarket.h"

TEST(FunctionCodes, EveryOfferedOneHasWordsAndAValue) {
  SampleMarket market;
  TArrayOfSingle bars = KOVA().GetSeriesRange(0, 0, sample::kBlueChip, 0, 129).dates;
  for (const TokenPlace& place : LayOutTokens()) {
    const ToFCCode& entry = *place.entry;
    const int code = entry.Code;
    if (entry.Kind != kValueToken || code == TGxSOC::kNumber || (code >= TGxSOC::kLikeK && code <= TGxSOC::kLikeBar))
      continue;
    TArrayOfString arguments;
    for (const ParameterRow& row : ParameterRows(entry)) arguments.push_back(row.value);
    const std::string token = TGxSOC::BuildCode(code, -1, "X", arguments);
    EXPECT_EQ(ToAsgUtils::FormatToken(token, nullptr).find_first_of("*{#"), std::string::npos) << entry.Name;
    if (entry.Group == kTokenCategories) continue;  // the live fields

    const auto has_value = [&](const char* id) {
      const TArraysOfSingle series = KOVA().CalcFormulas({token}, bars, 0, id);
      return !series.empty() && std::ranges::any_of(series[0], HasValue);
    };
    EXPECT_TRUE(has_value(sample::kBlueChip) || has_value(sample::kListedIndex)) << entry.Name << ' ' << token;
  }
  EXPECT_EQ(market.Errors(), "");
}
