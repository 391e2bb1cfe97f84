#pragma once
// The day of a whole market as series, and the strokes and read-outs that the order-flow screens share. Element k of a
// statistic is bar k and stands at x = k; bar 0 is the opening and holds all that was ordered before it.
#include <span>

#include "foundation/market/calc_codes.h"
#include "screens/realtime/base/StockMarket.h"
#include "screens/realtime/base/cells.h"
#include "screens/realtime/base/security_cells.h"

namespace flow {

using namespace live::of_market;
using Statistic = Code;  // see StockMarket::Code

constexpr ui::Color IndexColor(const StockMarket& market) { return market.otc ? ui::kLime : ui::kYellow; }
inline constexpr ui::Color kBidAskTradeColors[] = {ui::kRed, ui::kAqua, ui::kYellow};

struct Axis {
  int period, bar_minutes;
  float extent;  // the last x
  int grid_step, label_step;

  int LastBar() const;  // of those that have begun; -1: none
  std::string TimeOf(int bar) const;
  void DrawGrid(ToPict& pane) const;  // and the world's x is set
  void DrawLabels(ToPict& pane) const;
};
inline constexpr Axis kFiveMinutes{Period::kFiveMinutes, 5, 55, 1, 12}, kOneMinute{Period::kOneMinute, 1, 273, 5, 30};

TArraysOfSingle LoadSeries(const StockMarket& market, const Axis& axis, std::span<const Statistic> statistics);

struct IndexDay {
  float reference = kNoValue;
  TArrayOfSingle closes, turnovers;  // element k - 1 is bar k

  void Load(const StockMarket& market, const Axis& axis);
  float At(int bar) const;  // bar 0 stands at the reference
  float ChangeAt(int bar) const;
};
enum class IndexStyle { WithTurnover, LineOnly };
void DrawIndexDay(ToPict& pane, const StockMarket& market, const Axis& axis, const IndexDay& day, IndexStyle style);

// In the world as it is set. It starts at the first value, wherever that lies; later ones outside are passed over.
void DrawSeriesLine(ToPict& pane, const TArrayOfSingle& series, std::size_t first, ui::Color color);

float Magnitude(float value);  // a missing value stays so

// One line of cells from left to right, whose pane gets as many columns as they take.
class ReadOut {
 public:
  ReadOut& Add(float width, std::string text, ui::Color font = ui::kWhite, Cell::Align align = Cell::kLeft);
  ReadOut& AddIndex(const IndexDay& day, const Axis& axis, int bar);  // time, index, change and turnover
  void Draw(ToPict& pane) const;

 private:
  Cells cells_;
  float width_ = 0;
};

}  // namespace flow
