// The criteria manager's commands for groups. Those that need a selected group are only run with one.
#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/TfrmDlgFCGroupSetup.h"
#include "dialogs/file_questions.h"
#include "foundation/TGxU.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/Text.h"
#include "foundation/text/first_free.h"
#include "screening/ToCriGrpMgr.h"

namespace {

constexpr char kTextFiles[] = "TXT|*.TXT";

}  // namespace

void TfrmDlgFCGroupSetup::NewGroup() { FillGroupList(&KOVA().Criteria().NewCriGrp()); }

void TfrmDlgFCGroupSetup::DeleteGroup() {
  if (!ToDlgUtil::Confirm(this, "確定刪除？\r\n" + SelectedGroup()->Name())) return;
  KOVA().Criteria().DeleteCriGrp(SelectedGroup()->Id());
  changes_.group_deleted = true;
  FillGroupList(nullptr);
  SaveCriteria(this);
}

void TfrmDlgFCGroupSetup::RenameGroup() {
  ToCriGrp* group = SelectedGroup();
  std::string name = group->Name();
  if (!ToDlgUtil::ChangeName(this, "群組命名", " 輸入群組名稱", name) || !TGxU::CheckNameChars(name)) return;
  for (const ToCriGrp* other : KOVA().Criteria().GetGroupsByPosition())
    if (other != group && other->Name() == Trim(RecordName(name)))
      return void(ToDlgUtil::ShowNotice(this, "命名失敗:名稱重複", ui::kRed));
  group->SetName(name);
  groups_.Set(0, groups_.Current().row, group->Name());
}

void TfrmDlgFCGroupSetup::CopyGroup() {
  KOVA().Criteria().CopyCriGrp(*SelectedGroup());
  FillGroupList(SelectedGroup());
  SaveCriteria(this);
}

void TfrmDlgFCGroupSetup::MoveGroup(int step) {
  ToCriGrp *group = SelectedGroup(), *neighbour = groups_.Object<ToCriGrp>(0, groups_.Current().row + step);
  if (!group || !neighbour) return;
  std::swap(group->OrderNo, neighbour->OrderNo);
  FillGroupList(group);
}

void TfrmDlgFCGroupSetup::ExportGroup() {
  const ToCriGrp& group = *SelectedGroup();
  // An imported name may hold anything, also what would lead out of the folder.
  const std::string folder = ExportFolder(), stem = TGxU::ReplaceSetChars(group.Name(), " ,/;?|\\:*\"<>");
  const auto taken = [&](const std::string& name) { return Files::Exists(Files::Combine(folder, name)); };
  const auto file = AskFile(this, {true, folder, FreeName(stem, 0, taken, ".TXT"), kTextFiles});
  if (!file) return;
  if (TGxlFileMgr::SaveToFile(KOVA().Criteria().ExportGroupText(group, group.Name()), *file))
    ToDlgUtil::ShowNotice(this, "匯出完成...");
  else
    ToDlgUtil::ReportFailedSave(this, *file);
}

void TfrmDlgFCGroupSetup::ImportGroup() {
  const auto file = AskFile(this, {false, ExportFolder(), "", kTextFiles});
  if (!file) return;
  StringList lines;
  TGxU::LoadLines(lines, *file);
  const ToCriGrp* group = KOVA().Criteria().ImportGroupText(
      lines, [this](const std::string& name) { return ToDlgUtil::ConfirmOverwrite(this, "條件公式:" + name); });
  changes_.cri_modified |= group != nullptr;
  FillGroupList(group);  // also after a failure, which may have read a group's criteria anew
  ToDlgUtil::ShowNotice(this, group ? "匯入完成。" : "無法建立新的公式條件群組");
}
