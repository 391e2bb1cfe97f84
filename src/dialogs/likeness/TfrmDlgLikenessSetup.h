#pragma once
// Sets up or shows the sample of a likeness search: a stretch of a security's chart, or a pattern drawn by hand.
#include <string>
#include <string_view>

#include "indicators/likeness/TrLikePar.h"

namespace ui {
class Form;
}

namespace TfrmDlgLikenessSetup {

inline constexpr std::string_view kDrawn = "AAAA";  // the "security" of a drawn sample

struct Setup {
  int code = 0;  // TGxSOC::kLikeK, kLikeLine or kLikeBar
  std::string name = {};
  // Its security (or kDrawn), period, last bar, day count, precision, options and base. After OK it has what the user
  // chose, and its grid when one could be built.
  TrLikePar sample = {};
  TArrayOfSingle values = {};  // line after line, each newest first. A drawing without any starts flat

  // The trial on past bars, which is offered when there are dates.
  TArrayOfSingle dates = {};      // newest first
  TArrayOfString formulas = {};   // of the lines that are compared with the sample
  TArrayOfString group_ids = {};  // one for each of them; the trial runs only when none refers to a group
  std::string trial_id = "0000";  // for a drawn pattern; any other is tried on its own security
};

bool Execute(ui::Form* owner, Setup& setup);
void Show(ui::Form* owner, int code, const std::string& name, const TrLikePar& sample);  // a stored one, read-only

}  // namespace TfrmDlgLikenessSetup
