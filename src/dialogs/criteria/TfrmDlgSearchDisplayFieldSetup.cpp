#include "dialogs/criteria/TfrmDlgSearchDisplayFieldSetup.h"

#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/TfrmFormulaEdit.h"
#include "dialogs/criteria/token_dialogs.h"
#include "dialogs/help.h"
#include "dialogs/simple/button_menu.h"
#include "foundation/market/indicator_ids.h"
#include "foundation/text/Text.h"
#include "screening/ToCriGrpMgr.h"

namespace {

// Below the heading each set has two rows: its contents, and their decimals.
enum { kTickColumn, kSetColumn, kCaptionColumn, kFirstFieldColumn };
int ContentRow(int set) { return 2 * set + 1; }
int SetOfRow(int row) { return row < 1 ? -1 : (row - 1) / 2; }
bool IsDecimalsRow(int row) { return row > 0 && row % 2 == 0; }

constexpr ui::Color kEvenSetColor = 0xC1FAFD;

}  // namespace

TfrmDlgSearchDisplayFieldSetup::TfrmDlgSearchDisplayFieldSetup(ui::Form* owner, const TolDispField& fields)
    : Form(owner, "TfrmDlgSearchDisplayFieldSetup", "設定顯示欄位"), fields_(fields) {
  Build({{grid_},
         {ui::Button("bbSetField", "設定欄位", [this] { SetField(); }),
          ui::Button("bbStockPeriod", "指定欄位股票與週期", [this] { SetStockAndPeriod(); }),
          ui::Button("bbDeleteField", "刪除欄位", [this] { DeleteField(); }),
          ui::Button("bbCopySet", "複製整組", [this] { CopySet(); }),
          ui::Button("bbDeleteSet", "刪除整組", [this] { DeleteSet(); }), ui::Space(),
          ui::Button("bbHelp", "說明", [this] { ToAsgUtils::ShowHelp(this, "FIELD"); }),
          ui::Button("bbOK", "完成", ui::kOk), ui::Button("bbCancel", "取消", ui::kCancel)}});
  SetBorder(ui::Border::Sizeable);
  SetClientSize(ui::Scaled(1010), ui::Scaled(650));

  grid_.SetSize(kFirstFieldColumn + kFieldsPerSet, ContentRow(kSets));
  grid_.SetFixed(kFirstFieldColumn, 1);
  grid_.SetWidths({ui::Scaled(42), ui::Scaled(42), ui::Scaled(42)});
  grid_.SetRowHeight(ui::Scaled(28));
  grid_.SetRowTexts(0, {"選用", "組別"});
  for (int field = 0; field < kFieldsPerSet; ++field)
    grid_.Set(kFirstFieldColumn + field, 0, Format("欄位%d", field + 1));
  for (int set = 0; set < kSets; ++set) {
    grid_.SetRowTexts(ContentRow(set), {"", std::to_string(set + 1), "內容"});
    grid_.Set(kCaptionColumn, ContentRow(set) + 1, "小數");
    grid_.Merge({kSetColumn, ContentRow(set)}, 1, 2);
    ShowSet(set);
  }

  menu_ =
      ButtonMenu(*this, {{"bbSetField"}, {"bbStockPeriod"}, {"bbDeleteField"}, {"-"}, {"bbCopySet"}, {"bbDeleteSet"}});
  grid_.SetPopup(menu_.get());
  grid_.OnLook = [this](ui::Cell cell, ui::CellLook& look) { Look(cell, look); };
  grid_.OnSelect = [this](ui::Cell) { EnableCommands(); };
  grid_.OnCheck = [this](ui::Cell cell) { SelectFieldSet(SetOfRow(cell.row)); };
  grid_.OnMouseDown = [this](const ui::Mouse& m) {  // any button, and also below the box
    const ui::Cell cell = grid_.CellAt({m.x, m.y});
    if (cell.column == kTickColumn && cell.row > 0) SelectFieldSet(SetOfRow(cell.row));
  };
  grid_.OnCellDblClick = [this](ui::Cell cell) {
    if (cell == grid_.Current() && !IsDecimalsRow(cell.row)) SetField();
  };
  grid_.OnKeyDown = [this](int& key, unsigned) {
    if (key != ui::kDelete) return;
    key = ui::kNoKey;
    DeleteField();
  };
  grid_.OnEdit = [this](ui::Cell cell) {
    if (!IsDecimalsRow(cell.row) || !FieldAt(cell)) return ui::CellEditor{};
    return ui::CellEditor{ui::CellEditor::List, {"0", "1", "2", "3", "4", "5"}};
  };
  grid_.OnEdited = [this](ui::Cell cell, std::string& text) {
    if (ToDispField* field = FieldAt(cell)) text = std::to_string(field->Decimals = ParseInt(text, 2));
  };
  SelectFieldSet(0);
}

