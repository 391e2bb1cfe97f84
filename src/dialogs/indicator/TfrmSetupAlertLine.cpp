#include "dialogs/indicator/TfrmSetupAlertLine.h"

#include <algorithm>

#include "dialogs/simple/questions.h"
#include "foundation/text/Text.h"
#include "indicators/catalogue/ToParamMgr.h"
#include "toolkit/Desktop.h"
#include "toolkit/ListBox.h"
#include "toolkit/StringGrid.h"

namespace {

constexpr int kPenStyles = 5, kWidest = 100;
enum Column { kNumber, kValue, kWidth, kColor, kStyle, kColumns };

void DrawSample(ui::Canvas& canvas, const ui::Rect& cell, ui::Color color, int style, int width) {
  canvas.pen = {color, 1, static_cast<ui::PenStyle>(style)};
  canvas.brush = {color, ui::BrushStyle::Clear};
  width = std::min(width, cell.Height() - 2);
  for (int i = 0, y = cell.top + (cell.Height() - width) / 2; i < width; ++i, ++y)
    canvas.Line(cell.left + cell.Width() / 8, y, cell.right - cell.Width() / 8, y);
}

void SelectPenStyle(ui::Form* owner, std::uint8_t& style) {
  ui::Form form(owner, "TfrmPenStyleSelect", "選擇畫線型態");
  ui::ListBox list(&form, "asgLineStyles");
  list.SetItemHeight(ui::Scaled(24));
  list.SetNaturalSize({ui::Scaled(200), kPenStyles * ui::Scaled(24) + 2});
  list.SetItems(TArrayOfString(kPenStyles), style);
  list.OnLook = [](int item, ui::CellLook& look) {
    look.draw = [item, color = look.font.color](ui::Canvas& canvas, const ui::Rect& cell) {
      DrawSample(canvas, cell, color, item, 1);
    };
  };
  list.OnMouseUp = [&](const ui::Mouse& m) {
    if (list.ItemAt({m.x, m.y}) >= 0) form.SetResult(ui::kOk);
  };
  form.OnKeyDown = [&](int& key, unsigned) {
    if (key == ui::kEnter || key == ui::kEscape)
      form.SetResult(std::exchange(key, ui::kNoKey) == ui::kEnter ? ui::kOk : ui::kCancel);
  };
  form.Build({{list}});
  if (form.ShowModal() == ui::kOk && list.Value() >= 0) style = static_cast<std::uint8_t>(list.Value());
}

class TfrmSetupAlertLine : public ui::Form {
 public:
  TfrmSetupAlertLine(ui::Form* owner, const TrDispInfo& given)
      : Form(owner, "TfrmSetupAlertLine", "設定警戒線"), record(given) {
    ToParamMgr::Limit(record);
    const int count = record.AlertLineCount, row_height = ui::Scaled(24);
    grid_.SetSize(kColumns, count + 1);
    grid_.SetFixed(1, 1);
    grid_.SetRowHeight(row_height);
    grid_.SetWidths({ui::Scaled(28), 0, 0, 0, 0});
    grid_.SetNaturalSize({ui::Scaled(420), (row_height + 1) * (count + 1) + 2});
    grid_.SetRowTexts(0, {"", "警戒值", "粗細", "畫線顏色", "畫線型態"});
    for (int row = 1; row <= count; ++row)
      grid_.SetRowTexts(
          row, {std::to_string(row), Format("%.2f", float{LineOf(row).Value}), std::to_string(LineOf(row).Width)});
    grid_.Select({kValue, 1});
    grid_.OnLook = [this](ui::Cell cell, ui::CellLook& look) { Look(cell, look); };
    grid_.OnEdit = [](ui::Cell cell) {
      return ui::CellEditor{cell.column == kValue   ? ui::CellEditor::Number
                            : cell.column == kWidth ? ui::CellEditor::Integer
                                                    : ui::CellEditor::None,
                            {}};
    };
    grid_.OnEdited = [this](ui::Cell cell, std::string& text) { Edited(cell, text); };
    grid_.OnCellClick = [this](ui::Cell cell) { Choose(cell); };
    grid_.OnKeyDown = [this](int& key, unsigned) {
      if (key == ui::kSpace) key = ui::kNoKey, Choose(grid_.Current());
    };
    ui::Row buttons = OkCancelRow();
    buttons.push_back(ui::Button("bbDefault", "預設值", ui::kCancel));
    Build({{grid_}, std::move(buttons)});
    grid_.SetVisible(count > 0);
  }

  TrDispInfo record;

 private:
  TrAlertLine& LineOf(int row) { return record.AlertLines[row - 1]; }

  void Look(ui::Cell cell, ui::CellLook& look) {
    look.h_align = cell.column == kNumber ? 2 : 1;
    if (cell.row < 1 || cell.column < kColor) return;
    look.back = ui::kBlack;  // as in the chart
    look.draw = [line = LineOf(cell.row), cell](ui::Canvas& canvas, const ui::Rect& r) {
      if (cell.column == kStyle) return DrawSample(canvas, r, line.Color, line.Style, line.Width);
      canvas.brush = {line.Color};
      canvas.FillRect({r.left + 1, r.top + 1, r.right - 1, r.bottom - 1});
    };
  }

  // Only what is typed changes: a value with more decimals than are shown stays as it is.
  void Edited(ui::Cell cell, std::string& text) {
    TrAlertLine& line = LineOf(cell.row);
    if (cell.column == kValue) {
      const auto typed = ParseFloat(Replace(text, ",", ""));
      if (typed) line.Value = static_cast<float>(std::clamp(*typed, -1e30, 1e30));
      text = Format("%.2f", float{line.Value});
    } else {
      line.Width = std::clamp(ParseInt(text, 0), 0, kWidest);
      text = std::to_string(line.Width);
    }
  }

  void Choose(ui::Cell cell) {
    if (cell.row < 1) return;
    TrAlertLine& line = LineOf(cell.row);
    if (ui::Color color = line.Color; cell.column == kColor && ui::desktop.AskColor(this, color)) line.Color = color;
    if (cell.column == kStyle) SelectPenStyle(this, line.Style);
    grid_.Invalidate();
  }

  ui::StringGrid grid_{this, "asgLineSetup"};
};

}  // namespace

bool ExecuteSetupAlertLine(ui::Form* owner, TrDispInfo& record) {
  TfrmSetupAlertLine dialog(owner, record);
  if (dialog.ShowModal() != ui::kOk) return false;
  std::ranges::copy(dialog.record.AlertLines, record.AlertLines);
  return true;
}
