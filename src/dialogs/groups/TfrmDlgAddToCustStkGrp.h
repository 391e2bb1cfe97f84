#pragma once
// Asks which rows of a screen's table are to join which watch list. The caller adds them.
#include <optional>

#include "dialogs/pickers/PickList.h"
#include "foundation/Series.h"

namespace ui {
class Form;
}

namespace TfrmDlgAddToCustStkGrp {

struct Choice {
  std::string group_id;
  TArrayOfString ids;
};
// The range starts on the row of the one current id, between those of the first two, or else over the whole table.
// None: cancelled, or the user has no list of his own and was told.
std::optional<Choice> Execute(ui::Form* owner, const PickLines& rows, const TArrayOfString& current_ids);

}  // namespace TfrmDlgAddToCustStkGrp
