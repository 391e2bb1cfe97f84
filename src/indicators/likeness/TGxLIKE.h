#pragma once
// Likeness search: samples and stretches of bars as pattern grids, the texts in which samples travel, and the two
// lists of stored patterns. The kinds of samples are K (candles), L (one to six lines) and B (bars on a base level).
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "foundation/text/StringList.h"
#include "indicators/likeness/TrLikePar.h"

namespace TGxLIKE {

enum Kind { kCandles = 0, kLines = 1, kBars = 2 };

// Builds the grid of `like` by its own day count, levels and options. The series are newest first; candles are open,
// high, low and close. False: no grid.
using Lines = std::span<const std::span<const float>>;
bool BuildKShapeGrid(Lines series, TrLikePar& like);
bool BuildLevelGrid(Lines series, TrLikePar& like);

// The same for values that stand series after series, each of `like.iDayCount` values. A scan keeps one `like` and
// calls this for each stretch.
bool CalcLikeness(int kind, std::span<const float> values, TrLikePar& like);
// Options: the three flags "1,0,0" for candles, the base level for bars.
TrLikePar CalcLikeness(int kind, std::span<const float> values, std::string_view options, int levels, int length);
TrLikePar DoCalcLikeness(int kind, const Bytes& values, std::string_view options, int levels, int length);

// The record of a stored definition "[[1,0,0],days,levels,columns,rows,grid]", and of the parameters inside a likeness
// token, "[1048562,days,levels,...,grid]". Without a grid: the text is no pattern of that kind.
TrLikePar ParseLikeToken(char kind, std::string_view definition);
TrLikePar ParseLikeParams(char kind, std::string_view parameters);
// The likeness token; the arguments are the tokens that are compared with the sample. "" without a grid.
std::string FormatLikeToken(char kind, const TrLikePar& like, const TArrayOfString& arguments);
inline std::string FormatLikeToken(char kind, std::string_view definition, const TArrayOfString& arguments) {
  return FormatLikeToken(kind, ParseLikeToken(kind, definition), arguments);
}

int PlaneCount(const TArrayOfByte& grid);  // up to the highest line that it holds
int PlaneCountOfToken(std::string_view definition);

std::string IntListToText(const TArrayOfByte& grid);    // runs: 0, 0, 0, 1 is "3A1B"
TArrayOfByte DecodePatternRuns(std::string_view text);  // at most as many cells as a grid can have

// For drawing: for each line and column the row of its lowest mark, counted from 1; 0: none.
TArraysOfInteger BuildDayIndex(const TrLikePar& like);
TArraysOfInteger PrepareLikePar(const TrLikePar& like);  // of candles without highs and lows: the body's ends twice

// The user's list "LIKE_K" or "LIKE_CP", or the one that comes with the program.
StringList LoadDefinitionList(std::string_view name);

struct Condition {
  int number;                 // in its list
  std::string name, formula;  // of one pattern alone: its likeness is at least 60
  TrLikePar like;
};
std::optional<Condition> LoadLikeKCondition(int number);
std::optional<Condition> LoadLikeCPCondition(int number);
std::optional<Condition> ParseLikeKDefinition(std::string_view name);
std::optional<Condition> ParseLikeCPDefinition(std::string_view name);
inline std::optional<Condition> BuildLikeCondition(bool k_list, int number) {
  return k_list ? LoadLikeKCondition(number) : LoadLikeCPCondition(number);
}

// The formula with another threshold in its first likeness token that holds the sample's values.
std::string SetLikeThreshold(std::string_view formula, float threshold);

}  // namespace TGxLIKE
