#pragma once
// The title line of the technical chart and the picture beside it. The chart's panes answer their events themselves.
#include "screens/base/ToLEH.h"

class Tleh0108 : public ToLEH {
 public:
  using ToLEH::ToLEH;
  void DrawPane0(ToPict& pane) override;
  void CellTextPane0(const TrCellTextEvent& cell, TrTextRectInfo& info) override;
  void DrawPane1(ToPict& pane) override { DrawPanePicture(pane); }
  void DrawPane2(ToPict&) override {}  // here these two are the first chart and its value window
  void CellTextPane4(const TrCellTextEvent&, TrTextRectInfo&) override {}
};
