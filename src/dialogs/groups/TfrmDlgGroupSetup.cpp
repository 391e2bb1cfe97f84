// The manager of the user's watch lists.
#include <set>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/file_questions.h"
#include "dialogs/groups/TfrmDlgGroupSetup2.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/Text.h"
#include "foundation/text/first_free.h"
#include "foundation/text/utility_text.h"

namespace {

constexpr const char* kListFile = "GROUPLIST.TXT";

class TfrmDlgGroupSetup : public ui::Form {
 public:
  TfrmDlgGroupSetup(ui::Form* owner, const std::string& current_id);

  std::string active;  // the group in use: the given one, until another is taken
  std::set<std::string> saved, deleted;

 private:
  int Selected() const { return list_.Value(); }
  std::string EntryText(int index) const;
  void ShowGroups(int selected);
  void ShowActive() { (*this)["lblSelectedGroup"].SetText(list_.Text()); }
  bool MayChange(const std::string& verb);
  void SelectActive();
  bool Create();
  void New();
  void Edit();
  void Rename();
  void Delete();
  void Export();
  void Import();

  TolStkGrpMgr& groups_ = KOVA().Groups();
  ui::ListBox list_{this, "lbxStkGrp"};
};

TfrmDlgGroupSetup::TfrmDlgGroupSetup(ui::Form* owner, const std::string& current_id)
    : Form(owner, "TfrmDlgGroupSetup", "設定股票群組"), active(current_id) {
  list_.SetFont({"細明體", ui::Scaled(20)});
  list_.SetNaturalSize({ui::Scaled(340), ui::Scaled(360)});
  Build({{ui::Label("", "目前群組:"), ui::Label("lblSelectedGroup").Width(300).Color(ui::kBlue)},
         {list_, ui::Panel("pnlButtons", {{ui::Button("bbSelectActive", "選取", [this] { SelectActive(); })},
                                          {ui::Button("bbNew", "新增", [this] { New(); })},
                                          {ui::Button("bbEdit", "編輯", [this] { Edit(); })},
                                          {ui::Button("bbRename", "命名", [this] { Rename(); })},
                                          {ui::Button("bbDelete", "刪除", [this] { Delete(); })},
                                          {ui::Button("bbExport", "匯出", [this] { Export(); })},
                                          {ui::Button("bbImport", "匯入", [this] { Import(); })}})},
         {ui::Button("bbClose", "確定", ui::kOk, [this] { SelectActive(); }),
          ui::Button("BitBtn1", "離開", ui::kCancel)}});
  list_.OnDblClick = [this] { (*this)["bbClose"].Click(); };
  ShowGroups(std::max(0, groups_.FindGroupIndex(current_id)));
  ShowActive();
}

std::string TfrmDlgGroupSetup::EntryText(int index) const {
  return Format("%s(%d檔)", groups_.GetGroupName(index), groups_.LoadGroup(index).size());
}

void TfrmDlgGroupSetup::ShowGroups(int selected) {
  TArrayOfString texts;
  for (int i = 0; i < groups_.GetCount(); ++i) texts.push_back(EntryText(i));
  list_.SetItems(texts, selected);
  if (selected == 0) ShowActive();
}

bool TfrmDlgGroupSetup::MayChange(const std::string& verb) {
  if (groups_.GetGroupID(Selected()) != TolStkGrpMgr::kAllStocks) return Selected() >= 0;
  ToDlgUtil::ShowNotice(this, "無法" + verb + "預設群組", ui::kRed);
  return false;
}

void TfrmDlgGroupSetup::SelectActive() {
  if (Selected() < 0) return;
  groups_.MoveGroupIndexToTop(Selected());
  active = groups_.GetGroupID(0);
  ShowGroups(0);
}

bool TfrmDlgGroupSetup::Create() {
  const StringList before = groups_.GroupList();
  std::set<std::string> names;
  for (int i = 0; i < groups_.GetCount(); ++i) names.insert(groups_.GetGroupName(i));
  const std::string name = FirstFreeName("自選", 1, [&](const std::string& text) { return names.contains(text); });
  const int index = groups_.GroupList().Add(groups_.FreeGroupID() + '=' + name);
  if (!groups_.SaveGroupList()) {
    groups_.GroupList() = before;
    ToDlgUtil::ReportFailedSave(this, kListFile);
    return false;
  }
  ShowGroups(index);
  return true;
}

void TfrmDlgGroupSetup::New() {
  if (!Create()) return;
  Edit();
  Rename();
}

void TfrmDlgGroupSetup::Edit() {
  if (!MayChange("編輯")) return;
  const int index = Selected();
  const TArrayOfString before = groups_.LoadGroup(index);
  TfrmDlgGroupSetup2 editor(this, list_.Text(), before, groups_.GetGroupID(index));
  if (editor.ShowModal() != ui::kOk || editor.GetMembers() == before || !ToDlgUtil::Confirm(this, "儲存新的設定值?"))
    return;
  if (groups_.SaveGroup(index, editor.GetMembers()))
    saved.insert(groups_.GetGroupID(index));
  else
    ToDlgUtil::ReportFailedSave(this, groups_.GetGroupFileName(index));
  ShowGroups(index);
}

void TfrmDlgGroupSetup::Rename() {
  if (!MayChange("命名")) return;
  std::string name = groups_.GetGroupName(Selected());
  if (!ToDlgUtil::ChangeName(this, "群組命名", " 輸入群組名稱", name) || Trim(name).empty()) return;
  groups_.GroupList().Set(Selected(), groups_.GetGroupID(Selected()) + '=' + name);
  ShowGroups(Selected());
}

void TfrmDlgGroupSetup::Delete() {
  if (!MayChange("刪除") || !ToDlgUtil::Confirm(this, "刪除自訂群組?\r\n" + list_.Text())) return;
  const std::string id = groups_.GetGroupID(Selected());
  if (!groups_.DeleteGroup(Selected())) return ToDlgUtil::ReportFailedSave(this, kListFile);
  deleted.insert(id);
  ShowGroups(0);
}

void TfrmDlgGroupSetup::Export() {
  if (Selected() < 0) return;
  const std::string name = TGxU::ReplaceSetChars(groups_.GetGroupName(Selected()), "\\/:*?\"<>|");
  const auto file = AskFile(this, {true, ExportFolder(), name + ".TXT", FilterOf(".TXT")});
  if (!file) return;
  const StringList lines = ToList(groups_.LoadGroup(Selected()));
  ToDlgUtil::ReportSaved(this, TGxlFileMgr::SaveToFile(lines, *file), "版面匯出: ", *file);
}

void TfrmDlgGroupSetup::Import() {
  const auto file = AskFile(this, {false, ExportFolder(), "", FilterOf(".TXT")});
  if (!file) return;
  const int before = Selected();
  Bytes members;
  if (!TGxlFileMgr::LoadFromFile(members, *file) || !Create()) return;
  const std::string target = groups_.GetGroupFileName(Selected());
  if (!TGxlFileMgr::SaveToFile(members, target)) {
    groups_.GroupList().Delete(Selected());
    groups_.SaveGroupList();
    ShowGroups(before);
    return ToDlgUtil::ReportFailedSave(this, target);
  }
  ShowGroups(Selected());
  Rename();
}

std::string CommaText(const std::set<std::string>& ids) { return Join(TArrayOfString(ids.begin(), ids.end()), ","); }

}  // namespace

ToDlgUtil::GroupChanges ToDlgUtil::GroupSetup(ui::Form* owner, const std::string& current_id,
                                              const std::string& current_name) {
  TolStkGrpMgr& groups = KOVA().Groups();
  TfrmDlgGroupSetup dialog(owner, current_id);
  GroupChanges changes;
  dialog.ShowModal();
  if (const int index = groups.FindGroupIndex(dialog.active); index >= 0) {
    changes.id = groups.GetGroupID(index);
    changes.name = groups.GetGroupName(index);
    changes.id_changed = changes.id != current_id;
    changes.name_changed = changes.name != current_name;
  }
  changes.saved_ids = CommaText(dialog.saved);
  changes.deleted_ids = CommaText(dialog.deleted);
  if (!groups.SaveGroupList()) ReportFailedSave(owner, kListFile);
  return changes;
}
