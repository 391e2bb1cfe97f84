#include "screening/ToCriGrpMgr.h"

#include <gtest/gtest.h>

#include "foundation/TellUser.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/damaged_files.h"
#include "support/Lines.h"
#include "support/TestFolder.h"
#include "support/Tokens.h"

namespace {

class Criteria : public testing::Test {
 protected:
  Criteria() {
    SetTellUser([this](const std::string& text) { told_ += text; });
  }
  ~Criteria() override { SetTellUser({}); }

  static std::string Path(const char* file) { return TGxDirMgr::CriteriaFilePath(file); }
  static void Write(const char* file, const std::string& text) { ASSERT_TRUE(Files::Save(Path(file), ToBig5(text))); }
  static std::string Read(const char* file) { return Replace(LinesOf(Path(file)).Text(), "\r", ""); }
  ToCriGrpMgr& Restart() {
    manager_.reset();
    manager_.emplace().EnsureOneGroup();
    return *manager_;
  }

  TestFolder folder_;
  std::string told_;
  std::optional<ToCriGrpMgr> manager_;
};

TEST_F(Criteria, WhatTheUserMadeIsThereAtTheNextStart) {
  ToCriGrp& group = Restart().GetActiveCriGrp();
  EXPECT_EQ(group.Id() + group.Name(), "000000群組0");
  group.SetName("強勢;股[");
  group.SetName(" ");
  ToCri* cri = group.NewCri(ToCri::kCondition);
  cri->SetName("a]b;[c]\n");
  cri->Formula = Tokens("4");
  group.SetActiveCri(cri->Id);
  group.NewCri(ToCri::kCondition, 0);  // without a formula
  group.NewCri(ToCri::kLines)->Sample = {3, "2330", 0xE2F10005, "[[],1,2,1,2,1A1B]", ""};
  group.SetActiveCri("000002");
  manager_->MultiGroupList().Add("000000", "000000").Active = true;
  manager_->MultiGroupList().Add("000000", "000007");
  manager_->FindCriGrp("011000")->DispFields.FindOrAdd(1, 3) = {1, 3, 0, "[75009,-1,X]", "000123"};
  manager_->FindCriGrp(ToCriGrp::kAlertsId)->NewCri(ToCri::kCondition);
  const TArrayOfString before = group.Records();

  ToCriGrp& again = Restart().GetActiveCriGrp();
  EXPECT_EQ(again.Name(), "強勢_股_");
  EXPECT_EQ(again.Records(), before);
  EXPECT_EQ(again.GetActiveCri()->GetSerialText(), "000000;A;C;1;0;-1;X;a_b_[c]_;[4,-1,X]");
  EXPECT_EQ(again.GetOrderedCriList(ToCri::kCondition)[0]->Name(), "條件0");
  EXPECT_EQ(again.FindCri("000002")->Sample.End, 0xE2F10005);
  EXPECT_EQ(Read("010601.LST"), "VERSION=20091016_01\n000000,000000,A,0\n");
  const ToDispField field = manager_->FindCriGrp("011000")->DispFields.GetFieldSet(1).at(0);
  EXPECT_TRUE(field.IsStockTextField());
  EXPECT_EQ(field.GroupId, "999999");
  EXPECT_TRUE(manager_->FindCri(ToCriGrp::kAlertsId, "000000"));

  EXPECT_TRUE(manager_->DeleteCriGrp("000000"));
  EXPECT_FALSE(Files::Exists(Path("000000.CRI")) || Files::Exists(Path("010601.LST")));
}

TEST_F(Criteria, ReadsOldFilesAndKeepsThoseThatItDoesNotUnderstand) {
  const std::string criteria = "000001;A;C;0;0;-1;X;a b;[258,-1,X,[978961,-1,X,5\n壞掉的一行\n";
  Write("CRIGROUP.TXT", "000004;A;0;0;舊\n..\\x;N;0;1;別處\n");
  Write("000004.CRI", criteria);
  Write("000004.FLD", "VERSION=30000101_01\nnew\n");
  ToCriGrp& group = Restart().GetActiveCriGrp();
  EXPECT_EQ(told_, "(欄位) 檔案格式錯誤: 000004.FLD");
  EXPECT_EQ(manager_->GetGroupsByPosition().size(), 1u);
  EXPECT_EQ(group.GetActiveCri()->GetSerialText(), "000001;A;C;0;0;-1;X;a_b;[258,-1,X,[978961,-1,X,5]]");
  ASSERT_TRUE(manager_->SaveToFile());
  EXPECT_EQ(Read("000004.CRI"), criteria) << "nothing has changed";
  EXPECT_EQ(Read("000004.FLD"), "VERSION=30000101_01\nnew\n");

  group.DeleteCri("000001");
  group.DispFields.FindOrAdd(0, 0).Criteria = Tokens("4");
  ASSERT_TRUE(manager_->SaveToFile());
  EXPECT_EQ(Read("000004.CRI.BAD"), criteria);
  EXPECT_EQ(Read("000004.FLD.BAD"), "VERSION=30000101_01\nnew\n");
}

TEST_F(Criteria, AnEmptyListIsReportedAndCostsNoGroupItsFiles) {
  damaged_files::Forget();
  Write("CRIGROUP.TXT", "");
  Write("000000.CRI", "000000;A;C;0;0;-1;X;a;[4,-1,X]\n");
  EXPECT_EQ(Restart().GetActiveCriGrp().Id(), "000001");
  EXPECT_EQ(damaged_files::TakeNames().size(), 1u);
}

TEST_F(Criteria, AListOfAnotherVersionCostsNoGroupItsFiles) {
  Write("CRIGROUP.TXT", "VERSION=3\n000000;A;0;0;新\n");
  Write("000000.CRI", "000000;A;C;0;0;-1;X;a;[4,-1,X]\n");
  EXPECT_EQ(Restart().GetActiveCriGrp().Id(), "000001");
  EXPECT_EQ(told_, "(公式條件群組) 檔案格式錯誤: CRIGROUP.TXT");
  Restart();
  EXPECT_EQ(Read("CRIGROUP.TXT.BAD"), "VERSION=3\n000000;A;0;0;新\n");
  EXPECT_TRUE(Files::Exists(Path("000000.CRI")));
}

TEST_F(Criteria, TheProvidersGroupIsTakenOverOnce) {
  Write("000000_DEF.CRI", "000000;A;C;0;0;-1;X;甲;[4,-1,X]\n");
  Write("000000_DEF.FLD", "000000;000000;000777;[1048560,-1,X,000000];2\n");
  Restart();
  ASSERT_EQ(Restart().GetGroupsByPosition().size(), 1u);
  EXPECT_EQ(manager_->GetActiveCriGrp().Name(), "青雲帆");
  EXPECT_EQ(manager_->GetActiveDispFields().Find(0, 0)->GetCriteriaDisplayText(), "甲");
}

TEST_F(Criteria, CopiesAndExportsHoldWhatIsNotSavedYet) {
  ToCriGrp& group = Restart().GetActiveCriGrp();
  group.AddCriFromText("000005;A;C;0;0;2;X;漲?;[4,-1,X]");
  group.DispFields.FindOrAdd(0, 0) = {0, 0, 1, Tokens("@000005"), group.Id(), &group};
  ToCriGrp& copy = manager_->CopyCriGrp(group);
  EXPECT_EQ(copy.Name(), "群組0[複製]");
  EXPECT_EQ(copy.Records(), group.Records());
  EXPECT_EQ(copy.DispFields.Find(0, 0)->GroupId, copy.Id());
  EXPECT_EQ(manager_->CopyCriGrp(group).Name(), "群組0[複製]_0");

  const StringList exported = manager_->ExportGroupText(group, group.Name());
  const auto no = [](const std::string&) { return false; };
  const auto yes = [](const std::string&) { return true; };
  EXPECT_EQ(manager_->ImportGroupText(exported, no)->Name(), "群組0_0");
  EXPECT_EQ(manager_->ImportGroupText(exported, no)->DispFields.Find(0, 0)->GetCriteriaDisplayText(), "漲？");
  group.NewCri(ToCri::kFormula);
  EXPECT_EQ(manager_->ImportGroupText(exported, yes), &group);
  EXPECT_FALSE(manager_->ImportGroupText(Lines("GROUP=群組0\nCRITERIA=nonsense"), yes));
  EXPECT_FALSE(manager_->ImportGroupText(Lines("GROUP=空白群組"), yes));
  EXPECT_EQ(Restart().GetGroupsByPosition().size(), 5u);
  EXPECT_EQ(Read("000000.CRI"), "VERSION=20091016_01\n000005;A;C;0;0;2;X;漲？;[4,-1,X]\n");
}

// Warnings and charts name criteria by their ids, and every installation begins with the same ones.
TEST_F(Criteria, WhatAnImportReplacesKeepsItsId) {
  ToCriGrp& group = Restart().GetActiveCriGrp();
  group.AddCriFromText("000000;N;C;0;0;-1;X;價大於100;" + Tokens("4 > #100"));
  group.AddCriFromText("000001;N;F;1;0;-1;X;舊公式;" + Tokens("4"));
  const StringList values = Lines("GROUP=群組0\nCRITERIA=000000;N;C;0;0;-1;X;價小於50;" + Tokens("4 < #50") +
                                  "?000001;N;C;1;0;-1;X;價大於100;" + Tokens("4 > #101") +
                                  "?000002;N;C;2;0;-1;X;兩者;" + Tokens("@000001 || 917539(#1;@000000) || @000003") +
                                  "\nDISPLAYFIELD=000000;000000;000777;" + Tokens("@000001") + ";2");
  ASSERT_EQ(manager_->ImportGroupText(values, [](const std::string&) { return true; }), &group);
  EXPECT_EQ(group.FindCri("000000")->Name(), "價大於100");
  EXPECT_EQ(group.FindCri("000000")->Formula, Tokens("4 > #101"));
  EXPECT_FALSE(group.FindCri("000001")) << "what named the old formula names nothing now";
  const std::string below = group.FindCriByName("價小於50")->Id;
  EXPECT_EQ(group.FindCriByName("兩者")->Id, "000003");
  EXPECT_EQ(group.FindCriByName("兩者")->Formula, Tokens("@000000 || 917539(#1;@" + below + ") || @000004"))
      << "the last was deleted there, and is none of these";
  EXPECT_EQ(group.DispFields.Find(0, 0)->Criteria, Tokens("@000000"));

  for (const char* id : {"000007", "000005"})  // as copies of the same one are called
    group.AddCriFromText(Format("%s;N;F;9;0;-1;X;價[複製];", id) + Tokens(Format("#%s", id)));
  const TArrayOfString before = group.Records();
  manager_->ImportGroupText(manager_->ExportGroupText(group, group.Name()), [](const std::string&) { return true; });
  EXPECT_EQ(group.Records(), before) << "its own export changes nothing";
}

TEST_F(Criteria, AnImportThatCannotBeWrittenChangesNothing) {
  ToCriGrp& group = Restart().GetActiveCriGrp();
  group.NewCri(ToCri::kCondition);
  ASSERT_TRUE(manager_->SaveToFile());
  const std::string before = Read("000000.CRI");
  Files::MakeFolder(Path("000000.FLD\\in the way"));
  EXPECT_FALSE(manager_->ImportGroupText(
      Lines("GROUP=群組0\nCRITERIA=000009;N;F;0;0;-1;X;乙;[4,-1,X]\nDISPLAYFIELD=0;0;999999;[4,-1,X];2"),
      [](const std::string&) { return true; }));
  EXPECT_TRUE(group.FindCri("000000"));
  EXPECT_EQ(Read("000000.CRI"), before);
}

TEST_F(Criteria, ANewOneDoesNotTakeAnIdThatIsStillNamed) {
  ToCriGrp& group = Restart().GetActiveCriGrp();
  for (int i = 0; i < 6; ++i) group.NewCri(ToCri::kCondition);
  group.FindCri("000000")->Formula = Tokens("917539(#1;@000001)");
  manager_->FindCriGrp("011000")->DispFields.FindOrAdd(0, 0) = {0, 0, 2, Tokens("@000002"), group.Id()};
  manager_->MultiGroupList().Add(group.Id(), "000003");
  manager_->IsNamedElsewhere = [&](std::string_view of, std::string_view id) {
    return of == group.Id() && id == "000004";
  };
  for (const char* id : {"000001", "000002", "000003", "000004", "000005"}) group.DeleteCri(id);
  EXPECT_EQ(group.NewCri(ToCri::kCondition)->Id, "000005");
  EXPECT_EQ(manager_->NewCriGrp().NewCri(ToCri::kCondition)->Id, "000000") << "names of another group's";
}

TEST_F(Criteria, OnlyAGivenCriterionsPeriodWrapsTheWholeFormula) {
  ToCriGrp& group = Restart().GetActiveCriGrp();
  const ToCri* weekly = group.AddCriFromText("000000;A;C;0;0;1;X;週;" + Tokens("4 > 1"));
  const std::string in_weeks = "[917588,1,X," + weekly->Formula + "]";
  EXPECT_EQ(manager_->GetCalcFormula(group.Id(), Tokens("@000000 && 5")).text, in_weeks + Tokens("&& 5"));
  EXPECT_EQ(manager_->GetCalcFormula(group.Id(), weekly->Formula, weekly->Id).lines[0], in_weeks);
  EXPECT_EQ(manager_->GetCalcFormula(group.Id(), weekly->GetSerialText(), weekly->Id).text, in_weeks);
  EXPECT_EQ(weekly->GetCalcFormula('F'), "[917588_[1][978956_[4][1]]]");
  EXPECT_FALSE(group.AddCriFromText("000001;N;C;0;0;-1;X;圈;" + Tokens("@000001"))->HasCalcFormula());
}

TEST(MultiGroupList, ANewEntryComesLastAlsoAfterOthersWereRemoved) {
  const TestFolder folder;
  ToCriGrpMgr manager;
  TolCri010601& list = manager.MultiGroupList();
  for (const char* id : {"000000", "000001", "000002"}) list.Add("000000", id);
  for (int i = 0; i < 2; ++i) list.Remove(list.GetOrderedList().front());
  const ToCri010601* added = &list.Add("000000", "000003");
  EXPECT_EQ(list.GetOrderedList().back(), added);
}

}  // namespace
