// Field names, help links and documents.
#include <gtest/gtest.h>

#include "application/texts.h"
#include "indicators/catalogue/ToParamMgr.h"
#include "indicators/catalogue/TolIdxInfo.h"
#include "support/SampleMarket.h"

TEST(FieldNames, AreTheUsersWhileTheFileHasTheStamp) {
  SampleMarket market(SampleMarket::kEmptyFolder);
  Write("KOVADOC/NAMEOFFA.TXT", "20240912\n000004=收市\n000008=\n");
  market.Start();
  EXPECT_EQ(KOVA().GetFieldName(4), "收市");
  EXPECT_EQ(KOVA().GetFieldName(8), "000008");
  Write("KOVADOC/NAMEOFFA.TXT", "20240911\n000004=收市\n");
  market.Start();
  EXPECT_EQ(KOVA().GetFieldName(4), "收盤");
}

TEST(FieldNames, OneThatWasWrongIsSetRightAmongTheUsersOwn) {
  SampleMarket market(SampleMarket::kEmptyFolder);
  for (const auto& [stored, shown] : {std::pair("買賣家數差", "賣買家數差"), {"家數差", "家數差"}}) {
    Write("KOVADOC/NAMEOFFA.TXT", Format("20240912\n000004=收市\n01101F=%s\n", stored));
    Write("KOVADOC/IDXINFO.TXT", Format("20231109\nIDX_0000,我的Ｋ線,-1\nIDX_0417,%s,-1\n", stored));
    market.Start();
    EXPECT_EQ(KOVA().GetFieldName(4), "收市");
    EXPECT_EQ(KOVA().GetFieldName(0x1101F), shown);
    EXPECT_EQ(KOVA().IdxInfos().GetName(0), "我的Ｋ線");
    EXPECT_EQ(KOVA().IdxInfos().GetName(417), shown);
  }
}

TEST(FieldNames, EveryLineOfEveryIndicatorHasOne) {
  SampleMarket market(SampleMarket::kEmptyFolder);
  Write("KOVADOC/IDXINFO.TXT", "");
  market.Start();
  ASSERT_GT(KOVA().IdxInfos().Count(), 170);
  for (int i = 0; i < KOVA().IdxInfos().Count(); ++i) {
    const TrDispInfo record = KOVA().Params().BuildDefaults(0, KOVA().IdxInfos()[i].IDX);
    for (int item = TrDispInfo::kBaseItems; item < record.Count(); ++item)
      EXPECT_NE(KOVA().GetIdxLineName(record, item), Format("%6.6X", +record.IdxItemIds[item])) << record.IdxNumber;
  }
  EXPECT_EQ(KOVA().GetIdxLineName(KOVA().Params().BuildDefaults(0, 10), 9), "5-10差");
  EXPECT_EQ(KOVA().GetIdxLineName(KOVA().Params().BuildDefaults(0, 1), 7), "資本額");
}

TEST(HelpLinks, LearnTheTopicsThatAreAskedFor) {
  SampleMarket market(SampleMarket::kEmptyFolder);
  Write("KOVADOC/HELPURL.TXT", "LINE=line.htm\n");
  market.Start();
  EXPECT_EQ(KOVA().GetHelpFileName("LINE", "other.htm"), "line.htm");
  for (int twice = 0; twice < 2; ++twice) EXPECT_EQ(KOVA().GetHelpFileName("FIELD"), "");
  EXPECT_EQ(KOVA().GetHelpFileName("MORVEL", "m.htm"), "m.htm");
  EXPECT_EQ(Read("KOVADOC/HELPURL.TXT"), "LINE=line.htm\nFIELD=\nMORVEL=m.htm\n");
}

TEST(Documents, AreMenusOrTexts) {
  const SampleMarket market;
  EXPECT_EQ(KOVA().GetDocText("PUBLIC")->kind, Document::kMenu);
  EXPECT_EQ(KOVA().GetDocText("ABOUT")->kind, Document::kText);
  EXPECT_FALSE(KOVA().GetDocText("#10221")->lines.empty());
  EXPECT_FALSE(KOVA().GetDocText("NONE"));

  Write("KOVAFILE/USER/CRITERIA/A.IDX", "0;1;[4,-1,X];000002\n1;2;short\n");
  Write("KOVAFILE/USER/CRITERIA/B.IDX", "0;1;[4,-1,X];000001;0\n0;1;[4,-1,X];000002;1\n");
  EXPECT_EQ(ToKOVA::GetUsedIndicators({"A", "B", "C"}), (TArrayOfString{"000001", "000002"}));
}
