#include "shell/home/menus.h"

#include "shell/home/TfrmChild01.h"

void home::AddRows(TfrmChild01& child, ui::MenuItem& menu, std::span<const Row> rows) {
  std::vector<ui::MenuItem*> open{&menu};  // the latest item of each level above
  for (const Row& row : rows) {
    open.resize(static_cast<std::size_t>(row.level) + 1);
    const std::string caption = row.caption;
    ui::MenuItem& item =
        open.back()->Add(std::make_unique<ui::MenuItem>(caption, row.tag, caption.substr(0, caption.find('\t'))));
    open.push_back(&item);
    if (row.run)
      item.OnClick = [&child, &item, run = row.run] {
        if (child.Screen()) run({child, item});
      };
  }
}
