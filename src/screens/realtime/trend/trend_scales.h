#pragma once
// The arithmetic of the charts of contracts and indices.
#include "screens/realtime/base/security_chart.h"

struct RelatedLine {  // a contract's underlying, an option's intrinsic value, a sector's market
  float reference = kNoValue;
  TArrayOfSingle closes = {};  // from 09:00
  std::string id = {};
};

// A contract without a reference is charted over its own prices alone.
PriceScale FuturesScale(float reference, const MinuteSeries& minutes, const RelatedLine& underlying);
PriceScale OptionScale(float reference, const MinuteSeries& minutes);
// Its world is that of DrawIndicesSpot: the market's change counts as a change of this index.
PriceScale IndexScale(float reference, const MinuteSeries& minutes, const RelatedLine& market);

RelatedLine IntrinsicValues(RelatedLine underlying, float strike, bool call);
float PressureTop(const TArrayOfSingle& selling, const TArrayOfSingle& buying);  // of the paired bars
