#pragma once
// Calculation codes as text, and the request that the calculations take.
//
// A token is "[code,period,security,arguments...]": period -1 is that of the request, security "X" the one that is
// being calculated, and an argument is a number or a token again. A formula is a run of tokens. The texts come from
// users and from files of others: every one is parsed or refused in time and memory that grow with its length only.
#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/Series.h"
#include "foundation/text/StringList.h"
#include "foundation/time/TGxUnionDate.h"
#include "indicators/likeness/TrLikePar.h"

struct TrSocCode {    // one parsed token
  std::string sCode;  // its text
  std::int32_t iFAT = -1, iPeriod = -1;
  std::string sSecuID = "X";
  TArrayOfString asPar;
};
using TarSocCode = std::vector<TrSocCode>;

struct TrKalcPar {           // one calculation request
  std::int32_t iSrcPrd = 0;  // the period in which the source data is stored; -1: the requested one
  std::int32_t iFAT = 0;
  std::int32_t iPeriod = 0;  // -1: that of the caller
  std::array<float, 10> afPar{};
  PackedDateTime iST = 0, iED = 0;  // the first and the last date; up to 10000 a number of bars
  std::int32_t iPreDay = 0;         // bars wanted before the first date, for indicators to warm up
  std::string sSecuID, sPar;        // sPar: free text, part of the key under which results are kept
  TrLikePar rLikePar;
  TArrayOfString asPar;    // the argument texts of a token
  TArraysOfSingle aafPar;  // a series for each of them, filled by whoever evaluates it
};

namespace TGxSOC {

enum TokenCode : std::int32_t {
  kHighest = 0xE0000,
  kLowest = 0xE0001,
  kAverage = 0xE0006,
  kBarsAgo = 0xE0023,  // its arguments: how many, and the series
  kDaysAgo = 0xE0039,  // likewise, to the last bar of an earlier day, week ...
  kWeeksAgo,
  kMonthsAgo,
  kQuartersAgo,
  kYearsAgo,
  kAtDate,
  kLikeK = 0xE0050,        // the likeness to a sample: candles,
  kLikeLine = 0xE0051,     // lines,
  kLikeBar = 0xE0052,      // bars
  kPeriod = 0xE0054,       // its arguments: a period, and the formula that is calculated there
  kLikeKValues = 0xE0055,  // the same three with the values of the sample in the token
  kLikeLineValues = 0xE0056,
  kSecurity = 0xE0057,  // as kPeriod, for a security
  kLikeBarValues = 0xE0058,
  kIf = 0xEF000,  // operators, each with its text as the only argument
  kThen,
  kElse,
  kAdd,
  kSubtract,
  kMultiply,
  kDivide,
  kEqual,
  kNotEqual,
  kOpen,
  kClose,
  kLess,
  kGreater,
  kLessOrEqual,
  kGreaterOrEqual,
  kAnd,
  kOr,
  kNumber,               // its argument: the number
  kChoice = 0xEF099,     // the second argument where the first is not 0, else the third
  kCondition = 0xFFFF0,  // refers to a stored condition by its id of six characters
  kFormula = 0xFFFF1,
  kPattern = 0xFFFF2,  // holds the grid of a likeness token
};
std::string_view OperatorText(int code);  // kIf to kOr: "IF", "TH", ... "||"; others have none

// Empty: the text is no run of tokens.
TArrayOfString SplitTokens(std::string_view formula);
// Code, period, security and arguments, without empty ones. Commas in nested tokens do not split.
TArrayOfString SplitTokenArgs(std::string_view token);
TrSocCode ParseCode(std::string_view token);  // what is missing or no number stays as in a new TrSocCode
TarSocCode ParseCodeList(std::string_view formula);
inline void CopyCode(const TrSocCode& code, TrSocCode& copy) { copy = code; }

// The token. Arguments end at the first empty one. The highest, lowest and average of a plain field of the bar have
// codes of their own, which are written instead.
std::string BuildCode(int code, int period, std::string_view security, const TArrayOfString& arguments = {});

// A condition is one token, a number, or lines that begin with the id of one of them ("921655=..."). False: it is
// none of these, and `code` is as it was. A number leaves period and security as they were.
bool ParseCondition(std::string_view condition, TrSocCode& code);
bool ParseConditionValues(std::string_view condition, TrKalcPar& request);
void CodeToValues(const TrSocCode& code, TrKalcPar& request);  // the same for a token that is parsed already

TrKalcPar FillKalcPar(int code, int period, const TArrayOfSingle& parameters = {}, std::string_view security = {},
                      PackedDateTime start = 0, PackedDateTime end = 0, int extra_days = 0, std::string_view text = {});
// With another code. Extra days -1 and security "NONE" keep those of the source; `clear` drops the numeric parameters
// when the code changes.
TrKalcPar CopyKalcPar(const TrKalcPar& source, int code, int extra_days = -1, std::string_view security = "NONE",
                      bool clear = false);

// The formula of the stored condition `id`, from definition lines with fields between ";". When the first line is
// itself a formula and the id begins with "[", that line is the answer. "": there is none.
std::string ExpandCondition(int period, std::string_view security, std::string_view id, const StringList& definitions);

// Does the formula, followed through its stored conditions, lead back to one of them from inside a bars-ago token? It
// must then be calculated bar by bar. Tokens nested more than 64 deep are not followed.
bool ScanMarkerTokens(const StringList& definitions, std::string_view formula);

// How much the grid is like that of the request's sample, 0 to 100. 0 when they differ in size.
float LikenessScore(const TrKalcPar& request, const TArrayOfByte& grid, int planes);

}  // namespace TGxSOC
