#pragma once
// All that the trend screen shows of its security. The loaders fill it, the paints only read it.
#include "application/live/TickPage.h"
#include "screens/realtime/trend/TrendMode.h"
#include "screens/realtime/trend/trend_scales.h"

class Pager;

inline constexpr int kTickListRows = 25, kTickListBlocks = 4, kTickListPage = kTickListRows * kTickListBlocks;
int GetRowsPerPage(TrendMode::Kind kind);  // trades

struct TradingHours {
  int lead = 0;  // minutes before 09:00; it closes as much after 13:30
  int Opening() const { return kOpeningMinute - lead; }
  int Bars() const { return kMinutesOfStocks + 2 * lead; }
  float ChartWidth() const { return static_cast<float>(Bars() + 1); }
};

struct TrendData {
  TrendMode mode;
  TradingHours hours;

  // These follow the events.
  SecurityQuote quote;
  OrderBook book;
  TickPage trades;  // one more than is shown: it gives the first its side

  // These change only when all is loaded.
  MinuteSeries minutes;
  PriceScale prices;
  VolumeScale volumes;
  StockOverlay overlay;
  RelatedLine related;
  bool combined = false;  // a spread of two contracts
  std::string settlement;
  TArrayOfSingle selling, buying, pressure;  // of the listed market, from 09:00
};

struct TrendRequest {
  std::string id;
  TrendMode mode;
  bool otc = false, enlarged = false;
};
// The pager is set back when its page is gone.
TrendData LoadTrend(const TrendRequest& request, Pager& pager);
void LoadQuoteAndTrades(TrendData& data, const std::string& id, Pager& pager);
