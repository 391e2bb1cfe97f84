#include "shell/home/TfrmChild01.h"

#include "shell/TfrmMain.h"
#include "shell/screen_factory.h"

TfrmChild01::TfrmChild01(TfrmMain& main, const TrChildForm* restore)
    : TfrmBaseChild(main, kHomeChild, restore), MainWindow(main) {}

TfrmFunc* TfrmChild01::CREATE_FUNC_FORM(int number) { return CreateScreen(*this, number); }
