#include "foundation/files/ToParam.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "foundation/files/Files.h"
#include "support/Lines.h"
#include "support/TestFolder.h"

TEST(ToParam, WhatIsReadIsListedInTheFile) {
  const TestFolder folder;
  {
    ToParam param;
    EXPECT_TRUE(param.LoadFromFile("A\\CONFIG.VOR"));
    param.Defaults.SetValue("Font", "細明體");
    EXPECT_EQ(param.GetInt("Width", 80), 80);
    EXPECT_EQ(param.GetFloat("Rate", 0.1f), 0.1f);
    EXPECT_EQ(param.GetString("font"), "細明體");
    EXPECT_EQ(param.GetString("Nothing"), "");
    EXPECT_EQ(param.GetValue("Height"), "");
  }
  EXPECT_EQ(LinesOf("A\\CONFIG.VOR").Text(), "Width=80\r\nRate=0.100000001490116\r\nfont=細明體\r\n");
}

TEST(ToParam, OnlyChangesAreWritten) {
  const TestFolder folder;
  ToParam param;
  param.FileName = "P";
  param.SetString("a", "");
  EXPECT_FALSE(param.Dirty);
  EXPECT_TRUE(param.SaveToFile());
  EXPECT_FALSE(Files::Exists("P"));
  param.SetCommaText("a=1,\"b=x y\",A=2");
  EXPECT_EQ(param.Values.CommaText(), "A=2,\"b=x y\"");
  ASSERT_TRUE(param.SaveToFile());
  param.SetInt("a", 2);
  param.Sort();
  EXPECT_FALSE(param.Dirty) << "the same again";
  param.SetLineAt(9, "c=3");
  param.SetString("a", "");
  param.DeleteAt(5);
  EXPECT_EQ(param.LineAt(1) + param.NameAt(1) + param.LineAt(2), "c=3c");
}

TEST(ToParam, ATextFromOutsideDoesNotDamageTheFile) {
  const TestFolder folder;
  ToParam param;
  param.FileName = "P";
  for (int i = 0; i < 2; ++i) {
    param.SetString("News", "漲\x01停\r\nID=x\t");
    EXPECT_EQ(param.Dirty, i == 0);
    EXPECT_TRUE(param.SaveToFile());
  }
  EXPECT_EQ(LinesOf("P").Text(), "News=漲停ID=x\t\r\n");
}

TEST(ToParam, AFailedSaveIsTriedAgain) {
  const TestFolder folder;
  {
    ToParam param;
    ASSERT_TRUE(Files::MakeFolder("P"));  // in its place
    param.FileName = "P";
    param.SetInt("a", 1);
    EXPECT_FALSE(param.SaveToFile());
    EXPECT_TRUE(param.Dirty);
    param.FileName = "";
    EXPECT_FALSE(param.SaveToFile()) << "nowhere to write to";
    param.FileName = "P";
    ASSERT_TRUE(Files::Delete("P"));
  }
  EXPECT_EQ(LinesOf("P").Text(), "a=1\r\n");
}

TEST(ToParam, NumbersAreTakenAsTheyAreOrNotAtAll) {
  ToParam param;
  param.Values.SetText("a=257\r\nb=2\r\nc=12x\r\nd=1e99\r\ne=");
  EXPECT_TRUE(param.GetBool("a"));
  EXPECT_FALSE(param.GetBool("b", true));
  EXPECT_EQ(param.GetInt("c", 5), 5);
  EXPECT_EQ(param.GetFloat("d", 5), 5);
  EXPECT_EQ(param.GetInt("e", 5), 5);
  EXPECT_EQ(param.GetValue("e"), "5") << "an empty value is a missing one";
  StringList list;
  list.SetText("x= y \r\nn=-\r\n");
  EXPECT_EQ(TGxPARIO::GetString(&list, "x", "z"), "y");
  EXPECT_EQ(TGxPARIO::GetInt(&list, "n", 3), 3);
  EXPECT_EQ(TGxPARIO::GetInt(&list, "new", 4), 4);
  EXPECT_EQ(list.Value("new"), "4");
  EXPECT_EQ(TGxPARIO::GetInt(nullptr, "new", 4), 4);
}
