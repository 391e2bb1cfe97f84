#pragma once
// The data folder of a made-up market, as the provider would have installed and updated it by the evening of the last
// day. Failures are exceptions.
#include <string>

#include "sample/market/TradingDay.h"

namespace sample {

// Lists, history, documents, and the settings and files of a user who has worked with it for a while; no pictures.
// `folder` is the host's own path. It has to be missing, empty or made here before: then the market in it is replaced,
// and what the user has set, drawn and written stays.
void WriteFolder(const Market& market, const std::string& folder);

inline void WriteSmallFolder(const std::string& folder) { WriteFolder(SmallMarket(), folder); }

// After WriteFolder: the played day has begun and its market clear is over, so that none discards what the hosts send
// first. Whatever an earlier run kept of a day is removed.
void BeginDay(const Market& market, const std::string& folder);
// After BeginDay: the quotes of stocks and indices and the statistics of that second are there before any host is
// asked. Earlier trades then count as stale on the real-time line: only backfill brings them.
void WriteQuotes(const TradingDay& day, int second, const std::string& folder);

Bytes RealTimeList(const Market& market);  // "REALSTK.E26", which the backfill host hands out too

}  // namespace sample
