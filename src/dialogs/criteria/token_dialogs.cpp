#include "dialogs/criteria/token_dialogs.h"

#include <array>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/TfrmFormulaEdit.h"
#include "dialogs/criteria/criteria_grid.h"
#include "dialogs/help.h"
#include "dialogs/pickers/TfrmStkSelect.h"
#include "dialogs/simple/button_menu.h"
#include "dialogs/simple/questions.h"
#include "foundation/text/Text.h"
#include "foundation/time/period_names.h"
#include "indicators/formulas/TGxFCCodeMgr.h"
#include "indicators/formulas/TGxSOC.h"
#include "indicators/likeness/TGxLIKE.h"
#include "screening/ToCriGrpMgr.h"
#include "screening/formula_text.h"

namespace {

constexpr int kFixedArgumentsCode = 0x1101D;  // 嵐券指標 is defined for 5 and 13 days only

std::array<std::string, kMostParameters> clipboard;  // for the whole run

// The parameters of one token, a row each.
class TfrmInputBox_K3 : public ui::Form {
 public:
  TfrmInputBox_K3(ui::Form* owner, const ToFCCode& entry, const TArrayOfString& arguments)
      : Form(owner, "TfrmInputBox_K3", "修改參數"), entry_(entry), rows_(ParameterRows(entry, arguments)) {
    const auto count = static_cast<int>(rows_.size());
    Build({{ui::Label("lblTitle", entry.Name).Align(2)},
           {ui::Item(grid_).Height(std::max(count, 3) * (kRowHeight + 1) + 20)},
           {ui::Button("bbDelete", "刪除", [this] { SetValue(grid_.Current().row, ""); }),
            ui::Button("bbClear", "清空", [this] { Paste({}); }), ui::Button("bbCopy", "複製", [this] { Copy(); }),
            ui::Button("bbPaste", "貼上", [this] { Paste(clipboard); })},
           {ui::Button("bbOK", "完成", ui::kOk), ui::Button("bbCancel", "取消", ui::kCancel),
            ui::Button("bbHelp", "說明", [this] { ToAsgUtils::ShowHelp(this, entry_.Extra); })}});
    (*this)["bbHelp"].SetEnabled(!entry.Extra.empty());

    grid_.SetSize(2, count);
    grid_.SetFixed(1, 0);
    grid_.SetWidths({ui::Scaled(100), 0});
    grid_.SetRowHeight(ui::Scaled(kRowHeight));
    menu_ = ButtonMenu(*this, {{"bbDelete"}, {"bbClear"}, {"-"}, {"bbHelp"}});
    grid_.SetPopup(menu_.get());
    for (int row = 0; row < count; ++row) AddRow(row);
    grid_.Select({1, 0});
    grid_.OnCellDblClick = [this](ui::Cell cell) { Pick(cell.row); };
    grid_.OnKeyDown = [this](int& key, unsigned) {
      if (key != ui::kEnter) return;
      SelectRowAfter(grid_.Current().row);
      key = ui::kNoKey;
    };
    grid_.OnKeyPress = [this](char32_t& c) {
      if ((c < '0' || c > '9') && c != '.' && c != '-') return;
      const std::string first(1, static_cast<char>(std::exchange(c, 0)));
      if (std::string token; ToDlgUtil::InputNumber(this, token, first)) Take(grid_.Current().row, token);
    };
    OnCloseQuery = [this] { return Result() != ui::kOk || HasSeriesForEachLine(); };
  }

  TArrayOfString Arguments() const {
    TArrayOfString values;
    for (const ParameterRow& row : rows_)
      if (!row.value.empty()) values.push_back(row.value);
    return values;
  }

 private:
  static constexpr int kRowHeight = 34;

  ParameterRow& Row(int row) { return rows_[static_cast<std::size_t>(row)]; }

  void AddRow(int row) {
    grid_.Set(0, row, Row(row).label);
    lists_.push_back(nullptr);
    if (!Row(row).choices.empty()) {
      ui::Control& list = grid_.Add(ui::ComboBox("C" + std::to_string(row), Row(row).choices));
      list.OnChange = [this, row, &list] { Row(row).Choose(list.Value()); };
      grid_.Put(1, row, lists_.back() = &list);
    }
    SetValue(row, Row(row).value);
  }

  void SetValue(int row, std::string token) {
    if (row < 0 || row >= std::ssize(rows_)) return;
    Row(row).value = std::move(token);
    if (ui::Control* list = lists_[static_cast<std::size_t>(row)]) {
      list->SetValue(Row(row).ChosenIndex());
      return Row(row).Choose(list->Value());
    }
    grid_.Set(1, row, ToAsgUtils::FormatToken(Row(row).value, &KOVA().Criteria().GetActiveCriGrp()));
    grid_.FitRow(row);
  }

