#include <functional>
#include <map>

#include "feed/queries/item_texts.h"
#include "foundation/text/utility_text.h"
#include "indicators/series/TGxCALC.h"

namespace item_texts {
namespace {

int IndexEntries(PacketId series) { return series == kPktIndicesTSE ? 43 : 26; }

std::string Counts(const TrTradeStats& r) {
  return Format(",%d_%d_%d_%d_%d_%d", int{r.AtLimitUp}, int{r.AtLimitDown}, int{r.Rising}, int{r.Falling},
                int{r.Unchanged}, int{r.Untraded});
}
std::string Figures(const TrOrderStats::Orders& g) {
  return Format(",%d_%d_%d_%d", int{g.BidOrders}, int{g.AskOrders}, int{g.BidLots}, int{g.AskLots});
}

// line(minute, its records) for each minute that has any.
template <class Record, class Line>
std::string EachMinute(const std::vector<Record>& records, Range minutes, Line line) {
  std::map<int, std::vector<const Record*>> by_minute;
  for (const Record& record : records) by_minute[record.Time.Minutes() - kOpeningMinute].push_back(&record);
  std::string text;
  for (const auto& [minute, those] : by_minute)
    if (minute >= minutes.from && minute <= minutes.to && minute < std::ssize(records))
      text += line(minute, those) + "\r\n";
  return text;
}

template <class Record, class Field>
std::int64_t SumOf(const std::vector<const Record*>& records, Field field) {
  std::int64_t sum = 0;
  for (const Record* record : records) sum += std::invoke(field, *record);
  return sum;
}

template <class Record, class Fields>
std::string EachRecord(const FeedContext& context, const std::vector<Record>& records, Fields fields) {
  const int minutes_begun = TGxCALC::BarsOfToday(kOpeningMinute, kSessionMinutes, context.record.TradingDate(), 1);
  std::string text;
  for (const Record& r : records) {
    if (r.Time.Hour > 24 || TGxU::IsAllZero(BytesOf(r))) continue;
    if (r.Time.Minutes() - kOpeningMinute > minutes_begun) break;
    text += Format("%d,%2.2d_%2.2d_%2.2d%s\r\n", int{r.Slot}, r.Time.Hour, r.Time.Minute, r.Time.Second, fields(r));
  }
  return text;
}

}  // namespace

std::string Minutes(FeedContext& context, PacketId series, Range minutes) {
  context.RequestSeriesResend(series);
  if (IsTradeSeries(series)) {
    const auto trades = context.series.Records<TrTradeStats>(series);
    const auto indices =
        context.series.Records<TrIndexStats>(series == kPktTradesTSE ? kPktIndicesTSE : kPktIndicesOTC);
    return EachMinute(trades, minutes, [&](int minute, const auto& records) {
      const TrTradeStats::Sums& sums = records.back()->Groups[0];
      const std::ptrdiff_t first = records.front() - trades.data();
      return Format("%d,%d,%d,%d%s,%d,%d,%d,%d,%d", minute, int{sums.Turnover}, int{sums.Lots}, int{sums.Trades},
                    Counts(*records.back()), first < std::ssize(indices) ? int{indices[first].Entries[0].Value} : 0,
                    SumOf(records, &TrTradeStats::BidLots), SumOf(records, &TrTradeStats::AskLots),
                    SumOf(records, &TrTradeStats::BidAmount), SumOf(records, &TrTradeStats::AskAmount));
    });
  }
  if (IsIndexSeries(series))
    return EachMinute(context.series.Records<TrIndexStats>(series), minutes, [&](int minute, const auto& records) {
      std::string line = std::to_string(minute + kOpeningMinute);
      for (int j = 0; j < IndexEntries(series); ++j)
        line += Format(",%d_%d", int{records.front()->Entries[j].Value},
                       SumOf(records, [j](const TrIndexStats& r) { return r.Entries[j].Turnover; }));
      return line;
    });
  return EachMinute(context.series.Records<TrOrderStats>(series), minutes, [&](int minute, const auto& records) {
    std::string line = std::to_string(minute + kOpeningMinute);
    for (const int group : {0, 1, 5, 6, 7, 8})
      if (group == 0 || series == kPktOrdersTSE) line += Figures(records.back()->Groups[group]);
    return line;
  });
}

std::string Records(FeedContext& context, PacketId series, Range slots) {
  context.RequestSeriesResend(series);
  const int count = std::min(slots.to, kSeriesSlots) - slots.from + 1;
  if (IsTradeSeries(series))
    return EachRecord(
        context, context.series.Records<TrTradeStats>(series, slots.from, count), [](const TrTradeStats& r) {
          std::string text;
          for (const auto& g : r.Groups) text += Format(",%d_%d_%d", int{g.Turnover}, int{g.Lots}, int{g.Trades});
          return text + Counts(r) +
                 Format(",%d,%d,%d,%d", int{r.BidLots}, int{r.AskLots}, int{r.BidAmount}, int{r.AskAmount});
        });
  if (IsIndexSeries(series)) {
    const auto records = context.series.Records<TrIndexStats>(series, slots.from, count);
    int entries = IndexEntries(series);  // or more, when the exchange has added indices
    for (int j = entries; !records.empty() && j < std::ssize(records[0].Entries); ++j)
      if (records[0].Entries[j].Value > 0) entries = j + 1;
    return EachRecord(context, records, [&](const TrIndexStats& r) {
      std::string text;
      for (int j = 0; j < entries; ++j) text += Format(",%d_%d", int{r.Entries[j].Value}, int{r.Entries[j].Turnover});
      return text;
    });
  }
  return EachRecord(context, context.series.Records<TrOrderStats>(series, slots.from, count),
                    [](const TrOrderStats& r) {
                      std::string text;
                      for (const auto& group : r.Groups) text += Figures(group);
                      return text;
                    });
}

}  // namespace item_texts
