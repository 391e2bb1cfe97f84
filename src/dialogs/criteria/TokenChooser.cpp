#include "dialogs/criteria/TokenChooser.h"

#include <algorithm>
#include <cstdlib>

#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/token_dialogs.h"
#include "dialogs/help.h"
#include "foundation/text/Text.h"
#include "indicators/formulas/TGxFCCodeMgr.h"
#include "screening/ToCriGrp.h"
#include "toolkit/services/TGxSCR.h"

namespace {

constexpr const char* kCategories[kTokenCategories] = {"數學符號", "型態", "傳統", "籌碼", "分價", "資券",
                                                       "晴川",     "松濤", "月橋", "財報", "即時"};
constexpr ui::Color kCellColor = 0xC1FAFD, kChosenColor = 0xEACBB6;
constexpr ui::MenuRow kHelpMenu[] = {{0, "說明", 0, "miHelp"}};

std::string CategoryButton(int category) { return Format("ssp%d", category); }

}  // namespace

TokenChooser::TokenChooser(ui::Form* owner, std::string name, const std::string& caption, ToCriGrp& group)
    : Form(owner, std::move(name), caption),
      group_(group),
      criteria_{CriteriaGrid(this, "gCriteria", ToCri::kCondition), CriteriaGrid(this, "gFormula", ToCri::kFormula),
                CriteriaGrid(this, "g3", ToCri::kCandles), CriteriaGrid(this, "g4", ToCri::kLines),
                CriteriaGrid(this, "g5", ToCri::kBars)},
      help_menu_(kHelpMenu, [this](ui::MenuItem&) { ToAsgUtils::ShowHelp(this, EntryAt(tokens_.Current())->Extra); }) {
  help_menu_.OnClick = [this] {
    const ToFCCode* entry = EntryAt(tokens_.Current());
    help_menu_.items[0]->enabled = entry && !entry->Extra.empty();
  };
  FillTokenGrid();
  for (CriteriaGrid& grid : criteria_) {
    grid.Fill(&group);
    grid.OnCellDblClick = [this](ui::Cell) { PickCurrent(); };
  }
}

void TokenChooser::BuildAround(ui::Rows below) {
  std::vector<ui::Item> pages = {tokens_};
  pages.insert(pages.end(), criteria_.begin(), criteria_.end());
  below.insert(below.begin(), {Buttons(), {ui::Pages("pcTokens", std::move(pages))}});
  Build(std::move(below));
  SetBorder(ui::Border::Sizeable);
  SetClientSize(ui::Scaled(1023), ui::Scaled(690));
  ShowCategory(1);
}

ui::Row TokenChooser::Buttons() {
  const int width = TGxSCR::ScreenWidth() < ui::Scaled(1000) ? 38 : 50;  // of two characters
  ui::Row row = {ui::Button("spNumeric", "數字", [this] { InsertNumber(""); }).Width(width)};
  for (int category = 1; category <= kTokenCategories; ++category)
    row.push_back(ui::Toggle(CategoryButton(category), kCategories[category - 1], [this, category] {
                    ShowCategory(category);
                  }).Width(category == 1 ? width + 30 : width));
  row.insert(row.end(), {ui::Toggle("sbCriteria", "條件", [this] { ShowPage(kConditions); }).Width(width),
                         ui::Toggle("sbFormula", "公式", [this] { ShowPage(kFormulas); }).Width(width), ui::Space(),
                         ui::Button("sbSearch", "找", [this] { Search(); }).Width(width - 12),
                         ui::Button("sbHelp", "說明", [this] { ToAsgUtils::ShowHelp(this, "MORVEL"); }).Width(width)});
  return row;
}

void TokenChooser::FillTokenGrid() {
  const std::vector<TokenPlace> places = LayOutTokens();
  tokens_.SetSize(kTokensPerRow + 1, places.empty() ? 0 : places.back().row + 1);
  tokens_.SetFixed(1, 0);
  tokens_.SetWidths({ui::Scaled(76)});
  tokens_.SetRowHeight(ui::Scaled(26));
  for (int category = 0; const auto& [column, row, entry] : places) {
    if (std::exchange(category, entry->Group) != entry->Group) {
      tokens_.Set(0, row, kCategories[category - 1]);
      first_rows_[static_cast<std::size_t>(category)] = row;
    }
    tokens_.Set(column + 1, row, entry->Name);
    tokens_.SetObject(column + 1, row, const_cast<ToFCCode*>(entry));
  }
  tokens_.SetPopup(&help_menu_);
  tokens_.OnLook = [this](ui::Cell cell, ui::CellLook& look) { LookOfToken(cell, look); };
  tokens_.OnCellDblClick = [this](ui::Cell cell) { Pick(EntryAt(cell)); };
}