  // A sample of several lines is compared with as many series, or there would be no likeness.
  bool HasSeriesForEachLine() {
    const TArrayOfString arguments = Arguments();
    if (entry_.Code != TGxSOC::kLikeLine || arguments.empty()) return true;
    const TArrayOfString id = TGxSOC::ParseCode(arguments[0]).asPar;
    const ToCri* const pattern = id.empty() ? nullptr : KOVA().Criteria().GetActiveCriGrp().FindCri(id[0]);
    const int lines = pattern ? TGxLIKE::PlaneCountOfToken(pattern->Sample.Pattern) : 0;
    if (lines == 0 || std::ssize(arguments) == 1 + lines) return true;
    ToDlgUtil::ShowNotice(this, Format("[%s]有%d條折線,\r\n請設定%d條", pattern->Name(), lines, lines), ui::kYellow);
    return false;
  }

  void SelectRowAfter(int row) { grid_.Select({1, (row + 1) % std::max(grid_.RowCount(), 1)}); }
  void Take(int row, const std::string& token) {
    SetValue(row, token);
    SelectRowAfter(row);
  }

  void Pick(int row) {
    const bool pattern = row == 0 && entry_.Code >= TGxSOC::kLikeK && entry_.Code <= TGxSOC::kLikeBar;
    if (const auto token = ExecuteFormulaEditLite(this, {.page_code = pattern ? entry_.Code : -1})) Take(row, *token);
  }

  void Copy() {
    clipboard = {};
    for (std::size_t row = 0; row < rows_.size(); ++row) clipboard[row] = rows_[row].value;
  }
  void Paste(const std::array<std::string, kMostParameters>& values) {
    for (std::size_t row = 0; row < rows_.size(); ++row) SetValue(static_cast<int>(row), values[row]);
  }

  const ToFCCode& entry_;
  std::vector<ParameterRow> rows_;
  std::vector<ui::Control*> lists_;  // by row; null: it has no choices
  std::unique_ptr<ui::MenuItem> menu_;
  ui::StringGrid grid_{this, "g0"};
};

}  // namespace

std::optional<std::string> EditTokenParams(ui::Form* owner, const ToFCCode& entry, int period,
                                           const std::string& security, const TArrayOfString& arguments) {
  const int code = entry.Code;
  if (code == kFixedArgumentsCode) return TGxSOC::BuildCode(code, -1, "X", {NumberToken("5"), NumberToken("13")});
  if (const std::string_view text = TGxSOC::OperatorText(code); !text.empty())
    return TGxSOC::BuildCode(code, period, security, {std::string(text)});
  if (code == TGxSOC::kNumber) {
    std::string token = arguments.empty() ? "" : NumberToken(arguments[0]);
    if (!ToDlgUtil::InputNumber(owner, token)) return {};
    return token;
  }
  if (entry.ParamCount == 0) return TGxSOC::BuildCode(code, period, security);
  TfrmInputBox_K3 form(owner, entry, arguments);
  if (form.ShowModal() != ui::kOk || form.Arguments().empty()) return {};
  return TGxSOC::BuildCode(code, period, security, form.Arguments());
}

std::optional<std::string> TfrmDlgStkPrdSetup::Execute(ui::Form* owner, const std::string& token) {
  enum { kAnyStock, kGivenStock };
  ui::Form form(owner, "TfrmDlgStkPrdSetup", "設定股票代碼與週期");
  const auto show = [&](const std::string& id) {
    form["lblStkID"].SetText(id);
    form["lblStkName"].SetText(KOVA().Groups().GetStkName(id));
  };
  const auto choose = [&] {
    std::string id;
    if (!TfrmStkSelect::Execute(&form, "選擇股票", id)) return;
    show(id);
    form["rgStock"].SetValue(kGivenStock);
  };
  form.Build({{ui::Label("", "計算週期"), ui::ComboBox("cbxPeriod", PeriodCaptionsOrAny())},
              {ui::RadioGroup("rgStock", "計算股票", {"不指定", "指定股票"})},
              {ui::Label("lblStkID").Width(70), ui::Label("lblStkName").Width(120),
               ui::Button("bbStkSelect", "選擇股票", choose)},
              OkCancelRow()});
  const TrSocCode code = TGxSOC::ParseCode(token);
  form["cbxPeriod"].SetValue(std::clamp(code.iPeriod, -1, TGxU::PeriodNameCount()) + 1);
  form["rgStock"].SetValue(code.sSecuID == "X" ? kAnyStock : kGivenStock);
  show(code.sSecuID == "X" ? std::string(kWeightIndexId) : code.sSecuID);
  if (form.ShowModal() != ui::kOk) return {};
  return WithPeriodAndSecurity(token, std::max(form["cbxPeriod"].Value() - 1, -1),
                               form["rgStock"].Value() == kGivenStock ? form["lblStkID"].Text() : "X");
}
