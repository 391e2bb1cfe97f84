#pragma once
// A window layout as text: "MDIChildCount", and for each child a line "CHILDn" of 30 fields. The lines of a layout that
// was just made from an arrangement have only the first six.
#include <optional>
#include <vector>

#include "application/TrChildForm.h"
#include "foundation/text/StringList.h"
#include "toolkit/Types.h"

struct SavedChild {
  int type = 1, screen = 10000;
  ui::Rect place = {};
  bool active = false;
  std::string stock = {}, second = {};
  TrChildForm record = {};  // its layout fields
  ui::Size area = {};       // of the work area for which the place was made
};

std::optional<std::vector<SavedChild>> ParseLayout(const StringList& lines);  // none: it is no layout of this form
StringList LayoutLines(const std::vector<SavedChild>& children);
StringList ArrangementLines(const std::vector<ui::Rect>& places);  // a home page in each
StringList DefaultLayoutLines(ui::Size screen);
