#include "dialogs/criteria/TfrmFormulaEdit.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/token_dialogs.h"
#include "dialogs/simple/button_menu.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/period_names.h"
#include "indicators/formulas/TGxFCCodeMgr.h"
#include "indicators/formulas/TGxSOC.h"
#include "screening/ToCriGrpMgr.h"
#include "screening/formula_text.h"

namespace {

constexpr int kItemsPerRow = 7, kLeastItemRows = 5;

class TfrmFormulaEdit_Lite : public TokenChooser {
 public:
  TfrmFormulaEdit_Lite(ui::Form* owner, const TokenPick& pick)
      : TokenChooser(owner, "TfrmFormulaEdit_Lite", "選擇指標(或輸入數字)", KOVA().Criteria().GetActiveCriGrp()),
        excluded_(pick.excluded_kinds) {
    BuildAround({{ui::Button("bbOK", "完成", [this] { PickCurrent(); }), ui::Button("bbCancel", "取消", ui::kCancel)}});
    (*this)["sbHelp"].SetVisible(false);
    ShowCategory(pick.category);
    constexpr std::pair<int, Page> kPages[] = {{TGxSOC::kCondition, kConditions},
                                               {TGxSOC::kFormula, kFormulas},
                                               {TGxSOC::kLikeK, kCandlePatterns},
                                               {TGxSOC::kLikeLine, kLinePatterns},
                                               {TGxSOC::kLikeBar, kBarPatterns}};
    for (const auto& [code, page] : kPages)
      if (code == pick.page_code) {
        EnableButtons(false);
        ShowPage(page);
        fixed_page_ = true;
      }
    OnKeyDown = [this](int& key, unsigned) {
      if (key != ui::kEnter || (*this)["bbCancel"].Focused()) return;
      key = ui::kNoKey;
      PickCurrent();
    };
  }
  std::optional<std::string> picked;

 private:
  bool CanUseToken(int kind) const override { return kind >= 0 && kind < 32 && !(excluded_ >> kind & 1); }
  bool TakesKeys() override { return !fixed_page_; }
  void AppendToken(const std::string& token) override {
    picked = token;
    SetResult(ui::kOk);
  }
  void ParametersCancelled() override { SetResult(ui::kCancel); }

  const unsigned excluded_;
  bool fixed_page_ = false;
};

}  // namespace

std::optional<std::string> ExecuteFormulaEditLite(ui::Form* owner, const TokenPick& pick) {
  TfrmFormulaEdit_Lite form(owner, pick);
  return form.ShowModal() == ui::kOk ? form.picked : std::nullopt;
}

TfrmFormulaEdit::TfrmFormulaEdit(ui::Form* owner, const ToCri& cri, ToCriGrp& group, Mode mode)
    : TokenChooser(owner, "TfrmFormulaEdit", "設定搜尋條件(或輸入數字)", group),
      mode_(mode),
      cri_(cri),
      formula_(this, mode == Mode::Build ? "gNewCRI" : "gModifyCRI") {
  mode == Mode::Build ? StartBuilding() : StartModifying();
  OnCloseQuery = [this] { return CheckCanClose(); };
}

bool TfrmFormulaEdit::CanUseToken(int kind) const { return mode_ == Mode::Build && MayFollow(kind, last_); }

void TfrmFormulaEdit::KeyDown(int& key, unsigned shift) {
  TokenChooser::KeyDown(key, shift);
  if (key == ui::kBackspace && TakesKeys())
    SetFormula(WithoutLastToken(cri_.Formula));
  else if (key == ui::kInsert && mode_ == Mode::Modify)
    InsertItem();
  else if (key == ui::kDelete && mode_ == Mode::Modify)
    DeleteItem();
  else
    return;
  key = ui::kNoKey;
}

void TfrmFormulaEdit::StoreCri() {
  if (mode_ == Mode::Modify) {
    cri_.Formula = Join(items_, "");
    return;
  }
  CleanName();
  if (const std::string name = Trim((*this)["edCriteriaDisplayName"].Text()); !name.empty()) cri_.SetName(name);
  cri_.Period = std::max(GetPeriodIndex(), -1);
}

