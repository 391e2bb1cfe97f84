#include "indicators/likeness/TGxLIKE.h"

#include <gtest/gtest.h>

#include <numeric>

#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/Text.h"
#include "indicators/formulas/TGxSOC.h"
#include "support/Lines.h"
#include "support/TestFolder.h"

namespace {

// The rows of a line's marks, newest column first.
TArrayOfInteger Rows(const TrLikePar& like, int plane) {
  return TGxLIKE::BuildDayIndex(like).at(static_cast<std::size_t>(plane));
}

TArrayOfSingle Flat(int count, float price) { return TArrayOfSingle(static_cast<std::size_t>(count), price); }

}  // namespace

TEST(TGxLIKE, CandleGrids) {
  // Open, high, low and close of three days, newest first.
  const TArrayOfSingle days = {12, 11, 10, 15, 13, 12, 10, 10, 9, 14, 12, 11};
  const TrLikePar like = TGxLIKE::CalcLikeness(TGxLIKE::kCandles, days, "0,0,0", 6, 3);
  EXPECT_EQ(like.iGridCols, 3);
  EXPECT_EQ(like.iGridRows, 6);
  EXPECT_EQ(Rows(like, 0), (TArrayOfInteger{4, 3, 2}));
  EXPECT_EQ(Rows(like, 1), (TArrayOfInteger{6, 4, 3}));
  EXPECT_EQ(Rows(like, 2), (TArrayOfInteger{6, 5, 4}));  // the top belongs to the last row
  EXPECT_EQ(Rows(like, 3), (TArrayOfInteger{2, 2, 1}));

  const TrLikePar bodies = TGxLIKE::CalcLikeness(TGxLIKE::kCandles, days, "0,1,1", 5, 3);
  EXPECT_EQ(TGxLIKE::PlaneCount(bodies.abGrid), 2);
  EXPECT_EQ(TGxLIKE::PrepareLikePar(bodies).size(), 4u);

  const TrLikePar flat = TGxLIKE::CalcLikeness(TGxLIKE::kCandles, Flat(4 * 10, 50), "", 50, 10);
  EXPECT_EQ(Rows(flat, 0), TArrayOfInteger(10, 26));  // in the middle
  EXPECT_EQ(flat.Cell(9, 25), 15);

  TArrayOfSingle gap = Flat(4 * 10, 50);
  gap[13] = kNoValue;
  EXPECT_EQ(Rows(TGxLIKE::CalcLikeness(TGxLIKE::kCandles, gap, "0,0,0", 50, 10), 0)[3], 1);
  EXPECT_FALSE(TGxLIKE::CalcLikeness(TGxLIKE::kCandles, gap, "1,0,0", 50, 10).HasGrid());  // no logarithm of 0
  EXPECT_FALSE(TGxLIKE::CalcLikeness(TGxLIKE::kCandles, Flat(12, 0.005f), "1,0,0", 50, 3).HasGrid());
  EXPECT_FALSE(TGxLIKE::CalcLikeness(TGxLIKE::kCandles, Flat(9, 50), "", 50, 3).HasGrid());  // three series
}

TEST(TGxLIKE, LongSamplesShareColumns) {
  // 30 days on 20 columns: the days 0, 1 and 2 fall on 0, 1 and 1. The newest of them stays.
  TArrayOfSingle line(30);
  std::iota(line.begin(), line.end(), 1.0f);
  const TrLikePar like = TGxLIKE::CalcLikeness(TGxLIKE::kLines, line, "", 99, 30);
  EXPECT_EQ(like.iGridCols, 20);
  EXPECT_EQ(like.iGridRows, 50);
  const TArrayOfInteger rows = Rows(like, 0);
  EXPECT_EQ(rows[0], 1);
  EXPECT_EQ(rows[1], 3);  // (2 - 1) / (28 - 1) * 50
  EXPECT_EQ(rows[2], 6);  // day 3
  EXPECT_EQ(rows[19], 50);

  TrKalcPar request;
  request.iFAT = TGxSOC::kLikeLine;
  request.rLikePar = like;
  EXPECT_EQ(TGxSOC::LikenessScore(request, like.abGrid, 1), 100);
  EXPECT_EQ(TGxLIKE::ParseLikeParams('L', "[1048562,30,99," + TGxLIKE::IntListToText(like.abGrid) + "]").abGrid,
            like.abGrid);
}

TEST(TGxLIKE, BarsStandOnTheirBase) {
  const TrLikePar like = TGxLIKE::CalcLikeness(TGxLIKE::kBars, TArrayOfSingle{3, 1}, "2.00", 4, 2);
  EXPECT_EQ(like.fBarBase, 2);
  EXPECT_EQ(Rows(like, 0), (TArrayOfInteger{4, 1}));
  EXPECT_EQ(Rows(like, 1), (TArrayOfInteger{3, 3}));
  EXPECT_FALSE(TGxLIKE::CalcLikeness(TGxLIKE::kLines, Flat(14, 1), "", 4, 2).HasGrid());  // seven lines
  EXPECT_FALSE(TGxLIKE::CalcLikeness(TGxLIKE::kLines, Flat(3, 1), "", 4, 2).HasGrid());
  EXPECT_FALSE(TGxLIKE::CalcLikeness(TGxLIKE::kLines, {}, "", 4, 0).HasGrid());
}

