#include "foundation/Services.h"

#include "foundation/files/TGxlFileMgr.h"
#include "foundation/files/damaged_files.h"
#include "foundation/files/unsaved_files.h"
#include "foundation/market/OptionInfoList.h"
#include "foundation/market/TGxSTKPRC.h"

namespace {
bool created = false;
}

void CreateServices() {
  if (created) return;
  created = true;
  LoadOptionInfoList();
  TGxSTKPRC::Create();
}

void FreeServices() {
  if (!created) return;
  created = false;
  TGxlFileMgr::DeleteMarkedFiles();
  damaged_files::Forget();
  unsaved_files::Forget();
}
