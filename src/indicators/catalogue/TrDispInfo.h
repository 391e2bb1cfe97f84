#pragma once
// What one chart pane shows: an indicator, its lines, and how they are drawn. These records stand one behind the
// other in the parameter files and, fifteen at a time, in the chart layout files.
#include <algorithm>
#include <bit>
#include <cstdint>
#include <string>
#include <vector>

#include "foundation/Series.h"
#include "records/Record.h"

struct ItemSet {  // bit i stands for item i
  U32 bits;
  bool Has(int item) const { return item >= 0 && item < 32 && (bits >> item & 1) != 0; }
  void Add(int item) {
    if (item >= 0 && item < 32) bits = bits | 1u << item;
  }
  void Remove(int item) {
    if (item >= 0 && item < 32) bits = bits & ~(1u << item);
  }
  bool Empty() const { return bits == 0; }
};

struct TrAlertLine {
  F32 Value;
  I32 Width;
  U32 Color;
  std::uint8_t Style;  // of the pen
};
static_assert(sizeof(TrAlertLine) == 13);

struct TrDispInfo {
  static constexpr int kItems = 32;
  static constexpr int kBaseItems = 7;           // items 0-6: the bar's own fields; the indicator's lines follow
  static constexpr int kFirstCustom = 0x100000;  // indicators from this number on are the user's own
  static constexpr int kCustomCode = 0xFFFFE;    // a line of a custom indicator: its number and item are the parameters

  I32 PeriodIndex;  // 0-13
  I32 IdxNumber;
  ShortText<8> ShortSecuId;
  std::uint8_t MainVisible;  // the chart behind the lines
  I32 MainChartType;         // -1: none
  std::uint8_t AlertLinesVisible;
  I32 AlertLineCount;
  TrAlertLine AlertLines[5];
  std::uint8_t ShowDateScale, ShowScaleText;
  I32 ItemCount;           // as stored; Count() is the one to trust
  I32 IdxItemIds[kItems];  // function codes; -1: none
  I32 IdxChartTypes[kItems];
  I32 IdxParams[4][kItems];  // -1: none. Of items 0-6 the first is the item that supplies this part of the bar
  ItemSet ScaleItems;        // decide the value range
  ItemSet AverageItems;      // shown only with the option for average lines
  ItemSet HiddenItems;       // computed, not drawn
  ItemSet OwnScaleItems;
  ShortText<12> ShortSecuName;
  std::uint8_t IsStock;
  std::uint8_t GridVisible;
  U32 GridColor;
  ShortText<8> BrokerId;
  ShortText<12> BrokerName;
  ShortText<8> ShortShownId;
  std::uint8_t MainInFront, MainOwnScale, ScaleHidden;
  I32 Decimals[kItems];
  ShortText<16> SecuId, SecuName;
  ShortText<16> ShownId;  // the security whose series are computed
  std::uint8_t reserved1[779 + 27];

  // From here on, but for the colours, the chart's own: computed before each paint, without meaning in a file.
  std::uint8_t NeedsCalculation;
  U32 Colors[6];  // of items 7-12
  F32 RangeHigh, RangeLow;
  F32 WorldTop, WorldBottom, WorldLeft, WorldRight;
  std::uint8_t reserved2[4];
  I32 GridCount;
  F32 GridValues[21];
  F32 HighestBar, HighestValue, LowestBar, LowestValue;

  int Count() const { return std::clamp<int>(ItemCount, 0, kItems); }
  bool IsCustom() const { return IdxNumber >= kFirstCustom; }

  // The texts of old records stand in the short fields.
  std::string Id() const { return FirstOf(SecuId.str(), ShortSecuId.str()); }
  std::string Name() const { return FirstOf(SecuName.str(), ShortSecuName.str()); }
  std::string Shown() const { return FirstOf(ShownId.str(), ShortShownId.str()); }

  void TakeItem(int item, const TrDispInfo& from, int its) {  // with all that belongs to the look of a line
    IdxItemIds[item] = from.IdxItemIds[its];
    IdxChartTypes[item] = from.IdxChartTypes[its];
    Decimals[item] = from.Decimals[its];
    for (int i = 0; i < 4; ++i) IdxParams[i][item] = from.IdxParams[i][its];
    for (const auto set :
         {&TrDispInfo::ScaleItems, &TrDispInfo::AverageItems, &TrDispInfo::HiddenItems, &TrDispInfo::OwnScaleItems})
      (from.*set).Has(its) ? (this->*set).Add(item) : (this->*set).Remove(item);
  }

  // Parameter 0-3 of an item as a number; a missing one is kNoValue. Whole numbers are stored as integers, others as
  // the bits of a single, and no normal single looks like a small integer.
  float Param(int item, int index) const {
    const std::int32_t stored = IdxParams[index][item];
    if (stored == -1) return kNoValue;
    return stored > -0x800000 && stored < 0x800000 ? static_cast<float>(stored) : std::bit_cast<float>(stored);
  }

 private:
  static std::string FirstOf(std::string text, std::string otherwise) { return text.empty() ? otherwise : text; }
};
static_assert(sizeof(TrDispInfo) == 2077 && alignof(TrDispInfo) == 1);

using TAOfDisplayParamRec = std::vector<TrDispInfo>;
