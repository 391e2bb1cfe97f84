// Exchange rates, foreign indices and news. What is missing is asked for.
#include "feed/kernel/KernelState.h"
#include "feed/queries/arguments.h"

namespace {

constexpr int kFirstIntlItem = kLastForexItem + 1, kFirstIntlWithTicks = 16;

enum class Side { Middle, Bid, Ask };

float ForexValue(KernelState& kernel, int item, Side side) {
  // By item, how many of the feed's units make one; negative: the feed quotes dollars per unit.
  constexpr int kScales[kLastForexItem + 1] = {10000, -10000, 10000, -10000, 100, 10000, 10000,
                                               10000, 1000,   100,   100,    100, -10000};
  if (item < 0 || item > kLastForexItem || kernel.context.during_clear) return 0;
  const auto forex = kernel.side.Forex(item);
  if (!forex) {
    kernel.context.Request(TGxRSNDREQ::REQ_P(item));
    return 0;
  }
  const bool inverted = kScales[item] < 0;
  const double quote = side == Side::Middle              ? (double{forex->First} + forex->Second) / 2
                       : (side == Side::Bid) == inverted ? forex->First
                                                         : forex->Second;
  const double value = quote / std::abs(kScales[item]);
  return static_cast<float>(inverted && value != 0 ? 1 / value : value);
}

}  // namespace

float ToKernel::GetForexRate(int item) { return ForexValue(*state_, item, Side::Middle); }
float ToKernel::GetForexBid(int item) { return ForexValue(*state_, item, Side::Bid); }
float ToKernel::GetForexAsk(int item) { return ForexValue(*state_, item, Side::Ask); }

std::string ToKernel::GetForexRecText(std::string_view item) {
  const auto forex = state_->side.Forex(ParseInt(item, -1));
  if (!forex || DuringClearMarket()) return {};
  return Format("%d,%d,%d", int{forex->Flag}, RoundToInteger(forex->First), RoundToInteger(forex->Second));
}

IntlIndexValues ToKernel::GetIntlIndexOHLC(int item) {
  constexpr float kScales[] = {10, 100, 10, 1, 1, 10};
  if (item < kFirstIntlItem || item > kLastIntlItem || DuringClearMarket()) return {};
  const TrIntl index = state_->side.Intl(item).value_or(TrIntl{});
  // Missing, or cleared. The previous close comes in a packet of its own, and perhaps no host has it.
  if (index.Newest.Latest == 0 || (index.Reference == 0 && state_->intl_close_stamps[item - kFirstIntlItem].Take()))
    state_->context.Request(TGxRSNDREQ::REQ_P(item));
  const float scale = kScales[item - kFirstIntlItem];
  IntlIndexValues values{index.Reference / scale, 0, index.Newest.Latest / scale, index.Newest.Low / scale,
                         index.Newest.High / scale};
  if (values.Reference != 0 && values.Latest != 0) values.Change = (index.Newest.Latest - index.Reference) / scale;
  return values;
}

TArrayOfSingle ToKernel::GetIntlIndexTicks(int item) {
  if (item < kFirstIntlWithTicks || item > kLastIntlItem || DuringClearMarket()) return {};
  // Every answer makes a screen ask again.
  if (state_->context.BackfillConnected() && state_->intl_tick_stamps[item - kFirstIntlWithTicks].Take())
    state_->context.Request(TGxRSNDREQ::REQ_9(item));
  const float reference = state_->side.Intl(item).value_or(TrIntl{}).Reference;
  TArrayOfSingle values;
  for (const TrIntlTick& tick : state_->side.IntlTicks(item))
    values.push_back(tick.Latest >= reference / 2 ? tick.Latest : values.empty() ? reference : kNoValue);
  return values;
}

std::string ToKernel::GetIntlIndexTickText(std::string_view item_from_to) {
  if (DuringClearMarket()) return {};
  const Arguments arguments(item_from_to);
  const int from = arguments.Number(1, 0), to = arguments.Number(2, 9999);
  std::string text;
  for (const TrIntlTick& t : state_->side.IntlTicks(arguments.Number(0, -1)))
    if (t.Number >= from && t.Number <= to)
      text += Format("%d,%d,%d,%d,%d\r\n", int{t.Number}, RoundToInteger(t.Open), RoundToInteger(t.High),
                     RoundToInteger(t.Low), RoundToInteger(t.Latest));
  return text;
}

std::vector<Headline> ToKernel::GetNewsList() {
  return DuringClearMarket() ? std::vector<Headline>() : state_->side.NewsList();
}

std::optional<std::string> ToKernel::GetNewsText(int number) {
  return DuringClearMarket() ? std::nullopt : state_->side.NewsText(number);
}

std::vector<Headline> ToKernel::GetAnnouncements(Board board) {
  return DuringClearMarket() ? std::vector<Headline>() : state_->side.Announcements(board);
}
