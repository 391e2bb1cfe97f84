#include "dialogs/groups/TfrmDlgGroupSetup2.h"

#include <algorithm>
#include <unordered_set>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "application/categories.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/pickers/TfrmStkSelect.h"
#include "dialogs/simple/button_menu.h"
#include "dialogs/simple/questions.h"
#include "foundation/text/Text.h"

namespace {

PickLines MemberLines(const TArrayOfString& codes) {
  PickLines lines;
  for (std::size_t i = 0; const std::string& text : KOVA().Groups().GetCodeNameLines(codes))
    lines.push_back({Trim(codes[i++]), text});
  return lines;
}

}  // namespace

TfrmDlgGroupSetup2::TfrmDlgGroupSetup2(ui::Form* owner, const std::string& title, const TArrayOfString& members,
                                       const std::string& group_id)
    : Form(owner, "TfrmDlgGroupSetup2", "設定自選股票"),
      categories_(GetSectorGroups()),
      members_{MemberLines(members)} {
  TArrayOfString category_names, group_names;
  for (const Category& category : categories_) category_names.push_back(category.name);
  for (const std::string& product : KOVA().GetProductNames()) category_names.push_back(product);
  const TolStkGrpMgr& groups = KOVA().Groups();
  for (int i = 0; i < groups.GetCount(); ++i)
    if (const std::string id = groups.GetGroupID(i); id != group_id && id != TolStkGrpMgr::kAllStocks) {
      copy_ids_.push_back(id);
      group_names.push_back(groups.GetGroupName(i));
    }

  SetBorder(ui::Border::Sizeable);
  Build({{ui::Group("gbxCategory", "股票分類",
                    {{ui::ComboBox("cbxStkGrps", category_names, [this] { ShowCategory(); })}, {offered_list_}}),
          ui::Panel("pnlButtons", Commands()),
          ui::Group("gbxGroup", title,
                    {{ui::Label("", "從"), ui::ComboBox("cbStkGrpList", group_names),
                      ui::Button("btnCopyStkGrp", "複製", [this] { Copy(); })},
                     {member_list_},
                     {ui::Label("lblSelectedStkCount")}})},
         OkCancelRow()});
  (*this)["cbxStkGrps"].SetValue(0);
  (*this)["cbStkGrpList"].SetValue(0);
  (*this)["btnCopyStkGrp"].SetEnabled(!copy_ids_.empty());
  WireLists();
  ShowCategory();
}

ui::Rows TfrmDlgGroupSetup2::Commands() {
  const auto change = [this](auto edit) {
    return [this, edit] {
      edit();
      ShowMembers(-1);
    };
  };
  return {{ui::Button("btnRemove", "< 移除", [this] { RemoveSelected(); })},
          {ui::Button("btnAddAll", "全選 >>", change([this] { members_.Append(offered_); }))},
          {ui::Button("btnRemoveAll", "<<全不選", change([this] { members_.Remove(offered_); }))},
          {ui::Button("btnClearAll", "<< 清空", [this] { Clear(); })},
          {ui::Button("btnAddOneStk", "單股加入", [this] { AddOne(); })},
          {ui::Button("btnRemoveOneStk", "單股移除", [this] { RemoveOne(); })},
          {ui::Button("btnAddBlank", "插入標題", [this] { AddTitle(); })},
          {ui::Button("sbMoveUP", "↑", [this] { Move(-1); })},
          {ui::Button("sbMoveDown", "↓", [this] { Move(1); })},
          {ui::Button("btnSort", "排序", change([this] { SortByText(members_.lines); }))}};
}

void TfrmDlgGroupSetup2::WireLists() {
  popup_ = ButtonMenu(*this, {{"btnRemove", "移除"},
                              {"btnAddAll", "全選"},
                              {"btnRemoveAll", "全不選"},
                              {"btnClearAll", "清空"},
                              {"btnAddOneStk"}});
  for (ui::ListBox* list : {&offered_list_, &member_list_}) {
    list->SetColumns(2);
    list->SetMulti(true);
    list->SetNaturalSize({ui::Scaled(340), ui::Scaled(420)});
    list->SetPopup(popup_.get());
  }
  offered_list_.SetChecks(true);
  offered_list_.OnCheck = [this](int item) { Tick(item); };
  offered_list_.OnAccept = [this](ui::ListBox& from) { return &from == &member_list_; };
  offered_list_.OnDrop = [this](ui::ListBox&, ui::Point) { RemoveSelected(); };
  member_list_.OnAccept = [](ui::ListBox&) { return true; };
  member_list_.OnDrop = [this](ui::ListBox& from, ui::Point at) { Drop(from, at); };
  member_list_.OnDblClick = [this] { RemoveSelected(); };
  member_list_.OnKeyDown = [this](int& key, unsigned) {
    if (key != ui::kDelete) return;
    key = ui::kNoKey;
    RemoveSelected();
  };
}

