#include "screening/server_formula.h"

#include <algorithm>
#include <map>

#include "foundation/text/Text.h"
#include "indicators/likeness/TGxLIKE.h"

using namespace TGxSOC;

namespace {

using Tokens = std::span<const TrSocCode>;

constexpr int kDeepestTree = 1100;                               // a run of 1,024 tokens stays below it
constexpr std::size_t kMostWork = 32 << 20, kLongest = 4 << 20;  // bytes parsed and written; bytes of a term
constexpr std::size_t kNowhere = std::string::npos;

constexpr int kFirstOwnDefaults = 0x11000,
              kLastOwnDefaults = 0x11002;  // their fixed terms only supply missing arguments
constexpr int kReversed[] = {0x237,   0x238,   0x11036, 0x11037, 0x11039,
                             0x1103A, 0x1104B, 0x1104C, 0x1104D};  // evaluators want the last first
constexpr struct {
  int code;
  std::size_t before;
} kZeroArguments[] = {{0xE0065, 3}, {0xE0065, 1}, {0xE0061, 1}};  // that evaluators want and users are not asked for

constexpr int kComparisons[] = {kGreater, kLess, kEqual, kGreaterOrEqual, kLessOrEqual, kNotEqual};  // as numbered
constexpr int kNotEqualIndex = 5, kComparisonItem = 0x301F6;

bool IsLogical(int code) { return code == kAnd || code == kOr; }
bool IsComparison(int code) { return std::ranges::count(kComparisons, code) > 0; }
bool IsSum(int code) { return code == kAdd || code == kSubtract; }
bool IsProduct(int code) { return code == kMultiply || code == kDivide; }

std::string Node(int code, std::string_view children) {
  return children.empty() ? Format("[%d]", code) : Format("[%d_%s]", code, children);
}
std::string Number(std::string_view value) { return Node(kNumber, value); }

struct Rewriting {
  enum : char { kTerm = '=', kFormula = ':', kDerived = '>' };
  char kind;
  std::string text;
};
const Rewriting* RewritingOf(int code) {
  static const std::map<int, Rewriting> table = [] {
    std::map<int, Rewriting> rows;
    constexpr std::string_view kText =
#include "screening/server_leaves.inc"
        ;
    for (const std::string& line : Split(kText, "\n"))
      if (const std::size_t blank = line.find(' '); blank != line.npos)
        rows[ParseInt(line.substr(0, blank), -1)] = {line[blank + 1], line.substr(blank + 3)};
    return rows;
  }();
  const auto found = table.find(code);
  return found == table.end() ? nullptr : &found->second;
}

// Calls `visit` with the place of each token outside parentheses, until it answers true; that place, or kNowhere.
template <class Visit>
std::size_t FindOutside(Tokens tokens, std::size_t from, Visit visit) {
  for (std::size_t i = from, depth = 0; i < tokens.size(); ++i) {
    if (tokens[i].iFAT == kOpen)
      ++depth;
    else if (tokens[i].iFAT == kClose)
      depth -= depth > 0;
    else if (depth == 0 && visit(i))
      return i;
  }
  return kNowhere;
}

// The `close` token that belongs to the `open` token at `start`.
std::size_t FindPartner(Tokens tokens, std::size_t start, int open, int close) {
  int pending = 0;
  return FindOutside(tokens, start, [&](std::size_t i) {
    pending += (tokens[i].iFAT == open) - (tokens[i].iFAT == close);
    return pending == 0;
  });
}

Tokens WithoutOuterParentheses(Tokens tokens) {
  std::size_t pairs = 0;  // that begin at the start and end at the end, if nothing between them closes one
  while (2 * pairs + 2 <= tokens.size() && tokens[pairs].iFAT == kOpen && tokens.rbegin()[pairs].iFAT == kClose)
    ++pairs;
  auto depth = static_cast<std::ptrdiff_t>(pairs), least = depth;
  for (const TrSocCode& token : tokens.subspan(pairs, tokens.size() - 2 * pairs))
    least = std::min(least, depth += (token.iFAT == kOpen) - (token.iFAT == kClose));
  pairs = static_cast<std::size_t>(std::max<std::ptrdiff_t>(least, 0));
  return tokens.subspan(pairs, tokens.size() - 2 * pairs);
}

// The operators of one rank that have something behind them. An IF takes all that follows it as one operand.
std::vector<std::size_t> FindOperators(Tokens tokens, bool (*of_rank)(int)) {
  std::vector<std::size_t> places;
  FindOutside(tokens.first(tokens.size() - 1), 0, [&](std::size_t i) {
    if (of_rank(tokens[i].iFAT)) places.push_back(i);
    return i > 0 && tokens[i].iFAT == kIf;
  });
  return places;
}

class Compiler {
 public:
  struct Where {  // what the tokens are calculated on unless they say otherwise
    std::string_view security;
    int period;
  };

  explicit Compiler(IsKnownCode is_known) : is_known_(is_known) {}

