#pragma once
// The data folder of a made-up market, as the provider would have installed and updated it by the evening of the last
// day. Failures are exceptions.
#include <string>

#include "sample/market/Market.h"

namespace sample {

// Lists, history, documents, and the settings and files of a user who has worked with it for a while; no pictures.
// `folder` is the host's own path. It has to be missing, empty or made here before: then the market in it is replaced,
// and what the user has set, drawn and written stays.
void WriteFolder(const Market& market, const std::string& folder);

inline void WriteSmallFolder(const std::string& folder) { WriteFolder(SmallMarket(), folder); }

}  // namespace sample
