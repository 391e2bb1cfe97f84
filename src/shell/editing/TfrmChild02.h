#pragma once
// The window in which stored records are looked at and edited, and the data folder is maintained.
#include "screens/base/TfrmBaseChild.h"
#include "toolkit/MenuItem.h"

class TfrmFunc0201;
class TfrmMain;

class TfrmChild02 : public TfrmBaseChild {
 public:
  TfrmChild02(TfrmMain& main, const TrChildForm* restore);
  TfrmFunc* CREATE_FUNC_FORM(int number) override;

  ui::MenuItem Menu, Popup;

 protected:
  void KeyDown(int& key, unsigned shift) override;

 private:
  void AddRecordMenu();
  void AddListingMenu();
  void AddSettingsMenu();
  void BuildPopup();
  TfrmFunc0201* PriceScreen() const;  // null: another is shown

  TfrmMain& main_;
};