void TokenChooser::LookOfToken(ui::Cell cell, ui::CellLook& look) const {
  look.h_align = 2;
  const ToFCCode* entry = EntryAt(cell);
  const bool caption = cell.column == 0 && !tokens_.At(0, cell.row).empty();
  const bool usable = entry && CanUseToken(entry->Kind);
  look.back = caption ? ui::kNavy : cell == tokens_.Current() ? kChosenColor : entry ? kCellColor : ui::kButtonFace;
  look.font.color = caption ? ui::kWhite : usable ? ui::kBlue : ui::kBlack;
  look.font.style = caption || usable ? ui::kBold : 0;
  if (!entry) return;
  const int fitting = (tokens_.Width(cell.column) - 2 * ui::kPadding) * 2 / std::max(Columns(entry->Name), 1);
  if (fitting < std::abs(look.font.height)) look.font.height = std::max(fitting, 8);  // a long name is written smaller
}

CriteriaGrid* TokenChooser::ShownCriteria() {
  const int page = (*this)["pcTokens"].Value();
  return page > kTokens ? &criteria_[static_cast<std::size_t>(page - 1)] : nullptr;
}

void TokenChooser::ShowPage(Page page) {
  (*this)["pcTokens"].SetValue(page);
  if (page == kConditions || page == kFormulas) (*this)[page == kConditions ? "sbCriteria" : "sbFormula"].SetValue(1);
  (ShownCriteria() ? *ShownCriteria() : tokens_).SetFocus();
}

void TokenChooser::ShowCategory(int category) {
  if (category < 1 || category > kTokenCategories) return;
  ShowPage(kTokens);
  (*this)[CategoryButton(category)].SetValue(1);
  const int row = first_rows_[static_cast<std::size_t>(category)];
  tokens_.Select({1, row});
  tokens_.SetTop(row);
}

void TokenChooser::EnableButtons(bool enabled) {
  for (int category = 1; category <= kTokenCategories; ++category)
    (*this)[CategoryButton(category)].SetEnabled(enabled);
  for (const char* name : {"spNumeric", "sbCriteria", "sbFormula"}) (*this)[name].SetEnabled(enabled);
}

void TokenChooser::PickCurrent() {
  const CriteriaGrid* grid = ShownCriteria();
  if (!grid) return Pick(EntryAt(tokens_.Current()));
  if (grid->Selected() && CanUseToken(kValueToken)) AppendToken(grid->Selected()->GetReference());
}

void TokenChooser::Pick(const ToFCCode* entry) {
  if (!entry || !CanUseToken(entry->Kind)) return;
  if (const auto token = EditTokenParams(this, *entry, GetPeriodIndex()))
    AppendToken(*token);
  else
    ParametersCancelled();
}

void TokenChooser::InsertNumber(const std::string& start) {
  if (!(*this)["spNumeric"].Enabled()) return;
  if (std::string token; ToDlgUtil::InputNumber(this, token, start))
    AppendToken(token);
  else
    ParametersCancelled();
}

void TokenChooser::KeyPress(char32_t& character) {
  Form::KeyPress(character);
  if (character <= ' ' || character > '~' || !TakesKeys()) return;
  const std::string typed = UpperCase(std::string(1, static_cast<char>(std::exchange(character, 0))));
  const bool sign = typed == "-" && CanUseToken(kValueToken);
  if (sign || typed == "." || ParseInt(typed))
    InsertNumber(typed);
  else
    Pick(TGxFCCodeMgr::FindByKey(typed[0]));
}

void TokenChooser::Search() {
  if (CriteriaGrid* grid = ShownCriteria())
    grid->SearchName("尋找條件");
  else
    ToAsgUtils::SearchGrid(tokens_, 1, kTokensPerRow, "尋找設定按鈕");
}
