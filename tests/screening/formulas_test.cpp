// Expansion, the compiler and the wording of formulas.
#include <gtest/gtest.h>

#include <map>
#include <random>
#include <set>

#include "foundation/market/indicator_ids.h"
#include "indicators/catalogue/indicator_catalogue.h"
#include "indicators/formulas/TGxFCCodeMgr.h"
#include "indicators/formulas/function_code_table.h"
#include "screening/ToCriGrpMgr.h"
#include "screening/formula_editing.h"
#include "screening/formula_text.h"
#include "screening/server_formula.h"
#include "support/Lines.h"
#include "support/TestFolder.h"
#include "support/Tokens.h"

namespace {

std::string Compiled(const std::string& formula, std::string_view security = "X", int period = 0) {
  return CompileSrvFormula(security, period, TGxSOC::ParseCodeList(formula));
}

std::string Record(const char* id, const std::string& formula, int period = -1, const char* security = "X") {
  return Format("\n%s;N;C;0;0;%d;%s;名稱%s;%s", id, period, security, id, formula);
}
std::string Expanded(const std::string& lines) { return Expand(lines, BuiltInTypeMap()).text; }

TEST(CompileSrvFormula, GroupsAsArithmeticDoes) {
  const struct {
    const char *what, *formula, *term;
  } cases[] = {
      {"differences from the left", "1 - 2 - 3", "[978948_[978948_[1][2]][3]]"},
      {"quotient times", "1 / 2 * 3", "[978949_[978950_[1][2]][3]]"},
      {"products bind tighter", "1 + 2 * 3", "[978947_[1][978949_[2][3]]]"},
      {"two parentheses are no outer pair", "( 1 + 2 ) * ( ( 3 ) )", "[978949_[978947_[1][2]][3]]"},
      {"and, or from the right", "1 && 2 || 3", "[978959_[1][978960_[2][3]]]"},
      {"a chain", "1 < 2 + 5 < 3", "[978959_[978955_[1][978947_[2][5]]][978955_[978947_[2][5]][3]]]"},
      {"a missing else", "IF 1 TH 2", "[979097_[1][2][978961_0]]"},
      {"an IF behind an operator", "4 + IF 1 > 2 TH 3 EL 5", "[978947_[4][979097_[978956_[1][2]][3][5]]]"},
      {"an inner IF keeps off the outer EL", "IF 1 TH ( IF 2 TH 3 ) EL 4", "[979097_[1][979097_[2][3][978961_0]][4]]"},
      {"a lone plain argument", "[258,-1,X,5]", "[258_5]"},
      {"two do not merge", "[547,-1,X,5,10]", "[547_[978961_5][978961_10]]"},
      {"reversed, without unset ones", "[567,-1,X,2,20,-1,-1]", "[567_[978961_20][978961_2]]"},
      {"another period", "[4,2,X]", "[917588_[2][4]]"},
      {"a derived leaf in its period", "[594,1,X,5]", "[917588_[1][917504_[978961_5][2]]]"},
      {"a day inside a week", "[917588,1,X,[4,0,X]]", "[917588_[1][917588_[0][4]]]"},
      {"another security", "[4,-1,2330]", "[917591_[2330][4]]"},
      {"derived from two arguments", "[534,-1,X,5,10]", "[978948_[533_5][533_10]]"},
      {"defaults", "69632", "[69632_[978961_12][978961_26][978961_9]]"},
      {"own arguments", "69632(#5;#6;#7)", "[69632_[978961_5][978961_6][978961_7]]"},
  };
  for (const auto& c : cases) EXPECT_EQ(Compiled(Tokens(c.formula)), c.term) << c.what;
  EXPECT_EQ(Compiled(Tokens("4 > #10"), "0050"), "[978956_[917591_[0050][4]][978961_10]]");
}

TEST(PrepareFormula, WritesConditionsAsComparisons) {
  EXPECT_EQ(PrepareFormula("X", -1, 'C', Tokens("4 > #10 && 1 <= 2 && 5")),
            "197110,0,0,1,[4][978961_10];197110,0,4,1,[1][2];197110,0,5,1,[5][978961_0]");
  EXPECT_EQ(PrepareFormula("X", 1, 'C', Tokens("1 || 2")), "197110,1,5,1,[978960_[1][2]][978961_0]");
  EXPECT_EQ(PrepareFormula("X", 1, 'F', Tokens("1 || 2")), "[978960_[1][2]]");
}

TEST(SyntaxError, TellsWhatIsNoCondition) {
  const std::pair<const char*, const char*> cases[] = {
      {"4 > #5", ""},
      {"917776(86017;#6)", ""},  // the highest revenue of six months
      {"4 + #5", "你的設定為公式,而非條件"},
      {"4 >", "運算符號後面缺少資料"},
      {"( 4 > ) && 6", "運算符號後面缺少資料"},
      {"IF 4 > TH 6", "運算符號後面缺少資料"},
      {"4 > ( #5 + 6 )", ""},
      {"4 > #200 #100", "資料之間缺少運算符號"},
      {"( 4 > #5 ) ( 6 > #5 )", "資料之間缺少運算符號"},
      {"IF 4 > #5 TH 6 EL IF 4 > #3 TH 5", ""},
  };
  for (const auto& [words, error] : cases) {
    ToCri cri;
    cri.Kind = ToCri::kCondition;
    cri.Formula = Tokens(words);
    EXPECT_EQ(SyntaxError(cri, BuiltInTypeMap()), error) << words;
  }
}

TEST(Expand, InlinesReferencesWithTheirPeriodAndSecurity) {
  EXPECT_EQ(Expanded(Tokens("@000001") + Record("000001", Tokens("4 > @000002")) + Record("000002", Tokens("1"), 2)),
            Tokens("( 4 > [917588,2,X,[1,-1,X]] )"));
  EXPECT_EQ(Expanded("[1048560,1,2330,000001]" + Record("000001", Tokens("4 > [4,-1,2317]"))),
            "[917588,1,X," + Tokens("[4,-1,2330] > [4,-1,2317]") + "]");
  EXPECT_EQ(Expanded(Record("000001", Tokens("4"), 2, "2330").substr(1)), "[917588,2,X,[4,-1,2330]]") << "a record";
  EXPECT_EQ(Expanded("[1048560,1,2317,000001]" + Record("000001", Tokens("4"), 2, "2330")), "[917588,2,X,[4,-1,2330]]")
      << "its own go before those of the reference";
  EXPECT_EQ(Expanded(Tokens("917510(#5;@000001)") + Record("000001", Tokens("4"))),
            "[917510,-1,X," + Tokens("#5") + "," + Tokens("( 4 )") + "]");
  EXPECT_EQ(Expanded(Tokens("@000009")), Tokens("@000009")) << "unknown ones stay";
}

TEST(Expand, FillsTheTemplatesOfTypes) {
  EXPECT_EQ(Expand("[921657,1,X]", BuiltInTypeMap()).lines[0], "[1048560,1,X,900030]");
  EXPECT_EQ(Expanded(Tokens("983041(1;2;3)")), Tokens("( 1 > 2 > 3 )"));
  EXPECT_EQ(Compiled(Expanded("[983041,-1,X," + Tokens("1 || 2") + ",[3,-1,X]]")), "[978956_[978960_[1][2]][3]]");
  EXPECT_EQ(
      Expanded("[983052,-1,X,2]"),
      Tokens("( IF #2 < #1 TH #0 EL 917564(#0;77873) > 917564(#1;77873) && 917564(#1;77873) > 917564(#2;77873) )"));
  EXPECT_EQ(Expanded("[983041,-1,X,[983041,-1,X,[1,-1,X],[2,-1,X]],[9,-1,X,#3#]]"),
            Tokens("( ( 1 > 2 ) > [9,-1,X,#3#] )"))
      << "a type in its own argument is no circle, and arguments are no templates";
}

TEST(Expand, KeepsTheBaseOfABarPattern) {
  const std::string bars = "\n000001;N;B;0;0;-1;X;柱;0;AAAA;0;[[1.50],2,3,2,3,1B1C2A1C1B];";
  EXPECT_EQ(Expanded("[1048561,-1,X,000001,[6,-1,X]]" + bars),
            Tokens("( [917586,-1,X,[1048562,2,3,1.50,1B1C2A1C1B],[6,-1,X]] )"));
  EXPECT_EQ(Compiled(Expanded("[1048561,-1,X,000001,[6,-1,X]]" + bars)),
            "[917592,1.50,3,80,3,1,2,2,[6],[978961_1.50]]");
  EXPECT_EQ(Compiled(Expanded(Tokens("917586(@000001;6)") + bars)), "[917592,1.50,3,80,3,1,2,2,[6],[978961_1.50]]")
      << "as the editor writes it";
}

TEST(Expand, EndsWhereAFormulaWouldGrowForEver) {
  const Expansion own_past = Expand(Tokens("@000001") + Record("000001", Tokens("917539(#1;@000001)"), 1), {});
  EXPECT_EQ(own_past.text, "");
  EXPECT_EQ(own_past.lines.Count(), 2) << "it can still be calculated bar by bar";

  EXPECT_TRUE(Expand("[7,-1,X]", Lines("7=000000;N;C;0;0;-1;X;圈;[7,-1,X][7,-1,X]")).lines.Empty());
  EXPECT_EQ(Expanded("[983051,-1,X,1025]"), "");
  std::string doubling = Tokens("@000000"), nested = "[4,-1,X]";
  for (int i = 0; i < 60; ++i) {
    doubling += Record(Format("%6.6d", i).c_str(), Tokens(Format("@%6.6d + @%6.6d", i + 1, i + 1)), 1);
    nested = "[921664,-1,X," + nested + "]";
  }
  EXPECT_EQ(Expanded(doubling), "");
  EXPECT_EQ(Compiled(nested), "");
  std::string deep;
  for (int i = 0; i < 20000; ++i) deep += "[5,-1,X,";
  deep.append(20000, ']');
  EXPECT_EQ(Expanded(deep), "");
  EXPECT_EQ(Compiled(deep), "");
  EXPECT_EQ(ToAsgUtils::FormatCriteriaText(deep, nullptr), "***");
}

class Wording : public testing::Test {
 protected:
  Wording() {
    TGxFCCodeMgr::SetLoadHandler([](StringList& lines) { return lines = BuiltInFunctionCodes(), true; });
    TGxFCCodeMgr::Load();
  }
  ~Wording() override { TGxFCCodeMgr::Clear(); }
  TestFolder folder_;
  ToCriGrpMgr manager_;
  ToCriGrp& group_ = manager_.NewCriGrp();
};

TEST_F(Wording, ReadsAsPlainChinese) {
  group_.NewCri(ToCri::kCondition)->SetName("轉強");
  group_.NewCri(ToCri::kCandles);
  const std::pair<const char*, const char*> cases[] = {
      {"4 > [258,1,2330,5]", "收盤價＞5日均價[週2330]"},
      {"917539(#2;6)", "2天前的[成交量]"},
      {"917539(#1130717;4)", "1130717的收盤價"},
      {"524(#9;#3;#3)", "K值[9_3_3]"},
      {"@000000 && @000001 || @000002", "轉強且[K形態0]相似度或{已刪除}"},
      {"[99999,0,X]", "***[日]"},
      {"[4,-1,X", "{已刪除}"},
  };
  for (const auto& [formula, text] : cases) EXPECT_EQ(ToAsgUtils::FormatCriteriaText(Tokens(formula), &group_), text);

  const auto cell = ToAsgUtils::FormatCriteriaLines(Tokens("[4,1,X] > #3"), &group_, 13);
  EXPECT_EQ(cell.lines, 2);
  EXPECT_EQ(cell.markup,
            R"(<FONT COLOR="clBlack">收盤價</FONT><FONT COLOR="clGreen">[週]</FONT><FONT COLOR="clRed">＞</FONT>)"
            R"(<BR><FONT COLOR="clBlue">3</FONT>)");
}

TEST_F(Wording, KnowsEveryLineOfTheIndicatorsWithItsParameters) {
  for (int indicator = 0; indicator < 1000; ++indicator)
    for (const auto& [line, object] : Lines(indicator_catalogue::Settings(indicator))) {
      TArrayOfString items = Split(line.substr(line.find('=') + 1), ",");
      if (!line.starts_with("IDXITEM") || items[0] == "-1") continue;
      std::erase(items, "0");
      const ToFCCode* entry = TGxFCCodeMgr::FindCode(ParseInt(items[0], -1));
      EXPECT_EQ(entry ? entry->ParamCount : -1, std::ssize(items) - 1) << indicator << ": " << line;
    }
  for (int code = 0x12001; code < 0x100000; ++code) {
    int same = code;
    const bool shown =
        TGxU::NormalizeQuoteFieldId(same, false) || (code >= 0xE0000 && IsTypeCode(BuiltInTypeMap(), code));
    EXPECT_TRUE(!shown || TGxFCCodeMgr::FindCode(code)) << code;
  }
  std::set<std::string> names;
  for (int i = 0; i < TGxFCCodeMgr::Count(); ++i) {
    const ToFCCode& entry = TGxFCCodeMgr::Entry(i);
    EXPECT_TRUE(names.insert(entry.Name).second && TGxFCCodeMgr::FindCode(entry.Code) == &entry) << entry.Name;
  }
}

TEST_F(Wording, AnyDamagedFormulaHasAnAnswer) {
  const std::string whole = Tokens("IF 983043(4;@000000) TH ( 917584(@000001;1) - 921653(#3;#1) ) EL 594(#3) < 4 < 5") +
                            Record("000000", Tokens("983301(4;#2)")) +
                            "\n000001;N;K;0;0;-1;X;型;0;AAAA;0;[[0,0,0],1,2,1,2,1F1K];";
  std::mt19937 random(1);
  for (int round = 0; round < 3000; ++round) {
    std::string text = whole;
    for (int i = 0; i < 3; ++i) {
      const std::size_t at = random() % text.size();
      random() % 2 ? text.erase(at, random() % 20) : text.insert(at, 1, "[],;#-9\n"[random() % 8]);
    }
    const Expansion expansion = group_.ExpandFormula(text);
    EXPECT_LT(PrepareFormula("X", -1, 'C', expansion.text).size(), 1u << 20);
    ToAsgUtils::FormatCriteriaLines(text.substr(0, text.find('\n')), &group_, 40);
  }
}

}  // namespace
