#include "dialogs/pickers/TfrmChartSelect.h"

#include <algorithm>

#include "chart/renderers/draw_primitives.h"
#include "dialogs/help.h"
#include "dialogs/pickers/picture_sheets.h"

TfrmChartSelect::TfrmChartSelect(ui::Form* owner, ui::Canvas sheet, TArrayOfInteger counts, int columns)
    : Form(owner, "TfrmChartSelect", "設定"),
      sheet_(std::move(sheet)),
      columns_(std::max(1, columns)),
      rows_(std::max(1, static_cast<int>(counts.size()))) {
  for (int row = 0; row < std::ssize(counts); ++row)
    for (int column = 0; column < std::min(counts[row], columns_); ++column) cells_.push_back({column, row});
  face_.SetNaturalSize({ui::Scaled(kSheetSize.width), ui::Scaled(kSheetSize.height)});
  Build({{face_},
         {ui::Button("bbOK", "確定", ui::kOk), ui::Button("bbCancel", "取消", ui::kCancel),
          ui::Button("bbReplace", "更換"), ui::Button("bbRename", "命名"), ui::Button("bbDelete", "刪除"),
          ui::Button("bbResetToDefault", "恢復預設"),
          ui::Button("bbHelp010602", "說明", [this] { ToAsgUtils::ShowHelp(this, "KLIKE_SEL"); })}});
  for (const char* button : {"bbReplace", "bbRename", "bbDelete", "bbResetToDefault", "bbHelp010602"})
    (*this)[button].SetVisible(false);
  face_.OnPaint = [this] { Draw(); };
  face_.OnMouseDown = face_.OnMouseMove = [this](const ui::Mouse& m) { Press(m); };
  face_.OnDblClick = [this] {
    if (hit_) SetResult(ui::kOk);
  };
  OnKeyDown = [this](int& key, unsigned) { Step(key); };
  SetSelectedIndex(0);
}

void TfrmChartSelect::SetSelectedIndex(int index) {
  const int selected = index >= 0 && index < std::ssize(cells_) ? index : -1;
  if (std::exchange(selected_, selected) != selected) face_.Invalidate();
}

ui::Rect TfrmChartSelect::CellRect(int index) const { return Place(cells_.at(index).x, cells_.at(index).y); }

void TfrmChartSelect::ShowPatterns(int screen, const PatternCommands& commands) {
  const auto offer = [&](const char* button, const std::function<void()>& command) {
    (*this)[button].SetVisible(command != nullptr);
    (*this)[button].OnClick = [this, screen, command] {
      command();
      sheet_ = DrawPatternSheet(screen);
      face_.Invalidate();
    };
  };
  offer("bbReplace", commands.replace);
  offer("bbRename", commands.rename);
  offer("bbDelete", commands.remove);
  offer("bbResetToDefault", commands.reset);
  (*this)["bbHelp010602"].SetVisible(true);
  sheet_ = DrawPatternSheet(screen);
  face_.Invalidate();
}

ui::Rect TfrmChartSelect::Place(int column, int row) const {
  const ui::Rect all = face_.ClientRect();
  return {all.right * column / columns_, all.bottom * row / rows_, all.right * (column + 1) / columns_,
          all.bottom * (row + 1) / rows_};
}

void TfrmChartSelect::Draw() {
  ui::Canvas& canvas = face_.canvas;
  canvas.brush = {ui::kWhite};
  canvas.FillRect(face_.ClientRect());
  if (sheet_.Width() > 0) canvas.Draw(face_.ClientRect(), sheet_);
  canvas.brush.style = ui::BrushStyle::Clear;
  canvas.pen = {ui::kSilver};
  for (int i = 0; i < rows_ * columns_; ++i)
    canvas.Rectangle(TGxDRAW::InflateRectCopy(Place(i % columns_, i / columns_), -5, -5));
  if (selected_ < 0) return;
  canvas.pen = {ui::kAqua, 2, ui::PenStyle::Solid, ui::Mode::Xor};  // seen on any picture
  canvas.Rectangle(TGxDRAW::InflateRectCopy(CellRect(selected_), -1, -1));
}

void TfrmChartSelect::Press(const ui::Mouse& m) {
  if (!((m.shift | m.button) & ui::kLeftButton)) return;
  const auto found = std::ranges::find_if(cells_, [&](ui::Point cell) {
    return Place(cell.x, cell.y).Contains({m.x, m.y});
  });
  hit_ = found != cells_.end();
  if (hit_) SetSelectedIndex(static_cast<int>(found - cells_.begin()));
}

void TfrmChartSelect::Step(int& key) {
  if (key < ui::kLeft || key > ui::kDown || cells_.empty()) return;
  int to = std::max(selected_, 0);
  if (key == ui::kLeft || key == ui::kRight) {
    to = std::clamp(selected_ + (key == ui::kLeft ? -1 : 1), 0, static_cast<int>(cells_.size()) - 1);
  } else {  // the same column, or the last one of a shorter row
    const ui::Point wanted{cells_[to].x, cells_[to].y + (key == ui::kUp ? -1 : 1)};
    for (int i = 0; i < std::ssize(cells_); ++i)
      if (cells_[i].y == wanted.y && cells_[i].x <= wanted.x) to = i;
  }
  SetSelectedIndex(to);
  key = ui::kNoKey;
}
