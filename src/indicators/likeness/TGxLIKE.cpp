#include "indicators/likeness/TGxLIKE.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <stdexcept>

#include "foundation/TGxU.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/Text.h"
#include "foundation/values/TGxVAR.h"
#include "indicators/formulas/TGxSOC.h"

namespace {

constexpr std::string_view kSymbols = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz~!#^&*_+-/|\\";
static_assert(kSymbols.size() == 1 << TrLikePar::kMostPlanes);
constexpr std::size_t kMostCells = TrLikePar::kMostColumns * TrLikePar::kMostRows;
constexpr int kMostBars = 10000;  // as many as a chart has

void DropGrid(TrLikePar& like) {
  like.abGrid.clear();
  like.iGridCols = like.iGridRows = 0;
}

// Starts an empty grid as large as the sample asks for; false: it cannot have one.
bool StartGrid(TGxLIKE::Lines series, TrLikePar& like) {
  DropGrid(like);
  const auto too_short = [&](std::span<const float> line) { return std::ssize(line) < like.iDayCount; };
  if (like.iDayCount < 1 || like.iLevelCount < 1 || std::ranges::any_of(series, too_short)) return false;
  like.iGridCols = std::min(like.iDayCount, TrLikePar::kMostColumns);
  like.iGridRows = std::min(like.iLevelCount, TrLikePar::kMostRows);
  like.abGrid.assign(static_cast<std::size_t>(like.iGridCols * like.iGridRows), 0);
  return true;
}

// The prices from the grid's bottom to its top, and its marks.
struct Scale {
  double bottom = 0, top = 0;

  explicit Scale(double first) : bottom(first), top(first) {}
  void Include(double v) { bottom = std::min(bottom, v), top = std::max(top, v); }
  void Finish() {  // a flat sample lies in the middle
    if (top - bottom < 0.0001) top = bottom + 1, bottom -= 1;
  }
  void Mark(TrLikePar& like, std::size_t column, double v, int plane) const {
    const int row = RoundToInteger((v - bottom) / ((top - bottom) / like.iGridRows));
    const auto rows = static_cast<std::size_t>(like.iGridRows);
    like.abGrid[column * rows + static_cast<std::size_t>(std::clamp(row, 0, like.iGridRows - 1))] |=
        static_cast<std::uint8_t>(1 << plane);
  }
};

// "[a,b,c]" or "a,b,c".
TArrayOfString ItemsOf(std::string_view text) {
  if (text.starts_with('[')) text.remove_prefix(1);
  if (text.ends_with(']')) text.remove_suffix(1);
  return TGxU::SplitFields(text, ',');
}

void TakeFlags(std::span<const std::string> items, TrLikePar& like) {
  const auto is_set = [&](std::size_t i) { return i < items.size() && items[i].starts_with('1'); };
  like.bLog = is_set(0);
  like.bSameColour = is_set(1);
  like.bNoShadow = is_set(2);
}
float BaseOf(std::string_view text) { return static_cast<float>(ParseFloat(text).value_or(0)); }

void TakeCounts(const TArrayOfString& items, TrLikePar& like) {  // they come from files, and people wait for loops
  like.iDayCount = std::clamp(ParseInt(items[1], 0), 0, kMostBars);
  like.iLevelCount = std::clamp(ParseInt(items[2], 0), 0, kMostBars);
}

void TakeGrid(std::string_view text, int columns, int rows, TrLikePar& like) {
  like.abGrid = TGxLIKE::DecodePatternRuns(text);
  like.iGridCols = std::clamp(columns, 0, TrLikePar::kMostColumns);
  like.iGridRows = std::clamp(rows, 0, TrLikePar::kMostRows);
  if (!like.HasGrid() || std::ssize(like.abGrid) != like.iGridCols * like.iGridRows) DropGrid(like);
}

struct StoredKind {
  std::string_view list;
  char kind;
  std::initializer_list<int> fields;  // of the bar, compared with a sample
};
constexpr std::initializer_list<int> kCandleFields = {1, 2, 3, 4}, kCloseField = {4};
constexpr StoredKind kStoredK = {"LIKE_K", 'K', kCandleFields}, kStoredCP = {"LIKE_CP", 'L', kCloseField};

// Of a line "0003=name;pattern or formula".
std::optional<TGxLIKE::Condition> ConditionOf(const StoredKind& stored, int number, std::string_view definition) {
  TArrayOfString parts = TGxU::SplitFields(definition, ';');
  if (parts.size() != 2) return {};
  const TArrayOfString tokens = TGxSOC::SplitTokens(parts[1]);
  if (tokens.empty()) return {};
  TGxLIKE::Condition condition{number, parts[0], parts[1], {}};
  if (tokens.size() > 1) return condition;
  condition.like = TGxLIKE::ParseLikeToken(stored.kind, parts[1]);
  if (!condition.like.HasGrid()) {  // a formula of one token, or a damaged pattern
    if (TGxSOC::ParseCode(parts[1]).iFAT < 0) return {};
    return condition;
  }
  TArrayOfString series;
  for (const int field : stored.fields) series.push_back(TGxSOC::BuildCode(field, -1, "X"));
  condition.formula = TGxLIKE::FormatLikeToken(stored.kind, condition.like, series) +
                      TGxSOC::BuildCode(TGxSOC::kGreaterOrEqual, -1, "X",
                                        {std::string(TGxSOC::OperatorText(TGxSOC::kGreaterOrEqual))}) +
                      TGxSOC::BuildCode(TGxSOC::kNumber, -1, "X", {"60"});
  return condition;
}

std::optional<TGxLIKE::Condition> ByNumber(const StoredKind& stored, int number) {
  return ConditionOf(stored, number, TGxLIKE::LoadDefinitionList(stored.list).Value(Format("%4.4d", number)));
}

std::optional<TGxLIKE::Condition> ByName(const StoredKind& stored, std::string_view name) {
  const StringList lines = TGxLIKE::LoadDefinitionList(stored.list);
  for (int i = 0; i < lines.Count(); ++i)
    if (const auto condition = ConditionOf(stored, ParseInt(lines.Name(i), -1), lines.Value(i));
        condition && condition->number >= 0 && condition->name == name)
      return condition;
  return {};
}

}  // namespace

