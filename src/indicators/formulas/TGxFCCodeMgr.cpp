#include "indicators/formulas/TGxFCCodeMgr.h"

#include <algorithm>
#include <atomic>
#include <list>
#include <map>
#include <vector>

#include "foundation/TGxU.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"

namespace {

struct Table {
  std::string text;               // that it was read from
  std::vector<ToFCCode> entries;  // by number
  std::map<int, std::size_t> by_code;
};

// Readers take no lock: a table never changes, and stays when another takes its place.
const Table kNoTable;
std::atomic<const Table*> current = &kNoTable;
std::list<Table> tables;  // of the loading thread, like the handler
TGxFCCodeMgr::LoadHandler load_handler;

// Items between commas. One in double quotes may hold commas, and quotes that are written twice; unlike in a comma
// text, blanks belong to the item.
TArrayOfString QuotedItems(std::string_view text) {
  TArrayOfString items(1);
  bool quoted = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '"' && quoted && text.substr(i + 1).starts_with('"'))
      items.back() += text[i++];
    else if (text[i] == '"')
      quoted = !quoted;
    else if (text[i] == ',' && !quoted)
      items.emplace_back();
    else
      items.back() += text[i];
  }
  return items;
}

ToFCCode ReadEntry(int number, std::string_view text) {
  TArrayOfString items = QuotedItems(text);
  items.resize(7);
  ToFCCode entry;
  entry.Number = number;
  entry.Group = number / 1000;
  entry.Index = number % 1000;
  entry.Name = items[0];
  entry.Kind = ParseInt(items[1], -1);
  entry.Code = ParseInt(items[2], -1);
  if (const std::string& key = items[3]; !key.empty() && key != "-1" && !(key[0] >= '0' && key[0] <= '9'))
    entry.Key = key[0];
  entry.Template = items[4];
  entry.SetParams(items[5]);
  entry.Extra = items[6];
  return entry;
}

}  // namespace

bool ToFCCode::IsForPeriod(int kind) const {
  constexpr int kStart = 0x55, kBehindValue = 0x6A, kBehindOperator = 0x75;  // bit n: kind n may follow
  const int allowed = kind == -1                            ? kStart
                      : kind == 0 || kind == 3 || kind == 4 ? kBehindValue
                      : kind >= 1 && kind <= 6              ? kBehindOperator
                                                            : 0;
  return Kind >= 0 && Kind <= 7 && (allowed >> Kind & 1) != 0;
}

void ToFCCode::SetParams(std::string_view rows) {
  Params = rows;
  ParamCount = rows.empty() ? 0 : static_cast<int>(QuotedItems(rows).size());
}

void TGxFCCodeMgr::SetLoadHandler(LoadHandler handler) { load_handler = std::move(handler); }

void TGxFCCodeMgr::Load() {
  if (!load_handler) return;
  StringList lines;
  if (!load_handler(lines)) lines.Clear();
  if (lines.Text() == current.load()->text) return;
  auto& [text, entries, by_code] = tables.emplace_back();
  text = lines.Text();
  lines.Sort();
  for (int i = 0; i < lines.Count(); ++i) {
    const std::string line = Trim(lines[i]);
    const std::size_t equals = line.find('=');
    if (line.empty() || line[0] < '0' || line[0] > '9' || equals == line.npos || equals + 1 == line.size()) continue;
    const int number = TGxU::LeadingNumberToInt(line.substr(0, equals), -1);
    if (number >= 0) entries.push_back(ReadEntry(number, std::string_view(line).substr(equals + 1)));
  }
  std::ranges::stable_sort(entries, {}, &ToFCCode::Number);
  const auto rest = std::ranges::unique(entries, {}, &ToFCCode::Number);
  entries.erase(rest.begin(), rest.end());
  for (std::size_t i = 0; i < entries.size(); ++i) by_code.emplace(entries[i].Code, i);
  current = &tables.back();
}

void TGxFCCodeMgr::Clear() {
  load_handler = {};
  current = &kNoTable;
  tables.clear();
}

int TGxFCCodeMgr::Count() { return static_cast<int>(current.load()->entries.size()); }
const ToFCCode& TGxFCCodeMgr::Entry(int i) { return current.load()->entries.at(static_cast<std::size_t>(i)); }

const ToFCCode* TGxFCCodeMgr::FindCode(int code) {
  const Table& table = *current;
  const auto found = table.by_code.find(code);
  return found == table.by_code.end() ? nullptr : &table.entries[found->second];
}

const ToFCCode* TGxFCCodeMgr::FindByKey(char key) {
  const auto& entries = current.load()->entries;
  const auto found = std::ranges::find(entries, key, &ToFCCode::Key);
  return key == 0 || found == entries.end() ? nullptr : &*found;
}

int TGxFCCodeMgr::StoredKindOf(int code) {
  const ToFCCode* entry = FindCode(code);
  return entry ? entry->ParamCount : 0;
}

int TGxFCCodeMgr::KindOfCode(int code) {
  return code >= code::kStochasticK && code <= code::kStochasticJ && FindCode(code) ? 3 : StoredKindOf(code);
}
