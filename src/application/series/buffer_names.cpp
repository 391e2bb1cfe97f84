#include "application/series/buffer_names.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <functional>

#include "application/ToKOVA.h"
#include "foundation/market/calc_codes.h"
#include "foundation/market/indicator_ids.h"
#include "foundation/text/Text.h"
#include "foundation/values/TGxCRC.h"
#include "foundation/values/number_ranges.h"
#include "indicators/formulas/TGxSOC.h"
#include "screening/formula_expansion.h"

namespace {

constexpr int kCriterionCode = 0xFFFFE;
constexpr std::string_view kPeriodFolders[] = {"DAY", "WEK", "MON", "M05", "M10", "M15", "M20",
                                               "M30", "M45", "M60", "M90", "M01", "M02", "M03"};
using Parameters = std::array<int, 4>;

bool IsPlain(char c) { return std::isalnum(static_cast<unsigned char>(c)) && c > 0; }

std::string PlainName(std::string_view text) {
  std::string name(text.substr(0, 64));
  std::ranges::replace_if(name, std::not_fn(IsPlain), '_');
  return name;
}

// Not warrants, which are many and short-lived.
bool HasBuffers(std::string_view id) {
  const int head = ParseInt(id.substr(0, 2), -1);
  return id.size() > 3 && std::ranges::all_of(id, IsPlain) && !(head >= 3 && head <= 8) && !(head >= 70 && head <= 73);
}

// What these gave for a finished bar can still change.
// clang-format off
constexpr NumberRange kUnsettledCodes[] = {
    // Quotes and trades of now.
    {0x1A000, 0x1BFFF}, {0x30226, 0x3022A},
    // Added up from the edge of the window, or figures of the window as a whole.
    0x19040, {0x19046, 0x19049}, {0x19051, 0x19058}, 0x19060, {0x1103E, 0x11040}, 0xE0068,
    {0x155, 0x166}, {0xA8000, 0xA8209}, 0xA8402, {0xC002, 0xC004},
    // Blocks, projections and results, which are counted from the newest bar.
    {0x246, 0x249}, {0xFF8, 0xFFF}, {0x20000, 0x20FFF}, {0x307D8, 0x307E2},
    // Ratios that put the newest price at every bar.
    {0x18007, 0x1800D},
    // They read another period, whose bar may be unfinished, or a security whose history is not watched.
    TGxSOC::kPeriod, TGxSOC::kSecurity};
// Beside their own bars these read the running day, or the weighted index or another underlying.
constexpr NumberRange kFollowTheDay[] = {{0x22E, 0x22F}, 0x19013, code::kBasis, {0x20000, 0x3FFFF}};
// clang-format on

enum class Bars { Stored, OfToday };  // the weighted index's stored history is watched, not what comes of it today

bool IsUnsettled(const TArrayOfString& token, const BufferedFormula& f, Bars bars) {
  int code = ParseInt(token[0], -1);
  if (code == TGxSOC::kPattern) return false;  // its other items are no period and no id
  const int period = ParseInt(token[1], -1);
  const std::string id = Trim(token[2]);
  const bool today = bars == Bars::OfToday;
  return IsIn(code, kUnsettledCodes) || (today && IsIn(code, kFollowTheDay)) ||
         TGxU::NormalizeQuoteFieldId(code, false) || (period != -1 && period != f.period) ||
         (!id.empty() && id != "X" && id != f.id && (today || id != kWeightIndexId));
}

bool HasUnsettledToken(const BufferedFormula& f, Bars bars) {
  for (const std::string_view text : {f.lines, f.inlined})
    for (std::size_t open = text.find('['); open != text.npos; open = text.find('[', open + 1)) {
      const TArrayOfString items = Split(text.substr(open + 1, text.find_first_of("[]", open + 1) - open - 1), ",");
      if (items.size() >= 3 && IsUnsettled(items, f, bars)) return true;
    }
  return false;
}

// None: they are not four whole numbers at most.
std::optional<Parameters> ParametersOf(const TrSocCode& token) {
  Parameters parameters{-1, -1, -1, -1};
  if (token.asPar.size() > parameters.size()) return {};
  for (std::size_t i = 0; i < token.asPar.size(); ++i) {
    std::string text = token.asPar[i];
    if (text.starts_with('[')) {
      const TarSocCode inner = TGxSOC::ParseCodeList(text);
      if (inner.size() != 1 || inner[0].iFAT != TGxSOC::kNumber || inner[0].asPar.empty()) return {};
      text = inner[0].asPar[0];
    }
    const auto number = ParseFloat(text);
    const bool has_factor = token.iFAT == code::kChannelTop || token.iFAT == code::kChannelBottom;
    if (!number || (!has_factor && *number != RoundToInteger(*number))) return {};
    if (*number != 0)
      parameters[i] = has_factor ? std::bit_cast<int>(static_cast<float>(*number)) : RoundToInteger(*number);
  }
  return parameters;
}

std::string TokenName(int code, const Parameters& p) {
  return Format("%8.8X-%8.8X-%8.8X-%8.8X-%8.8X", code, p[0], p[1], p[2], p[3]);
}

std::string NameOf(const BufferedFormula& f) {
  const bool is_record = !f.formula.starts_with('[');
  if (is_record || !GetRefCriID(f.formula).empty()) {
    if (f.formula.empty() || f.group.empty() || f.group == kNoCriteriaGroup) return {};
    return Format("%s%s-%s-00000000-00000000", CriterionBufferMark(), PlainName(f.group), PlainName(f.formula));
  }
  const TarSocCode tokens = TGxSOC::ParseCodeList(f.formula);
  if (tokens.size() != 1) return {};
  const int code = tokens[0].iFAT;
  const bool of_brokers = code >> 12 == 14 || code >> 12 == 15;
  const auto parameters = code < 0 || of_brokers ? std::nullopt : ParametersOf(tokens[0]);
  return parameters ? TokenName(code, *parameters) : "";
}

}  // namespace

// The hash tells what the readable part does not: an edited criterion, a 0 from a missing argument, the brokers.
std::string BufferNameOfFormula(const BufferedFormula& f) {
  if (!HasBuffers(f.id) || f.period < 0 || f.period >= std::ssize(kPeriodFolders)) return {};
  const std::string name = NameOf(f);
  if (name.empty() || HasUnsettledToken(f, Bars::Stored)) return {};
  return Format("VALBUFF\\%s\\%s\\%8.8X_%s-0.981218", f.id, kPeriodFolders[f.period],
                TGxCRC::Fingerprint(Format("%s|%s", f.lines, f.tag)), name);
}

bool IsFinalWithItsBar(const BufferedFormula& f) { return !HasUnsettledToken(f, Bars::OfToday); }

std::string CriterionBufferMark() { return Format("%8.8X-", kCriterionCode); }
std::string CustomLineBufferMark(int indicator, int item) {
  return TokenName(kCriterionCode, {indicator, item, -1, -1});
}
