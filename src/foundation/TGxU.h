#pragma once
// The general utilities, by topic.
#include "foundation/utility_files.h"  // IWYU pragma: export
#include "foundation/utility_text.h"   // IWYU pragma: export
