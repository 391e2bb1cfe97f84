#pragma once
// The user's notes on a security, as marks at their bars of the day chart.
#include <optional>

#include "chart/drawings/TGenericGraphEnv.h"
#include "chart/drawings/TolGraph.h"

// A title may hold placeholders such as "#!CA5!#": C, H, L, O or V for the field, then X n for its highest of n bars,
// I n for its lowest, A n for its average, and N n for n bars before. "": the text names no field.
std::string PlaceholderFormula(std::string_view placeholder, const std::string& code);
// One whose value cannot be had keeps its text.
std::string ExpandPlaceholders(std::string_view title, const std::string& code, PackedDateTime date);

class TextMarks {
 public:
  // Makes the marks of the bars in view. `dates` are those of all bars: a note of another day stands at the next one,
  // or at the newest until that comes. It is read and evaluated once, until Forget. No code: no marks.
  void Place(TolGraph& list, const TGenericGraphEnv& env, const std::string& code, const TArrayOfSingle& dates);
  void Forget() { code_.reset(); }

 private:
  struct Note {
    PackedDateTime date;
    std::string title;
    bool placed = false;
  };
  std::optional<std::string> code_;
  std::vector<Note> notes_;
};
