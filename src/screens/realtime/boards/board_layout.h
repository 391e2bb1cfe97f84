#pragma once
// The face of a board is a text that the user may edit, a line for each panel:
//   LO=left,top,width,height,columns,rows,KIND,argument,...
// A negative number of the box counts from the far edge. Columns and rows are for the reader: the kind decides.
#include <string>
#include <string_view>
#include <vector>

#include "chart/panes/TrDIMRC.h"
#include "foundation/Series.h"
#include "toolkit/Types.h"

// clang-format off
enum class PanelKind {
  IndexHeader = 1, IndexChart, MainIndexHeader, SectorBars, BarNames,
  MainIndex = 6, ClassicGroups, Breadth, SectorList, OrderStatistics,
  LeadingIndex = 11, LeadingFlow, TimeLabels, InstantVolumes, AccumulatedFlow, IndexValues, FlowValues,
  Ranking = 20,
  Description = 30, MarketSummary, Overview, QuotedTicks, PagedTicks, TickHeader, Book, MinuteInfo, MinuteChart,
  MinuteVolume,
  Connection = 106, Clock, Prompt, StockCode, Logo,
  Progress = 9999,
};
// clang-format on

// The place of a paged list. It names a trade, so that a page stands still while more come.
struct ListPosition {
  static constexpr int kNewest = -1;
  int last = kNewest;  // the last trade on the page
  int total = 0;       // of the day, when the list was last drawn
  bool ShowsNewest() const { return last == kNewest || last >= total - 1; }
  void Turn(int pages, int page_size);  // stops at the first and at the newest page
};

struct BoardPanel {
  PanelKind kind;
  TrDIMRC place;  // with the grid of its pane
  TArrayOfString arguments;

  TArrayOfString ids = {};  // of a list of securities: the rows as they were last drawn
  ListPosition list = {};
  int step = 0;                   // of a minute chart: Enter goes through its overlays
  std::int64_t next_refresh = 0;  // in ticks of the clock: until then the trades of the market only make it stale
  bool stale = false;

  const std::string& Argument(std::size_t index) const;  // "": it has none
  int CellCount() const { return ToInteger(place.Cols * place.Rows); }
  int Slot() const;  // of a ranking
};

struct BoardLayout {
  static constexpr int kMostPanels = 100, kMostCells = 100;  // cells each way, of the board and of a pane
  std::vector<BoardPanel> panels;
  ui::Size grid{1, 1};
};
BoardLayout ParseLayout(std::string_view text);  // lines that describe no panel are passed over
