#include "indicators/formulas/TGxFCCodeMgr.h"

#include <gtest/gtest.h>

TEST(TGxFCCodeMgr, ReadsTheTable) {
  TGxFCCodeMgr::SetLoadHandler([](StringList& lines) {
    lines.SetText(
        "2000=均線 值,0,258,-1,%s 均,\"\"\"天數,5\"\",\"\"基準,1,\"\"\"\"甲,乙\"\"\"\"\"\"\",topic\n"
        "1001=名稱,3,978958,A,%s,p1,x\n"
        "note\n"
        "3000=\n"
        "1002=只有名稱\n"
        "  4000=RSV,0,525\n");
    return true;
  });
  TGxFCCodeMgr::Load();
  ASSERT_EQ(TGxFCCodeMgr::Count(), 4);
  const ToFCCode& first = TGxFCCodeMgr::Entry(0);
  EXPECT_EQ(first.Group, 1);
  EXPECT_EQ(first.Index, 1);
  EXPECT_EQ(first.Key, 'A');
  EXPECT_EQ(first.ParamCount, 1);
  const ToFCCode& average = *TGxFCCodeMgr::FindCode(258);
  EXPECT_EQ(average.Name, "均線 值");
  EXPECT_EQ(average.Key, 0);
  EXPECT_EQ(average.ParamCount, 2);  // commas inside a row do not count
  EXPECT_EQ(average.Extra, "topic");
  EXPECT_EQ(TGxFCCodeMgr::FindByKey('A')->Code, 978958);
  EXPECT_EQ(TGxFCCodeMgr::FindByKey(0), nullptr);
  EXPECT_EQ(TGxFCCodeMgr::KindOfCode(525), 3);
  EXPECT_TRUE(TGxFCCodeMgr::IsUndefined(526));
  TGxFCCodeMgr::Clear();
}

TEST(ToFCCode, WhatMayFollowWhat) {
  const struct {
    int previous;
    const char* allowed;
  } cases[] = {{-1, "0246"}, {0, "1356"}, {3, "1356"}, {1, "02456"}, {6, "02456"}, {7, ""}, {-2, ""}};
  for (const auto& c : cases) {
    std::string allowed;
    ToFCCode entry;
    for (entry.Kind = -1; entry.Kind < 120; ++entry.Kind)
      if (entry.IsForPeriod(c.previous)) allowed += std::to_string(entry.Kind);
    EXPECT_EQ(allowed, c.allowed) << c.previous;
  }
}
