#pragma once
// The picker of chart types, in which they are also renamed. A new name stays when the picker is cancelled.
#include <string>

#include "toolkit/Form.h"

namespace TfrmChartTypeSelect {

enum class Mode { Lines, MainCharts };
bool Execute(ui::Form* owner, Mode mode, int& chart_type);
std::string NameOf(Mode mode, int chart_type);  // "": it is none of that mode

}  // namespace TfrmChartTypeSelect
