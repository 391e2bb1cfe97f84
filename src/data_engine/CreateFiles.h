#pragma once
// The data-file service is made here and known elsewhere only by its interface.
#include "records/service/IFiles.h"

// It serves once IFiles::INIT_MAINPATH_2 has named the data root, and ends with the last reference to it or to an
// interface that it has handed out.
Ref<IFiles> CreateFiles();
