#pragma once
// The descriptors of the built-in indicators, read from "IDXINFO.TXT", which the user may edit. Changed descriptors
// go back into the file's text, and that into the file when the list ends; other lines stay as they were.
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/Series.h"
#include "foundation/text/StringList.h"
#include "indicators/catalogue/TrDispInfo.h"

class TolIdxInfo;

class ToIdxInfo {
 public:
  ToIdxInfo(TolIdxInfo* owner, std::string_view line);  // columns that are missing or unreadable take their defaults

  std::int32_t IDX = -1;  // -1: the line describes no indicator
  std::string NAME;
  std::int32_t CHECKTYPE = -1;  // where the chart offers it; -1: everywhere
  bool AllowNew = false;        // may the user add lines to it?
  std::int32_t NewFAT = -1;     // the function code of such a line
  TArrayOfSingle NewPar = TArrayOfSingle(4);
  std::int32_t ParamConutLimitMin = -1, ParamConutLimitMax = -1;  // how many lines it may have; -1: not told
  std::string ContentDefault;                                     // its settings, as comma text of name=value

  std::string Key() const;
  std::string ToLine() const;
  void SetAllowNew(bool allow);
  void SetContentDefault(std::string_view text);
  bool AboveMinParamCount(int lines) const { return ParamConutLimitMin >= 0 && ParamConutLimitMin < lines; }
  bool BelowMaxParamCount(int lines) const { return ParamConutLimitMax >= 0 && ParamConutLimitMax > lines; }

 private:
  TolIdxInfo* owner_;
};

class TolIdxInfo {
 public:
  explicit TolIdxInfo(std::string_view file);                         // throws when it cannot be read
  explicit TolIdxInfo(StringList lines, std::string file_name = {});  // without a name changes end with the list
  ~TolIdxInfo();
  TolIdxInfo(const TolIdxInfo&) = delete;
  TolIdxInfo& operator=(const TolIdxInfo&) = delete;

  bool Exists(int indicator) const { return IndexOf(indicator) >= 0; }
  ToIdxInfo* Find(int indicator) const;  // none: nullptr
  int IndexOf(int indicator) const;      // -1: not there
  int GetCheckType(int indicator) const;
  std::string GetName(int indicator) const;
  int Count() const { return static_cast<int>(infos_.size()); }
  const ToIdxInfo& operator[](int i) const { return *infos_.at(static_cast<std::size_t>(i)); }  // by number

  static bool AllItemsValid(const TrDispInfo& record);  // are its items known function codes?
  static std::string IdxKey(int indicator);             // "IDX_0006"
  static int ParseIdxNumber(std::string_view key);      // -1: no such key

  void PutLine(int indicator, const std::string& line);
  std::string Text() const { return lines_.Text(); }

 private:
  void LoadLines();

  StringList lines_;
  std::string file_name_;
  bool changed_ = false;
  std::vector<std::unique_ptr<ToIdxInfo>> infos_;  // by number
};
