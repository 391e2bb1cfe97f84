#pragma once
// The two menus of the home window, each built from a table of rows.
#include <span>

class TfrmChild01;
namespace ui {
class MenuItem;
}

namespace home {

struct Click {  // what a command is told. For a sub-menu it comes before that opens
  TfrmChild01& child;
  ui::MenuItem& item;
};
struct Row {
  int level;
  const char* caption;                  // "-": a separator
  void (*run)(const Click&) = nullptr;  // only while the child has a screen
  int tag = 0;
};
void AddRows(TfrmChild01& child, ui::MenuItem& menu, std::span<const Row> rows);

void BuildMainMenu(TfrmChild01& child);
void BuildPopupMenu(TfrmChild01& child);
void AddChartMenus(TfrmChild01& child);  // to the pop-up

}  // namespace home
