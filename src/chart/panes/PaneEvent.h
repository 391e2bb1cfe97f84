#pragma once
// What happens on a pane. Whoever owns a single pane listens to `pane.events[PaneEvent::OnGraphHit]`; the panes of a
// layout also tell its handler, one hook for each kind.
#include "toolkit/Types.h"

class ToPict;
class ToGraph;
struct TrTextRectInfo;

struct TrCellTextEvent {  // a cell of a pane's table
  ToPict& Pane;
  int Item = -1;  // of all items, not of the page
  int Block = -1, Row = -1;
  int Column = -1;  // of the table's columns
};

struct PaneEvent : TrCellTextEvent {
  enum Kind {
    OnBeforePaint,
    OnBackground,   // the pane is filled with its colour
    OnDrawContent,  // draw now
    OnAfterDraw,
    OnAfterPaint,
    OnCellText,  // fill Info for the cell; "OwnerDraw": it is drawn
    OnCellsDrawn,
    OnCellMouseDown,
    OnCellMouseMove,  // with a button down
    OnCellMouseUp,
    OnCurrentChanged,  // Position: on the page
    OnScrolled,
    OnClick,
    OnDblClick,
    OnMouseDown,
    OnMouseMove,
    OnMouseUp,
    OnMouseEnter,
    OnMouseLeave,
    OnResize,
    kRelayed,  // those above reach the handler of a layout

    OnBeforeCells = kRelayed,
    OnCoordChanged,  // another world rectangle
    OnGraphHit,      // Graph: the object under the mouse
    OnGraphDblClick,
    OnGraphMouseDown,
    OnGraphMouseMove,
    OnGraphMouseUp,
    OnSelectedGraphChanged,
    kCount
  };
  Kind kind;
  int PaneIndex = -1;  // the pane's tag
  int Position = -1;
  ui::Mouse Mouse{};
  ToGraph* Graph = nullptr;
  TrTextRectInfo* Info = nullptr;
};
