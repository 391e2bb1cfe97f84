#pragma once
// The standing colours of panes, layouts and header cells.
#include "toolkit/Types.h"

constexpr ui::Color SchemeBackColor() { return ui::kBlack; }
constexpr ui::Color SchemePaneBorderColor() { return ui::kGreen; }
constexpr ui::Color SchemePriceColorA() { return ui::kFuchsia; }
constexpr ui::Color SchemePriceColorB() { return ui::kRed; }
constexpr ui::Color SchemeHeaderPlainColor() { return ui::kSilver; }  // no link column
constexpr ui::Color SchemeHeaderTextColor() { return ui::kSilver; }
constexpr ui::Color SchemeHeaderFrameColor() { return ui::kGray; }
constexpr ui::Color SchemeHeaderTextColorHot() { return ui::kBlack; }  // under the mouse, or current
constexpr ui::Color SchemeHeaderBackColorHot() { return ui::kButtonFace; }
constexpr ui::Color SchemeHeaderFrameColorHot() { return ui::kRed; }
