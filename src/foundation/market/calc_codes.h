#pragma once
// The codes of all that is calculated for a security: the one place that names them. The rows that lead from a code to
// its function use these names; codes without one, and lists of many codes, are numbers, in hexadecimal as here.

// The first code of a family answers the dates on which it has data.
namespace family {
inline constexpr int kBars = 0, kForeign = 0x1000, kBreadth = 0x3000, kDayTrades = 0x4000, kBrokerCounts = 0x5000,
                     kDealers = 0x6000, kTrusts = 0x7000, kMainForce = 0x8000, kMarketMargin = 0xA000, kMargin = 0xB000,
                     kPriceVolume = 0xC000, kBrokers = 0xE000, kDealerFirms = 0xF000;
inline constexpr int kStatements = 0x13000, kBalanceSheets = 0x14000, kRevenue = 0x15000, kEarnings = 0x16000,
                     kDividends = 0x17000, kMeetings = 0x18000;
}  // namespace family

namespace code {

// ---- The bar
inline constexpr int kDate = 0, kOpen = 1, kHigh = 2, kLow = 3, kClose = 4, kChange = 5, kVolume = 6, kTradeCount = 7,
                     kInsideVolume = 8, kOutsideVolume = 9, kReference = 0xA, kLimitUp = 0xB, kLimitDown = 0xC,
                     kTurnover = 0xE, kOutsideLessInside = 0x10, kMeanTradePrice = 0x13, kMostTradedPrice = 0x14;
inline constexpr int kHighAverage = 0x100, kLowAverage = 0x101, kCloseAverage = 0x102, kVolumeAverage = 0x103;
inline constexpr int kFourPriceMean = 0x121, kRise = 0x122, kChangePercent = 0x123, kNextLimitUp = 0x124,
                     kNextLimitDown = 0x125, kAmplitude = 0x126, kVolumeChangePercent = 0x127;  // kRise: over n bars

// At the first and the last day of a range, and what has changed between them, in percent.
inline constexpr int kStartClose = 0x155, kEndClose = 0x156, kCloseGrowth = 0x157, kStartReference = 0x158,
                     kEndReference = 0x159, kStartLimitUp = 0x160, kEndLimitUp = 0x161, kStartLimitDown = 0x162,
                     kEndLimitDown = 0x163, kStartVolume = 0x164, kEndVolume = 0x165, kVolumeGrowth = 0x166;

// ---- Indicators
inline constexpr int kSmoothedRsi = 0x201, kPsychological = 0x20B, kStochasticK = 0x20C, kStochasticD = 0x20D,
                     kStochasticJ = 0x20E, kMacdDifference = 0x211, kMacdSignal = 0x212, kMacdDistance = 0x213,
                     kWilliamsR = 0x214, kBiasRatio = 0x217, kOnBalanceVolume = 0x21D, kLotsPerTrade = 0x21F,
                     kStopAndReverse = 0x226, kMiddlePrice = 0x22B, kVolumeRatio = 0x231, kChannelTop = 0x237,
                     kChannelBottom = 0x238, kPlusDi = 0x23E, kMinusDi = 0x23F, kSignedVolume = 0x24A,
                     kRecentLotsPerTrade = 0x24C, kHighestHigh = 0x252, kLowestLow = 0x253, kCci = 0x259,
                     kTowerDirection = 0x25C;
inline constexpr int kTrendLine = 0x11002, kQingchuanReturn = 0x11007, kQingchuanRb = 0x11009, kQingchuan100 = 0x11013,
                     kSongtaoHigh = 0x11020, kSongtaoOpen = 0x11022, kSongtao = 0x11026, kSongtaoReturn = 0x11027,
                     kLanRsiK = 0x1102B, kLanRsiD = 0x1102C, kYunshanReturn = 0x11034, kThreePriceMean = 0x1900B;

// ---- Who bought and sold. A total adds up the records of the window.
inline constexpr int kForeignBought = 0x1001, kForeignSold = 0x1002, kForeignRoom = 0x1003, kForeignHeld = 0x1004,
                     kForeignNet = 0x1006, kForeignNetTotal = 0x1009, kForeignHeldRate = 0x1010,
                     kForeignRoomRate = 0x1011;
inline constexpr int kDayTrades = 0x4001, kDayTradeRate = 0x4003, kPopularity = 0x5006;
inline constexpr int kDealerBought = 0x6001, kDealerSold = 0x6002, kDealerNet = 0x6003, kDealerNetTotal = 0x6004;
inline constexpr int kTrustNet = 0x7001, kTrustNetTotal = 0x7002;
inline constexpr int kMainBought = 0x8001, kMainSold = 0x8002, kMainNet = 0x8003, kMainStrength = 0x8008,
                     kMainNetTotal = 0x800D;

// The major players' net lots of the last n days: by their own records, by rank, and by share of the volume.
inline constexpr int kRecentNetByLots = 0x8012, kRecentNetByRank = 0xA8400, kRecentNetByShare = 0xA8401;

inline constexpr int kMarginBought = 0xB001, kMarginSold = 0xB002, kMarginRepaid = 0xB003, kMarginBalance = 0xB004,
                     kShortBought = 0xB006, kShortSold = 0xB007, kShortRepaid = 0xB008, kShortBalance = 0xB009,
                     kMarginUsage = 0xB00B, kShortUsage = 0xB00C, kShortToMargin = 0xB00D, kMarginToShort = 0xB00E,
                     kMarginChange = 0xB013, kShortChange = 0xB014, kMarginChangePercent = 0xB015,
                     kShortChangePercent = 0xB016, kVolumeWithoutDayTrades = 0xB028, kMarginChangeTotal = 0xB03A,
                     kShortChangeTotal = 0xB03B;
inline constexpr int kOpenInterest = 0x1103B, kBasis = 0x1103C;

// Of the brokers that the request names, and of dealers.
inline constexpr int kBrokerBuyPrice = 0xE003, kBrokerSellPrice = 0xE004, kBrokerBought = 0xE005, kBrokerSold = 0xE006,
                     kBrokerNet = 0xE009, kBrokerTotal = 0xE027, kBrokersNet = 0xE032, kDealerFirmsNet = 0xF032;

// From the start to the end date.
inline constexpr int kRangeMainNet = 0xA8000, kRangeForeignNet = 0xA8001, kRangeTrustNet = 0xA8002,
                     kRangeDealerNet = 0xA8003, kRangeVolume = 0xA8017;
inline constexpr int kRangeBrokerBought = 0xA8009, kRangeBrokerSold = 0xA800A, kRangeBrokerNet = 0xA800D,
                     kRangeBrokerNetShare = 0xA8100, kRangeBrokerBuyPrice = 0xA8200, kRangeBrokerSellPrice = 0xA8201,
                     kRangeBrokerLockedShare = 0xA8402;

// ---- The company. A reported figure shows only in the month of its report, the others until the next one.
inline constexpr int kCapital = 0x12000, kDescription = 0x12100, kNews = 0x12101;
inline constexpr int kOperatingProfit = 0x13003, kOtherIncome = 0x13004, kEarnings = 0x13006, kPretaxEps = 0x13008,
                     kEps = 0x13009, kGrossMargin = 0x1300C, kReturnOnEquity = 0x1300D, kEpsOfFourQuarters = 0x13011,
                     kPriceToEarnings = 0x13012;
inline constexpr int kReportedPretaxEps = 0x13013, kReportedGrossProfit = 0x13014, kReportedRevenue = 0x13015,
                     kReportedPretaxEarnings = 0x13016, kReportedEps = 0x13017, kReportedOtherIncome = 0x13018,
                     kReportedGrossMargin = 0x13019, kReportedReturnOnEquity = 0x1301A,
                     kReportedOperatingProfit = 0x1301B, kReportedOperatingMargin = 0x1301C,
                     kReportedEarnings = 0x1301D;
inline constexpr int kCurrentAssets = 0x14001, kFixedAssets = 0x14002, kLongTermInvestments = 0x14003,
                     kCurrentLiabilities = 0x14005, kLongTermLiabilities = 0x14006, kCapitalReserve = 0x14008,
                     kRetainedEarnings = 0x14009, kShareCapital = 0x1400A, kDebtRatio = 0x1400C, kNetValue = 0x1400D,
                     kPriceToNetValue = 0x1400F, kNetValueGrowth = 0x14010;
inline constexpr int kReportedDebtRatio = 0x14011, kReportedCapitalReserve = 0x14012,
                     kReportedRetainedEarnings = 0x14013, kReportedNetValue = 0x14014, kReportedCurrentRatio = 0x14015,
                     kReportedAssets = 0x14016, kReportedLiabilities = 0x14017, kReportedEquity = 0x14018,
                     kReportedShareCapital = 0x14019;
inline constexpr int kMonthRevenue = 0x15001, kRevenueOverLastMonth = 0x15004, kRevenueOverLastYear = 0x15005,
                     kYearRevenueGrowth = 0x15006;
inline constexpr int kReportedMonthRevenue = 0x1500A, kReportedYearRevenue = 0x1500B,
                     kReportedYearRevenueGrowth = 0x1500C, kReportedRevenueOverLastYear = 0x1500D,
                     kReportedRevenueOverLastMonth = 0x1500E;
inline constexpr int kReportedYearEarnings = 0x16007, kReportedYearEarningsGrowth = 0x16008,
                     kReportedLastYearEarnings = 0x16009;
inline constexpr int kCashDividend = 0x17001, kStockDividend = 0x17002, kRightsShares = 0x17003, kRightsPrice = 0x17004,
                     kRightsAmount = 0x17005, kPayout = 0x17006;

// As announced for a meeting; the address is a text.
inline constexpr int kMeetingAddress = 0x18001, kExpectedCash = 0x18002, kExpectedStockOfEarnings = 0x18003,
                     kExpectedStockOfReserve = 0x18004, kExpectedStock = 0x18005, kExpectedPayout = 0x18006,
                     kYield = 0x18007;

// ---- Columns that are drawn or texts. As values, the mini chart is the number of today's trades.
inline constexpr int kMarginMarks = 0x12001, kOutsidePercent = 0x12003, kOutsidePercentBar = 0x12004,
                     kMiniChart = 0x12005, kStockCode = 0x12500, kLongName = 0x12501, kIndustry = 0x12502;

// ---- Signals, 1 or 0
inline constexpr int kAveragesCross = 0x30032, kMacdCross = 0x30033, kStochasticsCross = 0x30034,
                     kVolumeAveragesCross = 0x30036;
inline constexpr int kSignedDaysOnSide = 0x307E1;  // of the trend line

// ---- Records as they are stored, those of a family in the order of the families. The stored bars lack today's.
inline constexpr int kBarRecords = 0xC2000, kPriceVolumeRecords = 0xC200C, kCompanyRecord = 0xC201C,
                     kStoredBars = 0xC201D;

}  // namespace code

