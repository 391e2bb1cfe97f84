#pragma once
// The formula editor, and its picker for a single token.
#include <optional>
#include <string>

#include "dialogs/criteria/TokenChooser.h"
#include "screening/ToCri.h"

struct TokenPick {
  static constexpr unsigned kAllButValues = 0b1101110;  // operators, parentheses and the words of a choice

  unsigned excluded_kinds = kAllButValues;  // bit n: tokens of kind n cannot be picked
  int page_code = -1;  // the code of a reference or a likeness: only the criteria of its kind are offered
  int category = -1;   // of the tokens that are shown first, from 1
};
// A field, a function, a number, or a reference to a criterion of the active group. None: it was cancelled.
std::optional<std::string> ExecuteFormulaEditLite(ui::Form* owner, const TokenPick& pick = {});

// Works on a copy of the criterion, and closes with OK only when that passes the syntax check.
class TfrmFormulaEdit : public TokenChooser {
 public:
  enum class Mode { Build, Modify };  // token after token from the left; or any token of the existing formula
  TfrmFormulaEdit(ui::Form* owner, const ToCri& cri, ToCriGrp& group, Mode mode);
  const ToCri& Edited() const { return cri_; }

 private:
  bool CanUseToken(int kind) const override;
  int GetPeriodIndex() const override { return period_ ? period_->Value() - 1 : -1; }
  void AppendToken(const std::string& token) override;
  bool TakesKeys() override { return mode_ == Mode::Build && !(*this)["edCriteriaDisplayName"].Focused(); }
  void KeyDown(int& key, unsigned shift) override;
  void StoreCri();
  bool CheckCanClose();

  void StartBuilding();
  void SetFormula(std::string formula);
  void CleanName();

  void StartModifying();
  void ShowItems(int current);
  int CurrentItem() const;  // may be the place behind the last one; -1: further behind
  std::string* ItemAtCursor();
  const ToFCCode* EntryWithParameters();  // of that item
  void InsertItem();
  void DeleteItem();
  void ReplaceItem();
  void ModifyItem();
  void SetItemStockAndPeriod();

  const Mode mode_;
  ToCri cri_;
  TokenKind last_ = kNoToken;
  TArrayOfString items_;  // the tokens, while they are modified; an inserted one is empty
  ui::Control* period_ = nullptr;
  std::unique_ptr<ui::MenuItem> item_menu_;
  ui::StringGrid formula_;
};
