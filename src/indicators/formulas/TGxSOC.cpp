#include "indicators/formulas/TGxSOC.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <iterator>
#include <set>
#include <unordered_map>

#include "foundation/TGxU.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/TGxPOS.h"
#include "foundation/text/Text.h"
#include "indicators/series/TGxCALC.h"

namespace {

using namespace TGxSOC;

constexpr std::size_t kIdLength = 6;  // of stored conditions
constexpr int kDeepest = 64;          // no formula that people write nests its tokens nearly as deep

constexpr std::string_view kOperators[] = {"IF", "TH", "EL", "+",  "-",  "*",  "/",  "==", "<>",
                                           "(",  ")",  "<<", ">>", "<=", ">=", "&&", "||"};
static_assert(std::size(kOperators) == kNumber - kIf);

// Functions of a plain field of the bar that have a code of their own, with the period as the only argument.
constexpr struct {
  int function;
  std::string_view series;
  int code;
} kDirectCodes[] = {
    {kHighest, "[2,-1,X]", code::kHighestHigh},
    {kHighest, "[4,-1,X]", 0x250},
    {kHighest, "[6,-1,X]", 0x254},
    {kLowest, "[3,-1,X]", code::kLowestLow},
    {kLowest, "[4,-1,X]", 0x251},
    {kLowest, "[6,-1,X]", 0x255},
    {kAverage, "[4,-1,X]", code::kCloseAverage},
    {kAverage, "[2,-1,X]", code::kHighAverage},
    {kAverage, "[3,-1,X]", code::kLowAverage},
    {kAverage, "[1,-1,X]", 0x258},
    {kAverage, "[6,-1,X]", code::kVolumeAverage},
};

constexpr bool IsReference(int code) { return code == kCondition || code == kFormula; }
bool IsBracketed(std::string_view text) { return text.size() > 1 && text.starts_with('[') && text.ends_with(']'); }

TArrayOfString ArgumentTexts(const TArrayOfString& items, std::size_t first) {  // trimmed, up to the first blank one
  TArrayOfString texts;
  for (std::size_t i = first; i < items.size(); ++i) {
    std::string text = Trim(items[i]);
    if (text.empty()) break;
    texts.push_back(std::move(text));
  }
  return texts;
}

// A bare number as the argument of a number token: two decimals, or as it was written when it has more.
std::string NumberText(std::string_view given) {
  const double value = ParseFloat(given).value_or(0);
  const std::string text = Format("%f", value);
  return ParseFloat(text) == value ? text : Trim(given);
}

// What a condition text says: the text itself, or the formula of the definition that it begins with.
std::string FormulaOfCondition(const std::string& text) {
  StringList definitions;
  definitions.SetText(text);
  return Trim(ExpandCondition(-1, "X", std::string_view(text).substr(0, kIdLength), definitions));
}

void TakeArguments(TArrayOfString texts, TrKalcPar& request) {
  for (std::size_t i = 0; i < std::min(texts.size(), request.afPar.size()); ++i)
    request.afPar[i] = TGxU::TextToFloat(texts[i], kNoValue);
  request.aafPar.assign(texts.size(), {});
  request.asPar = std::move(texts);
}

// The formula that a definition line holds. Its fields between ";": 2 its kind, 5 and 6 the period and the security
// for tokens that name none, 8 the formula, 11 the pattern of a likeness condition in brackets.
std::string FormulaOf(const std::string& definition, int period, std::string_view security) {
  const TArrayOfString fields = Split(definition, ";");
  if (fields.size() <= 8) return "";
  const char kind = fields[2].empty() ? '\0' : fields[2][0];
  if (kind == 'B' || kind == 'K' || kind == 'L') {
    if (fields.size() <= 11 || fields[11].size() < 2) return "";
    StringList where;
    where.Add(std::to_string(period));
    where.Add(std::string(security));
    return Format("[%d,%s,%s]",
                  kind == 'B'   ? kLikeBar
                  : kind == 'K' ? kLikeK
                                : kLikeLine,
                  where.CommaText(), std::string_view(fields[11]).substr(1, fields[11].size() - 2));
  }
  if (kind != 'C' && kind != 'F') return "";
  const TArrayOfString tokens = SplitTokens(fields[8]);
  if (tokens.empty()) return fields[8];
  std::string formula;
  for (const std::string& token : tokens) {
    TArrayOfString items = SplitTokenArgs(token);
    if (items.size() > 1 && items[1] == "-1" && !fields[5].empty()) items[1] = fields[5];
    if (items.size() > 2 && items[2] == "X" && !fields[6].empty()) items[2] = fields[6];
    if (!items.empty()) formula += '[' + Join(items, ",") + ']';
  }
  return formula;
}

std::string FindFormula(int period, std::string_view security, std::string_view id, const StringList& definitions) {
  for (const auto& line : definitions)
    if (std::string_view(line.text).substr(0, kIdLength) == id) return FormulaOf(line.text, period, security);
  return "";
}

// One formula of the way that ScanMarkerTokens follows: does it lead back, and which new ids does it name?
struct Level {
  const std::set<std::string>& visited;
  std::set<std::string> found;

