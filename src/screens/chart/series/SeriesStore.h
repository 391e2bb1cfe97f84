#pragma once
// What the data service has answered to one chart, so that scrolling and zooming ask for nothing. Element i of a series
// is bar i, counted back from the newest. What is handed out holds until the next call.
#include <functional>
#include <span>

#include "screens/chart/series/TolRealDataBuffList_F8.h"

class SeriesStore {
 public:
  // The values of these bars, which begin at bar `newest`.
  using Fetch = std::function<TArrayOfSingle(const TArrayOfSingle& bars, int newest)>;
  enum class Pace { Delayed, Live };  // the newest bar of a live series follows each tick

  SeriesStore();
  const TArrayOfSingle& Dates(const std::string& code, int period);  // of all bars
  // Up to bar `oldest` at least, as far as there are bars. Only what is lacking is fetched, and that generously.
  std::span<const float> Get(const SeriesKey& key, int oldest, Pace pace, const Fetch& fetch);

  void Tick(const std::string& code);    // its newest bar has changed, and there may be a new one
  void Drop(const std::string& code);    // all is asked for again, but for today's known values. "": of every code
  void Forget(const std::string& code);  // those too
  void KeepOnly(const TArrayOfString& codes);
  // Drops what a new bar, a download or the ex-rights switch has made wrong. True: there was something.
  bool Verify();
  bool Outdated() const;  // by one of the last two

  bool Adjusted() const { return adjusted_; }  // its day bars have no ex-rights gaps
  int Requests() const { return requests_; }   // so far
  TolRealDataBuffList_F8 Known;

 private:
  struct ToDateList {
    TArrayOfSingle dates;
    int total = 0;
    std::uint64_t stamp = 0;  // of the stored history
    bool doubted = false;
  };
  struct Held {
    TArrayOfSingle values;
    bool ticked = false;
  };
  std::map<std::pair<std::string, int>, ToDateList> axes_;  // by code and period
  std::map<SeriesKey, Held> series_;
  bool adjusted_;
  int requests_ = 0;
};
