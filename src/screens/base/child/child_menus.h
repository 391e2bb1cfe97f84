#pragma once
// What both kinds of child do with their menus, whose items carry the number of their screen as tag.
#include <functional>
#include <string>

namespace ui {
class MenuItem;
}

// Numbers the visible items from 1, on all levels. An item whose screen is in the catalogue takes its title.
void RenumberMenu(ui::MenuItem& menu);
void CheckActiveScreenItem(ui::MenuItem& menu, int screen);  // one level

// Adds the entries of one of the provider's menu documents, and of those that they name. A click calls `show`.
using ShowDocumentAction = std::function<void(const std::string& caption, const std::string& key)>;
void BuildDocMenu(ui::MenuItem& menu, const std::string& key, const ShowDocumentAction& show);
