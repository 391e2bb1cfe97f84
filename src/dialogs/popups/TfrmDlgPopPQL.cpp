#include <algorithm>

#include "chart/renderers/draw_primitives.h"
#include "chart/renderers/draw_text.h"
#include "dialogs/popups/close_on_touch.h"
#include "dialogs/popups/popup_data.h"
#include "dialogs/popups/stock_popups.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/values/utility_compare.h"
#include "toolkit/Items.h"

using TfrmDlgPopPQL::Stock;

namespace {

ui::Color PriceColour(float price, const Stock& stock) {
  if (!HasValue(stock.close)) return ui::kWhite;
  if (TGxU::CompareFloat(price, stock.close) == 0) return ui::kFuchsia;
  const bool in_body = HasValue(stock.open) && TGxU::CompareFloat(price, std::min(stock.open, stock.close)) >= 0 &&
                       TGxU::CompareFloat(price, std::max(stock.open, stock.close)) <= 0;
  return in_body ? TGxU::ColorOfChange(stock.close - stock.open) : ui::kWhite;
}

void Draw(ui::Canvas& canvas, const std::vector<PriceRow>& rows, bool all_fit, const std::string& days,
          const Stock& stock) {
  constexpr int kMargin = 3, kLeastRows = 23;
  const ui::Rect all = TGxDRAW::InflateRectCopy({0, 0, canvas.Width(), canvas.Height()}, -kMargin, -kMargin);
  const int edges[] = {all.left, all.left + all.Width() * 3 / 20, all.left + all.Width() * 6 / 20, all.right};
  const int top = all.top + all.Height() / (kLeastRows + 1),
            count = std::max(kLeastRows, static_cast<int>(rows.size()));
  const auto heading = [&](int column) { return ui::Rect{edges[column], all.top, edges[column + 1], top}; };
  const auto cell = [&](int column, int row) {
    const int height = all.bottom - top;
    return ui::Rect{edges[column] + 2, top + height * row / count + 1, edges[column + 1] - 2,
                    top + height * (row + 1) / count - 1};
  };
  const auto write = [&](const ui::Rect& box, const std::string& text, ui::Color colour, int align) {
    canvas.font.height = std::min(box.Height() + 2, ui::Scaled(20));
    TGxDRAW::DrawTextRectFull(canvas, SetTextRectInfo(box, text, colour, kPopupBack, align, 1, true), true);
  };

  write(heading(0), "分價", ui::kWhite, 2);
  write(heading(1), all_fit ? "分量" : Format("前%d大量", rows.size()), ui::kWhite, 2);
  write(TGxDRAW::InflateRectCopy(heading(2), -4, 0), stock.name, ui::kYellow, 0);
  write(TGxDRAW::InflateRectCopy(heading(2), -4, 0), days, ui::kAqua, 1);
  const float scale = std::ranges::max(rows, {}, &PriceRow::volume).volume * 1.05f;
  for (int i = 0; i < std::ssize(rows); ++i) {
    write(cell(0, i), TGxU::FloatToText(2, true, rows[i].price), PriceColour(rows[i].price, stock), 1);
    write(cell(1, i), TGxU::FloatToText(0, false, rows[i].volume), ui::kWhite, 1);
    ui::Rect bar = cell(2, i);
    bar.right = bar.left + (scale > 0 ? RoundToInteger(bar.Width() * rows[i].volume / scale) : 0);
    canvas.brush = {ui::kYellow};
    canvas.FillRect(bar);
  }
  canvas.pen = {ui::kGreen};
  canvas.brush.style = ui::BrushStyle::Clear;
  canvas.Rectangle(all);
  canvas.Line(all.left, top, all.right, top);
  for (const int x : {edges[1], edges[2]}) canvas.Line(x, all.top, x, all.bottom);
}

}  // namespace

bool TfrmDlgPopPQL::Execute(ui::Form* owner, const PriceVolume& traded, const Stock& stock) {
  constexpr int kDigits = 13;
  const std::vector<PriceRow> rows = PriceVolumeRows(traded, stock.close);
  if (rows.empty()) return false;
  const std::string days = TGxUnionDate::DateRangeToText(TGxDTU::PackDateTime(traded.first, 0),
                                                         TGxDTU::PackDateTime(traded.last, 0), kDigits);
  ShowPopup(owner, "TfrmDlgPopPQL", traded.first == traded.last ? "當日分價量" : "分價量",
            {ui::Scaled(450), ui::Scaled(670)},
            [&](ui::Canvas& canvas) { Draw(canvas, rows, traded.prices.size() <= kMostPriceRows, days, stock); });
  return true;
}
