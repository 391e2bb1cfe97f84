#include "screens/realtime/flow/TfrmFunc011124.h"

#include <algorithm>

#include "foundation/text/utility_text.h"
#include "foundation/values/utility_series.h"
#include "screens/realtime/flow/flow_series.h"

using namespace flow;

namespace {

constexpr const Axis& kAxis = kOneMinute;

constexpr Statistic kAverages[] = {kLotsPerAddedBid, kLotsPerAddedAsk, kLotsPerAddedTrade};
constexpr const char* kAverageCaptions[] = {"委買均張", "委賣均張", "成交均張"};

constexpr Statistic kBalances[] = {kOrdersBalance, kLotsBalance, kAddedOrdersBalance, kAddedLotsBalance};
constexpr const char* kBalanceCaptions[] = {"委買賣筆差", "委買賣張差", "單買賣筆差", "單買賣張差"};
constexpr ui::Color kBalanceColors[] = {0xC080FF, 0x80FF80, 0xFFFF80, 0x80FFFF};

enum Pane {
  kIndexReadOut,
  kIndexChart,
  kAveragesReadOut,
  kAveragesChart,
  kFirstBalance,  // a read-out and a chart for each
  kLeftTimes = kFirstBalance + 2 * std::size(kBalances),
  kRightTimes
};

class Tleh011124 : public TlehFlowCharts {
 public:
  explicit Tleh011124(TfrmFuncFlow& screen) : TlehFlowCharts(screen, kAxis) {}

  void LoadStatistics() override {
    averages_ = LoadSeries(market_, kAxis, kAverages);
    balances_ = LoadSeries(market_, kAxis, kBalances);
  }

  void handler_DrawPicture(PaneEvent& event) override {
    ToPict& pane = event.Pane;
    switch (const int index = event.PaneIndex) {
      case kIndexReadOut:
        return ReadOut().Add(4, market_.index_name, IndexColor(market_)).AddIndex(index_, kAxis, Cursor()).Draw(pane);
      case kIndexChart:
        kAxis.DrawGrid(pane);
        return DrawIndexDay(pane, market_, kAxis, index_, IndexStyle::WithTurnover);
      case kAveragesReadOut:
        return DrawAveragesHeader(pane);
      case kAveragesChart:
        return DrawAverages(pane);
      case kLeftTimes:
      case kRightTimes:
        return kAxis.DrawLabels(pane);
      default:
        if (index > kRightTimes) return TlehWithCursor::handler_DrawPicture(event);
        const auto balance = static_cast<std::size_t>((index - kFirstBalance) / 2);
        index % 2 ? DrawDiffPane(pane, balance) : DrawDiffHeader(pane, balance);
    }
  }

 private:
  void DrawAveragesHeader(ToPict& pane) {
    ReadOut line;
    for (std::size_t i = 0; i < averages_.size(); ++i)
      line.Add(4, kAverageCaptions[i])
          .Add(3.5, TGxU::FormatByCode(kTwoDecimals, ValueAt(averages_[i], Cursor())), kBidAskTradeColors[i]);
    line.Draw(pane);
  }

  void DrawAverages(ToPict& pane) {
    kAxis.DrawGrid(pane);
    if (std::ranges::any_of(averages_, [](const auto& one) { return one.size() < 2; })) return;
    const auto range = TGxU::MinMaxOfArrays({averages_[0], averages_[1], averages_[2]}, true, 1, -1);
    if (!range || range->max <= 0) return;
    const float bottom = std::max(0.0f, range->max - (range->max - range->min) / 0.99f);
    pane.Coord.SetWorldRect(0, bottom, kAxis.extent, range->max);
    for (std::size_t i = 0; i < averages_.size(); ++i) DrawSeriesLine(pane, averages_[i], 1, kBidAskTradeColors[i]);
  }

  void DrawDiffHeader(ToPict& pane, std::size_t balance) {
    const float value = ValueAt(balances_[balance], Cursor());
    ReadOut()
        .Add(5, kBalanceCaptions[balance])
        .Add(1, SignText(value), TGxU::ColorOfChange(value), Cell::kRight)
        .Add(17, TGxU::FormatByCode(kNoDecimals, Magnitude(value)), TGxU::ColorOfChange(value))
        .Draw(pane);
  }

  void DrawDiffPane(ToPict& pane, std::size_t balance) {
    kAxis.DrawGrid(pane);
    const TArrayOfSingle& series = balances_[balance];
    const auto range = series.size() < 2 ? std::nullopt : TGxU::MinMaxOfArrays({series}, true, 1, -1);
    if (!range) return;
    float top = std::max(0.0f, range->max), bottom = std::min(0.0f, range->min);
    if (!TGxU::AddRangeMargins(top, bottom, 0.05, 0.05)) return;
    pane.Coord.SetWorldRect(0, bottom, kAxis.extent, top);
    pane.Coord.SetPen(ui::kWhite, 1, ui::PenStyle::Solid, ui::Mode::Copy);
    pane.Coord.DrawLine(0, 0, kAxis.extent, 0);
    DrawSeriesLine(pane, series, 1, kBalanceColors[balance]);
  }

  TArraysOfSingle averages_ = TArraysOfSingle(std::size(kAverages));
  TArraysOfSingle balances_ = TArraysOfSingle(std::size(kBalances));
};

}  // namespace

ToLO* TfrmFunc011124::CreateLO() {
  std::vector<PaneRow> panes;
  const auto add_chart = [&](float left, float top, float height) {
    panes.push_back({{left, top, 18, 1, 18, 1}, PaneRole::ReadOut});
    panes.push_back({{left, top + 1, 18, height, 18, height}, PaneRole::Chart});
  };
  add_chart(0, 0, 17);
  add_chart(0, 18, 9);
  for (const float top : {0.0f, 7.0f, 14.0f, 21.0f}) add_chart(18, top, 6);
  for (const float left : {0.0f, 18.0f}) panes.push_back({{left, 28, 18, 1, 30, 1}, PaneRole::Own, TQDBorder::None});
  return ui::New<TloWithStatusLine>(*this, ui::Size{36, 30}, std::move(panes));
}

std::unique_ptr<ToLEH> TfrmFunc011124::CreateLEH() { return std::make_unique<Tleh011124>(*this); }
