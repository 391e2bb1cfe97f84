#include "screens/realtime/trend/Tlo011101.h"

#include <algorithm>

namespace {

using enum TrendSection;
constexpr TQDBorder::Style kFramed = TQDBorder::Single, kBare = TQDBorder::None;

struct Row {
  TrendSection section;
  PaneRow pane;
};
constexpr Row Own(TrendSection section, TrDIMRC place, TQDBorder::Style frame = kFramed) {
  return {section, {place, PaneRole::Own, frame, ui::kBlack, section == Description}};
}

// clang-format off
constexpr Row kStatusLine[] = {
    {Base, {{0, 30, 3, 1, 3, 1}, PaneRole::Connection, kFramed, kBarColor}},
    {Base, {{3, 30, 4, 1, 4, 1}, PaneRole::Clock, kFramed, kBarColor}},
    {Base, {{7, 30, 23, 1, 23, 1}, PaneRole::Information, kFramed, kBarColor}},
    {Label, {{30, 30, 3, 1, 3, 1}, PaneRole::Own, kFramed, kBarColor}},
    {Base, {{33, 30, 3, 1, 3, 1}, PaneRole::Picture}}};
constexpr Row kStock[] = {
    Own(Readout, {25, 0, 11, 3, 11, 2}, kBare),
    Own(Quote, {25, 3, 11, 8, 12, 7}),
    Own(Trades, {25, 11, 11, 9, 13, 8}),
    Own(Book, {25, 20, 11, 5, 13, 5}),
    Own(PriceAxis, {0, 0, 2, 19, 3, 19}, kBare),
    Own(VolumeAxis, {0, 19, 2, 6, 3, 6}, kBare),
    Own(PriceChart, {2, 0, 23, 19, 23, 19}),
    Own(VolumeChart, {2, 19, 23, 6, 23, 6}),
    Own(Description, {0, 25, 36, 1, 36, 1}),
    {Base, {{0, 26, 36, 4, 42, 4}, PaneRole::IndexHeader, kBare}}};
constexpr Row kContractAlone[] = {
    Own(PriceChart, {0, 0, 33.5, 20, 33, 20}),
    Own(PriceAxis, {33.5, 0, 2.5, 20, 3, 10})};
constexpr Row kContractWithPressure[] = {
    Own(PriceChart, {0, 0, 33.5, 10, 33, 10}),
    Own(PriceAxis, {33.5, 0, 2.5, 10, 3, 9}),
    Own(PressureChart, {0, 10, 33.5, 10, 33, 10}),
    Own(PressureReadout, {33.5, 10, 2.5, 10, 4, 12})};
constexpr Row kBelowContract[] = {
    Own(TimeAxis, {0, 20, 33.5, 0.9f, 33, 1}),
    Own(Readout, {0, 20.9f, 31, 1.3f, 31, 1}, kBare),
    Own(Quote, {0, 22.2f, 31, 7.8f, 33, 7}, kBare),
    Own(Trades, {31, 20.9f, 5, 9.1f, 7, 9}),
    Own(Settlement, {33.5, 18.9f, 2.5, 2, 4, 2})};
constexpr Row kIndex[] = {
    Own(Title, {0, 0, 8, 1.5, 8, 1}, kBare),
    Own(Readout, {8, 0, 28, 1.5, 28, 1}, kBare),
    Own(PriceAxis, {0, 1.5, 2, 23.6f, 3, 22}),
    Own(PriceChart, {2, 1.5, 23, 23.6f, 25, 30}),
    Own(TimeAxis, {2, 25.1f, 23, 0.9f, 25, 1}, kBare),
    Own(Quote, {25, 1.5, 11, 5, 14, 4}),
    Own(Trades, {25, 6.5, 11, 19.5, 14, 20}),
    {Base, {{0, 26, 36, 4, 42, 4}, PaneRole::IndexHeader}}};
constexpr Row kTickList[] = {
    Own(Quote, {0, 0, 36, 2, 40, 1}),
    Own(Trades, {0, 2, 36, 28, 48, 25})};
// clang-format on

std::vector<std::span<const Row>> TablesOf(TrendMode mode) {
  switch (mode.kind) {
    case TrendMode::kStock:
      return {kStatusLine, kStock};
    case TrendMode::kContract:
      if (mode.HasPressure()) return {kStatusLine, kContractWithPressure, kBelowContract};
      return {kStatusLine, kContractAlone, kBelowContract};
    case TrendMode::kIndex:
      return {kStatusLine, kIndex};
    case TrendMode::kTickList:
      break;
  }
  return {kStatusLine, kTickList};
}

}  // namespace

Tlo011101::Tlo011101(TfrmFunc& screen) : TLo0110(screen) { TakeTable({}); }

void Tlo011101::TakeTable(TrendMode mode) {
  mode_ = mode;
  rows_.clear();
  sections_.clear();
  for (const std::span<const Row> table : TablesOf(mode))
    for (const Row& row : table) rows_.push_back(row.pane), sections_.push_back(row.section);
}

void Tlo011101::ArrangeFor(TrendMode mode) {
  if (mode.kind == mode_.kind && mode.HasPressure() == mode_.HasPressure()) return;
  TakeTable(mode);
  ArrangePanes();
}

TrendSection Tlo011101::SectionOf(int pane) const {
  return pane >= 0 && pane < std::ssize(sections_) ? sections_[static_cast<std::size_t>(pane)] : Base;
}

ToPict* Tlo011101::Find(TrendSection section) {
  return GetPane(static_cast<int>(std::ranges::find(sections_, section) - sections_.begin()));
}

void Tlo011101::Refresh(std::initializer_list<TrendSection> sections) {
  for (const TrendSection section : sections)
    if (ToPict* const pane = Find(section)) pane->Invalidate();
}

void Tlo011101::SetTableBorders() {
  constexpr int kLowestWithGap = 18;  // pixels; a lower line of text needs all of them
  TLo0110::SetTableBorders();
  for (int i = 0; i < GetPaneCount(); ++i) {
    ToPict& pane = *GetPane(i);
    const ui::Rect r = pane.Bounds();
    const int gap = r.Height() >= kLowestWithGap ? 1 : 0;
    if (r.Width() > 2) pane.SetBounds({r.left + 1, r.top + gap, r.right - 1, r.bottom - gap});
    pane.VertLine.SetVisible(IsChart(SectionOf(i)));
  }
  if (ToPict* const corner = Find(Settlement)) corner->BringToFront();  // it lies over the foot of the axis
}
