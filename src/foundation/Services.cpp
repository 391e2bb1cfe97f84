#include "foundation/Services.h"

#include "foundation/files/TGxlFileMgr.h"
#include "foundation/files/damaged_files.h"
#include "foundation/files/unsaved_files.h"
#include "foundation/market/OptionInfoList.h"
#include "foundation/market/TGxSTKPRC.h"
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {

bool created = false;

// A search of the market needs the same few megabytes for one security after the other. By its defaults the allocator
// would give them back each time, and have the system clear new ones.
void KeepFreedMemory() {
#ifdef __GLIBC__
  mallopt(M_TRIM_THRESHOLD, 64 << 20);
  mallopt(M_MMAP_THRESHOLD, 16 << 20);
#endif
}

}  // namespace

void CreateServices() {
  if (created) return;
  created = true;
  KeepFreedMemory();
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
