#pragma once
// Which formulas have a value buffer, and what its file is called.
#include <string>
#include <string_view>

struct BufferedFormula {
  std::string_view formula;  // as written
  std::string_view lines;    // as the service gets it, with the criteria that it refers to
  std::string_view inlined;  // the same as one run of tokens; "": it refers to itself
  std::string_view group, id, tag;
  int period = 0;
};

// Below the temporary folder. "": the values are always calculated.
std::string BufferNameOfFormula(const BufferedFormula& formula);
// Does it read nothing but finished bars of its own security and period? Else its values of today can still change:
// those of others may come later, or anew after an interruption.
bool IsFinalWithItsBar(const BufferedFormula& formula);
// What the names of the buffers of a criterion, or of one line of a custom indicator, have in them.
std::string CriterionBufferMark();
std::string CustomLineBufferMark(int indicator, int item);
