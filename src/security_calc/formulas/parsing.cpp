// From the text of a term to its nodes.
#include <algorithm>
#include <map>
#include <mutex>

#include "foundation/text/Text.h"
#include "indicators/likeness/TGxLIKE.h"
#include "security_calc/formulas/terms.h"
#include "security_calc/lines/likeness.h"

using namespace secu_calc;

namespace {

constexpr int kDeepest = 1100;  // a run of 1,024 tokens stays below it
constexpr std::size_t kLongest = 4 << 20, kMostKept = 8 << 20;

// "#5" is 5 % less than 1, "&5" 5 % more, "%5" the 5 % themselves.
double NumberOf(std::string_view text) {
  const char sign = text.empty() ? 0 : text[0];
  const bool percent = sign == '#' || sign == '%' || sign == '&';
  const double value = ParseFloat(text.substr(percent)).value_or(0);
  return !percent ? value : sign == '%' ? value / 100 : sign == '#' ? 1 - value / 100 : 1 + value / 100;
}

Node Leaf(int code, std::string_view text = {}) {
  Node node;
  node.code = code;
  node.function = FindFunction(code);
  node.text = text;
  if (code == TGxSOC::kNumber) node.number = NumberOf(text);
  return node;
}

// The flags or the base level, for some codes the levels and a threshold, the sample's values line after line, and the
// terms that are compared with those lines.
void TakeLikeness(Node& node, std::span<const std::string_view> items) {
  constexpr int kLongestSample = 10000;
  const int kind = LikenessKind(node.code);
  const bool with_levels = node.code >= TGxSOC::kLikeKValues;
  const std::size_t option_count = kind == TGxLIKE::kCandles ? 3 : kind == TGxLIKE::kBars ? 1 : 0;
  const std::size_t head = option_count + (with_levels ? 2 : 0);
  if (kind == TGxLIKE::kCandles) {
    if (node.args.size() > 4) node.args.resize(4);
    while (node.args.size() < 4) node.args.push_back(Leaf(kOpen + static_cast<int>(node.args.size())));
  } else if (node.args.empty()) {
    node.args.push_back(Leaf(kClose));
  }
  if (items.size() < head + node.args.size()) return;

  std::string options;
  for (const std::string_view option : items.first(option_count)) (options += option) += ',';
  const int levels = with_levels ? ParseInt(items[option_count], 50) : 50;
  if (with_levels) node.number = ParseFloat(items[option_count + 1]).value_or(0);
  const std::size_t length = (items.size() - head) / node.args.size();
  if (length > kLongestSample) return;
  Series values;
  for (std::size_t line = 0; line < node.args.size(); ++line)
    for (std::size_t i = length; i-- > 0;)
      values.push_back(Tidy(ParseFloat(items[head + line * length + i]).value_or(0)));
  auto sample = std::make_shared<TrKalcPar>();
  sample->iFAT = node.code;
  sample->rLikePar = TGxLIKE::CalcLikeness(kind, values, options, levels, static_cast<int>(length));
  node.sample = std::move(sample);
}

class Parser {
 public:
  explicit Parser(std::string_view text) : text_(text), partner_(text.size()) {}

  std::optional<Node> Run() {
    std::vector<std::size_t> open;
    for (std::size_t i = 0; i < text_.size(); ++i) {
      if (text_[i] == '[') open.push_back(i);
      if (text_[i] != ']') continue;
      if (open.empty()) return {};
      partner_[open.back()] = static_cast<std::uint32_t>(i);
      open.pop_back();
    }
    if (!open.empty()) return {};
    Node root = Parse(text_, 0);
    if (too_deep_ || root.code == -1) return {};
    for (Node* node = &root;; node = &node->args[1]) {
      node->alone = true;
      if ((node->code != TGxSOC::kPeriod && node->code != TGxSOC::kSecurity) || node->args.size() < 2) return root;
    }
  }

 private:
  // The length of the group in brackets, or 1 for any other character, with which that piece of the text begins.
  std::size_t Step(std::string_view piece) const {
    const std::size_t place = piece.data() - text_.data();
    return piece[0] == '[' ? partner_[place] - place + 1 : 1;
  }

  std::size_t FindOutside(std::string_view piece, std::string_view any_of) const {
    std::size_t i = 0;
    while (i < piece.size() && any_of.find(piece[i]) == any_of.npos) i += Step(piece.substr(i));
    return i;
  }

