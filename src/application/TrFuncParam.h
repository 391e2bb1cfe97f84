#pragma once
// The parameters of a numbered screen, which it keeps from run to run in a settings file of its own.
#include <array>

#include "foundation/time/TGxUnionDate.h"

class ToParam;

struct TrFuncParam {
  static constexpr PackedDateTime kUnsetDate = 0xFFFF0000;
  static constexpr int kNoSort = -999;

  int Period = 0;
  std::array<int, 2> SortKey{kNoSort, kNoSort};  // by display mode: the value slot that the table is sorted by
  std::array<bool, 2> Descending{true, true};
  int CalcMode = 0;
  int DisplayMode = 0;  // 0 or 1
  PackedDateTime DateStart = kUnsetDate, DateEnd = kUnsetDate;
  bool DatesOffered = false;    // nobody picked them: the next dialog offers the newest ones again
  PackedDateTime CalcDate = 0;  // the newest day of the weighted index when the screen opened
  int MAC_HP = 3, MAC_LP = 3, MAC1 = 5, MAC2 = 10, UDPER1 = 3, UDPER2 = 5;  // each screen gives them its own meaning
  std::string laStock, laBroker, laSelfBrk;
  std::string StockName, StockLongName, BrokerName;
  std::string Text;
  std::uint8_t Market = 255;  // of the stock, as Gateway::GetMarketOfCode gives it
  int F1_GROUP_INDEX = 0;

  static std::string FileName(int screen);  // in the user's parameter folder
  // Period, modes, dates, the six numbers and the two brokers. The stock and the sort order are the screen's to read:
  // they depend on its window and its columns.
  void Load(ToParam& file);
  void Save(ToParam& file) const;  // the same, and the stock, the sort directions and the group index

  enum Change : unsigned {
    kStartChanged = 1,
    kEndChanged = 2,
    kCalcModeChanged = 8,
    kMacHpChanged = 0x10,
    kMacLpChanged = 0x20,
    kMac1Changed = 0x40,
    kMac2Changed = 0x80,
    kUdPer1Changed = 0x100,
    kUdPer2Changed = 0x200,
  };
  unsigned CompareParams(const TrFuncParam& other) const;  // the changes; of dates only the day counts
};
