#pragma once
// Quotes, ticks and series as the texts of ToKernel::GetRealData_A_TO_Z.
#include "feed/securities/secu_kinds.h"

namespace item_texts {

struct Range {  // both included
  int from = 1, to = 2'000'000;
};

// quote_texts.cpp
std::string Basics(const TrSecu_STK& quote);
std::string Basics(const TrSecu_ZQ& quote);
std::string Summary(ToSecu_STK& stock, bool trading_time);
std::string Summary(ToSecu_ZQ& security);
enum class Levels { Five, Six };
std::string Summary(ToSecu_FUT& future, Levels levels);
std::string Summary(ToSecu_OPT& option);
std::string Summary(const TrSecu_EMG& quote);

enum class By { Volume, Position };  // the day's volume before a tick; its place, from 1
enum class Volumes { IfInHundredths, Always };
std::string Ticks(Security& security, By by, Range range, Volumes volumes = Volumes::Always);

// series_texts.cpp. Minutes count from 09:00.
std::string Minutes(FeedContext& context, PacketId series, Range minutes);
std::string Records(FeedContext& context, PacketId series, Range slots);

}  // namespace item_texts
