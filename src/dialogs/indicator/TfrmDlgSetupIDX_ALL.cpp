#include "dialogs/indicator/TfrmDlgSetupIDX_ALL.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "dialogs/help.h"
#include "dialogs/indicator/TfrmChartTypeSelect.h"
#include "dialogs/indicator/indicator_lines.h"
#include "dialogs/indicator/shared_controls.h"
#include "dialogs/indicator/style_dialogs.h"
#include "foundation/text/Text.h"

namespace {

namespace lines = indicator_lines;
using lines::ItemOf;
constexpr auto kLineTypes = TfrmChartTypeSelect::Mode::Lines;

constexpr const char* kEdits[lines::kParameters] = {"E", "E1", "E2", "E3"};
constexpr struct {
  const char *name, *hint;
  ItemSet TrDispInfo::*set;
} kOptions[] = {{"CBX", "參與高低點", &TrDispInfo::ScaleItems},
                {"CBX1", "隱藏切換", &TrDispInfo::AverageItems},
                {"CBX2", "獨立座標", &TrDispInfo::OwnScaleItems}};
constexpr const char* kRowControls[] = {"lbl",  "L",       "E", "E1", "E2", "E3",  "CBX", "CBX1",
                                        "CBX2", "cbFloat", "C", "SC", "ST", "SEL", "SCB"};
constexpr const char* kOptionsHelp = "　□畫出最高最低　□隱藏切換　□獨立座標　□小數位數";
constexpr int kMostDecimals = 4, kUsualDecimals = 2;

class TfrmDlgSetupIDX_ALL : public ui::Form {
 public:
  TfrmDlgSetupIDX_ALL(ui::Form* owner, int bar_width, const TrDispInfo& given)
      : Form(owner, "TfrmDlgSetupIDX_ALL", "設定指標參數"),
        record(given),
        colours(KOVA().Params().GetColours(given.IdxNumber)),
        bar_width_(bar_width) {
    ui::Rows rows;
    for (int line = 0; line < lines::kMostLines; ++line) rows.push_back(RowOf(line));
    rows.push_back({ui::Label("pnx6").Width(860)});
    rows.push_back({ui::Button("bbDefault", "恢復預設值", [this] { RestoreDefaults(); }),
                    ui::Button("BitBtn2", "存成預設值", [this] { SaveAsDefaults(); }),
                    ui::Button("bbOK", "確定", ui::kOk), ui::Button("bbCancel", "取消", ui::kCancel),
                    ui::Button("BitBtn1", "說明", [this] { ToAsgUtils::ShowHelp(this, "INSERT"); })});
    Build(std::move(rows));
    for (int line = 0; line < lines::kMostLines; ++line)
      for (int k = 0; k < lines::kParameters; ++k) {
        ui::Control& edit = At(kEdits[k], line);
        edit.OnEnter = [=, this] { ShowHelpLine(line); };
        edit.OnExit = [=, this, &edit] { edit.SetText(lines::TextOnLeaving(record, line, k, edit.Text())); };
      }
    OnKeyDown = [this](int& key, unsigned) {
      if (key == ui::kEnter) key = ui::kNoKey, SetResult(ui::kOk);
    };
    OnClose = [this] { Store(); };
    ShowLines();
  }

  TrDispInfo record;
  ToParamMgr::Colours colours;

 private:
  ui::Control& At(const char* name, int line) { return (*this)[name + std::to_string(line)]; }

  ui::Row RowOf(int line) {
    const std::string n = std::to_string(line);
    const auto colour = [=, this] {
      if (ChooseColor(At("C", line))) colours[line] = At("C", line).BackColor();
    };
    ui::Row row{ui::Label("lbl" + n, Format("%d.", line + 1)),
                ui::Label("L" + n, "", [=, this] { ShowHelpLine(line); }).Width(170)};
    for (const char* name : kEdits) row.push_back(ui::Number(name + n, "", [this] { ReadParameters(); }).Width(52));
    for (const auto& option : kOptions) row.push_back(ui::CheckBox(option.name + n, "").Hint(option.hint));
    row.insert(row.end(),
               {ui::ComboBox("cbFloat" + n, {"0", "1", "2", "3", "4"}).Width(44).Hint("小數位數"),
                ColorLabel("C" + n, colour), ShortButton("SC" + n, "設", colour), ui::Label("ST" + n).Width(140),
                ShortButton("SEL" + n, "選", [=, this] { SelectChartType(line); }),
                ShortButton("SCB" + n, "設", [=, this] { EditStyle(line); })});
    return row;
  }

  void ShowLines() {
    filling_ = true;
    lines::CopyLinkedParameter(record);
    (*this)["pnx6"].SetText(Format("說明: 指標不具參數 %s", kOptionsHelp));
    for (int line = lines::kMostLines - 1; line >= 0; --line) {
      const bool shown = line < lines::EditableCount(record);
      for (const char* name : kRowControls) At(name, line).SetVisible(shown);
      if (shown) ShowLine(line);
      if (shown && At("E", line).Enabled()) ShowHelpLine(line);
    }
    filling_ = false;
    Fit();
    (*this)["bbOK"].SetFocus();
  }

