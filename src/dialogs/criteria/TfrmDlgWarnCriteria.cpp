#include <algorithm>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "application/warnings/TolWarnStk.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/TfrmDlgFCGroupSetup.h"
#include "dialogs/criteria/warning_dialogs.h"
#include "dialogs/pickers/TfrmStkSelect.h"
#include "dialogs/simple/button_menu.h"
#include "foundation/text/Text.h"
#include "screening/ToCriGrpMgr.h"

namespace {

enum { kActiveColumn, kScopeColumn, kGroupColumn, kNameColumn, kPeriodColumn, kTextColumn, kCheckColumn };
enum { kEveryStock, kOneStock, kFirstWatchList };  // the entries of a scope

std::vector<std::string> CheckCaptions() {
  std::vector<std::string> captions = PeriodCaptions();
  captions.erase(captions.begin(), captions.end() - WarnLine::kPeriodCodes);
  captions[0] = "每筆";
  return captions;
}

class TfrmDlgWarnCriteria : public ui::Form {
 public:
  TfrmDlgWarnCriteria(ui::Form* owner, const TolWarnStk& warnings) : Form(owner, "TfrmDlgWarnCriteria", "設定") {
    for (WarnLine& line : warnings.Lines()) warnings_.push_back({std::move(line)});
    Build({{grid_},
           {ui::Button("bbSelectCriteria", "加入", [this] { AddCriterion(); }),
            ui::Button("bbSelectDisplayField", "移除", [this] { Remove(); }),
            ui::Button("btnUp", "上移", [this] { Move(-1); }), ui::Button("btnDown", "下移", [this] { Move(1); }),
            ui::Button("bbStockWarning", "個股價量警示", [this] { AddAlert(); }), ui::Space(),
            ui::CheckBox("cbxIsEnabled", "啟動"), ui::Button("bbOK", "確定", ui::kOk),
            ui::Button("bbCancel", "取消", ui::kCancel)}});
    (*this)["cbxIsEnabled"].SetValue(warnings.IsWarnOn());
    SetBorder(ui::Border::Sizeable);
    SetClientSize(ui::Scaled(960), ui::Scaled(420));

    const TolStkGrpMgr& groups = KOVA().Groups();
    for (int i = 0; i < groups.GetCount(); ++i)
      if (groups.GetGroupID(i) != TolStkGrpMgr::kAllStocks && !groups.LoadGroup(i).empty())
        watch_lists_.push_back(groups.GetGroupID(i));
    grid_.SetFixed(0, 1);
    grid_.SetWidths(
        {ui::Scaled(52), ui::Scaled(121), ui::Scaled(121), ui::Scaled(141), ui::Scaled(56), 0, ui::Scaled(90)});
    grid_.SetRowHeight(ui::Scaled(30));
    menu_ = ButtonMenu(*this, {{"bbSelectCriteria"}, {"bbSelectDisplayField"}, {"-"}, {"btnUp"}, {"btnDown"}});
    grid_.SetPopup(menu_.get());
    grid_.OnLook = [this](ui::Cell cell, ui::CellLook& look) {
      if (cell.row == 0 || cell.column == kPeriodColumn) look.h_align = 2;
      if (cell.row == grid_.Current().row) look.back = ui::kAqua;
    };
    grid_.OnCheck = [this](ui::Cell cell) { Line(cell.row).SetActive(grid_.Checked(cell.column, cell.row)); };
    grid_.OnResize = [this] { WriteTexts(); };
    Fill(1);
  }

  std::vector<WarnLine> Lines() const {
    std::vector<WarnLine> lines;
    for (const Warning& warning : warnings_) lines.push_back(warning.line);
    return lines;
  }
  // The boxes that are still to be ticked before every new warning is checked. A new one comes without its tick.
  std::string BoxesForNewOnes() {
    const auto is_off = [](const Warning& warning) { return warning.is_new && !warning.line.Active(); };
    TArrayOfString boxes;
    if (std::ranges::any_of(warnings_, is_off)) boxes.push_back("該列的「啟用」");
    if (std::ranges::any_of(warnings_, &Warning::is_new) && !(*this)["cbxIsEnabled"].Value())
      boxes.push_back("下方的「啟動」");
    return Join(boxes, "和");
  }
  CriteriaChanges changes;  // in the picker

 private:
  struct Warning {
    WarnLine line;
    bool is_new = false;
  };

  WarnLine& Line(int row) { return warnings_[static_cast<std::size_t>(row - 1)].line; }
  bool HasLine(int row) const { return row >= 1 && row <= std::ssize(warnings_); }
  const ToCri* CriOf(int row) { return KOVA().Criteria().FindCri(Line(row).GroupId(), Line(row).CriId()); }

  void Fill(int selected) {
    grid_.Clear();
    for (ui::Control* list : std::exchange(lists_, {})) list->Free();
    grid_.SetSize(kCheckColumn + 1, static_cast<int>(warnings_.size()) + 1);
    grid_.SetRowTexts(0, {"啟用", "警示股票", "群組", "條件名稱", "週期", "條件內容", "檢查間隔"});
    for (int row = 1; HasLine(row); ++row) {
      if (!CriOf(row)) continue;
      grid_.SetCheck(kActiveColumn, row, Line(row).Active());
      ui::Control& scope = AddList(kScopeColumn, row, "cbxScope");
      scope.OnChange = [this, row, &scope] { ChooseScope(row, scope); };
      ShowScope(row, scope);
      ui::Control& period = AddList(kCheckColumn, row, "cbxPeriod");
      period.SetItems(CheckCaptions(), Line(row).PeriodCode());
      period.OnChange = [this, row, &period] { Line(row).SetPeriodCode(period.Value()); };
    }
    WriteTexts();
    grid_.Select(warnings_.empty() ? ui::Cell{} : ui::Cell{kNameColumn, std::min(selected, grid_.RowCount() - 1)});
  }

