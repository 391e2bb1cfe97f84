#pragma once
// The window messages between the main window, its children and their screens. Unless said otherwise they go to the
// main window, which does its own part and passes them on to every child; a child hands them to its screen.
#include <string_view>
#include "foundation/Series.h"

inline constexpr unsigned kOpenScreen = 0x13A0;           // w: the type of child, l: the screen. Not passed on
inline constexpr unsigned kGroupChosen = 0x13A1;          // w: the watch list that is now in use
inline constexpr unsigned kGroupEdited = 0x13A2;          // w: a watch list; its cached results are deleted
inline constexpr unsigned kGroupMembersChanged = 0x13A3;  // the same
inline constexpr unsigned kReloadData = 0x13A4;           // criteria have changed: results are computed anew ...
inline constexpr unsigned kReloadDataNow = 0x13A5;
inline constexpr unsigned kReloadAll = 0x13A6;
inline constexpr unsigned kRedraw = 0x13A7;                 // ... or only their captions have
inline constexpr unsigned kScreenShown = 0x13A8;            // from a child to itself after a switch; w: the way to it
inline constexpr unsigned kGroupRenamed = 0x13A9;           // w: its place in the list
inline constexpr unsigned kToggleConnection = 0x13AA;       // not passed on
inline constexpr unsigned kPatternChanged = 0x13AB;         // w: its cell on the sheet, or kAllPatterns; l: its screen
inline constexpr unsigned kNotesChanged = 0x13AC;           // charts show them
inline constexpr unsigned kOwnIndicatorChanged = 0x13AD;    // w: its number, l: the layout whose look it has now, or 0
inline constexpr unsigned kWarningHits = 0x1404;            // w: the number of the warning, or kEveryWarning
inline constexpr unsigned kWarningRecordsChanged = 0x1405;  // w: kEveryWarning

inline constexpr int kAllPatterns = 99, kEveryWarning = 999999;
inline constexpr int kHomeChild = 1, kEditChild = 2;  // the types of child

// The field of the event "J". Any other is the host's trading date.
inline constexpr std::string_view kClearBegins = "998", kClearDone = "999";
inline bool EndsMarketClear(char letter, const TArrayOfString& fields) {
  return letter == 'J' && !fields.empty() && fields[0] == kClearDone;
}

// The letter under which screens get the event lines "@!": an index or a future has a new reference price.
inline constexpr char kReferenceEvent = 11;

enum PopupTag {  // the commands of a child's pop-up menu that a screen enables
  kPopupBack = 120,
  kPopupSetup = 121,
  kPopupDisplayMode = 123,
  kPopupStockChart = 130,
  kPopupBrokerChart = 131,
  kPopupIndicators = 132,
  kPopupCompany = 133,
  kPopupBrokerDetail = 134,
  kPopupFinance = 135,
  kPopupRealTime = 136,
  kPopupDrawing = 137,
  kPopupLikeness = 138,
  kPopupFindStock = 140,
  kPopupAddToGroup = 141,
  kPopupGroupSetup = 142,
  kPopupExportStocks = 143,
  kPopupPrint = 150,
  kPopupReport = 151,
  kPopupMainMenu = 160,
  kPopupWindowLayout = 161,
  kPopupWindowControl = 162,
  kPopupRecalc = 165,
  kPopupStopCalc = 166,
  kPopupHelp = 170,
  kPopupExit = 180,
};
