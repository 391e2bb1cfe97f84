#pragma once
#include <functional>
#include <string>

#include "toolkit/Canvas.h"

namespace ui {
class Form;
}

// For windows that only show something: any key closes it, and so does a press on it or on a control that it has now.
void CloseOnTouch(ui::Form& form);

inline constexpr ui::Color kPopupBack = 0x160A0A;
// Shows a picture of that size in such a window, modally.
void ShowPopup(ui::Form* owner, const std::string& name, const std::string& caption, ui::Size size,
               const std::function<void(ui::Canvas&)>& draw);
