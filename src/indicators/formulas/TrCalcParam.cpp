#include "indicators/formulas/TrCalcParam.h"

#include "foundation/text/Text.h"

void FillCalcParam(int code, int period, std::string_view security, PackedDateTime start, PackedDateTime end, int extra,
                   std::string_view broker, const TrLikePar* like, TrCalcParam& request) {
  const std::uint8_t mark = request.Mark;
  request = {code, period, CutColumns(security, 10),  start, end, extra, CutColumns(broker, 10),
             mark, {},     like ? *like : TrLikePar()};
}