bool TGxLIKE::BuildKShapeGrid(Lines series, TrLikePar& like) {
  if (series.size() != 4 || !StartGrid(series, like)) return DropGrid(like), false;
  struct Candle {
    double open = 0, high = 0, low = 0, close = 0;  // of no bar: all 0
    bool empty = true;
  };
  std::array<Candle, TrLikePar::kMostColumns> candles;
  for (std::size_t bar = 0; bar < static_cast<std::size_t>(like.iDayCount); ++bar) {
    const float open = series[0][bar], high = series[1][bar], low = series[2][bar], close = series[3][bar];
    if (!HasValue(open) || !HasValue(high) || !HasValue(low) || !HasValue(close)) continue;
    Candle& candle = candles[like.ColumnOf(bar)];
    if (candle.empty) candle = {open, high, low, close, false};
    candle.open = open;
    candle.high = std::max<double>(candle.high, high);
    candle.low = std::min<double>(candle.low, low);
  }

  const std::span columns(candles.data(), static_cast<std::size_t>(like.iGridCols));
  Scale scale(columns[0].close);
  for (const Candle& candle : columns) {
    scale.Include(candle.close);
    scale.Include(candle.open);
    if (like.bNoShadow) continue;
    scale.Include(candle.high);
    scale.Include(candle.low);
  }
  if (like.bLog) {
    if (scale.bottom < 0.01) return DropGrid(like), false;
    scale.bottom = std::log(scale.bottom), scale.top = std::log(scale.top);
  }
  scale.Finish();

  const auto mark = [&](std::size_t column, double v, int plane) {
    scale.Mark(like, column, !like.bLog ? v : v > 0 ? std::log(v) : 0, plane);
  };
  for (std::size_t j = 0; j < columns.size(); ++j) {
    const auto [open, high, low, close, empty] = columns[j];
    mark(j, like.bSameColour ? std::min(open, close) : open, 0);
    mark(j, like.bSameColour ? std::max(open, close) : close, 1);
    if (like.bNoShadow) continue;
    mark(j, high, 2);
    mark(j, low, 3);
  }
  return true;
}

