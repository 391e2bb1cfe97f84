#pragma once
// Criteria in grids, and what the dialogs of criteria share.
#include <string>
#include <vector>

#include "toolkit/StringGrid.h"

class ToCri;
class ToCriGrp;

// The criteria of one kind, a row each: number, name, period, text. It keeps pointers: fill it anew when the group's
// criteria have changed.
class CriteriaGrid : public ui::StringGrid {
 public:
  CriteriaGrid(ui::Component* owner, std::string name, char kind);
  char Kind() const { return kind_; }
  void Fill(ToCriGrp* group);  // null: no rows. The selected row stays, as far as there is one
  const std::vector<ToCri*>& Criteria() const { return criteria_; }
  ToCri* Selected() const;  // none: nullptr
  void SelectRow(int row);  // beyond the rows: the last
  void SelectCri(const ToCri* cri);
  void SearchName(const std::string& caption);

 protected:
  void Resize() override;

 private:
  void WriteRows();
  char kind_;
  std::vector<ToCri*> criteria_;
};

namespace ToAsgUtils {

// Name, period and text go to the three columns that end with `column`; the row is as high as they need.
void FillCriteriaRow(ui::StringGrid& grid, int column, int row, const ToCri& cri);
int ColumnsOfText(const ui::StringGrid& grid, int column);  // that fit into a line of its cells

// Asks for one of the texts in these columns, and selects its cell. False: there is none, or the user gave up.
bool SearchGrid(ui::StringGrid& grid, int first_column, int last_column, const std::string& caption);

}  // namespace ToAsgUtils

std::vector<std::string> PeriodCaptions();       // "日線" to "３分", by period
std::vector<std::string> PeriodCaptionsOrAny();  // "任意週期" before them
bool SaveCriteria(ui::Form* owner);              // the user is told when it fails
