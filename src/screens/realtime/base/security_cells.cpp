#include "screens/realtime/base/security_cells.h"

#include <cmath>
#include <numeric>

#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "screens/base/cells/cell_text.h"

namespace {

constexpr ui::Color kBidColor = ui::kFuchsia, kAskColor = kSkyBlue;

Cell StockFigure(const SecurityQuote& quote, int code, CellBox box) {
  using namespace live;
  const float value = quote[code];
  if (!HasValue(value) || IsEmptyQuoteValue(code, value)) return MakeCell(box, "", {ui::kLime});
  const auto number = [&](int decimals, const CellColors& colors, bool plus = false) {
    return MakeCell(box, TGxU::FloatToText(decimals, true, value, plus, 6), colors);
  };
  const CellColors sign{TGxU::ColorOfChange(value)}, yellow{ui::kYellow};
  switch (code) {
    case kVolume:
      return number(0, yellow);
    case kPreviousVolume:
      return number(0, {ui::kWhite});
    case kChange:
      return MakeCell(box, FullPriceText(2, true, value, true, 6), quote.IsStatusQuote() ? yellow : sign);
    case kInsideVolume:
      return number(0, {ui::kAqua});
    case kOutsideVolume:
      return number(0, {ui::kRed});
    case kOutsideToInside:
    case kVolumeToPrevious:
      return number(3, {TGxU::ColorOfChange(value - 1)});
    case kNetBuying:
      return number(0, sign, true);
    case kNetBuyingPercent:
      return number(2, sign, true);
    default:
      return MakeCell(box, quote.PriceText(value, 6),
                      code == kLast && quote.IsStatusQuote() ? yellow : quote.Limits().ColorsOf(value, ui::kLime));
  }
}

ui::Color SideColor(const TrTick& tick, const TrTick& previous) {
  const int side = TGxU::TickSide(&tick, &previous);
  return side == TGxU::kTickAtAsk ? ui::kRed : side == TGxU::kTickAtBid ? ui::kAqua : ui::kWhite;
}

}  // namespace

Cell MakeCell(CellBox box, std::string text, const CellColors& colors, Cell::Align align) {
  const auto back = text.empty() ? std::nullopt : colors.back;
  return {box.left, box.top, box.width, std::move(text), colors.font, back, align};
}

std::vector<CellBox> SampleColumns(std::string_view samples, float total) {
  TArrayOfSingle widths;
  for (const std::string& item : Split(samples, ",")) widths.push_back(static_cast<float>(Columns(item)));
  const float scale = total / std::max(1.0f, std::accumulate(widths.begin(), widths.end(), 0.0f));
  std::vector<CellBox> boxes;
  for (float left = 0; const float width : widths) {
    boxes.push_back({left, 0, width * scale});
    left += width * scale;
  }
  return boxes;
}

std::string SampleFor(const std::string& text) { return std::string(static_cast<std::size_t>(Columns(text)), '9'); }

std::string SignText(float change) { return !HasValue(change) || change == 0 ? "" : change > 0 ? "＋" : "－"; }

std::string VolumeText(const SecurityQuote& quote, float volume) {
  if (!HasValue(volume)) return "";
  const int decimals = quote.kind == SecuKind::Index ? 2 : quote.kind == SecuKind::Emerging ? 3 : 0;
  return Format(decimals == 2 ? "%.2f" : decimals == 3 ? "%.3f" : "%.0f", volume);
}

float ValueAt(const TArrayOfSingle& series, int index) {
  return index >= 0 && index < std::ssize(series) ? series[static_cast<std::size_t>(index)] : kNoValue;
}

