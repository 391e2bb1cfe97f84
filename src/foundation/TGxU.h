#pragma once
// The general utilities, by topic.
#include "foundation/utility_compare.h"  // IWYU pragma: export
#include "foundation/utility_files.h"    // IWYU pragma: export
#include "foundation/utility_series.h"   // IWYU pragma: export
#include "foundation/utility_tables.h"   // IWYU pragma: export
#include "foundation/utility_text.h"     // IWYU pragma: export
