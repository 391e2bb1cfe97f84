// A child window as the owner of the dialogs for criteria and display fields.
#include "dialogs/criteria/TfrmDlgFCGroupSetup.h"
#include "dialogs/criteria/TfrmDlgSearchDisplayFieldSetup.h"
#include "screening/ToCriGrpMgr.h"
#include "screens/base/Screen.h"
#include "screens/base/Temporarily.h"

void TfrmBaseChild::OpenCriteriaSetup(CriteriaPage page) {
  KOVA().ReloadFCCodeTable();
  CriteriaChanges changes;
  {
    const Temporarily open(SetupDialogOpen, true);
    TfrmDlgFCGroupSetup dialog(
        this, TradeLineFormats(),
        page == CriteriaPage::Formulas ? TfrmDlgFCGroupSetup::kFormulas : TfrmDlgFCGroupSetup::kConditions);
    dialog.ShowModal();
    changes = dialog.Changes();
  }
  LoadQuoteListFields();
  TellCriteriaChanges(changes);
}

void TfrmBaseChild::TellCriteriaChanges(const CriteriaChanges& changes) {
  if (changes.group_deleted) PostMain({kReloadAll});
  if (changes.name_changed) SendMain({kRedraw});
  if (changes.cri_deleted) SendMain({kReloadDataNow});
  if (changes.cri_modified) PostMain({kReloadData});
}

void TfrmBaseChild::OpenDisplayFieldSetup() {
  ToCriGrp& group = KOVA().Criteria().GetActiveCriGrp();
  if (group.Id() == ToCriGrp::kAlertsId || group.Id() == ToCriGrp::kBlankId) return;  // the user has no group
  bool changed = false;
  {
    const Temporarily open(SetupDialogOpen, true);
    TfrmDlgSearchDisplayFieldSetup dialog(this, group.DispFields);
    if (dialog.ShowModal() != ui::kOk) return;
    group.DispFields.Assign(dialog.GetDispFields());
    changed = !dialog.ChangedSets().empty();
  }
  SaveCriteria(this);
  if (changed) KOVA().DeleteAllBufferFiles();  // with the stored results of the screens that show such fields
  if (!screen_) return;
  screen_->Handler->ReloadDisplayFields();
  if (changed) screen_->DoReloadMessage();
}