bool TfrmFormulaEdit::CheckCanClose() {
  if (Result() != ui::kOk) return true;
  StoreCri();
  const std::string error = SyntaxError(cri_, group_.Manager().TypeMap());
  if (!error.empty()) ToDlgUtil::ShowNotice(this, "文法錯誤:\r\n" + error, ui::kYellow);
  return error.empty();
}

// ---- Building

void TfrmFormulaEdit::StartBuilding() {
  BuildAround({{ui::Label("lblCriGrpName", group_.Name()).Color(ui::kNavy), ui::Label("", "　公式條件名稱"),
                ui::Edit("edCriteriaDisplayName", cri_.Name()),
                ui::ComboBox("cbxCriteriaPeriod", PeriodCaptionsOrAny()).Width(110),
                ui::Button("miBackSpace", "上一步", [this] { SetFormula(WithoutLastToken(cri_.Formula)); })},
               {ui::Item(formula_).Height(130)},
               {ui::Space(), ui::Button("bbOK", "完成", ui::kOk), ui::Button("bbCancel", "取消", ui::kCancel)}});
  period_ = &(*this)["cbxCriteriaPeriod"];
  period_->SetValue(std::clamp(cri_.Period, -1, TGxU::PeriodNameCount()) + 1);
  (*this)["edCriteriaDisplayName"].OnExit = [this] { CleanName(); };
  formula_.OnLook = [](ui::Cell, ui::CellLook& look) { look.back = ui::kWindow; };
  formula_.OnSelecting = [](ui::Cell) { return false; };
  formula_.OnResize = [this] { SetFormula(cri_.Formula); };
  SetFormula(cri_.Formula);
}

void TfrmFormulaEdit::CleanName() {
  ui::Control& name = (*this)["edCriteriaDisplayName"];
  if (const std::string clean = TGxU::ReplaceSetChars(name.Text(), ",;"); clean != name.Text()) name.SetText(clean);
}

void TfrmFormulaEdit::AppendToken(const std::string& token) {
  SetFormula(cri_.Formula + token);
  if (HasReference(token) && (*this)["pcTokens"].Value() != kTokens) ShowCategory(1);  // an operator must follow
}

// A row for each line, so that the end of a long formula can be scrolled into view.
void TfrmFormulaEdit::SetFormula(std::string formula) {
  cri_.Formula = std::move(formula);
  last_ = LastKind(cri_.Formula);
  const TArrayOfString lines = Split(
      ToAsgUtils::FormatCriteriaLines(cri_.Formula, &group_, ToAsgUtils::ColumnsOfText(formula_, 0)).markup, "<BR>");
  formula_.SetSize(1, static_cast<int>(lines.size()));
  for (int row = 0; const std::string& line : lines) formula_.Set(0, row, line), formula_.FitRow(row++);
  formula_.SetTop(formula_.RowCount());
  period_->SetEnabled(cri_.Formula.empty());  // the tokens take it when they are made
  (*this)["spNumeric"].SetEnabled(CanUseToken(kValueToken));
  tokens_.Invalidate();
}

// ---- Modifying

void TfrmFormulaEdit::StartModifying() {
  BuildAround({{formula_},
               {ui::Button("bbInsertItem", "插入(Ins)", [this] { InsertItem(); }),
                ui::Button("bbDeleteItem", "刪除(Del)", [this] { DeleteItem(); }),
                ui::Button("bbReplaceItem", "更換", [this] { ReplaceItem(); }),
                ui::Button("bbModifyItem", "修改", [this] { ModifyItem(); }),
                ui::Button("bbStockPeriod", "指定股票與週期", [this] { SetItemStockAndPeriod(); }), ui::Space(),
                ui::Button("bbOK", "完成", ui::kOk), ui::Button("bbCancel", "取消", ui::kCancel)}});
  EnableButtons(false);
  (*this)["sbSearch"].SetEnabled(false);
  (*this)["pcTokens"].SetEnabled(false);

  items_ = TGxSOC::SplitTokens(cri_.Formula);
  formula_.SetRowHeight(ui::Scaled(44));
  formula_.SetBackColor(ui::kSilver);
  item_menu_ = ButtonMenu(*this, {{"bbReplaceItem"},
                                  {"bbModifyItem"},
                                  {"bbInsertItem", "插入"},
                                  {"bbDeleteItem", "刪除"},
                                  {"-"},
                                  {"bbStockPeriod"}});
  formula_.SetPopup(item_menu_.get());
  formula_.OnLook = [this](ui::Cell cell, ui::CellLook& look) {
    const bool item = cell.row * kItemsPerRow + cell.column < std::ssize(items_);
    look.back = cell == formula_.Current() ? ui::kAqua : item ? ui::kWindow : ui::kSilver;
    look.h_align = 2;
  };
  formula_.OnSelect = [this](ui::Cell) {
    (*this)["bbModifyItem"].SetEnabled(EntryWithParameters());
    (*this)["bbStockPeriod"].SetEnabled(ItemAtCursor() && !ItemAtCursor()->empty());
  };
  formula_.OnCellDblClick = [this](ui::Cell) { ReplaceItem(); };
  ShowItems(0);
  formula_.SetFocus();
}

