// The function-code table against what is really calculated.
#include <gtest/gtest.h>

#include "calc_manager/codes/own_codes.h"
#include "indicators/formulas/TGxFCCodeMgr.h"
#include "indicators/formulas/TGxSOC.h"
#include "indicators/likeness/TGxLIKE.h"
#include "screening/ToCriGrpMgr.h"
#include "screening/formula_editing.h"
#include "screening/formula_text.h"
#include "security_calc/code_table.h"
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

TEST(FunctionCodes, APatternIsLikeTheBarsThatItWasTakenFrom) {
  SampleMarket market;
  ToCriGrp& group = KOVA().Criteria().GetActiveCriGrp();
  const TArrayOfSingle bars = KOVA().GetSeriesRange(0, 0, sample::kBlueChip, 10, 17).dates;
  const TArrayOfSingle many =
      KOVA().GetSeriesRange(0, 0, sample::kBlueChip, 10, 56).dates;  // more than a grid's columns
  const struct {
    char kind;
    int likeness, code;
    TArrayOfString series;
    const char* options;
  } cases[] = {
      {ToCri::kCandles, TGxLIKE::kCandles, TGxSOC::kLikeK, {"[1,-1,X]", "[2,-1,X]", "[3,-1,X]", "[4,-1,X]"}, "0,0,0"},
      {ToCri::kLines, TGxLIKE::kLines, TGxSOC::kLikeLine, {"[4,-1,X]", "[1,-1,X]"}, ""},
      {ToCri::kBars, TGxLIKE::kBars, TGxSOC::kLikeBar, {"[5,-1,X]"}, "1.5"}};
  for (const auto& c : cases)
    for (const TArrayOfSingle& taken : {bars, many}) {
      TArrayOfSingle values;
      for (const TArrayOfSingle& line : KOVA().CalcFormulas(c.series, taken, 0, sample::kBlueChip))
        values.insert(values.end(), line.begin(), line.end());
      ToCri& pattern = *group.NewCri(c.kind);
      pattern.SetLikePar(TGxLIKE::CalcLikeness(c.likeness, values, c.options, 50, static_cast<int>(taken.size())));
      TArrayOfString arguments = c.series;
      arguments.insert(arguments.begin(), pattern.GetReference());
      const auto likeness = [&] {
        return KOVA()
            .CalcFormulas({TGxSOC::BuildCode(c.code, -1, "X", arguments)}, many, 0, sample::kBlueChip, group.Id())
            .at(0);
      };
      const TArrayOfSingle found = likeness();
      EXPECT_GT(found[0], 95) << c.kind << taken.size();
      EXPECT_EQ(std::ranges::max_element(found), found.begin()) << c.kind << taken.size();
      if (c.kind != ToCri::kLines) continue;
      arguments.pop_back();
      EXPECT_FALSE(std::ranges::any_of(likeness(), HasValue)) << "a sample of two lines is like no single one";
    }
}

// A value that depends on the window, or on bars after its own, must not be kept.
TEST(FunctionCodes, WhatIsBufferedIsWhatWouldBeCalculated) {
  SampleMarket market;
  std::vector<std::string> tokens;
  for (const TokenPlace& place : LayOutTokens()) {
    TArrayOfString arguments;
    for (const ParameterRow& row : ParameterRows(*place.entry)) arguments.push_back(row.value);
    if (place.entry->Kind == kValueToken) tokens.push_back(TGxSOC::BuildCode(place.entry->Code, -1, "X", arguments));
  }
  for (int code = 1; code < TGxSOC::kIf; ++code)
    if (FindCode(code) || OwnParameterOf(code)) tokens.push_back(TGxSOC::BuildCode(code, -1, "X", {"5", "10", "20"}));

  for (const char* id : {sample::kBlueChip, sample::kTodayLimitUp})
    for (const int period : {0, 1, 3}) {
      const TArrayOfSingle some = KOVA().GetSeriesRange(0, period, id, period == 0, 20).dates;
      for (const std::string& token : tokens) KOVA().CalcFormulas({token}, some, period, id);
    }
  market.PlayUntil(sample::At(13, 30));
  for (const char* id : {sample::kBlueChip, sample::kTodayLimitUp})
    for (const int period : {0, 1, 3}) {
      const TArrayOfSingle more = KOVA().GetSeriesRange(0, period, id, 0, 99).dates;
      for (const std::string& token : tokens) {
        const TArrayOfSingle buffered = KOVA().CalcFormulas({token}, more, period, id).at(0);
        TArrayOfSingle calculated =
            KOVA().GetFormulaSeries(token, period, id, AsDateTime(more.front()), AsDateTime(more.back()));
        calculated.resize(more.size(), kNoValue);
        EXPECT_TRUE(std::ranges::equal(buffered, calculated, {}, AsDateTime, AsDateTime))
            << token << ' ' << id << ' ' << period;
      }
    }
}
