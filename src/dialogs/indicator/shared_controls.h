#pragma once
// What the indicator dialogs have in common.
#include <optional>
#include <string>

#include "chart/ChartStyle.h"
#include "toolkit/Form.h"

ui::Item ColorLabel(std::string name, ui::Action click);  // shows its colour as its ground
void ShowColor(ui::Control& label, ui::Color color);
bool ChooseColor(ui::Control& label);  // false: it stays
ui::Item ShortButton(std::string name, std::string text, ui::Action click);

// One value of the formula language, with the group whose criteria it refers to. None: cancelled, or there is no group.
enum class PickedFor { Line, Place };
std::optional<ChartStyle::Formula> PickFormula(ui::Form* owner, PickedFor purpose);

void TellUnlessSaved(ui::Form* owner, bool saved, const std::string& what);
