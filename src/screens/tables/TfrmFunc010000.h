#pragma once
// The home page: a picture, the provider's buttons, and the user's quick codes as a list to click.
#include "screens/base/TfrmFunc.h"

namespace ui {
class ListBox;
}

class TfrmFunc010000 : public TfrmFunc {
 public:
  using TfrmFunc::TfrmFunc;
  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void AfterCreate() override;
  void DoRefreshMessage() override { InitStockFromList(); }
  TGxCIS::Set GetDisabledPopupTags() override { return TGxCIS::SetOf({kPopupBack, kPopupSetup}); }

  void LayoutShortcutList();

 private:
  void LoadShortcuts();
  void FillShortcutList();
  bool IsOffered(int item);  // the first one edits the list; the others stand for a line each
  void OnShortcutSelect();
  void EditShortcuts();
  void UpdateOtherWindows();

  TArrayOfString shortcuts_;  // code=screen
  bool shortcuts_unreadable_ = false;
  ui::ListBox* list_ = nullptr;
};
