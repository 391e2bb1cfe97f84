#include "screens/base/child/child_menus.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "application/TolFuncInfo.h"
#include "foundation/text/Text.h"
#include "screens/base/screen_tables.h"
#include "toolkit/MenuItem.h"
#include "toolkit/services/utility_windows.h"

void RenumberMenu(ui::MenuItem& menu) {
  const TolFuncInfo& screens = KOVA().Screens();
  int number = 0;
  for (const auto& item : menu.items) {
    if (!item->visible || item->caption == "-") continue;
    std::string title = screens.GetFuncName(item->tag);
    if (title.empty())
      title = screens.GetFuncName(item->tag + (item->tag > kFirstCommand ? -kFirstCommand : kFirstCommand));
    item->caption = Format("%d.%s", ++number, title.empty() ? TGxU::CaptionAfterDot(*item) : Replace(title, "&", "&&"));
    if (item->enabled) RenumberMenu(*item);
  }
}

void CheckActiveScreenItem(ui::MenuItem& menu, int screen) {
  for (const auto& item : menu.items) item->checked = item->tag == screen;
}

namespace {

void AddEntries(ui::MenuItem& menu, TArrayOfString& path, const ShowDocumentAction& show) {
  constexpr int kCaptionColumns = 40, kLevels = 8;
  const std::string key = path.back();
  const auto document = KOVA().GetDocText(key);
  if (!document || document->kind != Document::kMenu) return;
  for (int number = 0; const std::string& text : document->lines) {
    ++number;
    const std::string line = Trim(text), head = CutColumns(line, kCaptionColumns), caption = Trim(head);
    if (line.empty()) continue;
    std::string own = Trim(line.substr(head.size()));
    if (own.empty()) own = key + std::to_string(number);
    ui::MenuItem& item = menu.Add(std::make_unique<ui::MenuItem>(Replace(caption, "&", "&&")));
    if (path.size() < kLevels && std::ranges::none_of(path, [&](const auto& above) { return SameText(above, own); })) {
      path.push_back(own);
      AddEntries(item, path, show);
      path.pop_back();
    }
    if (item.items.empty()) item.OnClick = [=] { show(caption, own); };
  }
}

}  // namespace

void BuildDocMenu(ui::MenuItem& menu, const std::string& key, const ShowDocumentAction& show) {
  TArrayOfString path{key};
  AddEntries(menu, path, show);
}
