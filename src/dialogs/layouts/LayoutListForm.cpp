#include "dialogs/layouts/LayoutListForm.h"

#include <algorithm>

#include "dialogs/ToDlgUtil.h"
#include "dialogs/pickers/TfrmChartSelect.h"
#include "dialogs/simple/button_menu.h"
#include "foundation/files/Files.h"
#include "foundation/text/Text.h"

LayoutListForm::LayoutListForm(ui::Form* owner, Words words, LayoutList layouts, std::string_view current_key)
    : Form(owner, words.form, words.caption),
      layouts_(std::move(layouts)),
      list_(this, words.list),
      words_(std::move(words)),
      current_key_(current_key) {
  list_.SetFont({"細明體", ui::Scaled(20)});
  list_.SetNaturalSize({ui::Scaled(380), ui::Scaled(380)});
  list_.OnClick = [this] { ShowSelection(); };
  list_.OnMouseDown = [this](const ui::Mouse&) { ShowSelection(); };
  list_.OnDblClick = [this] { SetResult(ui::kOk); };
  list_.OnAccept = [this](ui::ListBox& from) { return &from == &list_; };
  list_.OnDrop = [this](ui::ListBox&, ui::Point at) { Move(list_.ItemAt(at) < 0 ? Count() - 1 : list_.ItemAt(at)); };
}

void LayoutListForm::BuildWith(const ui::Rows& more_buttons) {
  ui::Rows buttons{{ui::Button("SpeedButton1", "上移", [this] { Move(list_.Value() - 1); })},
                   {ui::Button("SpeedButton2", "下移", [this] { Move(list_.Value() + 1); })},
                   {ui::CheckBox("cbxRealOnly", "唯讀(鎖定) ", [this] { Lock(); })},
                   {ui::Button("bbNew", "新增", [this] { New(); })},
                   {ui::Button("bbModify", "命名", [this] { Rename(); })},
                   {ui::Button("bbDelete", "刪除", [this] { Delete(); })}};
  buttons.insert(buttons.end(), more_buttons.begin(), more_buttons.end());
  buttons.push_back({ui::Space()});  // else the last button would be centred below the wider check box
  Build({{list_, ui::Panel("pnlButtons", buttons)},
         {ui::Button("bbOK", "切換" + words_.noun, ui::kOk), ui::Button("bbCancel", "離開", ui::kCancel)}});
  ShowList(CurrentIndex());
}

void LayoutListForm::SetPopupOf(const std::vector<std::string>& buttons) {
  std::vector<ButtonItem> items;
  for (const std::string& button : buttons) items.push_back({button});
  popup_ = ButtonMenu(*this, items);
  list_.SetPopup(popup_.get());
}

LayoutChoice LayoutListForm::Run() {
  if (layouts_.Unreadable()) {
    ToDlgUtil::ShowNotice(dynamic_cast<ui::Form*>(Owner()), "無法讀取: " + layouts_.ListFile(), ui::kRed);
    return {};
  }
  const bool switching = ShowModal() == ui::kOk && Selected();
  if (!Files::Exists(layouts_.ListFile())) layouts_.Save();
  return {switching ? std::optional(*Selected()) : std::nullopt, current_deleted_, criteria_imported_,
          indicators_imported_};
}

std::optional<SavedLayout> LayoutListForm::AskNewEntry(ui::Canvas sheet, int columns) {
  TfrmChartSelect picker(this, std::move(sheet), {columns, columns, columns}, columns);
  if (picker.ShowModal() != ui::kOk || picker.GetSelectedIndex() < 0) return std::nullopt;
  std::string name = layouts_.FreeName();
  ToDlgUtil::ChangeName(this, words_.noun + "命名", " 輸入" + words_.noun + "名稱:", name);
  return SavedLayout{layouts_.NewNumber(), picker.GetSelectedIndex(),
                     layouts_.FreeName(Trim(name).empty() ? "" : CleanNewName(name))};
}

void LayoutListForm::Append(const SavedLayout& entry, int selected) {
  layouts_.entries.push_back(entry);
  Changed(selected);
}

const SavedLayout* LayoutListForm::Selected() const {
  return list_.Value() < 0 ? nullptr : &layouts_.entries[list_.Value()];
}

void LayoutListForm::ShowList(int selected) {
  TArrayOfString texts;
  for (const SavedLayout& entry : layouts_.entries) texts.push_back(layouts_.ListText(entry));
  list_.SetItems(texts, selected);
  ShowSelection();
}

void LayoutListForm::ShowSelection() {
  const bool locked = Selected() && Selected()->read_only;
  (*this)["cbxRealOnly"].SetValue(locked);
  (*this)["bbModify"].SetEnabled(!locked);
  (*this)["bbDelete"].SetEnabled(!locked);
}

void LayoutListForm::Changed(int selected) {
  ShowList(selected);
  if (!layouts_.Save()) ToDlgUtil::ReportFailedSave(this, layouts_.ListFile());
}

void LayoutListForm::Move(int to) {
  const int from = list_.Value();
  if (from < 0 || to < 0 || to >= Count() || to == from) return;
  const SavedLayout entry = *Selected();
  layouts_.entries.erase(layouts_.entries.begin() + from);
  layouts_.entries.insert(layouts_.entries.begin() + to, entry);
  Changed(to);
}

void LayoutListForm::Lock() {
  if (!Selected()) return ShowSelection();
  layouts_.entries[list_.Value()].read_only = (*this)["cbxRealOnly"].Value();
  Changed(list_.Value());
}

void LayoutListForm::Rename() {
  if (!Selected()) return;
  std::string name = Selected()->name;
  if (!ToDlgUtil::ChangeName(this, words_.noun + "命名", " 輸入新名稱", name) || Trim(name).empty()) return;
  name = CleanChangedName(name);
  if (name == Selected()->name) return;
  if (layouts_.HasName(name)) {
    ToDlgUtil::ShowNotice(this, "名稱已存在!", ui::kRed);
    return;
  }
  layouts_.entries[list_.Value()].name = name;
  Changed(list_.Value());
}

void LayoutListForm::Delete() {
  if (!Selected() || !ToDlgUtil::Confirm(this, words_.delete_question)) return;
  const int index = list_.Value();
  const bool current = index == CurrentIndex();
  if (!layouts_.Delete(index)) return ToDlgUtil::ReportFailedSave(this, layouts_.ListFile());
  if (!current) return ShowList(AfterDeletingAnother());
  current_deleted_ = true;
  if (layouts_.Screen()) layouts_.EnsureOne();
  ShowList(std::max(0, index - 1));
  SetResult(ui::kOk);
}
