#pragma once
// One pane of the technical chart: its record, its numbers, and the three elements that show them. To the drawings on
// it, it is their environment.
#include "application/requests.h"
#include "chart/drawings/TGenericGraphEnv.h"
#include "chart/panes/ToPict.h"
#include "screens/chart/drawing/PaneDrawings.h"
#include "screens/chart/drawing/text_marks.h"
#include "screens/chart/panes/chart_cells.h"
#include "screens/chart/panes/pane_range.h"

class Tlo0108;

class ChartPane : public TGenericGraphEnv {
 public:
  ChartPane(Tlo0108& layout, int index, const TrDispInfo& record);
  ~ChartPane() override;

  const int Index;
  ToPict &Chart, &Scale, &Values;
  TrDispInfo Record;  // who changes it tells the layout

  std::string Code() const;
  void SetSecurity(const std::string& code);      // with its name and kind
  void LoadIndicator(int period, int indicator);  // as the user has saved it; security and broker stay

  // ---- What has changed, from the largest to the smallest. Only the first one reads anything.
  void RecordChanged();
  void DataChanged();  // notes and drawing files are looked at again
  void NeedsCalculation();
  void NeedsRange();
  bool IsReady() const { return !Record.NeedsCalculation && has_range_; }

  // ---- These bring up to date what they need
  const PaneSlots& Slots();
  BarInView CursorBar();
  const TArrayOfSingle& Dates() const;  // of all bars of its security
  int PriceToY(float price);
  float YToPrice(int y);
  float StepPrice(float price, int steps);  // those of the security's prices, on other values pixels
  PaneDrawings& Drawings();
  PaneSlots SlotsBetween(int newer, int older);  // element 0 is bar `newer`; also of bars out of view

  const PaneLook& Look() const { return look_; }
  std::array<int, 2> ReferenceSlots() const { return look_.GetReferenceSeries(Record); }
  std::string_view Refusal() const;  // why the indicator is not offered here; "": it is
  bool DrawsLine(int item) const;
  bool IsLogScale() const;
  int BarToX(int bar) const;
  int ValueRows() const;
  void TellOwnTime();  // in the value window, when its bar under the cursor is of another time than the active pane's

  void ShowActive(bool active);
  void PlacePriceLine();
  void SizeValueWindow();

  int XToBar(int x) const override;
  int GetBarWidth() const override;
  int GetLeftPosition() const override;
  int GetShownCount() const override;
  int GetFirstIndex() const override;
  const TrDispInfo* GetPaneParams() const override { return &Record; }
  bool GetScaleMode() const override;
  TGxSTKPRC::Grid GetPriceGrid() const override;
  std::span<const TArrayOfSingle> GetPaneData() const override { return slots_; }  // as last read
  std::optional<int> FindBar(PackedDateTime when) const override;
  PackedDateTime DateOfBar(int position) const override;
  bool CalcSeries(TArrayOfSingle& series, const TrCalcParam& request) const override;

 private:
  bool CalculateWithNotice(int item, const std::function<void()>& work);  // false: it went without
  RangeInput Input();
  void Measure();
  void DrawPane();
  void DrawDistribution();
  void DrawScale();
  std::string CursorTime() const;  // "": it has no bar there
  int ValueLines() const;
  TArrayOfSingle ValueColumns() const;
  void DrawValueWindow();
  void FillValueCell(const TrCellTextEvent& cell, TrTextRectInfo& info);

  Tlo0108& layout_;
  PaneLook look_;
  PaneSlots slots_;
  bool has_range_ = false;
  ItemSet quick_lines_{};
  PaneDrawings drawings_;
  TextMarks marks_;
  struct Distribution {  // the last one drawn
    TrDateW first = 0, last = 0;
    PriceVolume traded = {};
  };
  std::optional<Distribution> distribution_;
  std::string own_time_;  // a row above the values; "": none
};

void FillCell(TrTextRectInfo& info, const ChartCell& cell);
