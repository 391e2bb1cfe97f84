#include "dialogs/criteria/criteria_grid.h"

#include <algorithm>
#include <cstdlib>

#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/time/period_names.h"
#include "screening/ToCriGrpMgr.h"
#include "screening/formula_text.h"

namespace {
enum { kNumberColumn, kNameColumn, kPeriodColumn, kTextColumn };
constexpr int kShortPeriodNames = 2;
}  // namespace

CriteriaGrid::CriteriaGrid(ui::Component* owner, std::string name, char kind)
    : StringGrid(owner, std::move(name)), kind_(kind) {
  SetSize(kTextColumn + 1, 0);
  SetWidths({ui::Scaled(52), ui::Scaled(156), ui::Scaled(63), 0});
  SetRowHeight(ui::Scaled(30));
  OnLook = [](ui::Cell cell, ui::CellLook& look) {
    if (cell.column == kNumberColumn || cell.column == kPeriodColumn) look.h_align = 2;
  };
}

void CriteriaGrid::Fill(ToCriGrp* group) {
  const int row = Current().row;
  criteria_ = group ? group->GetOrderedCriList(kind_) : std::vector<ToCri*>();
  SetSize(Columns(), static_cast<int>(criteria_.size()));
  WriteRows();
  SelectRow(row);
}

void CriteriaGrid::WriteRows() {
  for (int row = 0; const ToCri* cri : criteria_) {
    Set(kNumberColumn, row, std::to_string(row + 1));
    ToAsgUtils::FillCriteriaRow(*this, kTextColumn, row++, *cri);
  }
}

void CriteriaGrid::Resize() {
  StringGrid::Resize();
  WriteRows();
}

ToCri* CriteriaGrid::Selected() const {
  const int row = Current().row;
  return row >= 0 && row < std::ssize(criteria_) ? criteria_[static_cast<std::size_t>(row)] : nullptr;
}

void CriteriaGrid::SelectRow(int row) { Select({kNameColumn, std::min(std::max(row, 0), RowCount() - 1)}); }

void CriteriaGrid::SelectCri(const ToCri* cri) {
  const auto found = std::ranges::find(criteria_, cri);
  SelectRow(found == criteria_.end() ? 0 : static_cast<int>(found - criteria_.begin()));
}

void CriteriaGrid::SearchName(const std::string& caption) {
  ToAsgUtils::SearchGrid(*this, kNameColumn, kNameColumn, caption);
}

int ToAsgUtils::ColumnsOfText(const ui::StringGrid& grid, int column) {
  constexpr int kSpare = 3, kLeast = 20;  // the margins, and a scroll bar that may yet come
  return std::max(kLeast, grid.Width(column) * 2 / std::max(1, std::abs(grid.GetFont().height)) - kSpare);
}

void ToAsgUtils::FillCriteriaRow(ui::StringGrid& grid, int column, int row, const ToCri& cri) {
  const std::string period = TGxU::PeriodName(kShortPeriodNames, cri.IsPattern() ? cri.Sample.Period : cri.Period);
  grid.Set(column - 2, row, cri.Name());
  grid.Set(column - 1, row, period.empty() ? "任意" : period);
  grid.Set(column, row,
           cri.IsPattern() ? PatternText(cri, KOVA().OpeningMinute(cri.Sample.SecuID))
                           : FormatCriteriaLines(cri.Formula, cri.Group, ColumnsOfText(grid, column)).markup);
  grid.FitRow(row);
}

bool ToAsgUtils::SearchGrid(ui::StringGrid& grid, int first_column, int last_column, const std::string& caption) {
  TArrayOfString texts;
  std::vector<ui::Cell> cells;
  for (int row = 0; row < grid.RowCount(); ++row)
    for (int column = first_column; column <= last_column; ++column)
      if (!grid.At(column, row).empty()) texts.push_back(grid.At(column, row)), cells.push_back({column, row});
  const auto found = std::ranges::find(texts, ToDlgUtil::Search(grid.ParentForm(), caption, texts));
  if (found == texts.end()) return false;
  const ui::Cell cell = cells[static_cast<std::size_t>(found - texts.begin())];
  grid.Select(cell);
  grid.SetFocus();
  if (grid.OnSelect) grid.OnSelect(cell);
  return true;
}

std::vector<std::string> PeriodCaptions() {
  return {"日線", "週線", "月線", "５分", "10分", "15分", "20分",
          "30分", "45分", "60分", "90分", "１分", "２分", "３分"};
}

std::vector<std::string> PeriodCaptionsOrAny() {
  std::vector<std::string> captions = PeriodCaptions();
  captions.insert(captions.begin(), "任意週期");
  return captions;
}

bool SaveCriteria(ui::Form* owner) {
  const bool saved = KOVA().Criteria().SaveToFile();
  if (!saved) ToDlgUtil::ReportFailedSave(owner, TGxDirMgr::CriteriaFilePath(""));
  return saved;
}
