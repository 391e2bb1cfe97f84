#include "application/series/request_texts.h"

#include <charconv>

#include "application/ToKOVA.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "indicators/formulas/TGxSOC.h"
#include "indicators/likeness/TGxLIKE.h"

namespace {

// Whole numbers come as integers, others as the bits of a single, and no normal single looks like a small integer.
float AsNumber(std::int32_t parameter) {
  return parameter > -0x800000 && parameter < 0x800000 ? static_cast<float>(parameter)
                                                       : std::bit_cast<float>(parameter);
}

std::string NumberText(std::int32_t parameter) {  // the shortest that reads back as the same single
  char text[64];
  return {text, std::to_chars(text, std::end(text), AsNumber(parameter), std::chars_format::fixed).ptr};
}

std::string FlagsOf(const TrLikePar& like) { return Format("%d,%d,%d", like.bLog, like.bSameColour, like.bNoShadow); }

}  // namespace

TArrayOfString ArgumentsOf(const TrCalcParam& request) {
  const auto whole = [&](int i) { return std::to_string(request.Par[i]); };
  const auto number = [&](int i) { return NumberText(request.Par[i]); };
  const auto pattern = [&like = request.LikePar](const std::string& options) {
    return TArrayOfString{'[' + options + ']',
                          std::to_string(like.iDayCount),
                          std::to_string(like.iLevelCount),
                          std::to_string(like.iGridCols),
                          std::to_string(like.iGridRows),
                          TGxLIKE::IntListToText(like.abGrid)};
  };
  switch (request.Code) {
    case code::kStopAndReverse:  // stop and reverse: bars, step, limit
      return {whole(0), number(1), number(2)};
    case code::kChannelTop:  // the channels: factor, bars
    case code::kChannelBottom:
    case 0x11036:
    case 0x11037:
    case 0x1104B:
    case 0x1104C:
      return {number(0), whole(1)};
    case TGxSOC::kLikeK:
      return pattern(FlagsOf(request.LikePar));
    case TGxSOC::kLikeLine:
      return pattern("");
    case TGxSOC::kLikeBar:
      return pattern(Format("%f", request.LikePar.fBarBase));
    default:
      return {whole(0), whole(1), whole(2), whole(3)};
  }
}

std::string LiveItemOf(const TrCalcParam& request) {
  const auto rounded = [&](int i) { return RoundToInteger(AsNumber(request.Par[i])); };
  switch (request.Code) {
    case code::kMarginMarks:
    case code::kMiniChart:
    case code::kStockCode:
    case code::kLongName:
    case code::kIndustry:
      return {};
    case live::kNoneAtAsk:
    case live::kNoneAtBid:
    case live::kRisingRun:
    case live::kFallingRun:
      return Format("%d,%d", request.Code, rounded(0));
    case live::kLargeTrades:
      return Format("%d,%d,%d", request.Code, rounded(0), rounded(1));
    default:
      return Format("%d,", request.Code);
  }
}

std::string ToKOVA::GetLikenessFormula(int code, const TrLikePar& like, const TArrayOfString& compared) {
  const std::string options = code == TGxSOC::kLikeLine  ? ""
                              : code == TGxSOC::kLikeBar ? Format("%f,", like.fBarBase)
                                                         : FlagsOf(like) + ',';
  return Format("[%d,-1,X,[%d,%d,%d,%s%s],%s]", code, TGxSOC::kPattern, like.iDayCount, like.iLevelCount, options,
                TGxLIKE::IntListToText(like.abGrid), Join(compared, ","));
}
