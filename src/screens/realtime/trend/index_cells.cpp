#include <cmath>

#include "application/Gateway.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "screens/realtime/trend/trend_cells.h"

namespace {

std::string ChangeText(const SecurityQuote& quote, float change) {
  return HasValue(change) ? TGxU::FloatToText(Gateway::GetFloatPos(quote.id, change), true, change, true) : "";
}

}  // namespace

Cells IndexTitleCells(const TrendData& data, ui::Color name_color) {
  return {MakeCell({0.3f, 0, 3}, data.quote.id, {ui::kAqua}, Cell::kLeft),
          MakeCell({3.6f, 0, 4.2f}, data.quote.name, {name_color}, Cell::kLeft)};
}

Cells IndexReadoutCells(const TrendData& data, int cursor) {
  static const auto boxes = SampleColumns("^,99999.99,^,＋,,9999.99,^,＋,,9.99%,^,999.99億,^,　　00:00,^", 28);
  cursor = std::max(0, cursor);
  Cells cells{MakeCell(boxes[13], MinuteText(data.hours.Opening() + cursor), {ui::kWhite})};
  if (cursor > std::ssize(data.minutes.closes)) return cells;
  const SecurityQuote& quote = data.quote;
  const float reference = quote[live::kReference];
  const float price = cursor == 0 ? reference : ValueAt(data.minutes.closes, cursor - 1);
  const float volume = cursor == 0 ? 0 : ValueAt(data.minutes.volumes, cursor - 1);
  cells.push_back(MakeCell(boxes[1], quote.PriceText(price), quote.Limits().ColorsOf(price), Cell::kLeft));
  if (HasValue(volume))
    cells.push_back(MakeCell(boxes[11], TGxU::FormatByCode(kTwoDecimals, volume) + "億", {ui::kSilver}, Cell::kLeft));
  if (cursor == 0 || !HasPrice(price) || !HasPrice(reference)) return cells;

  const float change = price - reference;
  const CellColors sign{TGxU::ColorOfChange(change)};
  cells.push_back(MakeCell(boxes[3], SignText(change), sign));
  cells.push_back(MakeCell(boxes[5], TGxU::FormatByCode(kTwoDecimals, std::fabs(change)), sign, Cell::kLeft));
  cells.push_back(MakeCell(boxes[7], SignText(change), sign));
  cells.push_back(MakeCell(boxes[9], TGxU::FormatByCode(kTwoDecimals, std::fabs(change) * 100 / reference) + "%", sign,
                           Cell::kLeft));
  return cells;
}

Cells IndexQuoteCells(const TrendData& data) {
  constexpr int kRows = 4, kBlockCells = 7;
  const SecurityQuote& quote = data.quote;
  const PriceLimits limits = quote.Limits();
  Cells cells;
  int item = 0;
  const auto add = [&](const char* caption, std::string text, const CellColors& colors) {
    const auto left = static_cast<float>(item / kRows * kBlockCells), row = static_cast<float>(item % kRows);
    cells.push_back(MakeCell({left + 0.4f, row, 2}, caption, {ui::kLime}, Cell::kLeft));
    cells.push_back(MakeCell({left + 2.4f, row, 4.3f}, std::move(text), colors));
    ++item;
  };
  const auto add_price = [&](const char* caption, int code) {
    add(caption, quote.PriceText(quote[code]), limits.ColorsOf(quote[code]));
  };
  const float last = quote[live::kLast], change = HasPrice(last) ? quote[live::kChange] : kNoValue;
  const float percent = HasValue(change) && HasPrice(limits.reference) ? change * 100 / limits.reference : kNoValue;
  add_price("最新", live::kLast);
  add_price("開盤", live::kOpen);
  add_price("最高", live::kHigh);
  add_price("最低", live::kLow);
  add("漲跌", ChangeText(quote, change), limits.ColorsOf(last));
  add("漲幅", TGxU::FormatByCode(kSignedTwoOrBlank, percent), limits.ColorsOf(last));
  add("金額", TGxU::FormatByCode(kTwoOrBlank, quote[live::kVolume]), {ui::kWhite});
  add_price("昨收", live::kReference);
  return cells;
}

Cells IndexTradeCells(const TrendData& data) {
  static const auto boxes = SampleColumns("^,99:99,99999.99,+999.99,999.99,^", 14);
  const SecurityQuote& quote = data.quote;
  const PriceLimits limits = quote.Limits();
  Cells cells;
  ForEachShownTrade(
      data.trades.ticks, {GetRowsPerPage(TrendMode::kIndex)}, [&](const TrTick& tick, float, float row, ui::Color) {
        const auto at = [&](std::size_t column) { return CellBox{boxes[column].left, row, boxes[column].width}; };
        const float change = HasPrice(limits.reference) ? tick.Price - limits.reference : kNoValue;
        cells.push_back(MakeCell(at(1), TradeTimeText(tick, TradeTime::Minutes), {ui::kSilver}, Cell::kLeft));
        cells.push_back(MakeCell(at(2), quote.PriceText(tick.Price), limits.ColorsOf(tick.Price)));
        cells.push_back(MakeCell(at(3), ChangeText(quote, change), {TGxU::ColorOfChange(change)}));
        cells.push_back(MakeCell(at(4), VolumeText(quote, tick.VolumeAfter), {ui::kWhite}));
      });
  return cells;
}
