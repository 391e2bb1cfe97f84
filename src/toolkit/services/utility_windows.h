#pragma once
// TGxU: menus, lists, groups of controls, pictures and captions.
#include <string>
#include <string_view>

#include "foundation/text/StringList.h"
#include "toolkit/Form.h"
#include "toolkit/ListBox.h"
#include "toolkit/MenuItem.h"

namespace TGxU {

inline int TagOf(const ui::Component* component) { return component ? component->tag : -1; }

// A caption may have a number before it: "2.設定" matches "設定".
bool CaptionMatches(std::string_view wanted, std::string_view caption);
std::string CaptionAfterDot(const ui::MenuItem& item);
bool FindMenuItem(const ui::MenuItem& menu, std::string_view caption);       // among what can be seen of it
ui::MenuItem* FindMenuItemIn(ui::MenuItem* item, std::string_view caption);  // the item itself, or one below it
void EnableMenuItems(ui::MenuItem& menu, bool enabled);                      // one level

void MoveListBoxItem(ui::ListBox& list, int n);  // the selected one, up (below 0) or down, as far as it goes
void SelectItemAtMouse(ui::ListBox& list, int x, int y, unsigned buttons);
void MoveItemToMouse(ui::ListBox& list);  // the selected one changes places with the one under the mouse

void EnablePanel(ui::Control& panel, bool enabled);     // and each control in it
void EnableGroupBox(ui::Control& group, bool enabled);  // the controls in it alone

bool PrintBitmap(const ui::Canvas& bitmap);  // over a whole page
// A picture of light text on black becomes dark on white for paper, and keeps the contrast of each text to its ground.
// Kind 2 is without colours, kind 3 with brighter ones than the others, whose red, green and blue are as bright as the
// highest four bits of `brightness` say.
void RecolorBitmap(ui::Canvas& bitmap, int kind, ui::Color brightness);

// Captions by a file of lines "source=target". With `add_missing` unknown sources are added to it, without a target.
std::string TranslateText(const std::string& text, const std::string& mapping_file, bool add_missing, bool& added);
void RemapFormCaptions(ui::Form& form, const std::string& mapping_file, const StringList& skipped_classes = {});

}  // namespace TGxU
