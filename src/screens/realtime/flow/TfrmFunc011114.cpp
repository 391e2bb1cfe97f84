#include "screens/realtime/flow/TfrmFunc011114.h"

#include <algorithm>
#include <cmath>

#include "foundation/text/utility_text.h"
#include "foundation/values/utility_series.h"
#include "screens/realtime/flow/flow_series.h"

using namespace flow;

namespace {

constexpr const Axis& kAxis = kFiveMinutes;

struct Group {  // a read-out and a chart
  Statistic statistics[3];
  const char* captions[3];
  int format;
};
constexpr Group kGroups[] = {
    {{kBidLotsAdded, kAskLotsAdded, kTradedLotsOfBar}, {"買進", "賣出", "成交"}, kNoDecimals},
    {{kBidOrdersAdded, kAskOrdersAdded, kTradesAdded}, {"買進", "賣出", "成交"}, kNoDecimals},
    {{kLotsPerAddedBid, kLotsPerAddedAsk, kLotsPerAddedTrade}, {"買進", "賣出", "成交"}, kTwoDecimals},
    {{kBuyingPressure, kSellingPressure, kPressureBalance}, {"買盤", "賣盤", "差"}, kNoDecimals}};
constexpr std::size_t kPressureGroup = 3;

enum Pane { kIndexReadOut = 2 * std::size(kGroups), kIndexChart, kTimeLabels, kLeftLabels, kRightLabels };

void DrawRoots(ToPict& pane, TArraysOfSingle series, float low, float high) {
  pane.Coord.SetWorldRect(0, 0, kAxis.extent, std::sqrt(high - low));
  for (std::size_t i = 0; i < series.size(); ++i) {
    for (float& value : series[i]) value = HasValue(value) && value > low ? std::sqrt(value - low) : 0;
    DrawSeriesLine(pane, series[i], 0, kBidAskTradeColors[i]);
  }
}

void DrawPressure(ToPict& pane, const TArraysOfSingle& series, float low, float high) {
  TQDCoord& world = pane.Coord;
  world.SetWorldRect(0, 0, kAxis.extent, high - low);
  const double step = world.XPixelsToUnits(2);
  for (int bar = 1; bar < std::ssize(series[2]); ++bar)
    if (const float balance = ValueAt(series[2], bar); HasValue(balance))
      world.FillRectWorld(TGxU::PickBySign({ui::kRed, ui::kBlue, ui::kLime}, balance), 1, bar - 1 + 2 * step, 0,
                          bar + step, std::min(std::fabs(balance) / 2, high - low));
  world.SetWorldRect(0, low, kAxis.extent, high);
  for (const std::size_t side : {0, 1}) DrawSeriesLine(pane, series[side], 0, kBidAskTradeColors[side]);
}

class Tleh011114 : public TlehFlowCharts {
 public:
  explicit Tleh011114(TfrmFuncFlow& screen) : TlehFlowCharts(screen, kAxis) {}

  void LoadStatistics() override {
    for (std::size_t group = 0; group < series_.size(); ++group)
      series_[group] = LoadSeries(market_, kAxis, kGroups[group].statistics);
  }

  void handler_DrawPicture(PaneEvent& event) override {
    ToPict& pane = event.Pane;
    switch (const int index = event.PaneIndex) {
      case kIndexReadOut:
        return ReadOut().AddIndex(index_, kAxis, Cursor()).Draw(pane);
      case kIndexChart:
        kAxis.DrawGrid(pane);
        return DrawIndexDay(pane, market_, kAxis, index_, IndexStyle::WithTurnover);
      case kTimeLabels:
        return kAxis.DrawLabels(pane);
      case kLeftLabels:
        DrawSideLabel(pane, 1, {"張", "數"});
        DrawSideLabel(pane, 11, {"筆", "數"});
        return DrawSideLabel(pane, 21, {"張", "/", "筆"});
      case kRightLabels:
        DrawSideLabel(pane, 1, {"買", "賣", "盤", "強", "度"});
        return DrawSideLabel(pane, 11, {market_.otc ? "櫃" : "加", market_.otc ? "檯" : "權", "指", "數"});
      default:
        if (index > kRightLabels) return TlehWithCursor::handler_DrawPicture(event);
        const auto group = static_cast<std::size_t>(index / 2);
        index % 2 ? DrawFlowPane(pane, group) : DrawGroupHeader(pane, group);
    }
  }

 private:
  void DrawGroupHeader(ToPict& pane, std::size_t group) {
    ReadOut line;
    for (std::size_t i = 0; i < series_[group].size(); ++i) {
      const float value = ValueAt(series_[group][i], Cursor());
      const bool by_sign = kGroups[group].statistics[i] == kPressureBalance;
      line.Add(2, kGroups[group].captions[i])
          .Add(4.25, TGxU::FormatByCode(kGroups[group].format, value),
               by_sign ? TGxU::ColorOfChange(value) : kBidAskTradeColors[i]);
    }
    line.Draw(pane);
  }

  void DrawFlowPane(ToPict& pane, std::size_t group) {
    kAxis.DrawGrid(pane);
    const TArraysOfSingle& series = series_[group];
    if (series.empty() || std::ranges::any_of(series, [](const auto& one) { return one.size() < 2; })) return;
    const auto range = TGxU::MinMaxOfArrays({series[0], series[1], series[2]}, true, 1, -1);
    if (!range || range->max <= 0) return;
    const float low = std::max(0.0f, range->min);
    group == kPressureGroup ? DrawPressure(pane, series, low, range->max) : DrawRoots(pane, series, low, range->max);
  }

  void DrawSideLabel(ToPict& pane, float top, std::initializer_list<const char*> characters) {
    constexpr ui::Color kBack = 0x00007F;
    Cells cells;
    for (const char* character : characters)
      cells.push_back({0, top++ + 0.1f, 1, character, IndexColor(market_), kBack, Cell::kCentre});
    DrawCells(pane, cells);
  }

  std::array<TArraysOfSingle, std::size(kGroups)> series_;
};

}  // namespace

ToLO* TfrmFunc011114::CreateLO() {
  constexpr auto kNoFrame = TQDBorder::None;
  std::vector<PaneRow> panes;
  const auto add_chart = [&](float left, float top, float height, float rows) {
    panes.push_back({{left, top, 20, 1, 20, 1}, PaneRole::ReadOut, kNoFrame});
    panes.push_back({{left, top + 1, 20, height, 20, rows}, PaneRole::Chart});
  };
  for (const float top : {0.0f, 10.0f, 20.0f}) add_chart(0, top, 9, 9);
  add_chart(21, 0, 9, 9);
  add_chart(21, 10, 18.3f, 20);
  panes.push_back({{21, 29.3f, 20, 0.7f, 25, 1}, PaneRole::Own, kNoFrame});
  for (const float left : {20.0f, 41.0f}) panes.push_back({{left, 0, 1, 30, 1, 30}, PaneRole::Own, kNoFrame});
  return ui::New<TloWithStatusLine>(*this, ui::Size{42, 31}, std::move(panes));
}

std::unique_ptr<ToLEH> TfrmFunc011114::CreateLEH() { return std::make_unique<Tleh011114>(*this); }
