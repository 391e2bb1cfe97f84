#pragma once
// The two trials of a condition on the history of one security. Their inputs are kept in the user's settings.
#include "application/trials/trade_lines.h"

namespace ui {
class Form;
}
class ToCri;

namespace TfrmDlgTestCalc {
void Execute(ui::Form* owner, const ToCri& condition);  // how often it held, and what followed
}
namespace TfrmDlgReturnTrial {
void Execute(ui::Form* owner, const ToCri& condition, TradeLines style);  // the back-test
}
