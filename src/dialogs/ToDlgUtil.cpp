// The launchers of the larger dialogs stand beside those.
#include "dialogs/ToDlgUtil.h"

#include <algorithm>

#include "dialogs/simple/Keypad.h"
#include "dialogs/simple/questions.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "indicators/formulas/TGxSOC.h"
#include "toolkit/Desktop.h"
#include "toolkit/services/TGxSCR.h"

namespace {

bool ConfirmedAtMouse(ui::Form& form, const ui::Form* owner) {
  form.Fit();
  form["Edit1"].SelectAll();
  if (owner) {  // the form itself has had no mouse event yet
    const ui::Point mouse = owner->ToScreen(owner->MousePoint());
    TGxSCR::PlaceControl(form, owner, mouse.x - 100, mouse.y - 100);
  }
  return form.ShowModal() == ui::kOk;
}

std::string ShortestText(float value) { return TGxU::TrimTrailingZeros(FixedDecimals(value, 4)); }

}  // namespace

void ToDlgUtil::ReportSaved(ui::Form* owner, bool saved, const std::string& done, const std::string& file) {
  if (saved)
    ui::ShowMessage(done + file);
  else
    ReportFailedSave(owner, file);
}

void ToDlgUtil::ReportFailedSave(ui::Form* owner, const std::string& file) {
  const std::string text = "存檔失敗: " + file;
  if (IsNoticeShown())
    ui::ShowMessage(text);
  else
    ShowNotice(owner, text, ui::kRed);
}

bool ToDlgUtil::Confirm(ui::Form* owner, const std::string& question) { return TfrmDlgYesNo::Execute(owner, question); }

bool ToDlgUtil::ConfirmOverwrite(ui::Form* owner, const std::string& what) {
  return TfrmDlgYesNo::Execute(owner, what + "\r\n已存在,是否覆蓋?", TfrmDlgYesNo::Focus::Yes, "是", "否");
}

bool ToDlgUtil::ChangeName(ui::Form* owner, const std::string& caption, const std::string& prompt, std::string& name) {
  ui::Form form(owner, "TfrmDlgChangeName", caption,
                {{ui::Label("lblPrompt", prompt)}, {ui::Edit("edNewName", name).Width(320)}, OkCancelRow()});
  form["edNewName"].SelectAll();
  if (form.ShowModal() != ui::kOk) return false;
  name = Replace(form["edNewName"].Text(), ";", "_");
  return true;
}

bool ToDlgUtil::AskNumber(ui::Form* owner, const NumberQuestion& question, std::string& text) {
  ui::Form form(owner, "TfrmDlgInputNumber", question.caption);
  Keypad keypad(form, Keypad::Kind::Number, "Edit1");
  form.Build({{ui::Label("lblTitle", question.prompt)},
              {ui::Number("Edit1", text)},
              {ui::Label("lblHint", Replace(question.hint, "\r\n", "\n"))},
              {keypad},
              OkCancelRow()});
  form["lblHint"].SetVisible(!question.hint.empty());
  keypad.SetVisible(question.keypad);
  form.Fit();
  if (!question.typed_on) form["Edit1"].SelectAll();
  if (form.ShowModal() != ui::kOk || Trim(form["Edit1"].Text()).empty()) return false;
  text = Replace(Trim(form["Edit1"].Text()), ",", "");  // "20,000"
  return true;
}

bool ToDlgUtil::InputNumber(ui::Form* owner, std::string& token, const std::string& start_text) {
  const TArrayOfString old = TGxSOC::ParseCode(token).asPar;
  std::string text = old.empty() ? start_text : old[0];
  if (!AskNumber(owner, {.caption = "輸入數值", .prompt = "數值", .typed_on = old.empty()}, text) ||
      text.find_first_of("[],;") != std::string::npos)
    return false;
  token = TGxSOC::BuildCode(TGxSOC::kNumber, -1, "X", {text});
  return true;
}

bool ToDlgUtil::AdjustResolution(ui::Form* owner, const std::string& caption, const std::string& label, int& width,
                                 int& height) {
  ui::Form form(owner, "TfrmDlgScreenWH", caption,
                {{ui::Label("Label1", label), ui::Number("Edit1", std::to_string(width)).Width(80), ui::Label("", "x"),
                  ui::Number("Edit2", std::to_string(height)).Width(80)},
                 OkCancelRow()});
  if (!ConfirmedAtMouse(form, owner)) return false;
  width = ParseInt(form["Edit1"].Text(), width);
  height = ParseInt(form["Edit2"].Text(), height);
  return true;
}

bool ToDlgUtil::SetMainWindowSize(ui::Form* owner, const std::string& caption, float& width, float& height) {
  const bool percent = caption == "頁面比例調整";
  const std::string times = percent ? "" : "x", unit = percent ? "%" : "倍 ";
  ui::Form form(owner, "TfrmDlgScreenWH2", caption.empty() ? "主視窗大小設定" : caption,
                {{ui::Label("", "現在寬度 "), ui::Label("Label11", times), ui::Number("Edit1", ShortestText(width)),
                  ui::Label("Label12", unit)},
                 {ui::Label("", "現在高度 "), ui::Label("Label21", times), ui::Number("Edit2", ShortestText(height)),
                  ui::Label("Label22", unit)},
                 OkCancelRow()});
  if (!ConfirmedAtMouse(form, owner)) return false;
  const auto read = [&](const char* edit) {
    const double value = ParseFloat(form[edit].Text()).value_or(percent ? 100 : 1);
    return static_cast<float>(percent ? std::clamp(value, 1.0, 500.0) : std::clamp(value, 0.01, 1e9));
  };
  width = read("Edit1");
  height = read("Edit2");
  return true;
}
