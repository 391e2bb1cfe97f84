#pragma once
// The layout of the technical chart: a title line and up to fifteen panes that show the same bars, with one cursor.
// Commands only mark and invalidate; a pane computes when its numbers are read, so a held key costs one paint.
#include <memory>

#include "screens/base/ToLO.h"
#include "screens/chart/ChartWindow.h"
#include "screens/chart/mode_files.h"
#include "screens/chart/panes/chart_cells.h"
#include "screens/chart/series/SeriesStore.h"

class ChartPane;
class DrawingTools;

class Tlo0108 : public ToLO {
 public:
  explicit Tlo0108(TfrmFunc& screen);
  ~Tlo0108() override;

  // The framework's panes are the elements: title line, corner, then chart, scale and value window of each chart pane.
  int GetPaneCount() const override;
  TarDIMRC GetLayoutTable() const override;
  void ArrangePanes() override;
  ToPict* GetProgressPane() override { return nullptr; }

  // ---- The chart's panes
  void SetPanes(int arrangement, const PaneRecords& records);  // the screen then gives them their securities
  PaneRecords Records() const;
  int ChartCount() const { return static_cast<int>(panes_.size()); }
  const std::vector<std::unique_ptr<ChartPane>>& Panes() const { return panes_; }
  ChartPane& Pane(int index) const { return *panes_.at(index); }
  ChartPane& Active() const { return Pane(active_chart_); }
  void SetActiveChart(int index);  // it runs around; nothing while something is being marked
  TArrayOfString Codes() const;    // of the panes, each once
  // The active pane's lines that are drawn, with a chart type in that range.
  std::vector<int> GetVisibleLineIndexes(int lowest_type, int highest_type) const;

  // ---- After a change, from the largest to the smallest
  void ResetAllPanes();                         // records, styles, formulas or data: nothing is kept
  void PanesChanged();                          // some have another indicator, period or security
  void ReloadSeries(const std::string& code);   // its lines are computed anew; "": those of all
  void CutPanes(const std::string& code = {});  // other bars are in view, or the store was told of a tick
  void RepaintPanes();                          // an option has changed

  // ---- The bars in view and the cursor
  const ChartWindow& Window() const { return window_; }
  void Show(ChartWindow next);
  float CursorPrice();               // that of the cursor's bar, until another is set; kNoValue: there is none yet
  void SetCursorPrice(float price);  // it holds until the cursor moves; kNoValue: that of the bar again
  void StepCursorPrice(int steps);
  void UpdateCursor();  // cross-hair, value windows and rubber band, after a change of the pointer's mode

  bool PriceLineOption() const { return price_line_; }  // the upright line of the cross-hair
  void SetPriceLineOption(bool on);
  ValueMode ValueWindowMode() const;
  void SetValueWindowMode(int mode);  // it runs around, and is kept in the child's record

  SeriesStore Store;
  DrawingTools& Tools() const { return *tools_; }
  float CaptionSize() const { return caption_size_; }  // in cells

 private:
  void MeasureWindow();
  void PlaceValueWindows();

  int arrangement_ = 0, active_chart_ = 0;
  std::vector<std::unique_ptr<ChartPane>> panes_;
  std::unique_ptr<DrawingTools> tools_;
  ChartWindow window_;
  float cursor_price_ = kNoValue, caption_size_ = 1;
  bool price_follows_bar_ = true, price_line_ = true;
};
