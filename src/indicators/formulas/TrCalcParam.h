#pragma once
// What a screen asks the application for: the series of one function code.
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/time/TGxUnionDate.h"
#include "indicators/likeness/TrLikePar.h"

struct TrCalcParam {
  std::int32_t Code = 0;
  std::int32_t Period = 0;
  std::string SecuID;                 // at most 10 columns
  PackedDateTime Start = 0, End = 0;  // date-time values, or positions of bars (0 the newest)
  std::int32_t Extra = -1;
  std::string BrokerID;               // at most 10 columns; "" when the code concerns no broker
  std::uint8_t Mark = 0;              // the caller's own: filling leaves it
  std::array<std::int32_t, 4> Par{};  // parameters of the code; some codes keep the bits of a single here
  TrLikePar LikePar;                  // only for the likeness codes
};

void FillCalcParam(int code, int period, std::string_view security, PackedDateTime start, PackedDateTime end, int extra,
                   std::string_view broker, const TrLikePar* like, TrCalcParam& request);

inline void CopyCalcParam(const TrCalcParam& request, int code, TrCalcParam& copy) {
  copy = request;
  copy.Code = code;
}
