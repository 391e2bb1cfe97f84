#pragma once
// Hands out what a pane shows of an indicator, and keeps the user's changes. For each period there are the user's
// records ("IXPA_U03.003") above the main ones ("IXPA_M03.003"), which are made from the built-in settings at first
// use; colours of lines and styles of chart types lie in text files in the same two layers. Every call reads the
// files, so that all windows see the same. For the graphical thread only.
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "indicators/catalogue/TrDispInfo.h"

class ToCustIdxMgr;
class TolIdxInfo;

class ToParamMgr {
 public:
  using Colours = std::array<std::uint32_t, 6>;  // 0x00BBGGRR, of items 7 to 12

  // Set by whoever makes the manager, and again when one of the two lists is made anew. Without them indicators are
  // unknown and nothing is saved.
  TolIdxInfo* IdxInfos = nullptr;
  ToCustIdxMgr* CustIdxs = nullptr;
  std::string WeightedIndexId = "0000";
  std::string WeightedIndexName = "加權";

  // Periods outside 0 to 13 throw std::out_of_range. Custom indicators have one record for all periods.
  TrDispInfo GetParam(int period, int indicator);  // the user's record, else the main one
  TrDispInfo LoadUserParam(int period, int indicator) { return GetParam(period, indicator); }
  TrDispInfo LoadMainParam(int period, int indicator);
  bool SaveUserParam(int period, int indicator, const TrDispInfo& record);
  void DeleteUserParam(int indicator);  // of a custom indicator

  static void CheckFile(std::string_view file, const Bytes& bytes);  // of records: reports one that is damaged
  static void Limit(TrDispInfo& record);  // holds what a damaged or foreign file says inside what a record can hold
  static TAOfDisplayParamRec ReadAllRecords(std::string_view file);  // each limited
  static bool FindRecord(std::string_view file, int indicator, TrDispInfo& record);
  // False when the indicator is unknown, an item is no function code, or the file cannot be written.
  bool SaveRecordToFile(std::string_view file, const TrDispInfo& record);

  int CreateCustomIndicator(int period);               // its number
  bool FollowCustomItems(TrDispInfo& record);          // the lines of a custom indicator, as its list has them now
  bool SyncCustomItems(TrDispInfo& record);            // and what the record then shows is the indicator's default
  static int ItemCellCount(const TrDispInfo& record);  // the rows of the pane's value window

  // The built-in settings, or those that the user wrote into "IDXINFO.TXT".
  TrDispInfo BuildDefaults(int period, int indicator);
  void ApplySettingsText(TrDispInfo& record, std::string_view key, std::string_view built_in);
  // Bars made of items: open, high, low and close come from these, and the items are no longer drawn as lines.
  static void SetBarSources(int a, int b, int c, int d, TrDispInfo& record);

  // Writes the fifteen panes of a built-in layout. Files for brokers ("MOD_BRK") and dealers ("MOD_SBRK") have their
  // own.
  bool GetLayoutParams(int layout, std::string_view file);

  std::string GetColourText(int indicator) const;  // the user's
  std::string GetMainColourText(int indicator) const;
  Colours GetColours(int indicator) const;
  static std::string ColoursToText(const Colours& colours);
  bool SaveUserColours(int indicator, std::string_view text);
  bool SaveChartColours(int chart_type, std::string_view text);
  static bool SetNameValueInFile(const std::string& file, std::string_view name, std::string_view value);
  static std::string GetValueFromFile(const std::string& file, std::string_view name);
};

std::string GetColorSet(int chart_type);  // the style of a chart type, the user's or the built-in one, as comma text
int ItemSetB(int period, int indicator);  // the items that only the option for average lines shows