inline constexpr int kNoParameter = -123456789;  // for a record of a series: the latest
inline constexpr int kWholeSession = 20000;      // as a window in seconds

namespace live {

// Besides these a live security answers code::kInsideVolume, kOutsideVolume, kReference, kTurnover and kCapital.
// A screen asks the feed for those that TGxU::NormalizeQuoteFieldId lists; the others are calculated.
enum Code : int {
  kBid = 0x1A000,  // these four take the level, from 0
  kAsk,
  kBidVolume,  // level kAllLevels: their sum
  kAskVolume,
  kLast,
  kVolume,
  kReference,
  kLimitUp,
  kLimitDown,
  kTickVolume,
  kOpen,
  kHigh,
  kLow,
  kStatus,
  kChange,
  kChangePercent,
  kInsideVolume = 0x1A010,
  kOutsideVolume,
  kOutsideToInside,
  kNetBuying,
  kNetBuyingPercent,
  kVolumeToPrevious,
  kAveragePrice,
  kPreviousVolume,
  kOpenInterest,
  kBidLots,  // the order figures of contracts, TrOrderFigures
  kAskLots,
  kBidLotsLessAsk,
  kBuyTrades,
  kLotsPerBuyTrade,
  kBidOrders,
  kAskOrders,
  kBidOrdersLessAsk = 0x1A020,
  kSellTrades,
  kLotsPerSellTrade,
  kLotsPerBidOrder,
  kLotsPerAskOrder,
  kLotsPerOrderDifference,
  kBuyTradesLessSell,
  kLotsPerTradeDifference,
  kPreviousClose,
  kPreviousHigh,
  kPreviousLow,
  kRangePercent,
  kVolumeToCapital,
  kBoughtVolume = 0x1A02E,
  kSoldVolume,
  kSecondBid = 0x1A030,  // each followed by the third, fourth and fifth
  kSecondBidVolume = 0x1A035,
  kSecondAsk = 0x1A040,
  kSecondAskVolume = 0x1A045,
  kTradeStamp = 0x1A067,

