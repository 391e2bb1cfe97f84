#include "screening/formula_expansion.h"

#include <algorithm>
#include <map>
#include <set>

#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"
#include "indicators/formulas/TGxSOC.h"
#include "indicators/likeness/TGxLIKE.h"
#include "screening/ToCri.h"
#include "screening/formula_editing.h"

using namespace TGxSOC;

namespace {

constexpr std::string_view kTypeMapVersion = "20261226";
constexpr std::string_view kBuiltInTypes =
#include "screening/criteria_types.inc"
    ;

constexpr std::size_t kLongest = 1 << 20, kMostTokens = 1024;
constexpr int kMostRounds = 1024;  // of a template's loop
constexpr int kDeepest = 128;      // tokens in tokens, and references in references
constexpr std::size_t kIdLength = 6;
constexpr int kFirstTypeId = 900030;

using Records = std::map<std::string, ToCri, std::less<>>;

std::string Token(const TrSocCode& token) {
  std::string text = Format("[%d,%d,%s", token.iFAT, token.iPeriod, token.sSecuID);
  for (const std::string& argument : token.asPar) text += ',' + argument;
  return text + ']';
}
std::string InParentheses(std::string_view formula) {
  return Format("[%d,-1,X,(]%s[%d,-1,X,)]", kOpen, formula, kClose);
}

std::string ReferredId(const TrSocCode& token) {
  const bool reference = token.iFAT == kCondition || token.iFAT == kFormula;
  return reference && !token.asPar.empty() && !token.asPar[0].starts_with('[') ? token.asPar[0].substr(0, kIdLength)
                                                                               : "";
}

// The formula of the first line, and the records of all.
std::string ReadLines(const StringList& lines, Records& records) {
  std::string formula = lines.Empty() ? "" : Trim(lines[0]);
  for (int i = 0; i < lines.Count(); ++i) {
    if (lines[i].starts_with('[')) continue;
    auto cri = ToCri::FromSerialText(lines[i]);
    if (!cri) continue;
    cri->Id = cri->Id.substr(0, kIdLength);
    if (i == 0) formula = BuildCode(cri->Kind == ToCri::kCondition ? kCondition : kFormula, -1, "X", {cri->Id});
    records.emplace(cri->Id, *cri);
  }
  return formula;
}

std::string_view TypeRecord(const StringList& type_map, int code) {
  const std::string name = std::to_string(code) + '=';
  for (const auto& line : type_map)
    if (line.text.starts_with(name)) return std::string_view(line.text).substr(name.size());
  return {};
}

// Fills a type's template in one pass, since an argument may hold "#" itself.
class TemplateFiller {
 public:
  explicit TemplateFiller(TArrayOfString arguments) : arguments_(std::move(arguments)) {
    for (std::string& argument : arguments_) {  // each must be one operand wherever it is put
      if (ParseFloat(argument))
        argument = NumberToken(argument);
      else if (SplitTokens(argument).size() > 1)
        argument = InParentheses(argument);
    }
  }

  bool Fill(std::string_view text, std::string& out, int round = -1) const {
    while (!text.empty() && out.size() <= kLongest) {
      const std::size_t mark = std::min(text.find('#'), text.size());
      out += text.substr(0, mark);
      text.remove_prefix(mark);
      if (text.empty()) break;
      if (const auto between = Take(text, "##", "##")) {
        out += Join(arguments_, *between);
      } else if (const auto loop = round < 0 ? Take(text, "#L", "L#") : std::nullopt) {
        if (!Repeat(*loop, out)) return false;
      } else if (const auto offset = TakeNumber(text, "#I")) {
        out += NumberToken(std::to_string(std::int64_t{*offset} + std::max(round, 0)));
      } else if (const auto field = TakeNumber(text, "#")) {
        if (arguments_.empty() || *field < 3) return false;
        out += arguments_[std::min(static_cast<std::size_t>(*field - 3), arguments_.size() - 1)];
      } else {
        out += '#';
        text.remove_prefix(1);
      }
    }
    return out.size() <= kLongest;
  }

 private:
  // What stands between the two marks at the start of the text, which is moved behind them.
  static std::optional<std::string_view> Take(std::string_view& text, std::string_view open, std::string_view close) {
    const std::size_t end = text.starts_with(open) ? text.find(close, open.size()) : text.npos;
    if (end == text.npos) return {};
    const std::string_view inner = text.substr(open.size(), end - open.size());
    text.remove_prefix(end + close.size());
    return inner;
  }
  static std::optional<int> TakeNumber(std::string_view& text, std::string_view open) {
    std::string_view rest = text;
    const auto number = ParseInt(Take(rest, open, "#").value_or(""));
    if (number) text = rest;
    return number;
  }

