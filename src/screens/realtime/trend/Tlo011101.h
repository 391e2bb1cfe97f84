#pragma once
// The panes of the trend screen. Each mode has a table of its own; a pane is known by what it shows.
#include "screens/realtime/base/TfrmFunc0110.h"
#include "screens/realtime/trend/TrendMode.h"

enum class TrendSection {
  Base,   // it has a role, and the base draws it
  Label,  // the security's id, or the page of the tick list
  Title,
  Readout,
  Quote,
  Book,
  Trades,
  Description,
  Settlement,
  PriceAxis,
  VolumeAxis,
  TimeAxis,
  PriceChart,
  VolumeChart,
  PressureChart,
  PressureReadout,
};
constexpr bool IsChart(TrendSection section) {  // these have the cursor's line
  using enum TrendSection;
  return section == PriceChart || section == VolumeChart || section == PressureChart;
}

class Tlo011101 : public TLo0110 {
 public:
  explicit Tlo011101(TfrmFunc& screen);
  void ArrangeFor(TrendMode mode);  // nothing when its panes are there
  TrendSection SectionOf(int pane) const;
  ToPict* Find(TrendSection section);  // null: this mode has none
  void Refresh(std::initializer_list<TrendSection> sections);

  ui::Size GetGridSize() const override { return {36, 31}; }
  std::span<const PaneRow> Panes() const override { return rows_; }
  void SetTableBorders() override;

 private:
  void TakeTable(TrendMode mode);
  TrendMode mode_;
  std::vector<PaneRow> rows_;
  std::vector<TrendSection> sections_;  // one for each row
};
