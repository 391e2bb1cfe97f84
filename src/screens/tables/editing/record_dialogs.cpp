#include "screens/tables/editing/record_dialogs.h"

#include "dialogs/ToDlgUtil.h"
#include "dialogs/pickers/TfrmStkSelect.h"
#include "dialogs/simple/questions.h"
#include "foundation/time/TGxDTU.h"
#include "screens/base/Screen.h"
#include "toolkit/StringGrid.h"

void SelectRecords(TfrmBaseChild& child, int screen, const std::string& start) {
  const RecordKind* const kind = FindRecordKind(screen);
  RecordKey key{start, {}};
  if (!kind || !TfrmStkSelect::Execute(&child, "選擇股票", key.id)) return;
  if (kind->source == RecordKind::Broker) {
    if (!ToDlgUtil::SelectBroker(&child, key.broker)) return;
    child.LoadAllBrokerCodes();
  }
  if (kind->source == RecordKind::Dealer && !child.SelectDealer(key.broker)) return;
  if (kind->NeedsDate() && !(key.date = AskRecordDate(&child, key.id).value_or(0))) return;

  child.Record.Edit = {key.id, key.broker, key.date};
  child.SetStkID(key.id);
  child.ComeBack();
  if (child.iActiveFuncType() == screen)
    child.Screen()->DoReload(TfrmFunc::Reload::Reset);
  else
    child.PtySet_iActiveFuncType(screen);
}

std::optional<TrDateW> AskRecordDate(ui::Form* owner, const std::string& id) {
  const DateChoices days = KOVA().GetDateAxisTexts(0, 0, id, Gateway::GetDayDateFormat());
  ui::Form form(owner, "TfrmDlg0104E", "設定",
                {{ui::Label("", "資料日期"), ui::ComboBox("UD1", days.texts)}, OkCancelRow()});
  form["UD1"].SetValue(static_cast<int>(days.texts.size()) - 1);
  if (form.ShowModal() != ui::kOk || form["UD1"].Value() < 0) return {};
  return TGxDTU::DateWordOf(AsDateTime(days.dates[form["UD1"].Value()]));
}

bool EditPriceTexts(ui::Form* owner, PriceTexts& texts) {
  constexpr const char* kRows[] = {"日期",   "開盤價", "最高價",   "最低價", "收盤價",
                                   "漲跌價", "成交量", "成交筆數", "內盤量", "外盤量"};
  constexpr int kCount = std::size(kRows);
  ui::Form form(owner, "TfrmDlgNewData020100", "新增");
  ui::StringGrid grid(&form, "g0");
  grid.SetFont({"標楷體", ui::Scaled(20), ui::kBlack});
  grid.SetSize(2, kCount);
  grid.SetFixed(1, 0);
  grid.SetWidths({ui::Scaled(100), 0});
  grid.SetRowHeight(ui::Scaled(27));
  grid.SetNaturalSize({ui::Scaled(260), kCount * (ui::Scaled(27) + 1) + 2});
  for (int row = 0; row < kCount; ++row) grid.SetRowTexts(row, {kRows[row], texts[row]});
  grid.Select({1, 0});
  grid.OnLook = [](ui::Cell cell, ui::CellLook& look) { look.h_align = cell.column == 0 ? 0 : cell.row == 0 ? 2 : 1; };
  grid.OnEdit = [](ui::Cell) { return ui::CellEditor{ui::CellEditor::Code, {}}; };
  grid.OnKeyDown = [&](int& key, unsigned) {
    if (key != ui::kEnter) return;
    key = ui::kNoKey;
    const int next = grid.Current().row + 1;
    next < kCount ? grid.Select({1, next}) : form["BitBtn1"].SetFocus();
  };
  grid.OnCellDblClick = [&](ui::Cell cell) {
    if (DateTime day = Clock::Now(); cell == ui::Cell{1, 0} && TfrmDlgDatePicker::Execute(&form, day))
      grid.Set(1, 0, TGxUnionDate::FormatDate(TGxUnionDate::DateTimeToWord(day), 0));
  };
  form.Build({{grid}, {ui::Button("BitBtn1", "確定", ui::kOk), ui::Button("BitBtn2", "取消", ui::kCancel)}});
  if (form.ShowModal() != ui::kOk) return false;
  for (int row = 0; row < kCount; ++row) texts[row] = grid.At(1, row);
  return true;
}
