#include "screens/realtime/options/option_pickers.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "application/live/OptionLists.h"
#include "toolkit/Form.h"
#include "toolkit/ListBox.h"

namespace {

struct Picker {
  const char *name, *caption;
  ui::Size size;
  int columns, item_height;
};

std::optional<int> Pick(ui::Form& owner, const Picker& picker, const TArrayOfString& items, int current) {
  ui::Form form(&owner, picker.name, picker.caption);
  ui::ListBox list(&form, "slItem");
  list.SetNaturalSize({ui::Scaled(picker.size.width), ui::Scaled(picker.size.height)});
  list.SetBackColor(ui::kNavy);
  list.SetFont({"標楷體", ui::Scaled(picker.item_height), ui::kWhite});
  list.SetItemHeight(ui::Scaled(picker.item_height));
  list.SetColumns(picker.columns);
  list.SetItems(items, items.empty() ? -1 : current);
  list.OnDblClick = [&] { form.SetResult(ui::kOk); };
  list.OnKeyDown = [&](int& key, unsigned) {
    if (key != ui::kEnter && key != ui::kEscape) return;
    form.SetResult(key == ui::kEnter ? ui::kOk : ui::kCancel);
    key = ui::kNoKey;
  };
  form.Build({{list}});
  if (form.ShowModal() != ui::kOk || list.Value() < 0) return {};
  return list.Value();
}

}  // namespace

std::optional<int> TfrmDLGMonthSelect::Execute(ui::Form& owner, int month) {
  const TArrayOfString months{"１月", "２月", "３月", "４月", "５月", "６月",
                              "７月", "８月", "９月", "10月", "11月", "12月"};
  const auto chosen = Pick(owner, {"TfrmDLGMonthSelect", "選擇月份", {128, 297}, 1, 24}, months, month - 1);
  return chosen ? std::optional(*chosen + 1) : std::nullopt;
}

std::optional<std::string> TfrmDLGPIDSelect::Execute(ui::Form& owner, const std::string& product) {
  const std::vector<TOptPID> products = KOVA().Options().Products();  // the list may grow while the dialog is open
  TArrayOfString names;
  for (const TOptPID& each : products) names.push_back(each.GetFullId());
  const auto found = std::ranges::find(products, product, &TOptPID::Id);
  const int current = found == products.end() ? 0 : static_cast<int>(found - products.begin());
  const auto chosen = Pick(owner, {"TfrmDLGPIDSelect", "選擇標的", {396, 437}, 3, 21}, names, current);
  return chosen ? std::optional(products[static_cast<std::size_t>(*chosen)].Id) : std::nullopt;
}
