#pragma once
// What a child window keeps for its screens while they come and go. The first part is saved in window layouts; then
// each family of screens has a part of its own.
#include <array>
#include <string>

#include "foundation/Series.h"

class ToParam;

struct TrChildForm {
  struct Bounds {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool Empty() const { return right <= left || bottom <= top; }
  };

  std::array<std::string, 2> ModeNames;  // the chart layouts of the screens 10800 and 10801
  std::array<bool, 2> ModeReadOnly{};
  int KLineWidth = 30, DisplayDayCount = 0;
  std::string GroupID;         // the watch list in use; "": none yet
  std::string SavedGroupID;    // the one before a screen put its own in its place
  int FLDAI011000 = 0;         // the set of display fields of the quote lists
  int ModeNumber = -1;         // the category that a quote list shows
  std::string OptionChain;     // the product and month of an options board: "TXO202407"; "": none yet
  bool F0108_ONOFF_FX = true;  // charts show notes,
  bool F0108_ONOFF_F4 = true;  // background lines,
  bool F0108_ONOFF_F5 = true;  // average lines,
  int F0108_DISPLAY_F6 = 1;    // the value window (0: hidden),
  bool IsLnK = true;           // a logarithmic scale
  bool FreeLayout = false;     // the screen keeps LayoutBounds instead of filling the window
  Bounds LayoutBounds;

  void LoadSwitches(ToParam& user);        // the widths, the field set and the chart's switches
  void SaveSwitches(ToParam& user) const;  // without the widths, which are written when they change
  void TakeLayoutFields(const TrChildForm& restored);

  bool MovePage = false;  // the window is dragged by its client area

  TArrayOfString TickerHits;  // handed over with the ticker's message

  struct RealTimeState {
    int LAST_VK_F1_FT = 11001, LAST_VK_F4_FT = 11102, LAST_VK_F6_FT = 11112;  // the screens that these keys open
    std::array<int, 8> SortTypes{0, 1, 2, 3, 4, 5, 6, 7};
    bool Enlarged = false;  // a stock's minute chart spans the day's prices instead of its limits

    void Load(ToParam& user, int child_type);  // what the user's settings lack comes from the child's older file
    void Save(ToParam& user) const;            // the three screens
  } RealTime;

  struct ChartState {
    int ActivePane = 0;
    int ScaleStep = 0;  // 0 to 15
    bool ReferenceSeries = false;
  } Chart;

  struct EditState {  // the records that the editing screens show
    std::string SecuID, BrokerID;
    unsigned Date = 0;
  } Edit;
};
