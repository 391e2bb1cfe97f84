#include "screening/formula_text.h"

#include <algorithm>

#include "foundation/market/indicator_ids.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/TGxPRD.h"
#include "foundation/time/period_names.h"
#include "indicators/formulas/TGxFCCodeMgr.h"
#include "indicators/formulas/TGxSOC.h"
#include "indicators/likeness/TGxLIKE.h"
#include "screening/ToCriGrp.h"

using namespace TGxSOC;

namespace {

constexpr char kGone[] = "{已刪除}", kUnknown[] = "***", kFaulty[] = "名稱錯誤";
constexpr int kDeepest = 64;
constexpr std::size_t kLongest = 1 << 16;           // of one token's text: a template may repeat its arguments
constexpr int kDateCodes[] = {603, 605, 606, 607};  // they answer the date of a high or low
constexpr int kMostBarsAgo = 10000;                 // a greater number is a date
constexpr int kFirstTypeFamily = 0xF0;

std::string ColorTag(std::string_view color) { return Format("<FONT COLOR=\"%s\">", color); }

std::string WordRun(std::string_view formula, const ToCriGrp* group, int depth);

// "#0#" is the first argument, "#_#" all of them.
std::string FillTemplate(std::string_view text, const TArrayOfString& arguments) {
  std::string result;
  for (std::size_t i = 0; i < text.size() && result.size() <= kLongest; ++i) {
    const std::size_t end = text[i] == '#' ? text.find('#', i + 1) : text.npos;
    const std::string_view place = end == text.npos ? "" : text.substr(i + 1, end - i - 1);
    if (place == "_") {
      result += '[' + Join(arguments, "_") + ']';
    } else if (const int n = ParseInt(place, -1); n >= 0) {
      if (n < std::ssize(arguments)) result += arguments[static_cast<std::size_t>(n)];
    } else {
      result += text[i];
      continue;
    }
    i = end;
  }
  return result.size() > kLongest ? kFaulty : result;
}

std::string WordReference(const std::string& id, const ToCriGrp& group) {
  const ToCri* cri = group.FindCri(id);
  return !cri ? kGone : cri->IsPattern() ? Format("[%s]相似度", cri->Name()) : cri->Name();
}

std::string WordCode(const TrSocCode& token, const ToCriGrp* group, int depth) {
  TArrayOfString words;
  for (const std::string& argument : token.asPar)
    words.push_back(argument.starts_with('[') ? WordRun(argument, group, depth + 1) : argument);
  if (const ToFCCode* entry = TGxFCCodeMgr::FindCode(token.iFAT); entry && !entry->Template.empty())
    return FillTemplate(entry->Template, words);
  if (words.empty()) return kUnknown;
  if (token.iFAT == kNumber) return token.asPar[0];
  if ((token.iFAT == kCondition || token.iFAT == kFormula) && group) return WordReference(token.asPar[0], *group);
  if (token.iFAT != kBarsAgo) return kUnknown;
  words.resize(2);
  const bool date =
      (token.asPar[0].starts_with('[') && std::ranges::count(kDateCodes, ParseCode(token.asPar[0]).iFAT)) ||
      ParseFloat(words[0]).value_or(0) > kMostBarsAgo;
  return Format(date ? "%s的%s" : "%s天前的[%s]", words[0], words[1]);
}

std::string WordToken(const TrSocCode& token, const ToCriGrp* group, int depth) {
  if (token.iFAT == -1) return kGone;
  if (depth > kDeepest) return kFaulty;
  std::string where;
  if (token.iPeriod >= 0 && (token.iFAT < kIf || token.iFAT > kNumber)) where = TGxU::PeriodName(0, token.iPeriod);
  if (token.sSecuID != "X") where += token.sSecuID;
  return WordCode(token, group, depth) + (where.empty() ? "" : '[' + where + ']');
}

std::string WordRun(std::string_view formula, const ToCriGrp* group, int depth) {
  std::string text;
  const TarSocCode tokens = ParseCodeList(formula);
  for (const TrSocCode& token : tokens) text += WordToken(token, group, depth);
  return tokens.empty() && !formula.empty() ? kGone : text;
}

}  // namespace

std::string ToAsgUtils::FormatToken(std::string_view token, const ToCriGrp* group) { return WordRun(token, group, 0); }

std::string ToAsgUtils::FormatCriteriaText(std::string_view formula, const ToCriGrp* group) {
  return WordRun(formula, group, 0);
}

ToAsgUtils::CriteriaLines ToAsgUtils::FormatCriteriaLines(std::string_view formula, const ToCriGrp* group,
                                                          int max_columns) {
  const TArrayOfString tokens = SplitTokens(formula);
  if (tokens.empty()) return {formula.empty() ? "" : kGone};
  CriteriaLines result;
  int used = 0;
  for (const std::string& token : tokens) {
    const std::string words = FormatToken(token, group), tag = TokenColorTag(token);
    if (used > 0 && used + Columns(words) >= max_columns) {
      result.markup += "<BR>";
      ++result.lines;
      used = 0;
    }
    used += Columns(words);
    std::string marked = words;
    if (!MarkBrackets('[', ']', marked, tag) && !MarkBrackets('(', ')', marked, tag)) marked = tag + words + "</FONT>";
    result.markup += marked + (words == "（" ? "<E>" : "");
  }
  return result;
}

std::string ToAsgUtils::TokenColorTag(std::string_view token) {
  const int code = ParseCode(token).iFAT;
  if (TGxU::IsCustomIdxId(code) || code == kNumber) return ColorTag("clBlue");
  if (code / 0x1000 >= kFirstTypeFamily) return ColorTag("clFuchsia");
  if (code >= kIf && code < kNumber) return (code == kClose ? "</E>" : "") + ColorTag("clRed");
  return ColorTag("clBlack");
}

bool ToAsgUtils::MarkBrackets(char open, char close, std::string& text, std::string_view color_tag) {
  if (text.empty() || text.find(open) >= text.size() - 1) return false;
  std::string marked;
  for (std::string_view rest = text; !rest.empty();) {
    const bool inside = rest[0] == open;
    const std::size_t end =
        inside ? std::min(rest.find(close), rest.size() - 1) + 1 : std::min(rest.find(open), rest.size());
    marked += Format("%s%s</FONT>", inside ? ColorTag("clGreen") : std::string(color_tag), rest.substr(0, end));
    rest.remove_prefix(end);
  }
  text = std::move(marked);
  return true;
}

std::string ToAsgUtils::PatternText(const ToCri& pattern, int opening) {
  const auto& sample = pattern.Sample;
  const bool drawn = sample.SecuID == ToCri::kDrawnSample;
  std::string source = "繪製";
  if (!drawn) {
    source = Format("%s, %s, %s", sample.SecuID, TGxU::PeriodName(2, sample.Period),
                    TGxUnionDate::FormatDateTime(sample.End, 0));
    if (const int step = TGxPRD::MinutesPerStep(sample.Period); step > 0) {
      const int minute = opening + TGxDTU::TimeWordOf(sample.End) * step;
      source += Format(" %2.2d:%2.2d", minute / 60, minute % 60);
    }
  }
  if (pattern.Kind == ToCri::kLines)
    source += Format(drawn ? ",折線數:%d" : ", 折線數:%d", TGxLIKE::PlaneCountOfToken(sample.Pattern));
  return Format("天數:%d%s[%s]</FONT>", pattern.GetLikePar().iDayCount, ColorTag("clGreen"), source);
}