  // Of the two market indices; the parameter is a five-second slot.
  kIndexValue = 0x1A10A,
  kIndexChange = 0x1A110,
  kIndexReference,
  kIndexStep,

  // Conditions, 1 or 0; the parameter is a number of trades.
  kNoneAtAsk = 0x1B000,
  kNoneAtBid,
  kAtLimitUp,
  kAtLimitDown,
  kLockedUp,
  kLockedDown,
  kRisingRun,
  kFallingRun,
  kLargeTrades,
  kAboveAverage,
  kBelowAverage,
  kNewHigh,
  kNewLow,
};
// The rest of a stock's quote, which only the calculations answer.
namespace of_stock {
enum Code : int {
  kTrialPrice = 0x1A04A,
  kTrialVolume,
  kNotice,
  kBidVolumeSum,
  kAskVolumeSum,
  kPaused,
  kOpeningDelayed,
  kClosingDelayed,
  kAttributes,
  kMatchInterval,
  kAttributeBit0,
  kAttributeBit1,
  kAttributeBit2,
  kDayTrading,
  kShortSaleAllowed,  // below the reference price, as the next
  kLentSaleAllowed,
  kPrevEarlyBidVolume,
  kPrevEarlyAskVolume,
  kEarlyBidVolume,
  kEarlyAskVolume,
};
}  // namespace of_stock

// Of the listed market; the one over the counter has codes of its own. The parameter is a record.
namespace of_market {
enum Code : int {
  kRecordNumber = 0x1A100,
  kTurnover,
  kTradedLots,
  kTrades,
  kRising,  // stocks, as the next five
  kAtLimitUp,
  kFalling,
  kAtLimitDown,
  kUnchanged,
  kUntraded,
  kLotsAtBid = 0x1A10B,  // traded, as the next three
  kLotsAtAsk,
  kAmountAtBid,
  kAmountAtAsk,
  kLotsPerTrade,
  kEstimatedTurnover = 0x1A113,
  kTurnoverAdded,  // these two codes mean one thing of a record ...
  kTradesAdded,
  kTradedLotsAdded,
  kTradedLotsOfBar = 0x1A114,  // ... and another as a series
  kLotsPerAddedTrade = 0x1A116,
  kLotsBalancePercent,  // of what was traded at the ask and at the bid
  kLotsAtBidSoFar,
  kLotsAtAskSoFar,
  kLotsBalancePercentSoFar = 0x1A120,
  kAmountBalancePercent = 0x1A122,
  kAmountAtBidSoFar,
  kAmountAtAskSoFar,
  kAmountBalancePercentSoFar,
  kRecordTime = 0x1A127,

