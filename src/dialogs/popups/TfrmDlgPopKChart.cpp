#include <algorithm>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "chart/panes/world_map.h"
#include "chart/renderers/draw_text.h"
#include "dialogs/popups/close_on_touch.h"
#include "dialogs/popups/popup_data.h"
#include "dialogs/popups/stock_popups.h"
#include "foundation/market/TGxSTKPRC.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/utility_compare.h"
#include "toolkit/Items.h"

namespace {

constexpr int kMargin = 3;

int BarPixels() { return ui::Scaled(4); }

struct Bar {
  TrDateW day;
  float open, high, low, close, volume;
  bool HasPrices() const { return HasValue(open) && HasValue(high) && HasValue(low) && HasValue(close); }
};

class ThreeDayChart {
 public:
  ThreeDayChart(std::vector<Bar> bars, int day_bars);
  ui::Size Size() const {
    const int width = (day_bars_ * 66 * BarPixels() + ui::Scaled(374)) / 20;
    return {width, width * 3 / 4};
  }
  void Draw(ui::Canvas& canvas) const;

 private:
  int X(std::size_t bar) const { return kMargin + BarPixels() * (3 * day_bars_ - static_cast<int>(bar)) - 1; }
  void DrawPrices(ui::Canvas& canvas, const ui::Rect& pane) const;
  void DrawVolumes(ui::Canvas& canvas, const ui::Rect& pane) const;

  std::vector<Bar> bars_;  // newest first
  int day_bars_;
  float highest_ = std::numeric_limits<float>::lowest(), lowest_ = std::numeric_limits<float>::max(), most_volume_ = 0;
};

// A dotted line across the pane, and its value on the scale beside it.
void DrawLevel(ui::Canvas& canvas, const ui::Rect& pane, int y, const std::string& text) {
  const int half_height = ui::Scaled(9);
  canvas.pen = {ui::kGray, 1, ui::PenStyle::Dot};
  canvas.Line(pane.left, y, pane.right, y);
  canvas.font.height = 2 * half_height;
  const ui::Rect box{pane.right + 2, y - half_height, canvas.Width() - kMargin, y + half_height};
  TGxDRAW::DrawTextRectFull(canvas, SetTextRectInfo(box, text, ui::kWhite, kPopupBack, 1), true);
}

void DrawBody(ui::Canvas& canvas, int x, int y1, int y2, ui::Color colour) {
  canvas.brush = {colour};
  const int side = (BarPixels() - 2) / 2;
  canvas.FillRect({x - side, std::min(y1, y2), x + side + 1, std::max(y1, y2) + 1});
}

ThreeDayChart::ThreeDayChart(std::vector<Bar> bars, int day_bars) : bars_(std::move(bars)), day_bars_(day_bars) {
  for (const Bar& bar : bars_) {
    if (!bar.HasPrices()) continue;
    highest_ = std::max(highest_, bar.high);
    lowest_ = std::min(lowest_, bar.low);
    if (HasValue(bar.volume)) most_volume_ = std::max(most_volume_, bar.volume);
  }
}

void ThreeDayChart::Draw(ui::Canvas& canvas) const {
  const int right = kMargin + (canvas.Width() - 2 * kMargin) * 20 / 22, split = canvas.Height() * 7 / 10;
  const ui::Rect prices{kMargin, kMargin, right, split}, volumes{kMargin, split, right, canvas.Height() - kMargin};
  if (highest_ > lowest_) DrawPrices(canvas, prices);
  if (most_volume_ > 0) DrawVolumes(canvas, volumes);
  canvas.pen = {ui::kGreen};
  canvas.brush.style = ui::BrushStyle::Clear;
  canvas.Rectangle(prices);
  canvas.Rectangle(volumes);
}

void ThreeDayChart::DrawPrices(ui::Canvas& canvas, const ui::Rect& pane) const {
  constexpr int kSteps = 8, kSixCharacters = 6;
  const float span = highest_ - lowest_;
  const WorldMap map(pane, 0, lowest_ - span / 20, 1, highest_ + span / 20);
  for (int step = 0; step <= kSteps; ++step) {
    const float level = highest_ - span * step / kSteps;
    DrawLevel(canvas, pane, map.YToPixel(level), TGxU::FloatToText(2, true, level, false, kSixCharacters));
  }
  for (std::size_t i = 0; i < bars_.size() && X(i) > pane.left; ++i) {
    const Bar& bar = bars_[i];
    canvas.pen = {ui::kGray};
    if (const int left = X(i) - BarPixels() / 2; i + 1 < bars_.size() && bars_[i + 1].day != bar.day)
      canvas.Line(left, pane.top, left, pane.bottom);
    if (!bar.HasPrices()) continue;
    canvas.pen = {ui::kWhite};
    canvas.Line(X(i), map.YToPixel(bar.low), X(i), map.YToPixel(bar.high) - 1);
    DrawBody(canvas, X(i), map.YToPixel(bar.open), map.YToPixel(bar.close), TGxU::ColorOfChange(bar.close - bar.open));
  }
}

void ThreeDayChart::DrawVolumes(ui::Canvas& canvas, const ui::Rect& pane) const {
  const WorldMap map(pane, 0, 0, 1, most_volume_ * 1.1f);
  for (int step = 0; step < 4; ++step) {
    const float level = step == 0 ? most_volume_ : TGxSTKPRC::SnapToTickGrid(most_volume_ - most_volume_ * step / 4);
    DrawLevel(canvas, pane, map.YToPixel(level), TGxU::FloatToText(0, true, level));
  }
  for (std::size_t i = 0; i < bars_.size() && X(i) > pane.left; ++i)
    if (const Bar& bar = bars_[i]; bar.HasPrices() && HasValue(bar.volume))
      DrawBody(canvas, X(i), map.YToPixel(0), map.YToPixel(bar.volume),
               TGxU::PickBySign({ui::kRed, ui::kAqua, ui::kWhite}, bar.close - bar.open));
}

}  // namespace

bool TfrmDlgPopKChart::Execute(ui::Form* owner, PackedDateTime date, const std::string& id) {
  const ThreeDays days =
      ThreeDaysUpTo(KOVA().GetSeriesRange(0, Period::kFiveMinutes, id).dates, TGxDTU::DateWordOf(date));
  if (days.keys.empty()) return false;
  TArraysOfSingle series = KOVA().CalcFormulas({"[1,-1,X]", "[2,-1,X]", "[3,-1,X]", "[4,-1,X]", "[6,-1,X]"}, days.keys,
                                               Period::kFiveMinutes, id);
  if (series.empty()) return false;
  for (TArrayOfSingle& values : series) values.resize(days.keys.size(), kNoValue);
  std::vector<Bar> bars;
  for (std::size_t i = 0; i < days.keys.size(); ++i)
    bars.push_back({TGxDTU::DateWordOf(AsDateTime(days.keys[i])), series[0][i], series[1][i], series[2][i],
                    series[3][i], series[4][i]});

  const ThreeDayChart chart(std::move(bars), std::max(KOVA().Groups().IsStock(id) ? 54 : 60, days.newest_day_bars));
  ShowPopup(owner, "TfrmDlgPopKChart", "三天5分鐘走勢圖", chart.Size(),
            [&](ui::Canvas& canvas) { chart.Draw(canvas); });
  return true;
}
