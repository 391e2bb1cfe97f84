#pragma once
// The files of a chart's layouts: the records of all fifteen panes, one behind the other.
#include <array>
#include <cstdint>
#include <functional>
#include <string>

#include "indicators/catalogue/TrDispInfo.h"
#include "screens/base/screen_tables.h"

inline constexpr int kMostPanes = 15;
using PaneRecords = std::array<TrDispInfo, kMostPanes>;

struct ModeFile {
  int screen = 0, arrangement = 0;
  std::string path = {};  // "": the layout has no name; it starts from its default each time and is never saved

  // The same for all windows that show it; 0: it has no name, so it is this window's only.
  std::intptr_t Id() const { return path.empty() ? 0 : static_cast<std::intptr_t>(std::hash<std::string>()(path)); }
  static ModeFile OfBrokerChart(int screen);  // or of the dealers'; each has one layout
  // A missing file is made from the default's indicators and periods. Whatever the file holds, the panes of the
  // arrangement come back sound. A file that cannot be read loses its path: the default is never saved in its place.
  PaneRecords Load();
  // False: it could not be written. Nothing is written over a file that cannot be read, nor while a pane shows an
  // indicator that is unknown now.
  bool Save(PaneRecords records) const;
  static int PaneWithoutIndicator(const PaneRecords& records, int arrangement);  // whose indicator that is; -1: none
  // What two windows that show one layout have in common, bit for bit, until one of them changes it: without what each
  // paint computes, and on all charts but 10801 without the security and the broker, which belong to the window.
  PaneRecords Essence(PaneRecords records) const;
  std::string UserDefault() const;
};
