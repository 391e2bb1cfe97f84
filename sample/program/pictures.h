#pragma once
// The provider's pictures, drawn here: splashes, start pages, buttons and the sheets of the pickers. They need a
// ui::Application.
#include <string>

#include "sample/market/Market.h"

namespace sample {

void WritePictures(const Market& market, const std::string& folder);  // after WriteFolder

}  // namespace sample
