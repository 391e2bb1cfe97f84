#include "screens/chart/drawing/text_marks.h"

#include "application/ToKOVA.h"
#include "application/series/bar_search.h"
#include "application/stock_notes.h"
#include "chart/drawings/TGenericEditTextLabel.h"
#include "foundation/files/Files.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "foundation/values/TGxNAN.h"
#include "indicators/formulas/TGxSOC.h"

namespace {

int NumberAfterLetter(char letter, std::string_view text) {
  const std::size_t at = text.find(letter);
  if (at == text.npos) return 0;
  const std::string_view rest = text.substr(at + 1);
  return ParseInt(rest.substr(0, rest.find_first_not_of("0123456789")), 0);
}

// Above the bar, unless its neighbours leave more room below. Notes of one bar share a mark, else one would hide the
// other.
void AddMark(TolGraph& list, const TGenericGraphEnv& env, const std::string& code, PackedDateTime date,
             const std::string& title) {
  using namespace code;
  const std::string text = ExpandPlaceholders(title, code, date);
  for (ToGraph* const graph : list.ByAge())
    if (auto* const there = dynamic_cast<TGenericEditTextLabel*>(graph); there && there->Point.When() == date)
      return void(there->Text += ' ' + text);
  const auto value = [&](int field, const TArrayOfString& arguments = {}) {
    return KOVA().GetValueAt({.code = field, .id = code, .bar = date, .arguments = arguments, .adjusted = true});
  };
  const float high = value(kHigh), low = value(kLow);
  const float above = value(kHighestHigh, {"3", "3"}), below = value(kLowestLow, {"3", "3"});
  if (!HasValue(high)) return;
  const bool under = !TGxNAN::AnyIsNaN(low, above, below) && above - high > low - below;
  auto& mark = list.CreateNamed<TGenericEditTextLabel>("", env);
  mark.Point = {date, under ? low : high};
  mark.Position = under ? -1 : 1;
  mark.Text = text;
}

}  // namespace

std::string PlaceholderFormula(std::string_view placeholder, const std::string& code) {
  static constexpr struct {
    char letter;
    int plain, highest, lowest, average;
  } kFields[] = {{'C', code::kClose, 0x250, 0x251, code::kCloseAverage},
                 {'H', code::kHigh, code::kHighestHigh, TGxSOC::kLowest, code::kHighAverage},
                 {'L', code::kLow, TGxSOC::kHighest, code::kLowestLow, code::kLowAverage},
                 {'O', code::kOpen, TGxSOC::kHighest, TGxSOC::kLowest, 0x258},
                 {'V', code::kVolume, 0x254, 0x255, code::kVolumeAverage}};
  for (const auto& field : kFields) {
    if (!placeholder.starts_with(field.letter)) continue;
    const std::string plain = TGxSOC::BuildCode(field.plain, 0, code);
    const auto over = [&](int function, int bars) {
      TArrayOfString arguments{std::to_string(bars)};
      if (function >= TGxSOC::kHighest) arguments.push_back(plain);
      return TGxSOC::BuildCode(function, 0, code, arguments);
    };
    const int x = NumberAfterLetter('X', placeholder), i = NumberAfterLetter('I', placeholder),
              a = NumberAfterLetter('A', placeholder);
    const std::string token = x > 0 && (i == 0 || field.letter != 'L') ? over(field.highest, x)
                              : i > 0                                  ? over(field.lowest, i)
                              : a >= 2                                 ? over(field.average, a)
                                                                       : plain;
    const int n = NumberAfterLetter('N', placeholder);
    return n > 0 ? TGxSOC::BuildCode(TGxSOC::kBarsAgo, -1, "X", {std::to_string(n), token}) : token;
  }
  return {};
}

std::string ExpandPlaceholders(std::string_view title, const std::string& code, PackedDateTime date) {
  for (std::string text = Trim(title);;) {
    const std::size_t open = text.find("#!"), close = text.find("!#");
    if (open == text.npos || close == text.npos || close < open + 3) return text;
    const std::string placeholder = text.substr(open + 2, close - open - 2),
                      formula = PlaceholderFormula(placeholder, code);
    const float value =
        formula.empty() ? kNoValue : KOVA().GetValueAt({.id = code, .bar = date, .formula = formula, .adjusted = true});
    text.replace(open, close + 2 - open, HasValue(value) ? Format("%.2f", value) : placeholder);
  }
}

void TextMarks::Place(TolGraph& list, const TGenericGraphEnv& env, const std::string& code,
                      const TArrayOfSingle& dates) {
  if (code_ != code) {
    code_ = code;
    notes_.clear();
    for (const ToGraph* graph : std::vector(list.ByAge()))
      if (dynamic_cast<const TGenericEditTextLabel*>(graph)) list.RemoveGraph(graph);
    const NoteRows rows = code.empty() ? NoteRows() : LoadNotes(code).value_or(NoteRows());
    for (const TArrayOfString& row : rows)
      if (row.size() >= 2)
        notes_.push_back({TGxDTU::PackDateTime(TGxUnionDate::TextToDate(Trim(row[0]), '-'), 0), row[1]});
    if (!rows.empty())  // they may come from the older kind of file
      if (const std::string file = GetNoteFileNames(code).text; !Files::Exists(file)) SaveNoteGrid(rows, file);
  }
  const BarDates in_view{env.GetPaneData().front(), env.GetFirstIndex()};
  for (Note& note : notes_) {
    if (note.placed || dates.empty() || IsLater(dates.back(), note.date)) continue;
    const int bar = std::max(0, FindDate(dates, note.date, Nearest::Newer));
    const PackedDateTime date = AsDateTime(dates[static_cast<std::size_t>(bar)]);
    if (in_view.At(bar) != date) continue;
    note.placed = true;
    AddMark(list, env, code, date, note.title);
  }
}
