#include "screens/realtime/boards/TfrmDlg011111.h"

#include <algorithm>

#include "dialogs/simple/questions.h"

namespace {

constexpr int kColumns = 4, kSlotRows = 2, kTypeRows = kSortTypeCount / kColumns;

ui::Cell CellOfType(int type) { return {type / kTypeRows, type % kTypeRows}; }

void FitCells(ui::StringGrid& grid) {
  constexpr int kFrame = 2, kCharacters = 6;
  const int rows = grid.RowCount(), width = (grid.ClientRect().Width() - kFrame) / kColumns;
  const int room = grid.ClientRect().Height() - kFrame - (rows - 1);  // a line parts each two rows
  const int height = std::max(3, room / rows);
  grid.SetRowHeight(height);
  grid.SetRowHeight(rows - 1, std::max(height, room - height * (rows - 1)));
  ui::Font font = grid.GetFont();
  font.height = std::max(1, std::min(width / kCharacters, height - 2));
  grid.SetFont(font);
  grid.SetTop(0);
}

void Prepare(ui::StringGrid& grid, int rows) {
  grid.SetSize(kColumns, rows);
  grid.SetFixed(0, 0);
  grid.SetWidths(std::vector<int>(kColumns, 0));
  grid.SetNaturalSize({ui::Scaled(480), rows * ui::Scaled(30)});
  grid.OnLook = [&grid](ui::Cell cell, ui::CellLook& look) {
    look.h_align = 2;
    if (cell != grid.Current()) look.back = grid.BackColor();  // not the whole row is chosen
  };
  grid.OnResize = [&grid] { FitCells(grid); };
}

}  // namespace

TfrmDlg011111::TfrmDlg011111(ui::Form* owner, const SortTypes& types, int slot)
    : Form(owner, "TfrmDlg011111", "設定即時熱門排行"), Types(types) {
  Prepare(asgSortTypes, kSlotRows);
  Prepare(asgSortOpts, kTypeRows);
  for (int type = 0; type < kSortTypeCount; ++type)
    asgSortOpts.Set(CellOfType(type).column, CellOfType(type).row, FindSortType(type)->name);
  SetBorder(ui::Border::Sizeable);
  Build({{asgSortTypes}, {ui::Label("lblOptions", "可切換項目")}, {asgSortOpts}, OkCancelRow()});
  asgSortTypes.Select({slot % kColumns, slot / kColumns});
  ShowSlots();
  asgSortTypes.OnSelect = [this](ui::Cell) { ShowSlots(); };
  asgSortOpts.OnSelect = [this](ui::Cell cell) {
    Types.at(Slot()) = kTypeRows * cell.column + cell.row;
    ShowSlots();
  };
  OnOpen = [this] { FitCells(asgSortTypes), FitCells(asgSortOpts); };
}

std::size_t TfrmDlg011111::Slot() const {
  const ui::Cell cell = asgSortTypes.Current();
  return static_cast<std::size_t>(cell.row * kColumns + cell.column);
}

void TfrmDlg011111::ShowSlots() {
  int slot = 0;
  for (const int number : Types) {
    const RankingType* const type = FindSortType(number);
    asgSortTypes.Set(slot % kColumns, slot / kColumns, type ? type->name : "");
    ++slot;
  }
  if (const int type = Types.at(Slot()); FindSortType(type)) asgSortOpts.Select(CellOfType(type));
}