bool TGxLIKE::BuildLevelGrid(Lines series, TrLikePar& like) {
  if (series.empty() || series.size() > TrLikePar::kMostPlanes || !StartGrid(series, like))
    return DropGrid(like), false;
  std::array<std::array<double, TrLikePar::kMostColumns>, TrLikePar::kMostPlanes> lines{};  // without a value: 0
  for (std::size_t s = 0; s < series.size(); ++s)
    for (std::size_t bar = static_cast<std::size_t>(like.iDayCount); bar-- > 0;)  // the newest of a column stays
      if (HasValue(series[s][bar])) lines[s][like.ColumnOf(bar)] = series[s][bar];

  const auto columns = static_cast<std::size_t>(like.iGridCols);
  Scale scale(lines[0][0]);
  for (std::size_t s = 0; s < series.size(); ++s)
    for (std::size_t j = 0; j < columns; ++j) scale.Include(lines[s][j]);
  scale.Finish();
  for (std::size_t s = 0; s < series.size(); ++s)
    for (std::size_t j = 0; j < columns; ++j) scale.Mark(like, j, lines[s][j], static_cast<int>(s));
  return true;
}

bool TGxLIKE::CalcLikeness(int kind, std::span<const float> values, TrLikePar& like) {
  DropGrid(like);
  const auto length = static_cast<std::size_t>(std::max(like.iDayCount, 0));
  if (length == 0 || values.empty() || values.size() % length != 0 || kind < kCandles || kind > kBars) return false;
  std::array<std::span<const float>, TrLikePar::kMostPlanes> series;
  std::size_t count = values.size() / length;
  if (count > series.size()) return false;
  for (std::size_t s = 0; s < count; ++s) series[s] = values.subspan(s * length, length);
  TArrayOfSingle base;
  if (kind == kBars && count == 1) {
    base.assign(length, like.fBarBase);
    series[count++] = base;
  }
  const Lines lines(series.data(), count);
  return kind == kCandles ? BuildKShapeGrid(lines, like) : BuildLevelGrid(lines, like);
}

TrLikePar TGxLIKE::CalcLikeness(int kind, std::span<const float> values, std::string_view options, int levels,
                                int length) {
  TrLikePar like;
  like.iDayCount = length;
  like.iLevelCount = levels;
  const TArrayOfString items = TGxU::SplitFields(options, ',');
  if (kind == kCandles) TakeFlags(items, like);
  if (kind == kBars && !items.empty()) like.fBarBase = BaseOf(items[0]);
  CalcLikeness(kind, values, like);
  return like;
}

TrLikePar TGxLIKE::DoCalcLikeness(int kind, const Bytes& values, std::string_view options, int levels, int length) {
  return CalcLikeness(kind, TGxVAR::VariantToSingles(values), options, levels, length);
}

TrLikePar TGxLIKE::ParseLikeToken(char kind, std::string_view definition) {
  TrLikePar like;
  const TArrayOfString items = ItemsOf(definition);
  if (items.size() < 6 || (kind != 'K' && kind != 'L' && kind != 'B')) return like;
  TakeCounts(items, like);
  const TArrayOfString options = ItemsOf(items[0]);
  if (kind == 'K') TakeFlags(options, like);
  if (kind == 'B' && !options.empty()) like.fBarBase = BaseOf(options[0]);
  TakeGrid(items[5], ParseInt(items[3], 0), ParseInt(items[4], 0), like);
  return like;
}

TrLikePar TGxLIKE::ParseLikeParams(char kind, std::string_view parameters) {
  TrLikePar like;
  const TArrayOfString items = ItemsOf(parameters);
  const std::size_t grid = kind == 'K' ? 6 : kind == 'B' ? 4 : 3;
  if (items.size() <= grid || (kind != 'K' && kind != 'L' && kind != 'B')) return like;
  TakeCounts(items, like);
  if (kind == 'K') TakeFlags(std::span(items).subspan(3), like);
  if (kind == 'B') like.fBarBase = BaseOf(items[3]);
  TakeGrid(items[grid], like.iDayCount, like.iLevelCount, like);
  return like;
}

std::string TGxLIKE::FormatLikeToken(char kind, const TrLikePar& like, const TArrayOfString& arguments) {
  if (!like.HasGrid()) return "";
  const std::string flags = Format("%d,%d,%d,", like.bLog, like.bSameColour, like.bNoShadow);
  std::string token =
      Format("[%d,-1,X,[%d,%d,%d,%s%s]", kind == 'K' ? TGxSOC::kLikeK : TGxSOC::kLikeLine, TGxSOC::kPattern,
             like.iDayCount, like.iLevelCount, kind == 'K' ? flags : "", IntListToText(like.abGrid));
  for (const std::string& argument : arguments) token += ',' + argument;
  return token + ']';
}