TEST(TGxLIKE, GridTexts) {
  const struct {
    const char* text;
    TArrayOfByte grid;
  } cases[] = {
      {"3A1B", {0, 0, 0, 1}},
      {"1\\12|", {63, 62, 62, 62, 62, 62, 62, 62, 62, 62, 62, 62, 62}},
      {"", {}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(TGxLIKE::DecodePatternRuns(c.text), c.grid) << c.text;
    EXPECT_EQ(TGxLIKE::IntListToText(c.grid), c.text);
  }
  EXPECT_EQ(TGxLIKE::DecodePatternRuns("2?1BC"), (TArrayOfByte{1}));
  EXPECT_EQ(TGxLIKE::DecodePatternRuns("5A999999999999999999999B7C").size(), 1000u);
}

TEST(TGxLIKE, DefinitionsOfWrongSizeHaveNoGrid) {
  const struct {
    const char* what;
    char kind;
    const char* text;
    int columns, rows;
  } cases[] = {
      {"a pattern", 'K', "[[1,0,1],3,5,3,5,15A]", 3, 5},
      {"30 days, as a request names them", 'L', "[[],30,60,30,60,1000A]", 20, 50},
      {"a cell too few", 'K', "[[1,0,0],3,5,3,5,14A]", 0, 0},
      {"columns that are no number", 'L', "[[],3,5,,5,15A]", 0, 0},
      {"no rows", 'L', "[[],3,5,3,0,15A]", 0, 0},
      {"an item too few", 'B', "[[1],3,5,3,5]", 0, 0},
      {"another kind", 'C', "[[1,0,1],3,5,3,5,15A]", 0, 0},
  };
  for (const auto& c : cases) {
    const TrLikePar like = TGxLIKE::ParseLikeToken(c.kind, c.text);
    EXPECT_EQ(like.iGridCols, c.columns) << c.what;
    EXPECT_EQ(like.iGridRows, c.rows) << c.what;
    EXPECT_EQ(like.HasGrid(), c.columns > 0) << c.what;
  }
  const TrLikePar like = TGxLIKE::ParseLikeToken('K', cases[0].text);
  EXPECT_TRUE(like.bLog && !like.bSameColour && like.bNoShadow);
  EXPECT_EQ(TGxLIKE::ParseLikeToken('B', "[[2.5],3,5,3,5,15A]").fBarBase, 2.5f);
  EXPECT_EQ(TGxLIKE::PlaneCountOfToken("[[],3,5,3,5,14A1C]"), 2);
}

TEST(TGxLIKE, StoredPatterns) {
  TestFolder folder;
  const auto save = [](const std::string& file, std::string_view text) { TGxlFileMgr::SaveToFile(Lines(text), file); };
  EXPECT_TRUE(TGxLIKE::LoadDefinitionList("LIKE_K").Empty());
  save(TGxDirMgr::MainFilePath("LIKE_K.DEF"), "0000=內建;[[1,0,0],3,5,3,5,15A]\n");
  EXPECT_EQ(TGxLIKE::LoadLikeKCondition(0)->name, "內建");

  // The user has deleted pattern 1.
  save(TGxDirMgr::UserFilePath("LIKE_K.TXT"),
       "0000=晨星;[[1,0,0],20,50,20,50,1000A]\n"
       "rubbish\n"
       "0002=紅 三兵;[4,-1,X][978956,-1,X,>>][1,-1,X]\n"
       "0003=壞;[[1,0,0],3,5,3,5,1A]\n"
       "0004=單;[983041,-1,X]\n");
  const auto star = TGxLIKE::LoadLikeKCondition(0);
  ASSERT_TRUE(star);
  EXPECT_EQ(star->formula,
            "[917584,-1,X,[1048562,20,50,1,0,0,1000A],[1,-1,X],[2,-1,X],[3,-1,X],[4,-1,X]]"
            "[978958,-1,X,>=][978961,-1,X,60]");
  const auto token = TGxSOC::ParseCodeList(star->formula).at(0);
  EXPECT_EQ(TGxLIKE::ParseLikeParams('K', token.asPar.at(0)).abGrid, star->like.abGrid);

  const auto soldiers = TGxLIKE::ParseLikeKDefinition("紅 三兵");
  ASSERT_TRUE(soldiers);
  EXPECT_EQ(soldiers->number, 2);
  EXPECT_EQ(soldiers->formula, "[4,-1,X][978956,-1,X,>>][1,-1,X]");
  EXPECT_FALSE(soldiers->like.HasGrid());
  EXPECT_EQ(TGxLIKE::BuildLikeCondition(true, 4)->formula, "[983041,-1,X]");
  EXPECT_FALSE(TGxLIKE::BuildLikeCondition(true, 1));
  EXPECT_FALSE(TGxLIKE::BuildLikeCondition(true, 3));
  EXPECT_FALSE(TGxLIKE::BuildLikeCondition(false, 0));
  EXPECT_FALSE(TGxLIKE::ParseLikeKDefinition("星"));
}

TEST(TGxLIKE, SetLikeThreshold) {
  const struct {
    const char *formula, *changed;
  } cases[] = {
      {"[4,-1,X]", "[4,-1,X]"},
      {"[978958 [917589,1,0,0,50,80.0,3,4] [978961_5]]", "[978958 [917589,1,0,0,50,60.00,3,4] [978961_5]]"},
      {"[917590,50,80,1][917592,1.5,50,80]", "[917590,50,60.00,1][917592,1.5,50,80]"},
      {"[917592,1.5,50,80]", "[917592,1.5,50,60.00]"},
      {"[917589,1,0][4,-1,X,1,2,3]", "[917589,1,0][4,-1,X,1,2,3]"},  // the next token's are not its own
  };
  for (const auto& c : cases) EXPECT_EQ(TGxLIKE::SetLikeThreshold(c.formula, 60), c.changed);
}