  bool LeadsBack(std::string_view formula, bool bars_ago, int depth) {
    if (depth > kDeepest) return false;
    return std::ranges::any_of(SplitTokens(formula), [&](const std::string& token) {
      const TArrayOfString items = SplitTokenArgs(token);
      if (items.empty()) return false;
      if (IsReference(TGxU::LeadingNumberToInt(items[0], -1))) {
        if (items.size() < 4 || items[3].starts_with('[')) return false;
        if (visited.contains(items[3])) return bars_ago;
        found.insert(items[3]);
        return false;
      }
      const bool inside = bars_ago || ParseInt(items[0]) == kBarsAgo;
      return std::any_of(items.begin() + std::min<std::ptrdiff_t>(3, std::ssize(items)), items.end(),
                         [&](const std::string& item) { return LeadsBack(item, inside, depth + 1); });
    });
  }
};

// The lowest row with a mark of that plane, eight cells at a time; -1: none.
int LowestRow(const std::uint8_t* column, int rows, int plane) {
  int row = 0;
  for (; row + 8 <= rows; row += 8) {
    std::uint64_t cells;
    std::memcpy(&cells, column + row, sizeof cells);
    if (cells &= 0x0101010101010101u << plane; cells != 0) return row + std::countr_zero(cells) / 8;
  }
  for (; row < rows; ++row)
    if (column[row] >> plane & 1) return row;
  return -1;
}

}  // namespace

std::string_view TGxSOC::OperatorText(int code) {
  return code >= kIf && code < kNumber ? kOperators[code - kIf] : std::string_view();
}

TArrayOfString TGxSOC::SplitTokens(std::string_view formula) {
  TArrayOfString tokens;
  for (std::size_t start = 0; start < formula.size();) {
    const auto end = formula[start] == '[' ? TGxPOS::FindMatchingClose(formula, "[", "]", static_cast<int>(start) + 1)
                                           : std::nullopt;
    if (!end) return {};
    tokens.emplace_back(formula.substr(start, static_cast<std::size_t>(*end) - 1 - start));
    start = static_cast<std::size_t>(*end) - 1;
    if (start + 1 == formula.size()) break;  // one character behind the last token does no harm
  }
  return tokens;
}

TArrayOfString TGxSOC::SplitTokenArgs(std::string_view token) {
  if (token.empty()) return {};
  token.remove_prefix(1);
  if (token.ends_with(']')) token.remove_suffix(1);
  TArrayOfString items = TGxPOS::SplitOutsideBrackets(token, ',', true);
  std::erase(items, "");
  return items;
}

TrSocCode TGxSOC::ParseCode(std::string_view token) {
  TrSocCode code;
  code.sCode = token;
  TArrayOfString items = SplitTokenArgs(token);
  if (!items.empty()) code.iFAT = ParseInt(items[0], -1);
  if (items.size() > 1) code.iPeriod = ParseInt(items[1], -1);
  if (items.size() > 2) code.sSecuID = items[2];
  if (items.size() > 3)
    code.asPar.assign(std::make_move_iterator(items.begin() + 3), std::make_move_iterator(items.end()));
  return code;
}