  std::string_view Unwrapped(std::string_view piece) const {
    for (;;) {
      while (piece.starts_with(' ')) piece.remove_prefix(1);
      while (piece.ends_with(' ')) piece.remove_suffix(1);
      if (!piece.starts_with('[') || Step(piece) != piece.size()) return piece;
      piece = piece.substr(1, piece.size() - 2);
    }
  }

  Node Parse(std::string_view piece, int depth) {
    piece = Unwrapped(piece);
    too_deep_ |= depth > kDeepest;
    if (too_deep_) return {};
    if (FindOutside(piece, ";") < piece.size()) return ParseList(piece, depth);
    const std::size_t end = std::min(piece.find_first_of("_,["), piece.size());
    const int code = ParseInt(piece.substr(0, end), -1);
    const std::string_view rest = piece.substr(end + (end < piece.size() && piece[end] != '['));
    if (code == TGxSOC::kNumber) return Leaf(code, rest.substr(0, rest.find_first_of("_,")));
    Node node = Leaf(std::max(code, -1), piece);
    if (code >= 0) ParseParameters(node, rest, depth + 1);
    return node;
  }

  Node ParseList(std::string_view piece, int depth) {
    Node list = Leaf(Node::kAllOf, piece);
    while (!piece.empty()) {
      const std::size_t end = FindOutside(piece, ";");
      if (end > 0) list.args.push_back(Parse(piece.substr(0, end), depth + 1));
      piece.remove_prefix(std::min(end + 1, piece.size()));
    }
    return list;
  }

  void ParseParameters(Node& node, std::string_view rest, int depth) {
    const Function::Plain plain = node.function ? node.function->plain : Function::kNumbers;
    if (plain == Function::kText) {
      node.args.push_back(Leaf(-1, Unwrapped(rest)));
      return;
    }
    std::vector<std::string_view> items;  // of a likeness
    while (!rest.empty()) {
      if (std::string_view("_,^ ").find(rest[0]) != rest.npos) {
        rest.remove_prefix(1);
        continue;
      }
      const bool first = node.args.empty(), group = rest[0] == '[';
      const bool is_rest = plain == Function::kOneTerm || (plain == Function::kCountFirst && node.args.size() == 1);
      const std::size_t end = group                       ? Step(rest)
                              : plain == Function::kTerms ? FindOutside(rest, "^")
                              : is_rest                   ? rest.size()
                                                          : std::min(rest.find_first_of("_,^ ["), rest.size());
      const std::string_view item = rest.substr(0, end);
      if (group || is_rest || plain == Function::kTerms || (plain == Function::kCountSecond && first))
        node.args.push_back(Parse(item, depth));
      else if (IsLikenessCode(node.code))
        items.push_back(item);
      else
        node.args.push_back(Leaf(TGxSOC::kNumber, item));
      rest.remove_prefix(end);
    }
    if (IsLikenessCode(node.code)) TakeLikeness(node, items);
    if (node.code >= TGxSOC::kBarsAgo && node.code <= TGxSOC::kAtDate && node.args.size() > 1) TakeFigure(node.args[1]);
  }

  // The types of criteria name a company's figure of earlier bars by its bare code, which looks like a number.
  static void TakeFigure(Node& arg) {
    const int code = arg.code == TGxSOC::kNumber ? ToInteger(arg.number) : -1;
    if (const auto info = FindCode(code); info && info->group == CodeInfo::kFundamental) arg = Leaf(code, arg.text);
  }

  const std::string_view text_;
  std::vector<std::uint32_t> partner_;  // of each "[" the place of its "]"
  bool too_deep_ = false;
};

}  // namespace

std::shared_ptr<const Formula> Formula::Parse(std::string_view term) {
  static std::mutex lock;  // for the two below
  static std::map<std::string_view, std::shared_ptr<const Formula>> kept;
  static std::size_t kept_bytes = 0;
  if (term.size() > kLongest) return nullptr;
  {
    const std::lock_guard guard(lock);
    if (const auto found = kept.find(term); found != kept.end()) return found->second;
  }
  auto text = std::make_unique<const std::string>(term);
  const std::string_view key = *text;
  auto root = Parser(key).Run();
  if (!root) return nullptr;
  auto formula = std::make_shared<const Formula>(std::move(text), std::move(*root));

  const std::lock_guard guard(lock);
  const std::size_t cost = 32 * key.size() + 512;  // about what its nodes take
  if ((kept_bytes += cost) > kMostKept) kept.clear(), kept_bytes = cost;
  kept.emplace(key, formula);
  return formula;
}