  void WriteTexts() {
    for (int row = 1; HasLine(row); ++row) {
      const ToCri* cri = CriOf(row);
      grid_.Set(kGroupColumn, row, cri ? cri->Group->Name() : "");
      cri ? ToAsgUtils::FillCriteriaRow(grid_, kTextColumn, row, *cri) : grid_.Set(kNameColumn, row, "{已刪除}");
    }
  }

  ui::Control& AddList(int column, int row, const char* name) {
    lists_.push_back(&grid_.Add(ui::ComboBox(Format("%s%d", name, row), {})));
    grid_.Put(column, row, lists_.back());
    return *lists_.back();
  }

  // What is not among the usual entries, a stock or a watch list that is empty or gone, is shown as one more.
  void ShowScope(int row, ui::Control& list) {
    const TolStkGrpMgr& groups = KOVA().Groups();
    std::vector<std::string> entries = {"全部股票", "單股警示"};
    for (const std::string& id : watch_lists_) entries.push_back(groups.GetGroupNameByID(id));
    const auto watch_list = Line(row).WatchList();
    const TArrayOfString stocks = Line(row).Stocks();
    const auto place = std::ranges::find(watch_lists_, watch_list) - watch_lists_.begin();
    if (!stocks.empty()) {
      const std::string name = groups.GetStkName(stocks[0]);
      entries.push_back((name.empty() ? stocks[0] : name) + (stocks.size() > 1 ? "..." : ""));
    } else if (watch_list && place == std::ssize(watch_lists_)) {
      const std::string name = groups.GetGroupNameByID(*watch_list);
      entries.push_back(name.empty() ? "{已刪除}" : name);
    }
    list.SetItems(entries, watch_list || !stocks.empty() ? kFirstWatchList + static_cast<int>(place) : kEveryStock);
  }

  void ChooseScope(int row, ui::Control& list) {
    const int entry = list.Value();
    std::string id;
    if (entry == kEveryStock) {
      Line(row).SetStocks("");
    } else if (entry == kOneStock && TfrmStkSelect::Execute(this, "選擇股票", id)) {
      Line(row).SetStocks(id);
    } else if (entry >= kFirstWatchList && entry - kFirstWatchList < std::ssize(watch_lists_)) {
      Line(row).SetWatchList(watch_lists_[static_cast<std::size_t>(entry - kFirstWatchList)]);
    }
    ShowScope(row, list);
  }

  void AddCriterion() {
    const auto chosen = TfrmDlgFCGroupSetup_Lite::Execute(this, &changes);
    if (chosen) warnings_.push_back({WarnLine(chosen->group_id, chosen->cri_id), true});
    Fill(chosen ? static_cast<int>(warnings_.size()) : grid_.Current().row);
  }

  void AddAlert() {
    const auto alert = TfrmDlgStockWarning::Execute(this);
    ToCriGrp& alerts = *KOVA().Criteria().FindCriGrp(ToCriGrp::kAlertsId);
    const ToCri* cri =
        alert ? alerts.AddCriFromText(Format("%s;N;C;0;0;-1;%s", alerts.GetFreeCriID(), alert->record_tail)) : nullptr;
    if (!cri) return;
    SaveCriteria(this);
    warnings_.push_back({WarnLine(alerts.Id(), cri->Id, alert->stock), true});
    Fill(static_cast<int>(warnings_.size()));
  }

  void Remove() {
    const int row = grid_.Current().row;
    if (!HasLine(row)) return;
    warnings_.erase(warnings_.begin() + (row - 1));
    Fill(row);
  }

  void Move(int step) {
    const int row = grid_.Current().row;
    if (!HasLine(row) || !HasLine(row + step)) return;
    std::iter_swap(warnings_.begin() + (row - 1), warnings_.begin() + (row + step - 1));
    Fill(row + step);
  }

  std::vector<Warning> warnings_;    // row r shows the one at r - 1
  TArrayOfString watch_lists_;       // the ids of those that have members
  std::vector<ui::Control*> lists_;  // in the cells
  std::unique_ptr<ui::MenuItem> menu_;
  ui::StringGrid grid_{this, "g0"};
};

}  // namespace

bool ExecuteWarnSetupDialog(ui::Form* owner, TolWarnStk& warnings, CriteriaChanges& changes) {
  TfrmDlgWarnCriteria form(owner, warnings);
  const bool confirmed = form.ShowModal() == ui::kOk, on = form["cbxIsEnabled"].Value();
  const std::vector<WarnLine> lines = form.Lines();
  const bool new_lines = confirmed && lines != warnings.Lines(), switched = confirmed && on != warnings.IsWarnOn();
  if (new_lines) {
    if (warnings.SetLines(lines))
      warnings.DeleteUnusedAlerts();
    else
      ToDlgUtil::ReportFailedSave(owner, "REALWARN.CRI");
  }
  if (switched) warnings.SetWarnOn(on);
  if (const std::string boxes = form.BoxesForNewOnes(); confirmed && !boxes.empty())
    ToDlgUtil::ShowNotice(owner, "新的警示尚未生效\r\n請在「設定警示條件」勾選\r\n" + boxes);
  changes = form.changes;
  return new_lines || switched;
}
