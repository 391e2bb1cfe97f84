#pragma once
// The general utilities, by topic.
#include "foundation/files/numbered_files.h"    // IWYU pragma: export
#include "foundation/files/utility_files.h"     // IWYU pragma: export
#include "foundation/market/indicator_ids.h"    // IWYU pragma: export
#include "foundation/text/utility_text.h"       // IWYU pragma: export
#include "foundation/time/period_names.h"       // IWYU pragma: export
#include "foundation/values/utility_compare.h"  // IWYU pragma: export
#include "foundation/values/utility_series.h"   // IWYU pragma: export
