#pragma once
// The questions of the editing screens.
#include <optional>

#include "screens/tables/editing/price_record_text.h"

class TfrmBaseChild;
namespace ui {
class Form;
}

// Asks for the security and what else the screen needs, and shows those records in the child. `start` is what the user
// has typed so far.
void SelectRecords(TfrmBaseChild& child, int screen, const std::string& start = {});
std::optional<TrDateW> AskRecordDate(ui::Form* owner, const std::string& id);  // one of its trading days
bool EditPriceTexts(ui::Form* owner, PriceTexts& texts);
