#pragma once
// A pane: the drawing surface of every screen. It draws nothing of its own but its frame and the cross-hair; it paints
// in stages and hands its canvas to whoever listens (PaneEvent).
#include <array>
#include <functional>
#include <string>

#include "chart/drawings/CoveringLabels.h"
#include "chart/drawings/TolGraph.h"
#include "chart/panes/PaneEvent.h"
#include "chart/panes/TQDBorder.h"
#include "chart/panes/TQDCoord.h"
#include "chart/panes/TQDGrid.h"
#include "chart/panes/TQDIndicator.h"
#include "chart/panes/TQDLine.h"
#include "chart/panes/TQDTabular.h"
#include "toolkit/DrawingControl.h"

class ToPict : public ui::DrawingControl {
 public:
  explicit ToPict(ui::Component* owner, std::string name = {});
  ~ToPict() override;

  int UserValue = -1;    // the screens' own, as are the next four
  int CreatedWidth = 0;  // the width when it was made, then what the screen last saw
  std::array<int, 4> UserInts{};
  bool UserFlag = false;
  TTextRectInfos TextRects;
  ui::Rect Covered;  // by another pane that lies over this one

  TQDBorder Border{*this};
  TQDGrid Grid{*this};
  TQDVertLine VertLine{*this};
  TQDHorzLine HorzLine{*this};
  TQDIndicator Marker{*this};
  TQDCoord Coord{*this};
  TQDTabular Tabular{*this};
  CoveringLabels Labels;          // of the drawings
  TolGraph Graphs{*this};         // the user's: painted first, found by the mouse
  TolGraph OverlayGraphs{*this};  // painted above them, never found

  std::array<std::function<void(PaneEvent&)>, PaneEvent::kCount> events;
  std::function<void(PaneEvent&)> relay;  // the layout's: gets all of them
  void Fire(PaneEvent event);             // PaneIndex is filled in
  void Fire(PaneEvent::Kind kind, const ui::Mouse& mouse = {}, ToGraph* graph = nullptr);

  bool Painting() const { return painting_; }
  bool GraphsShown() const { return graphs_shown_; }  // false from a paint's start until it comes to them
  virtual void SetCrossX(double x);                   // a world value
  ToGraph* SelectedGraph() const { return selected_; }
  void SetSelectedGraph(ToGraph* graph);  // null: none
  bool HitTestGraphs(int x, int y);       // takes the selection away, then tells which object is there

  // Above 0: so many cells; else that many pixels below the height of a cell.
  void SetCanvasFontHeight(float factor);
  void FitTextRect(int margin, TrTextRectInfo& info);  // font and rectangle for a text with room around it
  TrTextRectInfo MakePaneTextRectInfo(const ui::Rect& rect, std::string text, ui::Color font_color) const;
  void ClearArea(const ui::Rect& area);  // to the pane's colour
  void ClearGrid() { ClearArea(Grid.GetRect()); }
  int GetCellAt(int x, int y, int& block, int& row) const;  // the item, -1: none
  int GetTabularCellAtCursor() const;                       // the column of the first line, -1: none

  void Click() override;

 protected:
  void Paint() override;
  virtual void DrawContent();
  void MouseDown(const ui::Mouse& m) override;
  void MouseMove(const ui::Mouse& m) override;
  void MouseUp(const ui::Mouse& m) override;
  void MouseEnter() override;
  void MouseLeave() override;
  void DblClick() override;
  void Resize() override;

 private:
  friend class TolGraph;
  using DrawingControl::OnPaint;  // a pane paints in stages: see `events`
  void FireAtCell(PaneEvent::Kind kind, const ui::Mouse& m);
  bool FireAtGraph(PaneEvent::Kind kind, const ui::Mouse& m);  // false: there is none
  ToGraph* selected_ = nullptr;
  ToGraph* hit_ = nullptr;
  bool painting_ = false, graphs_shown_ = true;
  // The press that is held chooses items. The second of a double click does not: another item may stand there by now.
  bool choosing_ = false;
};