  std::string Compile(Tokens tokens, Where where) {
    tokens = WithoutOuterParentheses(tokens);
    work_ += tokens.size();
    failed_ |= depth_ >= kDeepestTree || work_ > kMostWork;
    if (tokens.empty() || failed_) return "";
    ++depth_;
    std::string term = Group(tokens, where);
    --depth_;
    work_ += term.size();
    failed_ |= term.size() > kLongest;
    return failed_ ? "" : term;
  }

 private:
  std::string Compile(std::string_view formula, Where where) {
    work_ += formula.size();
    return failed_ ? "" : Compile(ParseCodeList(formula), where);
  }

  std::string Group(Tokens tokens, Where where) {
    if (tokens.size() == 1) return Leaf(tokens[0], where);
    const auto part = [&](std::size_t from, std::size_t to) {
      return from >= tokens.size() ? "" : Compile(tokens.subspan(from, std::min(to, tokens.size()) - from), where);
    };
    const auto split = [&](std::size_t at) { return Node(tokens[at].iFAT, part(0, at) + part(at + 1, kNowhere)); };

    if (const std::size_t then = tokens[0].iFAT == kIf ? FindPartner(tokens, 0, kIf, kThen) : kNowhere;
        then != kNowhere && then > 1) {
      if (const std::size_t end = std::min(FindPartner(tokens, then, kThen, kElse), tokens.size()); end > then + 1) {
        const std::string otherwise = part(end + 1, kNowhere);
        return Node(kChoice, part(1, then) + part(then + 1, end) + (otherwise.empty() ? Number("0") : otherwise));
      }
    }
    if (const auto at = FindOperators(tokens, IsLogical); !at.empty()) return split(at.front());
    if (const auto at = FindOperators(tokens, IsComparison); !at.empty()) {
      const bool chained = at.size() > 1 && at[1] > at[0] + 1;
      return chained ? Node(kAnd, part(0, at[1]) + part(at[0] + 1, kNowhere)) : split(at.front());
    }
    for (const auto rank : {IsSum, IsProduct})
      if (const auto at = FindOperators(tokens, rank); !at.empty()) return split(at.back());
    return Leaf(tokens[0], where);
  }

  std::string Leaf(const TrSocCode& token, Where where) {
    const int code = token.iFAT;
    if (code == kNumber) return Number(token.asPar.empty() ? "" : token.asPar[0]);
    if (code == kLikeK || code == kLikeLine || code == kLikeBar) return Likeness(token);

    const bool own_security = token.sSecuID != "X";
    const Where inside{own_security ? "X" : where.security, token.iPeriod >= 0 ? token.iPeriod : where.period};
    const Rewriting* rewriting = is_known_ && is_known_(code) ? nullptr : RewritingOf(code);
    if (code >= kFirstOwnDefaults && code <= kLastOwnDefaults && !token.asPar.empty()) rewriting = nullptr;
    std::string term = code == kPeriod ? Argument(token, 0, inside)
                       : rewriting     ? Rewritten(token, *rewriting, inside)
                                       : General(token, inside);
    if (token.iPeriod >= 0 && (token.iPeriod != where.period || code == kPeriod))
      term = Node(kPeriod, Format("[%d]%s", token.iPeriod, term));
    const std::string_view security = own_security ? token.sSecuID : where.security;
    return security == "X" ? term : Node(kSecurity, Format("[%s]%s", security, term));
  }

  // As a child beside others: nothing separates children, so a plain number must become a node.
  std::string Argument(const TrSocCode& token, std::size_t i, Where where) {
    if (i >= token.asPar.size()) return "";
    const std::string& argument = token.asPar[i];
    return argument.starts_with('[') ? Compile(argument, where) : ParseFloat(argument) ? Number(argument) : argument;
  }

  std::string General(const TrSocCode& token, Where where) {
    TArrayOfString children;
    for (std::size_t i = 0; i < token.asPar.size(); ++i) children.push_back(Argument(token, i, where));
    if (std::ranges::count(kReversed, token.iFAT) > 0) {
      while (!children.empty() && token.asPar[children.size() - 1] == "-1") children.pop_back();  // unset
      std::ranges::reverse(children);
    }
    for (const auto& [code, before] : kZeroArguments)
      if (code == token.iFAT && before <= children.size())
        children.insert(children.begin() + static_cast<std::ptrdiff_t>(before), Number("0"));
    const bool plain = children.size() == 1 && !token.asPar[0].starts_with('[');
    return Node(token.iFAT, plain ? token.asPar[0] : Join(children, ""));
  }

  std::string Rewritten(const TrSocCode& token, const Rewriting& rewriting, Where where) {
    if (rewriting.kind == Rewriting::kFormula) return Compile(rewriting.text, where);
    if (rewriting.kind == Rewriting::kTerm) return Replace(rewriting.text, "%s", Argument(token, 0, where));
    const TArrayOfString items = Split(rewriting.text, " ");
    std::string children;
    for (const std::string& item : std::span(items).subspan(1))
      children += item == "A" ? Argument(token, 0, where) : item.starts_with('[') ? item : Operand(token, item, where);
    return Node(ParseInt(items[0], -1), children);
  }