TarSocCode TGxSOC::ParseCodeList(std::string_view formula) {
  TarSocCode codes;
  for (const std::string& token : SplitTokens(formula)) codes.push_back(ParseCode(token));
  return codes;
}

std::string TGxSOC::BuildCode(int code, int period, std::string_view security, const TArrayOfString& arguments) {
  std::size_t count = static_cast<std::size_t>(std::ranges::find(arguments, "") - arguments.begin());
  if (arguments.size() > 1)
    for (const auto& direct : kDirectCodes)
      if (code == direct.function && arguments[1] == direct.series) {
        code = direct.code;
        count = std::min<std::size_t>(count, 1);
        break;
      }
  std::string token = Format("[%d,%d,%s", code, period, security);
  for (std::size_t i = 0; i < count; ++i) token += ',' + arguments[i];
  return token + ']';
}

bool TGxSOC::ParseCondition(std::string_view condition, TrSocCode& code) {
  const std::string text = Trim(condition);
  const std::string formula = FormulaOfCondition(text);
  if (!IsBracketed(formula)) {
    code.sCode = text;
    code.iFAT = kNumber;
    code.asPar = {NumberText(text)};
    return true;
  }
  const TArrayOfString tokens = SplitTokens(formula);
  if (tokens.size() != 1) return false;
  const TArrayOfString items = SplitTokenArgs(tokens[0]);
  if (items.size() < 3) return false;
  code = {tokens[0], TGxU::LeadingNumberToInt(items[0], -1), TGxU::LeadingNumberToInt(items[1], 0), items[2],
          ArgumentTexts(items, 3)};
  return true;
}

bool TGxSOC::ParseConditionValues(std::string_view condition, TrKalcPar& request) {
  TrSocCode code{{}, request.iFAT, request.iPeriod, request.sSecuID, {}};
  if (!ParseCondition(condition, code)) return false;
  request.iFAT = code.iFAT;
  request.iPeriod = code.iPeriod;
  request.sSecuID = code.sSecuID;
  TakeArguments(std::move(code.asPar), request);
  return true;
}

void TGxSOC::CodeToValues(const TrSocCode& code, TrKalcPar& request) {
  const std::string text = Trim(code.sCode);
  if (!IsBracketed(FormulaOfCondition(text))) {
    request.iFAT = kNumber;
    TakeArguments({NumberText(text)}, request);
    return;
  }
  request.iFAT = code.iFAT;
  request.iPeriod = code.iPeriod;
  request.sSecuID = code.sSecuID;
  TakeArguments(ArgumentTexts(code.asPar, 0), request);
}

TrKalcPar TGxSOC::FillKalcPar(int code, int period, const TArrayOfSingle& parameters, std::string_view security,
                              PackedDateTime start, PackedDateTime end, int extra_days, std::string_view text) {
  TrKalcPar request;
  request.iSrcPrd = -1;
  request.iFAT = code;
  request.iPeriod = period;
  std::copy_n(parameters.begin(), std::min(parameters.size(), request.afPar.size()), request.afPar.begin());
  request.iST = start;
  request.iED = end;
  request.iPreDay = extra_days;
  request.sSecuID = security;
  request.sPar = text;
  return request;
}

TrKalcPar TGxSOC::CopyKalcPar(const TrKalcPar& source, int code, int extra_days, std::string_view security,
                              bool clear) {
  TrKalcPar copy = source;
  copy.iFAT = code;
  if (extra_days != -1) copy.iPreDay = extra_days;
  if (security != "NONE") copy.sSecuID = security;
  if (clear && code != source.iFAT) copy.afPar.fill(0);
  return copy;
}

