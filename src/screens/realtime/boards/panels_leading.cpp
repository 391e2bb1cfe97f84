// An index minute by minute, beside what was sold at the bid and bought at the ask in its market.
#include <algorithm>
#include <array>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "chart/panes/ToPict.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "indicators/series/TGxCALC.h"
#include "screens/base/cells/cell_text.h"
#include "screens/base/cells/session_scales.h"
#include "screens/realtime/base/index_spot.h"
#include "screens/realtime/base/minute_chart.h"
#include "screens/realtime/boards/board_values.h"
#include "screens/realtime/boards/panels.h"

namespace {

constexpr float kExtent = 273;  // minutes: the closing prices come at 13:33

struct FlowCodes {  // selling, buying and a percentage, of the listed market
  std::array<int, 3> volumes, values;
};
constexpr FlowCodes kPerMinute{kFlowOfVolumes, kFlowOfValues};
constexpr FlowCodes kAccumulated{
    {live::of_market::kLotsAtBidSoFar, live::of_market::kLotsAtAskSoFar, live::of_market::kLotsBalancePercentSoFar},
    {live::of_market::kAmountAtBidSoFar, live::of_market::kAmountAtAskSoFar,
     live::of_market::kAmountBalancePercentSoFar}};

struct Flow {
  TArrayOfSingle selling, buying, percent;
  std::string unit;
};

std::optional<Flow> LoadFlow(const BoardPanel& panel, const FlowCodes& table) {
  const StockMarket* const market = panel.arguments.size() > 1 ? MarketOfCode(panel.arguments[0]) : nullptr;
  if (!market) return {};
  const bool values = panel.arguments[1].empty() || panel.arguments[1].starts_with('1');
  TArrayOfInteger codes;
  for (const int code : values ? table.values : table.volumes) codes.push_back(market->Code(code));
  TArraysOfSingle series = Gateway::GetRealDataList_BCDKLM(codes, Period::kOneMinute);
  series.resize(codes.size());
  return Flow{std::move(series[0]), std::move(series[1]), std::move(series[2]), values ? "值" : "量"};
}

// Minutes without a price are left out of the averages, and have no value.
TArrayOfSingle DecisionIndicator(TArrayOfSingle closes) {
  TArrayOfSingle prices;
  std::ranges::copy_if(closes, std::back_inserter(prices), HasValue);
  const TArrayOfSingle averages = TGxCALC::AverageOfShortMAs(prices);
  std::size_t next = 0;
  for (float& close : closes)
    if (HasValue(close)) close = averages[next++];
  return closes;
}

float Latest(const TArrayOfSingle& series) { return LastValueOf(series, static_cast<int>(series.size())); }

void BeginChart(ToPict& pane) {
  pane.Coord.SetWorldRect(0, 0, kExtent, 1);
  DrawMinuteGrid(pane, {.first = 0, .solid_step = 60});
}

Cell Caption(float row, std::string text) { return {0, row, 4, std::move(text), ui::kYellow, {}, Cell::kCentre}; }

int MinuteOfDay(const std::string& hhmm) {
  return std::clamp(ParseInt(hhmm, 0), 0, 9999) / 100 * 60 + ParseInt(hhmm, 0) % 100;
}

}  // namespace

float FlowBarScale(const TArrayOfSingle& selling, const TArrayOfSingle& buying) {
  TArrayOfSingle peaks(3, 0.1f);
  for (std::size_t i = 0; i < std::min(selling.size(), buying.size()); ++i)
    if (HasValue(selling[i]) && HasValue(buying[i])) peaks.push_back(std::max(selling[i], buying[i]));
  std::partial_sort(peaks.begin(), peaks.begin() + 3, peaks.end(), std::greater());
  return 1.01f * (peaks[2] * 1.5f < peaks[1] ? peaks[2] : peaks[1] * 1.5f < peaks[0] ? peaks[1] : peaks[0]);
}

void DrawLeadingIndex(ToPict& pane, const PanelView& view) {
  BeginChart(pane);
  const std::string& id = view.panel.Argument(0);
  DayPrices day(id, Period::kOneMinute);
  const int cursor = CursorPoint(view.position, day.closes.size());
  pane.SetCrossX(cursor);
  pane.HorzLine.SetPosition(-1);
  const auto first = std::ranges::find_if(day.closes, HasValue);
  if (first == day.closes.end()) return;
  if (day.reference == 0) day.reference = *first;
  IndexSpot spot{.last = kExtent,
                 .margin = 1.0f / 18,
                 .reference = day.reference,
                 .low = day.reference,
                 .high = day.reference,
                 .main = day.closes,
                 .highs = day.closes,
                 .lows = day.closes,
                 .third = DecisionIndicator(day.closes),
                 .turning_points = true};
  for (const float close : day.closes)
    if (HasValue(close)) spot.low = std::min(spot.low, close), spot.high = std::max(spot.high, close);
  DrawIndicesSpot(pane, id, spot);
  pane.HorzLine.SetPosition(pane.Coord.YToPixel(day.AfterOrReference(cursor)));
}

void DrawLeadingFlow(ToPict& pane, const PanelView& view) {
  constexpr float kMostPercent = 101, kZero = 0;
  BeginChart(pane);
  const std::optional<Flow> flow = LoadFlow(view.panel, kPerMinute);
  pane.SetCrossX(CursorPoint(view.position, flow ? flow->selling.size() : 0));
  if (!flow || flow->selling.empty() || flow->buying.empty()) return;
  DrawValueScale(pane, flow->buying, flow->selling, {0, FlowBarScale(flow->selling, flow->buying), 0, kExtent});
  pane.Coord.SetWorldRect(0, -kMostPercent, kExtent, kMostPercent);
  if (!flow->percent.empty()) DrawPlainLine(pane, 2, ui::kYellow, flow->percent.front(), flow->percent);
  DrawLevelLines(pane, {&kZero, 1}, ui::kGray);
}

