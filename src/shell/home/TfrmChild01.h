#pragma once
// The window in which the user reaches every screen but those that edit data.
#include "screens/base/TfrmBaseChild.h"

class TfrmMain;

class TfrmChild01 : public TfrmBaseChild {
 public:
  TfrmChild01(TfrmMain& main, const TrChildForm* restore);
  TfrmFunc* CREATE_FUNC_FORM(int number) override;

  TfrmMain& MainWindow;
};
