#include "dialogs/pickers/TfrmStkSelect.h"

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "dialogs/pickers/PickForm.h"
#include "dialogs/simple/Keypad.h"
#include "dialogs/simple/questions.h"
#include "foundation/text/Text.h"

namespace {

using enum SystemGroup;

bool search_names = false;  // stays from one opening to the next

PickLines AllSecurities() {
  PickLines lines;
  for (const std::string& line : KOVA().KindLines()) lines.push_back({line.substr(0, line.find(' ')), line});
  return lines;
}

// The code of the chosen security; "" when there is none.
std::string SelectByCategory(ui::Form* owner) {
  const TolStkGrpMgr& groups = KOVA().Groups();
  const Categories categories = KOVA().GetSectorNameList({kNewListings, kEmerging, kIndices});
  TArrayOfString names;
  for (const Category& category : categories) names.push_back(category.name);

  ui::Form form(owner, "TfrmSecStockSelect", "選擇分類股票");
  ui::ListBox category(&form, "lbxGroup"), stock(&form, "lbxStock");
  PickLines members;
  int shown = -1;
  category.OnClick = [&] {
    if (category.Value() < 0 || std::exchange(shown, category.Value()) == category.Value()) return;
    members.clear();
    for (const std::string& code : groups.GetSystemGroupCodes(category.Text(), categories))
      members.push_back(StockLine(code, groups.GetStkName(code)));
    if (category.Text() != TolStkGrpMgr::SystemGroupName(kNewListings)) SortByText(members);
    stock.SetItems(TextsOf(members), 0);
  };
  stock.OnDblClick = [&] { form.SetResult(ui::kOk); };
  category.SetItems(names);
  category.SetText(std::string(TolStkGrpMgr::SystemGroupName(kIndices)));
  category.OnClick();
  for (ui::ListBox* list : {&category, &stock}) {
    list->SetFont({"細明體", ui::Scaled(20)});
    list->SetNaturalSize({ui::Scaled(260), ui::Scaled(436)});
  }
  form.Build({{category, stock}, OkCancelRow()});
  return form.ShowModal() == ui::kOk && stock.Value() >= 0 ? members[stock.Value()].code : "";
}

}  // namespace

bool TfrmStkSelect::Execute(ui::Form* owner, const std::string& caption, std::string& id) {
  PickForm form(owner, {"TfrmStkSelect", "Edit1", "lbxStock"}, caption.empty() ? "選擇股票" : caption, AllSecurities(),
                [](const PickLines& all, std::string_view typed) {
                  return MatchStocks(all, typed, search_names ? StockMatch::Anywhere : StockMatch::Beginning);
                });
  Keypad keypad(form, Keypad::Kind::Digits, "Edit1");
  const auto switch_search = [&] {
    search_names = form["CheckBox1"].Value();
    form.Filter();
    form["Edit1"].SetFocus();
  };
  const auto by_category = [&] {
    if (const std::string code = SelectByCategory(&form); !code.empty()) form["Edit1"].SetText(code);
    form.Confirm();
  };
  form.Build({{ui::Label("lblHint", "請輸入ID或名稱")},
              {form.Field(id)},
              {form.list, ui::Panel("pnlSide", {{ui::CheckBox("CheckBox1", "搜尋股票名稱", switch_search)},
                                                {ui::Button("BitBtn1", "選類股", by_category).Width(120)},
                                                {ui::Item(keypad).Width(120).Height(158)}})},
              form.Buttons()});
  form["CheckBox1"].SetValue(search_names);
  form["Edit1"].SetFont({"細明體", ui::Scaled(20)});
  form["Edit1"].OnDblClick = [&] { form["Edit1"].SelectAll(); };
  form.Filter();
  const bool confirmed = form.ShowModal() == ui::kOk;
  id = confirmed ? form.ChosenCode() : "";
  return confirmed && form.Chosen();
}