void DrawGivenTimes(ToPict& pane, const PanelView& view) {
  const TArrayOfString& times = view.panel.arguments;
  const int start = MinuteOfDay(view.panel.Argument(0)), end = MinuteOfDay(view.panel.Argument(1));
  if (end <= start) return;
  pane.Coord.SetWorldRect(static_cast<float>(start), 0, static_cast<float>(end), 1);
  pane.SetCanvasFontHeight(1);
  const ui::Rect area = pane.Grid.GetRect();
  for (std::size_t i = 2; i < times.size(); ++i) {
    const int width = pane.canvas.TextSize(times[i]).width * 3 / 2;  // the digits' own face may be wider
    const int left = std::min(pane.Coord.XToPixel(MinuteOfDay(times[i])) - width / 2, area.right - width);
    pane.Coord.DrawTextRect(
        pane.MakePaneTextRectInfo({left, area.top, left + width, area.bottom}, times[i], ui::kWhite));
  }
}

void DrawFlowShare(ToPict& pane, const PanelView& view) {
  const std::optional<Flow> flow = LoadFlow(view.panel, kAccumulated);
  if (flow && HasValue(Latest(flow->percent))) DrawGauge(pane, 4, 100 - Latest(flow->percent));
}

Cells AccumulatedFlowCells(const PanelView& view) {
  const std::optional<Flow> flow = LoadFlow(view.panel, kAccumulated);
  if (!flow) return {};
  const float sold = Latest(flow->percent), bought = HasValue(sold) ? 100 - sold : kNoValue;
  return WithFont(0.9759f, {Caption(0, "累計賣" + flow->unit),
                            {0, 1, 3.8f, TGxU::FormatByCode(kNoDecimals, Latest(flow->selling)), ui::kAqua},
                            Caption(2, "累計買" + flow->unit),
                            {0, 3, 3.8f, TGxU::FormatByCode(kNoDecimals, Latest(flow->buying)), ui::kRed},
                            {0, 5, 2, TGxU::FormatByCode(kOneOrBlank, bought), ui::kRed, {}, Cell::kCentre},
                            {2, 5, 2, TGxU::FormatByCode(kOneOrBlank, sold), ui::kAqua, {}, Cell::kCentre}});
}

Cells IndexValueCells(const PanelView& view) {
  const std::string& id = view.panel.Argument(0);
  const DayPrices day(id, Period::kOneMinute);
  const TArrayOfSingle decision = DecisionIndicator(day.closes);
  const int cursor = CursorPoint(view.position, day.closes.size());
  Cells cells{{0, 0, 4, MinuteText(kOpeningMinute + cursor), ui::kWhite, {}, Cell::kCentre},
              Caption(1, KOVA().Groups().GetStkName(id, StkName::Long)),
              Caption(4.5, "最新指數"),
              Caption(8, "決策指標"),
              {0, 9, 3.75, TGxU::FormatByCode(kTwoDecimals, LastValueOf(decision, cursor)), ui::kLime},
              Caption(10, "最新指標"),
              {0, 11, 3.75, TGxU::FormatByCode(kTwoDecimals, Latest(decision)), ui::kWhite}};
  for (const auto& [row, price] : {std::pair{2.0f, day.AfterOrReference(cursor)}, {5.5f, Latest(day.closes)}}) {
    const PriceChange change(price, day.reference);
    cells.insert(cells.end(), {{0, row, 3.75, TGxU::FormatByCode(kTwoOrBlank, price), change.Color()},
                               {0.2f, row + 1, 1, SignText(change.amount), change.Color()},
                               {1.2f, row + 1, 2.5, AbsoluteText(kTwoOrBlank, change.amount), change.Color()}});
  }
  cells = WithFont(0.9428f, std::move(cells));
  cells.front().font_factor = 1.3f;
  return cells;
}

Cells FlowValueCells(const PanelView& view) {
  const std::optional<Flow> flow = LoadFlow(view.panel, kPerMinute);
  if (!flow) return {};
  const auto at_cursor = [&](const TArrayOfSingle& series) {
    return series.empty()
               ? kNoValue
               : series[std::min(series.size() - 1, static_cast<std::size_t>(std::max(0, view.position - 1)))];
  };
  const float percent = at_cursor(flow->percent);
  return WithFont(0.9524f, {Caption(0, "霞谷指標"),
                            Caption(1, "(" + flow->unit + ")"),
                            {0.2f, 2, 3.2f, TGxU::FormatByCode(kTwoDecimals, percent), TGxU::ColorOfChange(percent)},
                            {0.2f, 3, 3.2f, TGxU::FormatByCode(kTwoDecimals, Latest(flow->percent)), ui::kWhite},
                            Caption(4.5, "賣出" + flow->unit),
                            {0, 5.5, 3.5, TGxU::FormatByCode(kNoDecimals, at_cursor(flow->selling)), ui::kAqua},
                            {0, 6.5, 3.5, TGxU::FormatByCode(kNoDecimals, Latest(flow->selling)), ui::kWhite},
                            Caption(8, "買進" + flow->unit),
                            {0, 9, 3.5, TGxU::FormatByCode(kNoDecimals, at_cursor(flow->buying)), ui::kRed},
                            {0, 10, 3.5, TGxU::FormatByCode(kNoDecimals, Latest(flow->buying)), ui::kWhite}});
}