void TfrmDlgSearchDisplayFieldSetup::SelectFieldSet(int set) {
  ticked_ = set >= 0 && set < kSets ? set : 0;
  for (int other = 0; other < kSets; ++other) grid_.SetCheck(kTickColumn, ContentRow(other), other == ticked_);
  grid_.Select({kFirstFieldColumn, ContentRow(ticked_) + 1});  // brings both rows into view
  grid_.Select({kFirstFieldColumn, ContentRow(ticked_)});
  EnableCommands();
}

int TfrmDlgSearchDisplayFieldSetup::CurrentSet() const { return SetOfRow(grid_.Current().row); }

ToDispField* TfrmDlgSearchDisplayFieldSetup::FieldAt(ui::Cell cell) {
  return cell.column < kFirstFieldColumn ? nullptr : fields_.Find(SetOfRow(cell.row), cell.column - kFirstFieldColumn);
}

void TfrmDlgSearchDisplayFieldSetup::ShowSet(int set) {
  for (int column = kFirstFieldColumn; column < grid_.Columns(); ++column) {
    const ToDispField* field = FieldAt({column, ContentRow(set)});
    grid_.Set(column, ContentRow(set), field ? field->GetCriteriaDisplayText() : "");
    grid_.Set(column, ContentRow(set) + 1, field ? std::to_string(field->Decimals) : "");
  }
  grid_.FitRow(ContentRow(set));
}

void TfrmDlgSearchDisplayFieldSetup::Changed(int set) {
  changed_.insert(set);
  ShowSet(set);
  EnableCommands();
}

void TfrmDlgSearchDisplayFieldSetup::Look(ui::Cell cell, ui::CellLook& look) const {
  look.h_align = 2;
  const int set = SetOfRow(cell.row);
  if (cell.column == kTickColumn && set == ticked_) look.back = ui::kRed;
  if (cell.column >= kFirstFieldColumn && set >= 0)
    look.back = set == CurrentSet() ? ui::kAqua : set % 2 == 0 ? kEvenSetColor : ui::kWhite;
}

void TfrmDlgSearchDisplayFieldSetup::EnableCommands() {
  for (const char* name : {"bbStockPeriod", "bbDeleteField"}) (*this)[name].SetEnabled(FieldAt(grid_.Current()));
  (*this)["bbCopySet"].SetEnabled(!fields_.GetFieldSet(CurrentSet()).empty());
}

void TfrmDlgSearchDisplayFieldSetup::SetField() {
  const auto token = CurrentSet() < 0 ? std::nullopt : ExecuteFormulaEditLite(this);
  if (!token) return;
  ToDispField& field = fields_.FindOrAdd(CurrentSet(), grid_.Current().column - kFirstFieldColumn);
  field.Criteria = *token;
  // The picker offers the criteria of the active group, also for the fields of a screen that has none of its own.
  field.GroupId = TGxU::FormulaIdOrDefault(KOVA().Criteria().GetActiveCriGrp().Id(), *token);
  Changed(CurrentSet());
}

void TfrmDlgSearchDisplayFieldSetup::DeleteField() {
  if (!FieldAt(grid_.Current())) return;
  fields_.Remove(CurrentSet(), grid_.Current().column - kFirstFieldColumn);
  Changed(CurrentSet());
}

void TfrmDlgSearchDisplayFieldSetup::DeleteSet() {
  const int set = CurrentSet();
  if (set < 0 || !ToDlgUtil::Confirm(this, Format("確定刪除第 %d組", set + 1))) return;
  for (const ToDispField& field : fields_.GetFieldSet(set)) fields_.Remove(set, field.FieldNumber);
  Changed(set);
}

void TfrmDlgSearchDisplayFieldSetup::CopySet() {
  const int source = CurrentSet();
  int target = source + 1;
  while (target < kSets && !fields_.GetFieldSet(target).empty()) ++target;
  if (target == kSets || fields_.GetFieldSet(source).empty()) return;
  for (ToDispField field : fields_.GetFieldSet(source)) {
    field.SetNumber = target;
    fields_.FindOrAdd(target, field.FieldNumber) = field;
  }
  Changed(target);
  ToDlgUtil::ShowNotice(this, Format("第%d組 複製到 第%d組.", source + 1, target + 1), ui::kYellow);
}

void TfrmDlgSearchDisplayFieldSetup::SetStockAndPeriod() {
  ToDispField* field = FieldAt(grid_.Current());
  const auto token = field ? TfrmDlgStkPrdSetup::Execute(this, field->Criteria) : std::nullopt;
  if (!token || *token == field->Criteria) return;
  field->Criteria = *token;
  Changed(CurrentSet());
}
