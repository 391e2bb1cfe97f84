#include "screens/realtime/flow/TfrmFunc011116.h"

#include <algorithm>
#include <cmath>

#include "foundation/text/utility_text.h"
#include "foundation/values/utility_series.h"
#include "screens/base/cells/cell_text.h"
#include "screens/realtime/base/minute_chart.h"
#include "screens/realtime/flow/flow_series.h"
#include "toolkit/services/TGxSCR.h"

using namespace flow;

namespace {

constexpr const Axis& kAxis = kOneMinute;
constexpr int kPageRows = 5;
enum Pane : std::size_t { kCaptions, kPage, kLatest, kLeftPanel, kChart, kTimeLabels, kRightPanel };

constexpr Statistic kStatistics[] = {kBidLotsAdded,      kAskLotsAdded, kLotsPerAddedBid, kLotsPerAddedAsk,
                                     kLotsPerAddedTrade, kBidLots,      kAskLots,         kImbalance,
                                     kBidShare,          kAskShare};

// The side panels keep their width in pixels.
class Tlo011116 : public TloWithStatusLine {
 public:
  explicit Tlo011116(TfrmFunc& screen) : TloWithStatusLine(screen, {40, 27}, OwnPanes(4)) {}

  void ArrangePanes() override {
    constexpr float kWidest = 13;
    const int screen = TGxSCR::ScreenWidth(), pixels = screen >= 1920 ? 140 : screen >= 1024 ? 100 : screen / 12;
    if (const float column = static_cast<float>(ClientRect().Width()) / 40; column > 1)
      std::ranges::copy(OwnPanes(std::min(kWidest, static_cast<float>(pixels) / column)), panes_.begin());
    TloWithStatusLine::ArrangePanes();
  }

 private:
  static std::vector<PaneRow> OwnPanes(float side) {
    constexpr auto kNoFrame = TQDBorder::None;
    std::vector<PaneRow> panes = StatsTable::Panes(1, kPageRows);
    panes.insert(panes.end(), {{{0, 13, side, 12.4f, 4, 11}, PaneRole::ReadOut, kNoFrame},
                               {{side, 13, 40 - 2 * side, 12.4f, 32, 13}, PaneRole::Chart},
                               {{side, 25.4f, 40 - 2 * side, 0.6f, 32, 1}, PaneRole::Own, kNoFrame},
                               {{40 - side, 13, side, 12.4f, 4, 10}, PaneRole::ReadOut, kNoFrame}});
    return panes;
  }
};

// On a scale of square roots, the shorter bar before the taller one. White: more was cancelled than ordered.
void DrawBarsPair(ToPict& pane, const TArrayOfSingle& bids, const TArrayOfSingle& asks) {
  constexpr ui::Color kAskColor = kAzure;
  const int minutes = static_cast<int>(std::min(bids.size(), asks.size()));
  auto range = minutes < 2 ? std::nullopt : TGxU::MinMaxOfArrays({bids, asks}, true, 1, -1);
  if (!range || !TGxU::AddRangeMargins(range->max, range->min, 0.05, 0) || range->max <= 0) return;
  const float top = std::sqrt(range->max), middle = top / 2;
  pane.Coord.SetWorldRect(0, 0, kAxis.extent, top);
  DrawLevelLines(pane, {&middle, 1}, ui::kSilver);

  const WorldMap map = pane.Coord.Map();
  for (int minute = 0; minute < minutes; ++minute) {
    const int right = map.XToPixel(minute) + 1;
    const int left = map.XScale() >= 2 ? std::min(right - 1, map.XToPixel(minute - 1) + 2) : right - 1;
    const auto bar = [&](float lots, ui::Color color) {
      if (lots == 0) return;
      pane.canvas.brush = {lots < 0 ? ui::kWhite : color};
      pane.canvas.FillRect({left, map.YToPixel(std::min(top, std::sqrt(std::fabs(lots)))), right, map.YToPixel(0) + 1});
    };
    const float bid = HasValue(ValueAt(bids, minute)) ? ValueAt(bids, minute) : 0;
    const float ask = HasValue(ValueAt(asks, minute)) ? ValueAt(asks, minute) : 0;
    if (std::fabs(bid) > std::fabs(ask))
      bar(bid, ui::kRed), bar(ask, kAskColor);
    else
      bar(ask, kAskColor), bar(bid, ui::kRed);
  }
}

struct Panel {  // four cells wide
  float font_factor;
  Cells cells = {};

  void Centre(float top, std::string text, ui::Color font = ui::kYellow, float left = 0, float width = 4) {
    cells.push_back({left, top, width, std::move(text), font, {}, Cell::kCentre, font_factor});
  }
  void Signed(float top, float value, ui::Color font) {
    cells.push_back({0.2f, top, 1, SignText(value), font, {}, Cell::kRight, font_factor});
    cells.push_back(
        {1.2f, top, 2.7f, TGxU::FloatToText(2, false, Magnitude(value)), font, {}, Cell::kLeft, font_factor});
  }
};

class Tleh011116 : public TlehFlowCharts {
 public:
  explicit Tleh011116(TfrmFunc011116& screen) : TlehFlowCharts(screen, kAxis), table_(screen.Table()) {}