void TfrmDlgGroupSetup2::ShowCategory() {
  const ui::Control& combo = (*this)["cbxStkGrps"];
  const int product = combo.Value() - static_cast<int>(categories_.size());
  offered_ = MemberLines(product >= 0 ? KOVA().GetProductMembers(product)
                                      : KOVA().Groups().GetSystemGroupCodes(combo.Text(), categories_));
  offered_.erase(std::unique(offered_.begin(), offered_.end()), offered_.end());
  offered_list_.SetItems(TextsOf(offered_), 0);
  ShowMembers(member_list_.Value());
}

void TfrmDlgGroupSetup2::ShowMembers(int selected) {
  member_list_.SetItems(TextsOf(members_.lines), selected);
  (*this)["lblSelectedStkCount"].SetText(Format("%d檔", members_.Count()));
  (*this)["btnRemove"].SetEnabled(members_.Count() > 0);
  const TArrayOfString codes = members_.Codes();
  const std::unordered_set<std::string> present(codes.begin(), codes.end());
  for (int i = 0; i < std::ssize(offered_); ++i) offered_list_.SetChecked(i, present.contains(offered_[i].code));
}

void TfrmDlgGroupSetup2::Tick(int offered) {
  if (offered_list_.Checked(offered))
    members_.Add(offered_[offered]);
  else
    members_.Remove({offered_[offered]});
  ShowMembers(-1);
  if (offered_list_.Checked(offered)) member_list_.SetTop(members_.Count());
}

void TfrmDlgGroupSetup2::RemoveSelected() {
  int first = -1;
  for (int i = members_.Count() - 1; i >= 0; --i)
    if (member_list_.Selected(i)) members_.lines.erase(members_.lines.begin() + (first = i));
  ShowMembers(std::min(first, members_.Count() - 1));
}

void TfrmDlgGroupSetup2::Clear() {
  if (!ToDlgUtil::Confirm(this, "清除所有已選的股票?")) return;
  members_.lines.clear();
  ShowMembers(-1);
  offered_list_.SetValue(0);
  offered_list_.SetFocus();
}

void TfrmDlgGroupSetup2::AddOne() {
  std::string id;
  const int before = member_list_.Value();
  if (TfrmStkSelect::Execute(this, "", id) && members_.Add(MemberLines({id})[0], before))
    ShowMembers(before < 0 ? -1 : before + 1);
}

void TfrmDlgGroupSetup2::RemoveOne() {
  std::string id;
  if (!TfrmStkSelect::Execute(this, "", id)) return;
  if (members_.IndexOf(id) < 0) {
    ToDlgUtil::ShowNotice(this, "找不到" + id, ui::kYellow);
  } else if (ToDlgUtil::Confirm(this, "移除 " + id)) {
    members_.Remove({{id, {}}});
    ShowMembers(-1);
  }
}

void TfrmDlgGroupSetup2::AddTitle() {
  ui::Form prompt(this, "TfrmDlgInputNumber", "輸入標題",
                  {{ui::Label("lblTitle", "標題")}, {ui::Edit("Edit1").Width(280)}, OkCancelRow()});
  if (prompt.ShowModal() != ui::kOk) return;
  const int before = member_list_.Value();
  members_.AddTitle(prompt["Edit1"].Text(), before);
  ShowMembers(before < 0 ? -1 : before + 1);
}

void TfrmDlgGroupSetup2::Move(int step) {
  const int from = member_list_.Value(), to = from + step;
  if (from < 0 || to < 0 || to >= members_.Count()) return;
  std::swap(members_.lines[from], members_.lines[to]);
  ShowMembers(to);
}

void TfrmDlgGroupSetup2::Copy() {
  const ui::Control& combo = (*this)["cbStkGrpList"];
  if (combo.Value() < 0 || !ToDlgUtil::Confirm(this, "確定複製" + combo.Text() + "?")) return;
  members_.lines = MemberLines(KOVA().Groups().LoadGroupByID(copy_ids_[combo.Value()]));
  ShowMembers(-1);
}

void TfrmDlgGroupSetup2::Drop(ui::ListBox& from, ui::Point at) {
  if (&from == &member_list_) {
    const int under = member_list_.ItemAt(at), before = under < 0 ? members_.Count() - 1 : under;
    members_.MoveBefore(member_list_.Value(), before);
    return ShowMembers(before);
  }
  PickLines dragged;
  for (int i = 0; i < std::ssize(offered_); ++i)
    if (offered_list_.Selected(i)) dragged.push_back(offered_[i]);
  members_.Append(dragged);
  ShowMembers(-1);
}