void TfrmFormulaEdit::ShowItems(int current) {
  const auto count = static_cast<int>(items_.size());
  formula_.Clear();
  formula_.SetSize(kItemsPerRow, std::max(count / kItemsPerRow + 1, kLeastItemRows));
  for (int i = 0; const std::string& item : items_) {
    formula_.Set(i % kItemsPerRow, i / kItemsPerRow,
                 ToAsgUtils::TokenColorTag(item) + ToAsgUtils::FormatToken(item, &group_) + "</FONT>");
    formula_.FitRow(i++ / kItemsPerRow);
  }
  formula_.Select({current % kItemsPerRow, current / kItemsPerRow});
  formula_.OnSelect(formula_.Current());
}

int TfrmFormulaEdit::CurrentItem() const {
  const int place = formula_.Current().row * kItemsPerRow + formula_.Current().column;
  return place >= 0 && place <= std::ssize(items_) ? place : -1;
}

std::string* TfrmFormulaEdit::ItemAtCursor() {
  const int place = CurrentItem();
  return place >= 0 && place < std::ssize(items_) ? &items_[static_cast<std::size_t>(place)] : nullptr;
}

const ToFCCode* TfrmFormulaEdit::EntryWithParameters() {
  const ToFCCode* entry = ItemAtCursor() ? TGxFCCodeMgr::FindCode(TGxSOC::ParseCode(*ItemAtCursor()).iFAT) : nullptr;
  const bool asks = entry && (entry->ParamCount > 0 || entry->Code == TGxSOC::kNumber);
  return asks && MayFollow(entry->Kind, kNoToken) ? entry : nullptr;
}

void TfrmFormulaEdit::InsertItem() {
  const int place = CurrentItem();
  if (place < 0) return;
  items_.insert(items_.begin() + place, "");
  ShowItems(place);
}

void TfrmFormulaEdit::DeleteItem() {
  if (!ItemAtCursor()) return;
  const int place = CurrentItem();
  items_.erase(items_.begin() + place);
  ShowItems(place);
}

void TfrmFormulaEdit::ReplaceItem() {
  const int place = CurrentItem();
  const auto token = place < 0 ? std::nullopt : ExecuteFormulaEditLite(this, {.excluded_kinds = 0});
  if (!token) return;
  if (!ItemAtCursor()) items_.emplace_back();
  *ItemAtCursor() = *token;
  ShowItems(place + 1);
}

void TfrmFormulaEdit::ModifyItem() {
  const ToFCCode* entry = EntryWithParameters();
  if (!entry) return;
  const TrSocCode old = TGxSOC::ParseCode(*ItemAtCursor());
  *ItemAtCursor() = EditTokenParams(this, *entry, old.iPeriod, old.sSecuID, old.asPar).value_or(old.sCode);
  ShowItems(CurrentItem());
}

void TfrmFormulaEdit::SetItemStockAndPeriod() {
  std::string* item = ItemAtCursor();
  if (!item || item->empty()) return;
  *item = TfrmDlgStkPrdSetup::Execute(this, *item).value_or(*item);
  ShowItems(CurrentItem());
}