Cells StockQuoteCells(const SecurityQuote& quote) {
  using namespace live;
  constexpr std::pair<const char*, int> kFigures[7][2] = {{{"成交價", kLast}, {"漲跌價", kChange}},
                                                          {{"成交量", kVolume}, {"內盤量", kInsideVolume}},
                                                          {{"開盤價", kOpen}, {"外盤量", kOutsideVolume}},
                                                          {{"最高價", kHigh}, {"內外比", kOutsideToInside}},
                                                          {{"最低價", kLow}, {"買超量", kNetBuying}},
                                                          {{"平均價", kAveragePrice}, {"買超率", kNetBuyingPercent}},
                                                          {{"前日量", kPreviousVolume}, {"量比率", kVolumeToPrevious}}};
  Cells cells;
  for (float row = 0; const auto& [left, right] : kFigures) {
    cells.push_back(MakeCell({0, row, 3}, left.first, {ui::kLime}, Cell::kLeft));
    cells.push_back(StockFigure(quote, left.second, {3, row, 2.5}));
    cells.push_back(MakeCell({5.5, row, 3}, right.first, {ui::kLime}));
    cells.push_back(StockFigure(quote, right.second, {9, row++, 2.5}));
  }
  return cells;
}

Cells StockBookCells(const SecurityQuote& quote, const OrderBook& book) {
  const CellColors bid{quote.IsStatusQuote() ? ui::kYellow : kBidColor};
  const CellColors ask{quote.IsStatusQuote() ? ui::kYellow : kAskColor};
  Cells cells;
  for (int number = 1; const BookLevel& level : book) {
    const auto price = [&](int side, float value) {
      return number == 1 ? quote.OfferText(side, value, 5) : quote.PriceText(value, 5);
    };
    const float row = static_cast<float>(number - 1);
    cells.push_back(MakeCell({0, row, 2.5}, Format("BS#%d", number), {ui::kGreen}, Cell::kCentre));
    cells.push_back(MakeCell({2.5, row, 2.5}, price(live::kBid, level.bid), bid));
    cells.push_back(MakeCell({5, row, 2.5}, price(live::kAsk, level.ask), ask));
    cells.push_back(MakeCell({7.5, row, 2.5}, TGxU::FormatByCode(kWholeOrBlank, level.bid_volume), bid));
    cells.push_back(MakeCell({10, row, 2.5}, TGxU::FormatByCode(kWholeOrBlank, level.ask_volume), ask));
    ++number;
  }
  return cells;
}

Cells StockReadoutCells(const SecurityQuote& quote, ui::Color name_color, float capital, const MinuteSeries& minutes,
                        int cursor) {
  Cells cells{MakeCell({0, 0, 3.1f}, quote.id, {ui::kAqua}, Cell::kLeft),
              MakeCell({3.1f, 0, 4.4f}, quote.name, {name_color}, Cell::kLeft),
              MakeCell({7.5, 0, 2.5}, TGxU::FloatToText(5, true, capital, false, -5), {ui::kWhite}),
              MakeCell({10, 0, 1}, "億", {ui::kLime})};
  if (cursor < 0 || cursor > std::ssize(minutes.closes)) return cells;
  const float price = cursor == 0 ? quote[live::kReference] : ValueAt(minutes.closes, cursor - 1);
  const float volume = cursor == 0 ? 0 : ValueAt(minutes.volumes, cursor - 1);
  cells.push_back(MakeCell({0, 1, 3}, MinuteText(kOpeningMinute + cursor), {ui::kWhite}, Cell::kLeft));
  cells.push_back(MakeCell({3, 1, 3}, quote.PriceText(price, 5), quote.Limits().ColorsOf(price)));
  cells.push_back(MakeCell({6, 1, 4}, TGxU::FormatByCode(kNoDecimals, volume), {ui::kYellow}));
  return cells;
}

