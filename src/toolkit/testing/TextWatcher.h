#pragma once
// Lets a test read what the panes say: it hears of every text that a canvas draws.
#include <functional>
#include <string_view>

namespace ui {

class Canvas;
inline std::function<void(const Canvas&, std::string_view)> TextWatcher;

}  // namespace ui