std::string TGxSOC::ExpandCondition(int period, std::string_view security, std::string_view id,
                                    const StringList& definitions) {
  if (definitions.Empty() || Trim(definitions[0]).empty() || Trim(id).empty()) return "";
  const std::string& first = definitions[0];
  if (!id.starts_with('[') || !first.starts_with('[')) return FindFormula(period, security, id, definitions);
  // A formula that is one stored condition reaching back in time is replaced by what that condition says.
  const TarSocCode codes = ParseCodeList(first);
  if (codes.size() != 1 || !IsReference(codes[0].iFAT) || codes[0].asPar.empty()) return first;
  if (codes[0].asPar[0].starts_with('[')) return first;
  const std::string_view reference = std::string_view(codes[0].asPar[0]).substr(0, kIdLength);
  std::string formula = FindFormula(period, security, reference, definitions);
  return formula.find(Format("[%d,", kBarsAgo)) == formula.npos ? first : formula;
}

bool TGxSOC::ScanMarkerTokens(const StringList& definitions, std::string_view formula) {
  std::unordered_map<std::string_view, const std::string*> lines;
  for (const auto& line : definitions) lines.try_emplace(std::string_view(line.text).substr(0, kIdLength), &line.text);

  std::set<std::string> visited;
  TArrayOfString open = {std::string(formula)};  // the next one last; ids of stored conditions, except for the first
  for (bool first = true; !open.empty(); first = false) {
    std::string next = std::move(open.back());
    open.pop_back();
    if (!first) {
      const auto line = lines.find(next);
      next = line == lines.end() ? "" : FormulaOf(*line->second, -1, "X");
    }
    Level level{visited, {}};
    if (level.LeadsBack(next, false, 1)) return true;
    open.insert(open.end(), level.found.rbegin(), level.found.rend());
    visited.merge(level.found);
  }
  return false;
}

float TGxSOC::LikenessScore(const TrKalcPar& request, const TArrayOfByte& grid, int planes) {
  const TrLikePar& like = request.rLikePar;
  const int columns = std::min(like.iDayCount, TrLikePar::kMostColumns);
  const int rows = std::min(like.iLevelCount, TrLikePar::kMostRows);
  if (columns < 1 || rows < 1 || std::ssize(grid) != columns * rows || like.abGrid.size() != grid.size()) return 0;
  planes = std::clamp(planes, 0, TrLikePar::kMostPlanes);
  const bool candles = request.iFAT == kLikeK || request.iFAT == kLikeKValues;
  const bool check_direction = candles && !like.bSameColour;
  const bool double_body = candles && !like.bNoShadow;

  std::array<float, TrLikePar::kMostColumns> values{};
  double total = 0;
  for (int column = 0; column < columns; ++column) {
    const std::uint8_t* sample = &like.abGrid[static_cast<std::size_t>(column * rows)];
    const std::uint8_t* other = &grid[static_cast<std::size_t>(column * rows)];
    int marks = 0, sum = 0;
    int k0 = 0, l0 = 0;  // where the opens are
    int direction = 0;   // 0: the body goes the same way in both; without a close, the open's row
    for (int plane = 0; plane < planes; ++plane) {
      const int k = LowestRow(sample, rows, plane), l = LowestRow(other, rows, plane);
      if (k >= 0 || l >= 0) ++marks;
      if (k < 0 || l < 0) continue;
      int distance = std::abs(k - l);
      if (double_body && plane < 2) distance = std::min(2 * distance, rows);
      sum += (rows - distance) * (rows - distance);
      if (plane == 0) k0 = direction = k, l0 = l;
      if (plane == 1) direction = (k > k0) - (k < k0) != (l > l0) - (l < l0);
    }
    if (marks == 0 || (check_direction && direction != 0)) continue;
    const double value = static_cast<double>(sum) / marks;
    values[static_cast<std::size_t>(column)] = static_cast<float>(value);
    total += value;
  }
  const double mean = total / columns;
  double deviation =
      TGxCALC::StdDev(std::span(values).first(static_cast<std::size_t>(columns)), static_cast<float>(mean));
  if (candles) deviation /= columns;
  return static_cast<float>(std::max(0.0, (mean - deviation) / (rows * rows) * 100));
}