int TGxLIKE::PlaneCount(const TArrayOfByte& grid) {
  unsigned planes = 0;
  for (const std::uint8_t cell : grid) planes |= cell;
  return std::bit_width(planes % kSymbols.size());
}
int TGxLIKE::PlaneCountOfToken(std::string_view definition) {
  const TArrayOfString items = ItemsOf(definition);
  return items.size() < 6 ? 0 : PlaneCount(DecodePatternRuns(items[5]));
}

std::string TGxLIKE::IntListToText(const TArrayOfByte& grid) {
  std::string text;
  for (auto run = grid.begin(); run != grid.end();) {
    const auto end = std::find_if(run, grid.end(), [&](std::uint8_t cell) { return cell != *run; });
    text += std::to_string(end - run) + kSymbols[*run % kSymbols.size()];
    run = end;
  }
  return text;
}

TArrayOfByte TGxLIKE::DecodePatternRuns(std::string_view text) {
  TArrayOfByte grid;
  std::size_t run = 0;
  for (const char c : text) {
    if (c >= '0' && c <= '9') {
      run = std::min(run * 10 + static_cast<std::size_t>(c - '0'), kMostCells);
      continue;
    }
    if (const std::size_t cell = kSymbols.find(c); cell != kSymbols.npos)
      grid.insert(grid.end(), std::min(run, kMostCells - grid.size()), static_cast<std::uint8_t>(cell));
    run = 0;
  }
  return grid;
}

TArraysOfInteger TGxLIKE::BuildDayIndex(const TrLikePar& like) {
  if (like.iGridCols < 0) throw std::out_of_range("Likeness DayCount Error!");
  TArraysOfInteger index(static_cast<std::size_t>(PlaneCount(like.abGrid)),
                         TArrayOfInteger(static_cast<std::size_t>(like.iGridCols)));
  for (std::size_t plane = 0; plane < index.size(); ++plane)
    for (int column = 0; column < like.iGridCols; ++column)
      for (int row = 0; row < like.iGridRows; ++row)
        if (like.Cell(column, row) >> plane & 1) {
          index[plane][static_cast<std::size_t>(column)] = row + 1;
          break;
        }
  return index;
}

TArraysOfInteger TGxLIKE::PrepareLikePar(const TrLikePar& like) {
  TArraysOfInteger index = BuildDayIndex(like);
  if (index.size() != 2) return index;
  TArrayOfInteger high = index[0], low = index[0];
  for (std::size_t j = 0; j < high.size(); ++j) {
    high[j] = std::max(high[j], index[1][j]);
    low[j] = std::min(low[j], index[1][j]);
  }
  index.push_back(std::move(high));
  index.push_back(std::move(low));
  return index;
}

StringList TGxLIKE::LoadDefinitionList(std::string_view name) {
  StringList lines;
  const std::string own = TGxDirMgr::UserFilePath(std::string(name) + ".TXT");
  TGxlFileMgr::LoadStringList(lines,
                              TGxlFileMgr::FileExists(own) ? own : TGxDirMgr::MainFilePath(std::string(name) + ".DEF"));
  return lines;
}

std::optional<TGxLIKE::Condition> TGxLIKE::LoadLikeKCondition(int number) { return ByNumber(kStoredK, number); }
std::optional<TGxLIKE::Condition> TGxLIKE::LoadLikeCPCondition(int number) { return ByNumber(kStoredCP, number); }
std::optional<TGxLIKE::Condition> TGxLIKE::ParseLikeKDefinition(std::string_view name) {
  return ByName(kStoredK, name);
}
std::optional<TGxLIKE::Condition> TGxLIKE::ParseLikeCPDefinition(std::string_view name) {
  return ByName(kStoredCP, name);
}

std::string TGxLIKE::SetLikeThreshold(std::string_view formula, float threshold) {
  constexpr struct {
    int code, item;  // of the threshold
  } kTokens[] = {{TGxSOC::kLikeKValues, 5}, {TGxSOC::kLikeLineValues, 2}, {TGxSOC::kLikeBarValues, 3}};
  std::string text(formula);
  for (const auto& [code, item] : kTokens) {
    std::size_t start = text.find(Format("[%d", code));
    if (start == text.npos) continue;
    for (int i = 0; i < item; ++i) {
      start = text.find_first_of(",]", start);
      if (start == text.npos || text[start] == ']') return text;
      ++start;
    }
    const std::size_t end = std::min(text.find_first_of(",] ", start), text.size());
    return text.replace(start, end - start, Format("%.2f", threshold));
  }
  return text;
}
