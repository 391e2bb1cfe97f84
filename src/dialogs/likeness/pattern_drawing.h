#pragma once
// Drawing a pattern by hand, with the mouse or the arrow keys. The values stand line after line, each with its newest
// day first, and change only on OK.
#include "foundation/Series.h"

namespace ui {
class Form;
}

namespace TfrmDlgCustomDrawK {
bool Execute(ui::Form* owner, TArrayOfSingle& values, int top_level, int days);  // open, high, low, close
}
namespace TfrmDlgCustomDrawLINE {
bool Execute(ui::Form* owner, TArrayOfSingle& values, int top_level, int days, int lines);
}
namespace TfrmDlgCustomDrawBAR {
bool Execute(ui::Form* owner, TArrayOfSingle& values, int top_level, int days);  // the bars, then their base
}
