#pragma once
// What the formula editor and its picker have in common: the buttons and pages from which tokens are chosen, by mouse
// or by key.
#include <array>
#include <string>

#include "dialogs/criteria/criteria_grid.h"
#include "screening/formula_editing.h"
#include "toolkit/Form.h"
#include "toolkit/MenuItem.h"

class TokenChooser : public ui::Form {
 protected:
  enum Page { kTokens, kConditions, kFormulas, kCandlePatterns, kLinePatterns, kBarPatterns };

  TokenChooser(ui::Form* owner, std::string name, const std::string& caption, ToCriGrp& group);
  void BuildAround(ui::Rows below);  // the buttons, the pages, and these rows

  virtual bool CanUseToken(int kind) const = 0;
  virtual int GetPeriodIndex() const { return -1; }  // of new tokens
  virtual void AppendToken(const std::string& token) = 0;
  virtual void ParametersCancelled() {}
  virtual bool TakesKeys() { return true; }

  void ShowPage(Page page);
  void ShowCategory(int category);
  void EnableButtons(bool enabled);  // those that change the page
  void PickCurrent();                // the selected cell or row of the page in view
  void KeyPress(char32_t& character) override;

  ToCriGrp& group_;
  ui::StringGrid tokens_{this, "gDefault"};

 private:
  ui::Row Buttons();
  void FillTokenGrid();
  void LookOfToken(ui::Cell cell, ui::CellLook& look) const;
  const ToFCCode* EntryAt(ui::Cell cell) const { return tokens_.Object<const ToFCCode>(cell.column, cell.row); }
  CriteriaGrid* ShownCriteria();  // null on the page of tokens
  void Pick(const ToFCCode* entry);
  void InsertNumber(const std::string& start);
  void Search();

  std::array<CriteriaGrid, 5> criteria_;                   // of the pages behind the first
  std::array<int, kTokenCategories + 1> first_rows_ = {};  // of the categories
  ui::MenuItem help_menu_;
};