  void ShowLine(int line) {
    const int item = ItemOf(line), decimals = record.Decimals[item];
    At("L", line).SetText(KOVA().GetIdxLineName(record, item));
    for (int k = 0; k < lines::kParameters; ++k) {
      const auto text = lines::ParameterText(record, line, k);
      ui::Control& edit = At(kEdits[k], line);
      edit.SetText(text.value_or(""));
      edit.SetEnabled(text && !(k == 0 && lines::IsLinked(record, line)));
    }
    for (const auto& option : kOptions) At(option.name, line).SetValue((record.*option.set).Has(item));
    At("cbFloat", line).SetValue(decimals >= 0 && decimals <= kMostDecimals ? decimals : kUsualDecimals);
    ShowColor(At("C", line), colours[line]);
    At("ST", line).SetText(TfrmChartTypeSelect::NameOf(kLineTypes, record.IdxChartTypes[item]));
  }

  void ShowHelpLine(int line) {
    const bool plain = record.IdxNumber == 23 || record.IdxNumber == 33;  // their lines are no series
    (*this)["pnx6"].SetText(Format(" 說明: %s(%s)%s", At("L", line).Text(),
                                   lines::ParameterCaptions(record.IdxItemIds[ItemOf(line)]),
                                   plain ? "" : kOptionsHelp));
  }

  void ReadParameters() {
    if (std::exchange(filling_, true)) return;
    const int count = lines::EditableCount(record);
    for (int line = 0; line < count; ++line)
      for (int k = 0; k < lines::kParameters; ++k)
        if (const ui::Control& edit = At(kEdits[k], line); edit.Enabled())
          lines::SetParameter(record, line, k, edit.Text());
    lines::CopyLinkedParameter(record);
    for (int line = 0; line < count; ++line) {
      At("L", line).SetText(KOVA().GetIdxLineName(record, ItemOf(line)));
      if (lines::IsLinked(record, line)) At("E", line).SetText(At("E", 0).Text());
    }
    filling_ = false;
  }

  void Store() {
    ReadParameters();
    for (int line = 0; line < lines::EditableCount(record); ++line) {
      for (const auto& option : kOptions) lines::SetMember(record.*option.set, line, At(option.name, line).Value());
      record.Decimals[ItemOf(line)] = At("cbFloat", line).Value();
    }
  }

  void SelectChartType(int line) {
    if (int type = record.IdxChartTypes[ItemOf(line)]; TfrmChartTypeSelect::Execute(this, kLineTypes, type))
      record.IdxChartTypes[ItemOf(line)] = type;
    for (int i = 0; i < lines::EditableCount(record); ++i)  // any of them may have a new name
      At("ST", i).SetText(TfrmChartTypeSelect::NameOf(kLineTypes, record.IdxChartTypes[ItemOf(i)]));
  }

  void EditStyle(int line) {
    if (EditLineStyle(this, record.IdxChartTypes[ItemOf(line)], bar_width_, colours[line]))
      ShowColor(At("C", line), colours[line]);
  }

  // The pane keeps its security and its broker, and a custom indicator its lines: the defaults know neither.
  void RestoreDefaults() {
    ToParamMgr& params = KOVA().Params();
    const TrDispInfo before = std::exchange(record, params.LoadMainParam(record.PeriodIndex, record.IdxNumber));
    record.SecuId = before.SecuId, record.SecuName = before.SecuName, record.ShownId = before.ShownId;
    record.ShortSecuId = before.ShortSecuId, record.ShortSecuName = before.ShortSecuName,
    record.ShortShownId = before.ShortShownId;
    record.BrokerId = before.BrokerId, record.BrokerName = before.BrokerName, record.IsStock = before.IsStock;
    if (record.IsCustom()) {
      record.ItemCount = before.ItemCount, record.MainVisible = before.MainVisible;
      std::ranges::copy(before.IdxItemIds, record.IdxItemIds);
      for (int k = 0; k < lines::kParameters; ++k) std::ranges::copy(before.IdxParams[k], record.IdxParams[k]);
    }
    const TArrayOfString texts = Split(params.GetMainColourText(record.IdxNumber), "|");
    for (std::size_t i = 0; i < std::min(colours.size(), texts.size()); ++i)
      colours[i] = ChartStyle(texts[i]).Color(0, colours[i]);
    ShowLines();
  }

  void SaveAsDefaults() {
    Store();
    TellUnlessSaved(this, KOVA().Params().SaveUserParam(record.PeriodIndex, record.IdxNumber, record), "指標參數");
  }

  const int bar_width_;
  bool filling_ = false;  // changes of the edits are not the user's
};

}  // namespace

bool ExecuteSetupIndicator(ui::Form* owner, int bar_width, TrDispInfo& record) {
  TfrmDlgSetupIDX_ALL dialog(owner, bar_width, record);
  if (dialog.ShowModal() != ui::kOk) return false;
  record = dialog.record;
  ToParamMgr& params = KOVA().Params();
  bool saved = params.SaveUserColours(record.IdxNumber, ToParamMgr::ColoursToText(dialog.colours));
  if (record.IsCustom()) saved &= params.SaveUserParam(0, record.IdxNumber, record);
  TellUnlessSaved(owner, saved, "指標參數");
  return true;
}
