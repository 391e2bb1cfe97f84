#pragma once
// The function codes of a security's live fields, as ToSecu::GET_REAL_DATA answers them.

inline constexpr int kNoParameter = -123456789;  // for a record of a series: the latest
inline constexpr int kWholeSession = 20000;      // as a window in seconds

namespace live {

enum Code : int {
  kBarInsideVolume = 8,
  kBarOutsideVolume = 9,
  kBarReference = 10,
  kTurnover = 14,
  kCapital = 0x12000,
  kOutsidePercent = 0x12003,
  kOutsidePercent2 = 0x12004,
  kTickCount = 0x12005,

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
  kValue80Less70,
  kValue80Less70Percent,
  kVolumeToPrevious,
  kAveragePrice,
  kPreviousVolume,
  kOpenInterest,
  kOrdersD,  // the order figures of contracts, TrOrderFigures
  kOrdersF,
  kOrdersDLessF,
  kOrdersA,
  kVolumePerA,
  kOrdersC,
  kOrdersE,
  kOrdersCLessE = 0x1A020,
  kOrdersB,
  kVolumePerB,
  kDPerC,
  kFPerE,
  kDPerCAgainstFPerE,
  kOrdersALessB,
  kVolumePerAAgainstPerB,
  kPreviousClose,
  kPreviousHigh,
  kPreviousLow,
  kRangePercent,
  kVolumeToCapital,
  kValue80 = 0x1A02E,
  kValue70,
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

inline constexpr int kAllLevels = 99;
inline constexpr int kTrialBit = 2048;  // in kStatus, above the side of the last trade

}  // namespace live
