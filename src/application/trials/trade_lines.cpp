#include "application/trials/trade_lines.h"

#include "application/trials/TrialBars.h"
#include "foundation/text/Text.h"

namespace {

constexpr const char* kHeaders[2][2] = {  // by style, then for days and for minutes
    {" 進場日     價位  平倉日     價位  交易   獲利率  持有期間",
     " 進場日           價位  平倉日           價位  交易   獲利率  持有期間"},
    {" 進訊號  次交易     價位  出訊號  次交易     價位  交易   獲利率  持有期間",
     " 進訊號        次交易           價位  出訊號        次交易           價位  交易   獲利率  持有期間"}};
constexpr const char* kEnds[] = {"平倉", "停利", "停損", "留倉"};
constexpr std::size_t kFigureOrder[] = {0, 1, 2, 3, 6, 4, 7, 9, 10, 5, 8, 11, 12};  // the wins together, and the losses

}  // namespace

TArrayOfString ReportLines(const std::vector<Trade>& trades, const TrialFigures& figures, const TrialBars& bars,
                           const TArrayOfSingle& dates, TradeLines style) {
  const bool with_next = style == TradeLines::WithNextBar;
  const int width = bars.OfMinutes() ? 13 : 7;
  const auto date = [&](int bar) {
    const bool exists = bar >= 0 && bar < std::ssize(dates);
    return PadColumns(exists ? bars.ReportText(AsDateTime(dates[static_cast<std::size_t>(bar)])) : "", -width);
  };
  const auto when = [&](int bar) { return with_next ? date(bar) + ' ' + date(bar - 1) : date(bar); };

  TArrayOfString lines = {kHeaders[with_next][bars.OfMinutes()]};
  for (const Trade& trade : trades) {
    const std::string entry = when(trade.entry_bar);
    const std::string exit =
        trade.end == Trade::kStillOpen ? PadColumns("  現值", Columns(entry)) : when(trade.exit_bar);
    lines.push_back(Format("%s %8.2f %s %8.2f %s%s %7.2f  %8d", entry, trade.entry_price, exit, trade.exit_price,
                           trade.is_long ? "多" : "空", kEnds[trade.end], trade.gain * 100,
                           trade.entry_bar - trade.exit_bar));
  }
  lines.emplace_back();
  for (const std::size_t i : kFigureOrder) lines.push_back(Format("%s: %s", kFigureCaptions[i], figures[i]));
  return lines;
}
