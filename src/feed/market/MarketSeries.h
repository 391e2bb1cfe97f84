#pragma once
// The six five-second series of the two boards, each named by the id of its packets, and the trades of the newest
// minute. Any thread may call; answers are copies.
#include <mutex>
#include <optional>
#include <vector>

#include "feed/kernel/RequestStamp.h"
#include "feed/wire/packets.h"
#include "foundation/time/TGxPRD.h"
#include "foundation/time/TGxUnionDate.h"
#include "foundation/values/TGxVAR.h"

class DayFiles;

inline constexpr double kTurnoverUnit = 10000;  // from the feed's ten thousands to 100 millions
inline constexpr PacketId kAllSeries[] = {kPktTradesTSE, kPktIndicesTSE, kPktOrdersTSE,
                                          kPktTradesOTC, kPktIndicesOTC, kPktOrdersOTC};
std::optional<PacketId> SeriesOfLetter(char letter);
char LetterOfSeries(PacketId series);
constexpr bool IsTradeSeries(PacketId series) { return series == kPktTradesTSE || series == kPktTradesOTC; }
constexpr bool IsIndexSeries(PacketId series) { return series == kPktIndicesTSE || series == kPktIndicesOTC; }

class MarketSeries {
 public:
  // In its slot. False: it has none, or no time, or that of a later minute. One behind the close counts as one at it.
  bool Put(PacketId series, ByteView record, int latest_minute);
  int Count(PacketId series) const;  // the highest slot that was filled, plus one
  Bytes RecordBytes(PacketId series, int first = 0, int count = kSeriesSlots) const;  // those of them that exist

  template <class Record>
  std::vector<Record> Records(PacketId series, int first = 0, int count = kSeriesSlots) const {
    return TGxVAR::FromVariant<Record>(RecordBytes(series, first, count));
  }
  // Of the day so far, in 100 millions, for each slot; a slot that is missing repeats the one before.
  TArrayOfSingle Turnovers(PacketId trades) const;
  std::optional<float> LatestTurnover(PacketId trades) const;

  struct Slots {
    int first, last;
  };
  std::optional<Slots> GetResendCheckBCDKLM(PacketId series, TrDateW trading_date);  // at most once in 50 seconds

  struct Minute {  // of the common stocks of a board; fresher than the series
    int hhmm = 0;
    int bid_lots = 0, ask_lots = 0;
    double bid_amount = 0, ask_amount = 0;
  };
  void AddTrade(int board, int hhmm, int side, int lots, double amount);
  Minute NewestMinute(PacketId trades) const;

  void Load(DayFiles& files);
  void Save(DayFiles& files);  // those that have changed
  void Clear();

 private:
  struct Series {
    Bytes records;
    bool changed = false;
    RequestStamp check{50};
  };
  mutable std::mutex mutex_;  // guards all below
  Series series_[std::size(kAllSeries)];
  Minute minutes_[2];
};
