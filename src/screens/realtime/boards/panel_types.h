#pragma once
// What each kind of panel is called, what it listens to and how it is drawn. Panels keep no market data: each paint
// asks for the values of now.
#include <optional>

#include "screens/realtime/base/StockMarket.h"
#include "screens/realtime/base/cells.h"
#include "screens/realtime/boards/board_layout.h"

class TfrmFunc;

struct PanelView {
  BoardPanel& panel;
  TfrmFunc& screen;
  int position;   // of the board's cursor; 0: the opening, n: the end of bar n
  int sort_type;  // of a list of ranked stocks; -1: none
};

struct PanelType {
  enum Trait : unsigned {
    // The indices that it shows: the first argument, all of them, or every other one.
    kFirstIndex = 1,
    kAllIndices = 2,
    kPairedIndices = 4,
    // What else makes it draw again.
    kMarketTrades = 8,
    kMarketOrders = 0x10,
    kAnyTrade = 0x20,  // at most once a second
    kRanked = 0x40,
    kSecurity = 0x80,  // the screen's
    kPosition = 0x100,
    // Its look and the mouse.
    kCursorLine = 0x200,  // which the mouse moves
    kFrameless = 0x400,
  };
  PanelKind kind;
  std::string_view name;
  ui::Size grid;
  unsigned traits = 0;
  Cells (*cells)(const PanelView&) = nullptr;
  void (*draw)(ToPict&, const PanelView&) = nullptr;  // after the cells
};
const PanelType* FindPanelType(std::string_view name);
const PanelType& TypeOf(PanelKind kind);
inline bool Has(const BoardPanel& panel, unsigned traits) { return TypeOf(panel.kind).traits & traits; }

const StockMarket* MarketOfCode(const std::string& id);  // null: the code is not known
TArrayOfString BuildPanelSubscriptions(const PanelView& view);
bool AcceptsEvent(const PanelView& view, char letter, const TArrayOfString& fields);
