#include "dialogs/simple/Keypad.h"

#include "foundation/text/Text.h"
#include "toolkit/Form.h"

namespace {

constexpr std::string_view kMinus = "-", kPoint = ".", kBack = "←", kClear = "x";

}  // namespace

Keypad::Keypad(ui::Form& form, Kind kind, std::string edit) : StringGrid(&form, "g0"), edit_(std::move(edit)) {
  const bool number = kind == Kind::Number;
  const auto keys = Split(number ? "1,2,3,4,5,6,7,8,9,0,-,.,←,x" : "1,2,3,4,5,6,7,8,9,0,←,x", ",");
  const int columns = number ? 14 : 3, rows = number ? 1 : 4, side = ui::Scaled(number ? 28 : 38);
  SetSize(columns, rows);
  SetFixed(0, 0);
  SetWidths(std::vector<int>(columns, 0));
  SetNaturalSize({columns * (side + 1) + 2, rows * (side + 1) + 2});
  for (int i = 0; i < columns * rows; ++i) Set(i % columns, i / columns, keys[i]);

  OnLook = [this](ui::Cell cell, ui::CellLook& look) {
    const bool selected = Focused() && cell == Current();
    const std::string& key = At(cell.column, cell.row);
    look.back = selected ? ui::kBlack : ui::kWhite;
    look.font = {"Tahoma", ui::Scaled(26), selected ? ui::kWhite : ui::kBlack};
    look.h_align = 2;
    look.hint = key == kMinus ? "負號" : key == kBack ? "倒退" : key == kClear ? "清空" : "";
  };
  OnResize = [this, rows] { SetRowHeight((ClientRect().Height() - 2) / rows - 1); };
  OnEnter = [this] { Invalidate(); };
  OnExit = [this] { Select({}); };
  OnMouseDown = [this](const ui::Mouse& m) { Press(CellAt({m.x, m.y})); };
  OnKeyDown = [this](int& key, unsigned) {
    if (key != ui::kSpace) return;
    key = ui::kNoKey;
    Press(Current());
  };
}

std::string Keypad::AfterKey(std::string text, std::string_view key) {
  text = Trim(text);
  if (key == kClear) return {};
  if (key == kMinus) return text.empty() ? std::string(kMinus) : text;
  if (key == kPoint && (text.empty() || text.find(kPoint) != std::string::npos)) return text;
  if (key != kBack) return text.append(key);
  std::size_t last = 0;
  for (std::size_t i = 0; i < text.size(); NextCharacter(text, i)) last = i;
  return Trim(text.substr(0, last));
}

void Keypad::Press(ui::Cell cell) {
  if (cell.column < 0 || cell.row < 0) return;
  ui::Control& edit = (*ParentForm())[edit_];
  edit.SetFocus();
  edit.SetText(AfterKey(edit.Text(), At(cell.column, cell.row)));
}
