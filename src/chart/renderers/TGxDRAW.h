#pragma once
// The drawing service, by topic. Everything draws on the canvas or pane that it is given.
#include "chart/renderers/draw_marks.h"       // IWYU pragma: export
#include "chart/renderers/draw_primitives.h"  // IWYU pragma: export
#include "chart/renderers/draw_series.h"      // IWYU pragma: export
#include "chart/renderers/draw_text.h"        // IWYU pragma: export