  std::string Operand(const TrSocCode& token, std::string_view item, Where where) {
    const TArrayOfString parts = Split(item, "/");
    TrSocCode operand;
    operand.iFAT = ParseInt(parts[0], -1);
    if (const auto i = static_cast<std::size_t>(ParseInt(parts.back(), 0)); parts.size() > 1 && i <= token.asPar.size())
      operand.asPar = {token.asPar[i - 1]};
    return Compile(Tokens(&operand, 1), where);
  }

  // The sample travels as the levels of its lines, oldest first and one for each bar, although bars of a long sample
  // share a column of its grid. The series that are compared with the lines follow.
  std::string Likeness(const TrSocCode& token) {
    const char kind = token.iFAT == kLikeK ? 'K' : token.iFAT == kLikeBar ? 'B' : 'L';
    const int code = kind == 'K' ? kLikeKValues : kind == 'B' ? kLikeBarValues : kLikeLineValues;
    // The first argument is the sample itself, or the likeness token that a reference to a pattern has become.
    std::string pattern = token.asPar.empty() ? "" : token.asPar[0];
    if (const std::size_t start = pattern.find(Format("[%d,", kPattern)); start != pattern.npos)
      pattern = pattern.substr(start, pattern.find(']', start) - start + 1);
    const TrLikePar like = TGxLIKE::ParseLikeParams(kind, pattern);
    TArraysOfInteger lines = kind == 'K' ? TGxLIKE::PrepareLikePar(like) : TGxLIKE::BuildDayIndex(like);
    if (lines.size() < (kind == 'K' ? 4 : 1)) return Node(code, "");
    if (kind == 'K') lines = {lines[0], lines[2], lines[3], lines[1]};  // open, high, low, close

    std::string term = kind == 'K'   ? Format("[%d,%d,%d,%d,%d,80.0", code, like.bLog, like.bSameColour, like.bNoShadow,
                                              like.iLevelCount)
                       : kind == 'B' ? Format("[%d,%f,%d,80", code, like.fBarBase, like.iLevelCount)
                                     : Format("[%d,%d,80", code, like.iLevelCount);
    for (const TArrayOfInteger& line : lines)
      for (auto bar = static_cast<std::size_t>(like.iDayCount); bar-- > 0;)
        term += Format(",%d", line[like.ColumnOf(bar)]);

    TArrayOfString series;
    for (std::size_t i = 1; i < token.asPar.size(); ++i) series.push_back(Argument(token, i, {"X", -1}));
    // Evaluators cut the levels into as many lines as there are series, so the base line of bars needs one too.
    if (kind == 'B' && lines.size() == 2 && series.size() < 2)
      series = {series.empty() ? "[4]" : series[0], Number(Format("%f", like.fBarBase))};
    // With another number of series the levels would be cut elsewhere, and anything be alike. Candles are completed.
    if (kind != 'K' && std::max<std::size_t>(series.size(), 1) != lines.size()) return Node(code, "");
    for (const std::string& one : series) term += ',' + one;
    return term + ']';
  }

  const IsKnownCode is_known_;
  int depth_ = 0;
  std::size_t work_ = 0;
  bool failed_ = false;
};

// Of a term of that code that has exactly two; else none.
TArrayOfString TwoChildren(std::string_view term, int code) {
  const std::string head = Format("[%d_", code);
  if (!term.starts_with(head) || !term.ends_with(']')) return {};
  TArrayOfString children = SplitTokens(term.substr(head.size(), term.size() - head.size() - 1));
  return children.size() == 2 ? children : TArrayOfString();
}

std::string ConditionItem(int period, std::string_view term) {
  for (std::size_t i = 0; i < std::size(kComparisons); ++i)
    if (const TArrayOfString sides = TwoChildren(term, kComparisons[i]); !sides.empty())
      return Format("%d,%d,%d,1,%s%s", kComparisonItem, period, i, sides[0], sides[1]);
  return Format("%d,%d,%d,1,%s%s", kComparisonItem, period, kNotEqualIndex, term, Number("0"));
}

}  // namespace

std::string CompileSrvFormula(std::string_view security, int period, std::span<const TrSocCode> tokens,
                              IsKnownCode is_known) {
  return Compiler(is_known).Compile(tokens, {security.empty() ? "X" : security, period});
}

std::string MakeConditionList(int period, std::string_view term) {
  TArrayOfString items, open = {std::string(term)};  // the next one last
  while (!open.empty()) {
    const std::string next = std::move(open.back());
    open.pop_back();
    const TArrayOfString both = TwoChildren(next, kAnd);
    open.insert(open.end(), both.rbegin(), both.rend());
    if (both.empty()) items.push_back(ConditionItem(period, next));
  }
  return Join(items, ";");
}

std::string PrepareFormula(std::string_view security, int period, char kind, std::string_view formula) {
  const TarSocCode tokens = ParseCodeList(formula);
  if (tokens.empty()) return std::string(formula);
  std::string result = CompileSrvFormula(security, period, tokens);
  if (kind != 'F' && !result.empty()) result = MakeConditionList(std::max(period, 0), result);
  std::erase(result, '"');
  return result;
}