  bool Repeat(std::string_view loop, std::string& out) const {
    TArrayOfString items = SplitDelimited(loop, ',');
    items.resize(3);
    std::string count_text;
    if (!Fill(items[0], count_text, 0)) return false;
    const TarSocCode count = ParseCodeList(count_text);
    const bool is_number = count.size() == 1 && count[0].iFAT == kNumber && !count[0].asPar.empty();
    const double rounds = is_number ? ParseFloat(count[0].asPar[0]).value_or(0) : 0;
    if (rounds > kMostRounds) return false;
    for (int i = 0; i + 1 <= rounds; ++i)
      if (!Fill(i > 0 ? items[2] : "", out, i) || !Fill(items[1], out, i)) return false;
    return true;
  }

  TArrayOfString arguments_;
};

// Turns types into references to records made for them, and collects every record that is named.
class Collector {
 public:
  Collector(const StringList& type_map, const FindRecord& find) : type_map_(type_map), find_(find) {}

  StringList Run(std::string_view formula) {
    StringList given;
    given.SetText(formula);
    lines_.Add("");  // the records of types are added while the formula is rewritten
    lines_.Set(0, Rewrite(ReadLines(given, given_), 0));
    for (std::size_t i = 0; i < wanted_.size() && !failed_; ++i) {
      auto cri = Find(wanted_[i]);
      if (!cri) continue;
      cri->Formula = Rewrite(cri->Formula, 0);
      AddRecord(*cri);
    }
    return failed_ || lines_[0].empty() ? StringList() : std::move(lines_);
  }

 private:
  std::optional<ToCri> Find(const std::string& id) const {
    if (const auto found = given_.find(id); found != given_.end()) return found->second;
    return find_ ? ToCri::FromSerialText(find_(id)) : std::nullopt;
  }

  void AddRecord(const ToCri& cri) {
    size_ += lines_[lines_.Add(cri.GetSerialText())].size();
    failed_ |= size_ > kLongest;
  }

  std::string Rewrite(const std::string& formula, int depth) {
    failed_ |= depth > kDeepest || formula.size() > kLongest;
    if (failed_) return "";
    TarSocCode tokens = ParseCodeList(formula);
    if (tokens.empty()) return formula;
    std::string result;
    for (TrSocCode& token : tokens) {
      const std::string_view type = TypeRecord(type_map_, token.iFAT);
      const std::string type_id = type.empty() ? "" : NewTypeId();
      if (const std::string id = ReferredId(token); !id.empty() && seen_.insert(id).second) wanted_.push_back(id);

      const TArrayOfString written = token.asPar;
      if (token.iFAT >= kDaysAgo && token.iFAT <= kYearsAgo && written.size() > 1 && ParseInt(written[1]))
        token.asPar[1] = Format("[%s,-1,X]", written[1]);  // the built-in types name report fields by their bare code
      for (std::string& argument : token.asPar)
        if (argument.starts_with('[')) argument = Rewrite(argument, depth + 1);

      if (type.empty()) {
        result += token.asPar == written ? token.sCode : Token(token);
      } else {
        AddType(type, type_id, token, depth);
        result += BuildCode(kCondition, token.iPeriod, token.sSecuID, {type_id});
      }
      if (failed_) return "";
    }
    return result;
  }

  std::string NewTypeId() {
    std::string id;
    do id = std::to_string(next_type_id_++);
    while (Find(id) || !seen_.insert(id).second);
    return id;
  }

  // A type whose template leads back to itself ends at the limit of depth.
  void AddType(std::string_view record, const std::string& id, const TrSocCode& token, int depth) {
    auto cri = ToCri::FromSerialText(id + std::string(record.substr(std::min(record.find(';'), record.size()))));
    std::string formula;
    failed_ = failed_ || !cri || !TemplateFiller(token.asPar).Fill(cri->Formula, formula);
    if (failed_) return;
    cri->Formula = Rewrite(formula, depth + 1);
    AddRecord(*cri);
  }

  const StringList& type_map_;
  const FindRecord& find_;
  Records given_;
  StringList lines_;
  std::set<std::string> seen_;
  TArrayOfString wanted_;
  int next_type_id_ = kFirstTypeId;
  std::size_t size_ = 0;
  bool failed_ = false;
};

// The tokens of the top level that name no security get this one; it holds for their arguments too.
std::string OnSecurity(const std::string& security, const std::string& formula) {
  TarSocCode tokens = security == "X" ? TarSocCode() : ParseCodeList(formula);
  if (tokens.empty()) return formula;
  std::string result;
  for (TrSocCode& token : tokens) {
    if (token.sSecuID == "X" && (token.iFAT < kIf || token.iFAT > kNumber)) token.sSecuID = security;
    result += Token(token);
  }
  return result;
}

// The likeness to a pattern. It has no security of its own: that goes to the series that it compares.
std::string LikenessOf(const ToCri& pattern, TArrayOfString series, const std::string& security) {
  if (series.empty() && security != "X")
    series = pattern.Kind == ToCri::kCandles ? TArrayOfString{"[1,-1,X]", "[2,-1,X]", "[3,-1,X]", "[4,-1,X]"}
                                             : TArrayOfString{"[4,-1,X]"};
  for (std::string& one : series) one = OnSecurity(security, one);
  const TrLikePar like = pattern.GetLikePar();
  if (pattern.Kind != ToCri::kBars || !like.HasGrid()) return TGxLIKE::FormatLikeToken(pattern.Kind, like, series);
  series.insert(series.begin(), Format("[%d,%d,%d,%f,%s]", kPattern, like.iDayCount, like.iLevelCount, like.fBarBase,
                                       TGxLIKE::IntListToText(like.abGrid)));
  return BuildCode(kLikeBar, -1, "X", series);
}

class Inliner {
 public:
  std::string Run(const StringList& lines) {
    const std::string formula = ReadLines(lines, records_);
    if (records_.empty()) return formula;
    std::string text = Inline(formula, 0);
    return failed_ || SplitTokens(text).size() > kMostTokens ? "" : text;
  }

