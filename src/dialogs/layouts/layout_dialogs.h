#pragma once
// The dialogs in which the user switches, makes, names, locks, orders and deletes layouts. They keep the lists
// (LayoutList); whatever they answer, the lock of the current layout may have changed. The caller saves its current
// layout before it opens one.
#include <functional>
#include <optional>
#include <vector>

#include "dialogs/layouts/layout_list.h"

namespace ui {
class Form;
}

struct LayoutChoice {
  std::optional<SavedLayout> chosen;  // to switch to
  // The file of the current layout must not be written again. A chart always has another one chosen then, which may
  // have the same number and no file yet; the main window has none when it was the last.
  bool current_deleted = false;
  bool criteria_imported = false;             // maybe over groups that screens and warnings use
  std::vector<int> indicators_imported = {};  // the numbers of the user's own, maybe over those that charts show
};

// Writes the file of a new layout, whose `arrangement` is the chosen cell of the sheet: 0 to 17 for a chart, the
// template 0 to 20 for the main window.
using NewLayoutWriter = std::function<void(const SavedLayout& layout, const std::string& file)>;

namespace TfrmF8DisplayModeSelect {  // also copies, exports and imports
LayoutChoice Execute(ui::Form* owner, int screen, std::string_view current_key, const NewLayoutWriter& OnNewLayout);
}

namespace TfrmDlgScreenSetup {
LayoutChoice Execute(ui::Form* owner, std::string_view current_key, const NewLayoutWriter& OnNewScreenLayout);
}
