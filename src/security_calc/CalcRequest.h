#pragma once
// A request to ToSecuRawData::CalcValue, and what some codes need besides their parameters.
#include <span>
#include <string>
#include <string_view>

#include "indicators/formulas/TGxSOC.h"

// A stored formula and how it is judged (codes 197108 to 197207).
struct TrStkDataObjParInfo {
  int iOverridePeriod = -1;  // a term that turns to this period is asked at the time below
  TrTimeW wOverrideTime = 0;
  int iKind = 0;  // the number of its fields; it needs three
  int iCode = 0, iPeriod = 0, iCompare = 0, iCount = 0;
  int iValue1 = 0, iValue2 = 0;  // for the judgements of ticks
  std::string sFormula;          // terms in brackets, one after the other
};
// "code,period,comparison,count,terms"; the judgements of ticks have their two values in place of the terms.
TrStkDataObjParInfo ParseStoredFormula(std::string_view condition);

struct ToRawDataBuff {
  TrStkDataObjParInfo rParInfo;
  TrKalcPar rLikeness;   // of the likeness codes: the kind in iFAT, the sample in rLikePar, its terms in asPar
  float fThreshold = 0;  // a likeness must be above it to count
};

struct CalcRequest {
  int iFAT = 0, iPrd = 0;
  // Singles of four bytes each; but a condition list (0x20064) and the count of 0x20001 are text, and 0xFF8 to 0xFFA
  // have an integer, the number of horizons, then these and the signals, newest first.
  std::string sPar = {};
  PackedDateTime zDS = 0, zDE = 0;  // date-times; for fields and chips also counts or indexes, up to 20000
  int iPreDay = 0;                  // more bars in front of the start
  const ToRawDataBuff* pBuff = nullptr;
};

std::string PackParameters(std::span<const float> values);
TArrayOfSingle UnpackParameters(std::string_view bytes);
