#pragma once
// The kernels behind TGxIDXCALC::RunKernel, which alone calls them: by then the series that a kernel reads are there
// and equally long, and a result computed oldest first is turned when callers expect it newest first.
#include "indicators/kernels/TGxIDXCALC.h"

namespace TGxIDXCALC {

using Kernel = TArrayOfSingle(const Call&);

// A parameter as a number of bars, to the nearest, halves to the even one; 0 when it is absent or makes no sense.
int PeriodAt(std::span<const float> par, std::size_t i);
// A parameter that is no period; a missing value when it is absent or makes no sense.
float FactorAt(std::span<const float> par, std::size_t i);

struct KernelRow {
  int first, last;  // function codes
  Kernel* kernel;
  int series;  // how many it needs, all of one length; 0: it looks itself
  enum Result { kAsComputed, kTurned } result = kAsComputed;
};
std::span<const KernelRow> KernelRows();  // by ascending code

// What each kernel reads: the order of its bars, its series, and after a semicolon its parameters (n: a period).
// O is oldest first, N newest first; RunKernel's result has the same order, for O>N it is newest first. Dates are
// date-time values carried bit for bit.

// ---- Classic price and volume indicators

Kernel CalcMTM;            // O: close; n
Kernel CalcRSI;            // O>N: close; n
Kernel CalcBias;           // O>N: close or volume; n
Kernel CalcBiasRatio;      // O>N: close; n
Kernel CalcBullBearIndex;  // N: averages of the close, any of them empty
Kernel CalcRBV;            // N: open, high, low, close; n
Kernel CalcStrength;       // N: close, close of the market index (may be shorter)
// N: dates and values of the market index, dates and values of the security. The share of the security, on the bars
// of the index.
Kernel CalcTurnoverValueRatio;
Kernel CalcVR;             // N: price change, volume; n
Kernel CalcEnergyTide;     // O: open, close, reference price; n
Kernel CalcDrivingIndex;   // N: price change, volume; n. The result is already without the `warm` oldest bars.
Kernel CalcInOutStrength;  // N: outer minus inner volume; n
Kernel CalcARBR;           // O: open (AR) or reference price (BR), high, low; n

Kernel CalcMA;   // O or N, turned: any bar field; n. The result is without the `warm` oldest bars.
Kernel CalcCCI;  // O>N: high, low, close; n
Kernel CalcSAR;  // N: high, low, close; n, step and limit of the acceleration

// ---- Who buys and sells

Kernel CalcMarginCost;          // N: balance, new positions, price
Kernel CalcPopularity;          // N: difference of the broker counts; n
Kernel CalcMainForceLongCost;   // N: middle price, high, low, main force buying, selling
Kernel CalcMainForceShortCost;  // N: the same
Kernel CalcHolding;             // N: net buying

// ---- Add-on indicators 400 to 511

Kernel CalcIDX0400;        // O: high, low, close; fast, slow, signal n
Kernel CalcIDX0400Signal;  // O>N: close, 0x11000, 0x11001, 0x11002
Kernel CalcIDX0401;        // O>N: high, low, close
Kernel CalcIDX0402;        // O>N: open, high, low, close, 0x11002, average price
Kernel CalcIDX0403;        // O>N: close, 0x11002
Kernel CalcIDX0404;        // O>N: close, 0x11002; n
Kernel CalcIDX0405;        // O>N: high, low; n
Kernel CalcIDX0406;        // O>N: high, low; n
Kernel CalcIDX0407;        // O>N: high, low, close; n
Kernel CalcIDX0408;        // O>N: high, low, close; n
Kernel CalcIDX0409;        // O>N: high, close
Kernel CalcIDX0410;        // O>N: close
Kernel CalcIDX0411;        // O>N: close; n
Kernel CalcIDX0412;        // O>N: close
Kernel CalcIDX0413;        // O>N: high, low, close
Kernel CalcIDX0414;        // O>N: close, 0x11002
Kernel CalcIDX0415;        // O>N: popularity twice; n of each average
Kernel CalcIDX0416;        // O>N: buying brokers, selling brokers, their difference
Kernel CalcIDX0500High;    // O: high; n
Kernel CalcIDX0500Low;     // O: low; n
Kernel CalcIDX0501;        // O>N: open, high, low, close, 0x11020, 0x11021, average price
Kernel CalcIDX0502;        // O>N: close; n
Kernel CalcIDX0503;        // O>N: 0x11020, 0x11021, close
Kernel CalcIDX0504;        // O: high, low, close, volume; n
Kernel CalcIDX0505;        // O>N: close; n, n of the smoothing
Kernel CalcIDX0506;        // O: high, low, close, middle price; n
Kernel CalcIDX0507;        // O>N: open, high, low, close, 0x1102D, 0x1102F, average price
Kernel CalcIDX0508;        // O: close, 0x1102D, 0x1102F
Kernel CalcIDX0510;        // O: middle price or close; n
Kernel CalcIDX0511;        // O: high, low, close, middle price; n

// ---- Add-on indicators 600 to 628

Kernel CalcIDX0600;       // O>N: high, low, close; n. The result is already without the `warm` oldest bars.
Kernel CalcIDX0601Avg;    // O: high, low, close
Kernel CalcIDX0601Band;   // O: average price; n
Kernel CalcIDX0601Mid;    // O: average price; n
Kernel CalcIDX0603Line;   // O: close; n
Kernel CalcIDX0603Turns;  // O: close; n
Kernel CalcIDX0604;       // O: 0x19013; n
Kernel CalcIDX0604Band;   // O: 0x19011; n
// O>N: dates and close of the security, dates and close of the market index. The first by the second.
Kernel CalcIDX0604Level;
Kernel CalcIDX0605;             // O: close, volume; n
Kernel CalcIDX0606A;            // O: middle price, volume; n
Kernel CalcIDX0606Trend;        // O: 0x19015; n
Kernel CalcIDX0606Band;         // O: 0x19015, 0x19016; n
Kernel CalcIDX0607;             // O: 0x19015, 0x19016, 0x19018; n
Kernel CalcIDX0608;             // O: open, high, low, close, volume; n
Kernel CalcIDX0609;             // O: open, high, low, close; n
Kernel CalcIDX0610;             // O: close, volume; fast, slow, trend n
Kernel CalcIDX0612;             // O: open, high or low; n
Kernel CalcIDX0613;             // O: high, low, close, volume; n, n of the trend
Kernel CalcTypicalPriceVolume;  // O: open, high, low, close, volume; n
Kernel CalcIDX0618;             // O: close, 0x19033, volume; n of the volume, fast, slow n
Kernel CalcIDX0618B;            // O: 0x19031, 0x19034
Kernel CalcIDX0619;             // O: 0x19031; n
Kernel CalcIDX0619B;            // O: 0x19034
Kernel CalcIDX0620;             // O: high, low
Kernel CalcIDX0620Trend;        // O: close, 0x19033, volume; n of the volume, two n of the smoothing
Kernel CalcIDX0620Extra;        // O: 0x19031, 0x19034, open, high, low, close, change in percent
Kernel CalcIDX0621;             // N: close; n, n of the smoothing, factor of the band
Kernel CalcIDX0622;             // N: price; n
Kernel CalcIDX0624;             // O: 0x19053; n
Kernel CalcIDX0625A;            // O: 0x19053, 0x19054, 0x19056
Kernel CalcIDX0625B;            // N: 0x19053; n
Kernel CalcIDX0626;             // O: 0x19048, 0x19051
Kernel CalcIDX0627;             // O: 0x19048; n
Kernel CalcIDX0627B;            // O: 0x19051
Kernel CalcIDX0628;             // O: 0x19046, 0x19047
Kernel CalcSmoothedSpread;      // O: 0x19053; n

// ---- Functions of formulas and conditions

Kernel CalcWindowFunction;  // N (or as the call says): any; n, power or weight
Kernel CalcMAEntanglement;  // N: averages. The result has `warm` more bars.
// O: condition, close; 0: how often or 1: what return, bars held, bars looked back, 1 to count from their start. The
// result is without the bars looked back.
Kernel CalcConditionReturn;
Kernel CalcSignedAccumulation;  // N: condition, what it adds, condition, what it takes off
Kernel CalcConsecutiveBars;     // N: any; n. The result has `warm` more bars.
Kernel CalcBreakHighLow;        // N: any; n. The result has `warm` more bars.
Kernel CalcCrossMA;             // N: any, its average
Kernel CalcConsolidation;       // N: close; n
Kernel CalcCandleRun;    // N: open, close; candles before, candles after. The result is without the `warm` oldest bars.
Kernel CalcSignalState;  // N: signals to buy, to sell

}  // namespace TGxIDXCALC
