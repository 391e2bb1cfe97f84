#pragma once
// An edit in which a code may be typed or a name. While its text begins with a digit, it takes the keys as they are: an
// input method would make characters of them.
#include "toolkit/Items.h"

namespace ui {

Item CodeEdit(std::string name, std::string text = {}, Action change = {});

}  // namespace ui
