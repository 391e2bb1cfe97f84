#pragma once
// Answers from the stored history that are no series of a function code.
#include <string_view>

#include "foundation/time/TGxUnionDate.h"

class DataService;

struct RecordRun {
  Bytes bytes;  // newest first
  int count = 0;
};
// Code: 0xC2000 plus the family's number; 0 are the bars, today's among them, 28 is the company's record, 29 are
// the bars of days, weeks or months as their file has them. The bounds are date-times, or count from the newest, 0.
RecordRun GetDataWhole(DataService& service, int code, int period, std::string_view id, int first, int last);

struct AxisPart {
  TArrayOfSingle dates;  // newest first
  int total = 0;
};
AxisPart GetFamilyDataArray(DataService& service, int family, int period, std::string_view id, int first, int last);

struct MinuteDayCounts {
  TArrayOfSingle days, bars;  // newest first
};
MinuteDayCounts GetMinuteBars(DataService& service, int period, std::string_view id);

// For the listed market and that over the counter: the capital that moves its index by one point when its price moves
// by one 元. 0 when the index has no close.
TArrayOfSingle GetMarketCapTotals(DataService& service, TrDateW date);

Bytes GetBrokerDay(DataService& service, std::string_view id, TrDateW date);  // a razo::TrBrokerDay; empty: none

std::string GetMeetingTexts(DataService& service, std::string_view id);  // date and place, a line each
