// A screen's settings file, its set-up dialog, and reloading with what they say.
#include <algorithm>

#include "application/TolFuncInfo.h"
#include "application/TolStkGrpMgr.h"
#include "dialogs/TfrmDlgKova.h"
#include "foundation/files/unsaved_files.h"
#include "screens/base/Screen.h"

std::string TfrmFunc::GetParamFileName() const { return TrFuncParam::FileName(FuncType); }

void TfrmFunc::LoadParams() {
  ParamFile.LoadFromFile(GetParamFileName());
  if (const auto own = Child.ScreenSettings.find(FuncType); own != Child.ScreenSettings.end()) {
    ParamFile.Values = own->second;
    ParamFile.Dirty = true;
  }
  opened_for_ = {ParamFile.GetString("laStock", kWeightIndexId), ParamFile.GetString("laBroker")};
  SetStockId(std::string(Child.StkID().empty() ? opened_for_.first : Child.StkID()));
  Param.Load(ParamFile);
  Param.CalcDate = AsDateTime(KOVA().GetCachedSeries(0).front());

  const ToFuncInfo* const info = KOVA().Screens().Find(FuncType);
  const bool listed = info && info->HasDefaultSort();
  const int shown_mode = Param.DisplayMode;
  int usual = listed ? info->SortColumn() : -1;  // a column of the first mode; in the second it may stand elsewhere
  for (const std::size_t mode : {0, 1}) {
    Param.DisplayMode = static_cast<int>(mode);
    const TArrayOfInteger before = std::exchange(column_map_, InitColumnMap());
    if (usual >= 0 && usual < std::ssize(before))
      usual = static_cast<int>(std::ranges::find(column_map_, before[usual]) - column_map_.begin());
    const int column = ParamFile.GetInt(Format("SortField%d", mode), usual);
    sort_columns_[mode] = column >= 0 && column < std::ssize(column_map_) ? column : GetFixedColumnCount();
    Param.SortKey[mode] = MapColumn(sort_columns_[mode]);
    Param.Descending[mode] = ParamFile.GetBool(Format("dr%d", mode), !listed || info->SortDescending());
  }
  Param.DisplayMode = shown_mode;
  column_map_ = InitColumnMap();
  LastKey = ParamFile.GetString("LastKey");
  CFR_ItemIndex = ParamFile.GetInt("CFR_ItemIndex");

  // A window that comes back has its own list, whatever another one with this screen has saved.
  if (!Child.Screen() && !Child.Record.GroupID.empty()) ParamFile.SetString("FuncStkGroupID", Child.Record.GroupID);
  if (Child.Screen() || Child.Record.SavedGroupID.empty()) Child.Record.SavedGroupID = Child.UsedGroupID();
  ResetGroupId();
  Child.Record.GroupID = FuncStkGroupID;
  InitDefaultParams();
}

void TfrmFunc::ResetGroupId() { FuncStkGroupID = Child.Record.SavedGroupID; }

void TfrmFunc::SaveSettings() {
  SaveExtraParams();
  Param.Save(ParamFile);
  ParamFile.SetInt("SortField0", sort_columns_[0]);
  ParamFile.SetInt("SortField1", sort_columns_[1]);
  ParamFile.SetString("LastKey", LastKey);
  ParamFile.SetString("FuncStkGroupID", FuncStkGroupID);
  if (!ParamFile.SaveToFile()) unsaved_files::Report(ParamFile.FileName);
}

std::unique_ptr<TfrmDlgKova> TfrmFunc::CreateSetupDialog() { return nullptr; }

std::optional<TrFuncParam> TfrmFunc::ExecuteSetupDialog(const std::string& start, const std::string& end) {
  const auto dialog = CreateSetupDialog();
  if (!dialog) return Param;  // nothing was asked, so nothing was cancelled
  KOVA().RefreshIndexInfo();
  dialog->FuncParam = Param;
  if (!Param.DatesOffered) dialog->StartText = start, dialog->EndText = end;
  dialog->SetText(GetTitle());
  dialog->LoadValues();
  if (Child.WayToScreen() == TfrmBaseChild::Way::Restored)
    dialog->Accept();  // nobody has asked for it
  else if (dialog->ShowModal() != ui::kOk)
    return {};
  OnRecordSelected(dialog->FuncParam);
  return dialog->FuncParam;
}

void TfrmFunc::DoSetup(const std::string& start, const std::string& end) {
  if (busy_) return;
  const auto confirmed = ExecuteSetupDialog(start, end);
  if (!confirmed) return LeaveSetup();
  Param = *confirmed;
  Cancelled = false;
  DoReload();
}

void TfrmFunc::LeaveSetup() {
  if (Result) return;
  Cancelled = true;
  DoReload();
  Cancelled = !Result;
}

void TfrmFunc::DoRefresh() { DoReload(); }

void TfrmFunc::TakeGroupOfChild() { FuncStkGroupID = Child.UsedGroupID(); }

void TfrmFunc::DoReload(Reload how) {
  if (retired_ || busy_) return;
  if (how == Reload::Reset) CloseFuncData();
  TakeGroupOfChild();
  if (!Layout) return;
  OpenResultGuarded();
  const ToPict* const ticker = IsRealTimeScreen(FuncType) ? GetInfoPane() : nullptr;  // a paint would wipe its line
  for (int i = 0; i < Layout->GetPaneCount(); ++i)
    if (Layout->GetPane(i) != ticker) Layout->RefreshPanes({i});
}

void TfrmFunc::DoRecalc() {
  if (busy_) return;
  DeleteFuncDataFile();
  Cancelled = false;
  DoReload();
}

void TfrmFunc::DoReloadMessage() {
  KOVA().DeleteValueBuffers();
  DeleteFuncDataFile();
  DoReload(Reload::Reset);
}
