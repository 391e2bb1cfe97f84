#pragma once
// The function codes that an Evaluation cannot answer from its security alone: they read other files, the request's
// tag or dates, or the kernel.
#include <optional>
#include <string>

#include "calc_manager/bar_ranges.h"
#include "calc_manager/stored/history_names.h"
#include "security_calc/DayWindow.h"
#include "security_calc/Evaluation.h"

struct DataSources;

struct OwnRequest {
  DataSources& sources;
  std::string_view tag;  // the codes of brokers or dealers, between commas; in front of them "RW": days are adjusted
  DateRange range;

  bool Adjusts() const { return tag.substr(0, tag.find(',')) == "RW"; }  // for ex-rights gaps
  std::string_view Firms() const { return Adjusts() ? tag.substr(std::min(tag.find(','), tag.size() - 1) + 1) : tag; }
};
Evaluation::OwnCodes OwnCodesOf(const OwnRequest& request);  // which has to outlive them

enum class OwnParameter { kWindow, kCount };           // a FieldWindow or none at all; a number of bars
std::optional<OwnParameter> OwnParameterOf(int code);  // none: not one of these, or only for the weighted index

// ---- For this folder. A line has a value for each bar, oldest first, or is empty.

struct OwnCall {
  const OwnRequest& request;
  Evaluation& evaluation;
  int code;
  std::span<const float> par;

  const Bars& bars() const { return evaluation.bars(); }
  const std::string& id() const;
  bool OfWeightIndex() const;
  int Count() const;                 // the first parameter as a number of bars, at least 1
  double Factor(TrDateW day) const;  // by which the bars' prices of that day are adjusted; 1: they are real
  TArrayOfSingle Gaps() const { return TArrayOfSingle(bars().when.size(), kNoValue); }
  // The file of this security; null also in periods shorter than days, to whose bars no record belongs.
  std::shared_ptr<const ToDatedFile> File(HistoryKind kind) const;
  TArrayOfSingle Windowed(TArrayOfSingle line) const;  // by the first parameter, as a FieldWindow
};
using OwnLine = TArrayOfSingle(const OwnCall&);

constexpr double Percent(double part, double whole) { return whole == 0 ? 0 : part * 100 / whole; }
TArrayOfSingle RunningTotal(TArrayOfSingle line);  // from its first value on; a gap adds nothing

OwnLine MarketMargin, MarketBreadth;                     // whole_market.cpp
OwnLine TradesOfFirms;                                   // brokers.cpp
OwnLine PriceOfDistribution;                             // price_volume.cpp
OwnLine RangeStatistic, RangeTrades, RecentMajorTrades;  // ranges.cpp
TArrayOfSingle OverDayWindow(const OwnCall& call, DayWindow window);