 private:
  std::string Inline(const std::string& formula, int depth) {
    if (!HasReference(formula)) return formula;
    failed_ |= depth > kDeepest;
    TarSocCode tokens = ParseCodeList(formula);
    if (tokens.empty()) return formula;
    std::string result;
    for (TrSocCode& token : tokens) {
      if (failed_) return "";
      const TArrayOfString written = token.asPar;
      for (std::string& argument : token.asPar) argument = Inline(argument, depth + 1);
      const std::string meaning = MeaningOf(token, depth);
      result += !meaning.empty() ? meaning : token.asPar == written ? token.sCode : Token(token);
      failed_ |= result.size() > kLongest;
    }
    return result;
  }

  // "": it is no reference, or to nothing that can be calculated.
  std::string MeaningOf(const TrSocCode& token, int depth) {
    const auto found = records_.find(ReferredId(token));
    if (found == records_.end() || failed_) return "";
    const ToCri& cri = found->second;
    const std::string& security = cri.SecuID != "X" ? cri.SecuID : token.sSecuID;
    const std::string formula = cri.IsPattern()
                                    ? LikenessOf(cri, {token.asPar.begin() + 1, token.asPar.end()}, security)
                                    : OnSecurity(security, cri.Formula);
    inlined_ += formula.size();
    failed_ |= inlined_ > kLongest || !open_.insert(&cri).second;
    if (failed_) return "";
    const std::string text = Inline(formula, depth + 1);
    open_.erase(&cri);
    const int period = cri.Period >= 0 ? cri.Period : token.iPeriod;
    return text.empty() || period >= 0 ? InPeriod(period, text) : InParentheses(text);
  }

  Records records_;
  std::set<const ToCri*> open_;  // being inlined
  std::size_t inlined_ = 0;
  bool failed_ = false;
};

}  // namespace

Expansion Expand(std::string_view formula, const StringList& type_map, const FindRecord& find) {
  Expansion expansion;
  expansion.lines = Collector(type_map, find).Run(formula);
  expansion.text = InlineReferences(expansion.lines);
  return expansion;
}

std::string InlineReferences(const StringList& lines) { return Inliner().Run(lines); }

std::string InPeriod(int period, std::string_view formula) {
  return period < 0 || formula.empty() ? std::string(formula) : Format("[%d,%d,X,%s]", kPeriod, period, formula);
}

bool HasReference(std::string_view formula) {
  static_assert(kCondition == 1048560 && kFormula == 1048561);
  return formula.find("[1048560,") != formula.npos || formula.find("[1048561,") != formula.npos;
}

bool RefersTo(std::string_view formula, std::string_view cri_id) {
  return HasReference(formula) && formula.find(Format(",%s", cri_id)) != formula.npos;
}

std::string WithNewIds(std::string formula, const NewIds& new_ids) {
  for (std::size_t at = 0; (at = formula.find("[10485", at)) != formula.npos; ++at) {
    if (!HasReference(std::string_view(formula).substr(at, 9))) continue;
    std::size_t id = at;  // behind the code, the period and the security
    for (int comma = 0; comma < 3 && id != formula.npos; ++comma) id = formula.find(',', id + 1);
    if (id++ == formula.npos) break;
    const std::size_t length = std::min(formula.find_first_of(",]", id), formula.size()) - id;
    if (const auto found = new_ids.find(formula.substr(id, length)); found != new_ids.end())
      formula.replace(id, length, found->second);
  }
  return formula;
}

std::string GetRefCriID(std::string_view formula) {
  const TarSocCode tokens = ParseCodeList(formula);
  return tokens.size() == 1 ? ReferredId(tokens[0]) : "";
}

StringList LoadTypeMap() {
  StringList lines;
  TGxU::LoadVersionedText(lines, TGxDirMgr::MainFilePath("KOVADOC\\CRITYPE.MAP"), kBuiltInTypes, kTypeMapVersion);
  return lines;
}

const StringList& BuiltInTypeMap() {
  static const StringList lines = [] {
    StringList list;
    list.SetText(kBuiltInTypes);
    return list;
  }();
  return lines;
}

bool IsTypeCode(const StringList& type_map, int code) { return !TypeRecord(type_map, code).empty(); }
