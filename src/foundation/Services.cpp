#include "foundation/Services.h"

#include "foundation/OptionInfoList.h"
#include "foundation/TGxSTKPRC.h"
#include "foundation/TGxlFileMgr.h"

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
}