Cells TickHeaderCells(const SecurityQuote& quote, ui::Color name_color, float columns) {
  const bool option = quote.kind == SecuKind::Option;  // its id is long and says all
  const std::vector<CellBox> boxes =
      SampleColumns("^," + SampleFor(quote.id) + ",^," + (option ? "" : SampleFor(quote.name)) +
                        ",^,開,^,9999.99,^,高,^,9999.99,^,低,^,9999.99,^,現,^,9999.99,^,＋,^,999.99,^,量,^,9999999,^",
                    columns);
  Cells cells;
  const auto add = [&](std::string text, const CellColors& colors) {
    cells.push_back(MakeCell(boxes[2 * cells.size() + 1], std::move(text), colors, Cell::kLeft));
  };
  add(quote.id, {ui::kAqua});
  add(option ? "" : quote.name, {name_color});
  const PriceLimits limits = quote.Limits();
  const bool has_reference = HasValue(limits.reference) && limits.reference > 0;
  for (const auto& [caption, code] :
       {std::pair{"開", live::kOpen}, {"高", live::kHigh}, {"低", live::kLow}, {"現", live::kLast}}) {
    const float price = quote[code];
    add(caption, {ui::kLime});
    add(quote.PriceText(price), has_reference ? limits.ColorsOf(price) : CellColors{TGxU::ColorOfChange(price)});
  }
  const float change = quote[live::kChange], volume = quote[live::kVolume];
  add(SignText(change), {TGxU::ColorOfChange(change)});
  add(HasValue(change) ? quote.PriceText(std::fabs(change)) : "", {TGxU::ColorOfChange(change)});
  add("量", {ui::kLime});
  add(quote.kind == SecuKind::Index ? VolumeText(quote, volume) : TGxU::FormatByCode(kNoDecimals, volume),
      {ui::kYellow});
  return cells;
}

void ForEachShownTrade(std::span<const TrTick> ticks, TradeBlocks blocks,
                       const std::function<void(const TrTick&, float block, float row, ui::Color side)>& show) {
  if (blocks.rows < 1 || blocks.count < 1) return;
  const auto rows = static_cast<std::size_t>(blocks.rows);
  const std::size_t first = ticks.size() - std::min(ticks.size(), rows * static_cast<std::size_t>(blocks.count));
  for (std::size_t i = first; i < ticks.size(); ++i)
    if (ticks[i].Price != 0)
      show(ticks[i], static_cast<float>((i - first) / rows), static_cast<float>((i - first) % rows),
           i == 0 ? ui::kWhite : SideColor(ticks[i], ticks[i - 1]));
}

std::string TradeTimeText(const TrTick& tick, TradeTime time) {
  return MinuteText(tick.Hour * 60 + tick.Minute) +
         (time == TradeTime::Seconds ? Format(":%2.2d", int{tick.Second}) : "");
}

Cells WideTradeCells(const SecurityQuote& quote, std::span<const TrTick> ticks, TradeBlocks blocks) {
  const PriceLimits limits = quote.Limits();
  Cells cells;
  ForEachShownTrade(ticks, blocks, [&](const TrTick& tick, float block, float row, ui::Color side) {
    float left = block * kWideTradeCells;
    cells.push_back(MakeCell({left, row, 2.5}, TradeTimeText(tick, TradeTime::Minutes), {ui::kSilver}, Cell::kCentre));
    for (const auto& [code, price] :
         {std::pair<int, float>{live::kBid, tick.Bid}, {live::kAsk, tick.Ask}, {live::kLast, tick.Price}})
      cells.push_back(MakeCell({left += 2.5f, row, 2.5}, quote.OfferText(code, price, 5), limits.ColorsOf(price)));
    cells.push_back(MakeCell({left + 2.5f, row, 2.5}, VolumeText(quote, tick.VolumeAfter), {side}));
  });
  return cells;
}

Cells ShortTradeCells(const SecurityQuote& quote, std::span<const TrTick> ticks, TradeBlocks blocks, TradeTime time) {
  const PriceLimits limits = quote.Limits();
  Cells cells;
  ForEachShownTrade(ticks, blocks, [&](const TrTick& tick, float block, float row, ui::Color side) {
    const float left = block * kShortTradeCells;
    cells.push_back(MakeCell({left, row, 2.2f}, TradeTimeText(tick, time), {ui::kSilver}, Cell::kLeft));
    cells.push_back(MakeCell({left + 2.2f, row, 2.8f}, quote.PriceText(tick.Price, 6), limits.ColorsOf(tick.Price)));
    cells.push_back(MakeCell({left + 5, row, 2}, VolumeText(quote, tick.VolumeAfter), {side}));
  });
  return cells;
}