  void LoadStatistics() override { series_ = LoadSeries(market_, kAxis, kStatistics); }

  void DrawPane0(ToPict& pane) override { DrawCells(pane, table_.CaptionCells()); }
  void DrawPane1(ToPict& pane) override { table_.DrawPage(pane); }
  void DrawPane2(ToPict& pane) override { DrawCells(pane, table_.LatestCells()); }

  void DrawPane3(ToPict& pane) override {
    Panel panel{0.93f};
    panel.Centre(0, "買增均張", ui::kRed);
    panel.Signed(1, Now(kLotsPerAddedBid), ui::kRed);
    panel.Centre(2, "賣增均張", ui::kAqua);
    panel.Signed(3, Now(kLotsPerAddedAsk), ui::kAqua);
    panel.Centre(4, "成增均張");
    panel.Signed(5, Now(kLotsPerAddedTrade), ui::kYellow);
    panel.Centre(6, "委買賣氣");
    panel.Centre(7, TGxU::FloatToText(0, false, Magnitude(Now(kBidLots))), ui::kRed);
    panel.Centre(8, TGxU::FloatToText(0, false, Magnitude(Now(kAskLots))), ui::kAqua);
    panel.Centre(10, TGxU::FloatToText(1, false, Now(kBidShare)), ui::kRed, 0, 2);
    panel.Centre(10, TGxU::FloatToText(1, false, Now(kAskShare)), ui::kAqua, 2, 2);
    DrawCells(pane, panel.cells);
    DrawGauge(pane, 9, Now(kBidShare));
  }

  void DrawPane4(ToPict& pane) override {
    kAxis.DrawGrid(pane);
    if (index_.closes.empty()) return;
    DrawBarsPair(pane, Series(kBidLotsAdded), Series(kAskLotsAdded));
    DrawIndexDay(pane, market_, kAxis, index_, IndexStyle::LineOnly);
    pane.Coord.SetWorldRect(0, -100, kAxis.extent, 100);
    DrawSeriesLine(pane, Series(kImbalance), 0, ui::kYellow);
  }

  void DrawPane5(ToPict& pane) override { kAxis.DrawLabels(pane); }

  void DrawPane6(ToPict& pane) override {
    const int minute = Cursor();
    const float change = index_.ChangeAt(minute);
    const float imbalance = minute < 2 ? kNoValue : ValueAt(Series(kImbalance), minute - 1);
    Panel panel{0.97f};
    panel.Centre(0, kAxis.TimeOf(minute), ui::kWhite);
    panel.cells.back().font_factor = 1.2f;
    panel.Centre(1, market_.index_name);
    panel.Centre(2, TGxU::FloatToText(2, false, index_.At(minute)), TGxU::ColorOfChange(change));
    panel.Signed(3, change, TGxU::ColorOfChange(change));
    panel.Centre(4, "霞谷(委)");
    panel.Centre(5, TGxU::FloatToText(2, false, Magnitude(imbalance)), ui::kLime);
    panel.Centre(6, "委賣張");
    panel.Centre(7, TGxU::FloatToText(0, false, Now(kAskLotsAdded)), ui::kAqua);
    panel.Centre(8, "委買張");
    panel.Centre(9, TGxU::FloatToText(0, false, Now(kBidLotsAdded)), ui::kRed);
    DrawCells(pane, panel.cells);
  }

 private:
  const TArrayOfSingle& Series(Statistic statistic) const {
    return series_.at(static_cast<std::size_t>(std::ranges::find(kStatistics, statistic) - kStatistics));
  }
  float Now(Statistic statistic) const { return ValueAt(Series(statistic), Cursor()); }

  const StatsTable& table_;
  TArraysOfSingle series_ = TArraysOfSingle(std::size(kStatistics));
};

}  // namespace

ToLO* TfrmFunc011116::CreateLO() { return ui::New<Tlo011116>(*this); }

std::unique_ptr<ToLEH> TfrmFunc011116::CreateLEH() {
  table_.emplace(GetStatMarket(), kPageRows);
  return std::make_unique<Tleh011116>(*this);
}

void TfrmFunc011116::FillAll() {
  TfrmFuncFlowCharts::FillAll();
  table_->Reload();
}

void TfrmFunc011116::DoKeyDown(int& key, unsigned shift) {
  if (!table_->KeyDown(key)) return TfrmFuncFlow::DoKeyDown(key, shift);
  key = ui::kNoKey;
  Layout->RefreshPanes({kPage, kLatest});
}

void TfrmFunc011116::OnEventJ() {
  table_->ToLatestPage();
  MarkReload();
}

void TfrmFunc011116::DoEvent(char letter, const TArrayOfString& fields) {
  TfrmFuncFlow::DoEvent(letter, fields);
  if (!IsEventOf(GetStatMarket().index_id, letter, fields)) return;
  Mark("latest", [this] {
    table_->ReloadLatest();
    Layout->RefreshPanes({kLatest});
  });
}