  kBidOrders = 0x1A301,
  kAskOrders,
  kBidLots,
  kAskLots,
  kBidOrdersAtLimitUp = 0x1A309,
  kAskOrdersAtLimitUp,
  kBidLotsAtLimitUp,
  kAskLotsAtLimitUp,
  kBidOrdersAtLimitDown,
  kAskOrdersAtLimitDown,
  kBidLotsAtLimitDown,
  kAskLotsAtLimitDown,
  kLotsPerBid = 0x1A319,
  kLotsPerAsk,
  kLotsBalance,  // a balance is bid less ask, a ratio bid to ask
  kOrdersBalance,
  kLotsPerOrderBalance,
  kLotsRatio,
  kOrdersRatio,
  kLotsPerOrderRatio,
  kBidOrdersAdded,
  kAskOrdersAdded,
  kBidLotsAdded,
  kAskLotsAdded,
  kLotsPerAddedBid,
  kLotsPerAddedAsk,
  kBuyingPressure,
  kSellingPressure,
  kPressureBalance,
  kImbalance,  // -100 to 100
  kBidShare,
  kAskShare,
  kAddedLotsBalance,
  kAddedOrdersBalance,
};
}  // namespace of_market

inline constexpr int kAllLevels = 99;
inline constexpr int kTrialBit = 2048;  // in kStatus, above the side of the last trade

}  // namespace live
