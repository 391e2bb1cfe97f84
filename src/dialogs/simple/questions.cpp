#include "dialogs/simple/questions.h"

#include "foundation/text/Text.h"
#include "toolkit/Form.h"
#include "toolkit/ListBox.h"

namespace {

bool SelectPeriod(ui::Form* owner, int& period, ui::Color text, ui::Color back) {
  constexpr int kRows = 7;
  ui::Form form(owner, "TfrmPeriodSelect", "選擇資料週期型態");
  ui::ListBox list(&form, "lbxPeriod");
  list.SetFont({"細明體", ui::Scaled(22), text});
  list.SetBackColor(back);
  list.SetColumns(2);
  list.SetItemHeight(ui::Scaled(28));
  list.SetNaturalSize({ui::Scaled(240), kRows * ui::Scaled(28) + 2});
  list.SetItems({"日　線", "週　線", "月　線", "５分線", "10分線", "15分線", "20分線", "30分線", "45分線", "60分線",
                 "90分線", "１分線", "２分線", "３分線"},
                period);
  list.OnDblClick = [&] { form.SetResult(ui::kOk); };
  form.Build({{list}, OkCancelRow()});
  if (form.ShowModal() != ui::kOk || list.Value() < 0) return false;
  period = list.Value();
  return true;
}

// A button of one character would be no wider than that.
ui::Item AnswerButton(const char* name, const std::string& text, int result) {
  return Columns(text) > 2 ? ui::Button(name, text, result) : ui::Button(name, text, result).Width(76);
}

}  // namespace

ui::Row OkCancelRow(const std::string& cancel) {
  return {ui::Button("bbOK", "確定", ui::kOk), ui::Button("bbCancel", cancel, ui::kCancel)};
}

bool TfrmDlgYesNo::Execute(ui::Form* owner, const std::string& message, Focus focus, const std::string& yes,
                           const std::string& no) {
  // The empty lines are the margin of the banner.
  ui::Form form(owner, "TfrmDlgYesNo", "確認",
                {{
                     ui::Panel("pnlMessage", {{ui::Label("", "").Width(360).Height(4)},
                                              {ui::Label("Label1", Replace(message, "\r\n", "\n")).Align(2)},
                                              {ui::Label("", "").Width(360).Height(4)}}),
                 },
                 {AnswerButton("BitBtn1", yes, ui::kOk), AnswerButton("BitBtn2", no, ui::kCancel)}});
  form["pnlMessage"].SetBackColor(ui::kNavy);
  form["Label1"].SetFont({"標楷體", ui::Scaled(29), ui::kWhite});
  form[focus == Focus::Yes ? "BitBtn1" : "BitBtn2"].SetFocus();
  return form.ShowModal() == ui::kOk;
}

bool TfrmPeriodSelect::Execute(ui::Form* owner, int& period) {
  return SelectPeriod(owner, period, ui::kBlack, ui::kWindow);
}

bool TfrmPeriodSelect::ExecuteForChart(ui::Form* owner, int& period) {
  return SelectPeriod(owner, period, ui::kWhite, ui::kNavy);
}

bool TfrmDlgDatePicker::Execute(ui::Form* owner, DateTime& date) {
  ui::Form form(
      owner, "TfrmDlgDatePicker", "選擇日期",
      {{ui::Calendar("dp")}, {ui::Button("BitBtn1", "確定", ui::kOk), ui::Button("BitBtn3", "取消", ui::kCancel)}});
  const Civil given = Clock::Split(date);
  form["dp"].SetValue(given.year * 10000 + given.month * 100 + given.day);
  if (form.ShowModal() != ui::kOk) return false;
  const int chosen = form["dp"].Value();
  date = Clock::Join({chosen / 10000, chosen / 100 % 100, chosen % 100});
  return true;
}
