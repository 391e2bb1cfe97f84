// The window, its menus and keys. The commands are in group_commands.cpp and criterion_commands.cpp.
#include "dialogs/criteria/TfrmDlgFCGroupSetup.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "dialogs/help.h"
#include "foundation/text/Text.h"
#include "screening/ToCriGrpMgr.h"

using Dialog = TfrmDlgFCGroupSetup;

const Dialog::Kind Dialog::kKinds[] = {
    {"選股條件", "MORVEL", "刪除搜尋條件?", "搜尋條件命名", " 輸入條件名稱"},
    {"指標公式", "MORVEL", "刪除計算公式?", "自訂公式命名", " 自訂公式名稱"},
    {"Ｋ線型態", "MORVEL_K", "刪除Ｋ線型態?", "Ｋ線型態命名", " Ｋ線型態名稱"},
    {"折線型態", "MORVEL_L", "刪除折線型態?", "折線型態命名", " 折線型態名稱"},
    {"柱狀體型態", "MORVEL_B", "刪除柱狀體型態?", "柱狀體型態命名", " 柱狀體型態名稱"}};

struct Dialog::CommandRow {
  enum Needs { kNothing, kGroup, kCriterion, kFormula, kPattern, kCondition };  // to be selected
  std::string_view name;                                                        // of its menu items
  Needs needs;
  void (Dialog::*run)();  // null: it opens a sub-menu, or its items differ by their tag
  int key = ui::kNoKey;   // in the group list for those of groups, else in the criteria
  bool OfGroups() const { return name.starts_with("miGroup"); }
};

const Dialog::CommandRow Dialog::kCommands[] = {
    {"miGroupNew", CommandRow::kNothing, &Dialog::NewGroup, ui::kF1},
    {"miGroupDelete", CommandRow::kGroup, &Dialog::DeleteGroup, ui::kDelete},
    {"miGroupRename", CommandRow::kGroup, &Dialog::RenameGroup, ui::kF3},
    {"miGroupCopy", CommandRow::kGroup, &Dialog::CopyGroup},
    {"miGroupExport", CommandRow::kGroup, &Dialog::ExportGroup},
    {"miGroupImport", CommandRow::kNothing, &Dialog::ImportGroup},
    {"miNew", CommandRow::kNothing, &Dialog::AppendCri, ui::kF1},
    {"miInsert", CommandRow::kCriterion, &Dialog::InsertCri, ui::kInsert},
    {"miDelete", CommandRow::kCriterion, &Dialog::DeleteCri, ui::kDelete},
    {"miRename", CommandRow::kCriterion, &Dialog::RenameCri, ui::kF3},
    {"miModify", CommandRow::kFormula, &Dialog::ModifyCri, ui::kF2},
    {"miCopy", CommandRow::kFormula, &Dialog::CopyCri},
    {"miPeriod", CommandRow::kFormula, nullptr},
    {"miShowSample", CommandRow::kPattern, &Dialog::ShowSample},
    {"miTestCalc", CommandRow::kCondition, &Dialog::TryCondition},
    {"miTestCalc2", CommandRow::kCondition, &Dialog::TryReturn},
    {"miTransfer", CommandRow::kCriterion, nullptr},
    {"miSearchName", CommandRow::kNothing, &Dialog::SearchName},
    {"miSearchContent", CommandRow::kNothing, &Dialog::SearchContent}};

namespace {

constexpr ui::MenuRow kMainMenu[] = {
    {0, "群組"}, {0, "選股條件"}, {0, "條件試算", 0, "miTestCalc"}, {0, "報酬率試算", 0, "miTestCalc2"}};
constexpr ui::MenuRow kGroupMenu[] = {{0, "新增\tF1", 0, "miGroupNew"},
                                      {0, "刪除\tDel", 0, "miGroupDelete"},
                                      {0, "命名\tF3", 0, "miGroupRename"},
                                      {0, "複製", 0, "miGroupCopy"},
                                      {0, "-"},
                                      {0, "匯出", 0, "miGroupExport"},
                                      {0, "匯入", 0, "miGroupImport"}};
constexpr ui::MenuRow kCriterionMenu[] = {{0, "新增\tF1", 0, "miNew"},
                                          {0, "插入\tIns", 0, "miInsert"},
                                          {0, "刪除\tDel", 0, "miDelete"},
                                          {0, "命名\tF3", 0, "miRename"},
                                          {0, "修改\tF2", 0, "miModify"},
                                          {0, "複製", 0, "miCopy"},
                                          {0, "更改週期", 0, "miPeriod"},
                                          {0, "顯示", 0, "miShowSample"},
                                          {0, "-"},
                                          {0, "條件試算", 0, "miTestCalc"},
                                          {0, "報酬率試算", 0, "miTestCalc2"},
                                          {0, "-"},
                                          {0, "轉至霖岳平台", 0, "miTransfer"},
                                          {0, "轉至霖岳平台(條件:選股洗價)", ToCri::kCondition, "miTransfer"},
                                          {0, "轉至霖岳平台(公式:回測)", ToCri::kFormula, "miTransfer"}};
constexpr ui::MenuRow kSearchMenu[] = {{0, "尋找名稱", 0, "miSearchName"}, {0, "尋找內容", 0, "miSearchContent"}};

void AddRows(ui::MenuItem& menu, std::span<const ui::MenuRow> rows) {
  for (const ui::MenuRow& row : rows) menu.Add(std::make_unique<ui::MenuItem>(row.caption, row.tag, row.name));
}

class Picker : public Dialog {
 public:
  explicit Picker(ui::Form* owner) : Dialog(owner) {
    SetMenu(nullptr);
    for (const char* bar : {"Panel4", "Panel6"}) (*this)[bar].SetVisible(false);
  }
  std::optional<TfrmDlgFCGroupSetup_Lite::Chosen> GetSelectedCri() const {
    const ToCri* cri = grids_[kConditions].Selected();
    if (!cri) return {};
    return TfrmDlgFCGroupSetup_Lite::Chosen{cri->Group->Id(), cri->Id};
  }
};

}  // namespace

Dialog::TfrmDlgFCGroupSetup(ui::Form* owner, TradeLines trade_lines, Page page)
    : Form(owner, "TfrmDlgFCGroupSetup", "選擇條件群組&搜尋條件"),
      grids_{CriteriaGrid(this, "gCriteria", ToCri::kCondition), CriteriaGrid(this, "gFormula", ToCri::kFormula),
             CriteriaGrid(this, "gTypeK", ToCri::kCandles), CriteriaGrid(this, "gTypeLine", ToCri::kLines),
             CriteriaGrid(this, "gTypeBar", ToCri::kBars)},
      trade_lines_(trade_lines) {
  const auto small = [](const char* name, const char* text, ui::Action click) {
    return ui::Button(name, text, std::move(click)).Width(42);
  };
  const ui::Row group_bar = {
      small("sbGroupMoveUp", "上移", [this] { MoveGroup(-1); }),
      small("sbGroupMoveDown", "下移", [this] { MoveGroup(1); }), ui::Space(),
      small("sbSearchGroup", "找", [this] { ToAsgUtils::SearchGrid(groups_, 0, 0, "尋找群組"); })};
  ui::Row page_bar;
  for (int i = 0; i < std::ssize(grids_); ++i)
    page_bar.push_back(ui::Toggle(Format("sbPage%d", i), kKinds[i].button, [this, i] { ShowPage(i); }));
  page_bar.insert(page_bar.end(),
                  {ui::Space(),
                   small("sbSearch", "找",
                         [this] {
                           search_menu_.Open((*this)["sbSearch"].ToScreen({0, ui::Scaled(26)}));
                         }),
                   small("sbCriteriaMoveUp", "上移", [this] { MoveCri(-1); }),
                   small("sbCriteriaMoveDown", "下移", [this] { MoveCri(1); }),
                   small("sbHelp", "說明", [this] { ToAsgUtils::ShowHelp(this, kKinds[page_].help_topic); })});
  Build({{ui::Panel("pnlGroups", {{ui::Panel("Panel4", {group_bar})}, {groups_}}).Width(160), ui::Splitter(),
          ui::Panel("pnlCriteria",
                    {{ui::Panel("Panel6", {page_bar})}, {ui::Pages("pcCriType", {grids_.begin(), grids_.end()})}})},
         {ui::Space(), ui::Button("btnOK", "確定", ui::kOk), ui::Button("btnCancel", "放棄", ui::kCancel)}});
  BuildMenus();
  SetBorder(ui::Border::Sizeable);
  const ui::Rect around = owner ? owner->Bounds() : ui::Rect{};
  SetClientSize(std::max(ui::Scaled(940), around.Width() / 5 * 4), std::max(ui::Scaled(560), around.Height() / 5 * 4));

  groups_.SetRowHeight(ui::Scaled(24));
  groups_.SetPopup(&group_menu_);
  groups_.OnSelect = [this](ui::Cell) { ShowGroup(); };
  for (CriteriaGrid& grid : grids_) {
    grid.SetPopup(&cri_menu_);
    grid.OnCellDblClick = [this](ui::Cell) { page_ == kConditions ? (*this)["btnOK"].Click() : ShowSample(); };
  }
  grids_[kConditions].OnSelect = [this](ui::Cell) { ActivateCondition(); };
  OnClose = [this, owner] { SaveCriteria(owner); };
  FillGroupList(&KOVA().Criteria().GetActiveCriGrp());
  ShowPage(page);
}

void Dialog::BuildMenus() {
  AddRows(main_menu_, kMainMenu);
  AddRows(search_menu_, kSearchMenu);
  for (ui::MenuItem* menu : {main_menu_.items[0].get(), &group_menu_}) AddRows(*menu, kGroupMenu);
  for (ui::MenuItem* menu : {main_menu_.items[1].get(), &cri_menu_}) {
    AddRows(*menu, kCriterionMenu);
    ui::MenuItem& periods = *menu->Find("miPeriod");
    for (int period = -1; const std::string& caption : PeriodCaptionsOrAny()) {
      periods.Add(std::make_unique<ui::MenuItem>(period < 0 ? "任意" : caption, period, Format("miPeriod%d", period)));
      ++period;
    }
    periods.OnCommand = [this](ui::MenuItem& item) { SetPeriod(item.tag); };
  }
  for (ui::MenuItem* menu : {&main_menu_, &group_menu_, &cri_menu_, &search_menu_})
    menu->OnCommand = [this](ui::MenuItem& item) { Do(item); };
  for (ui::MenuItem* menu : {main_menu_.items[0].get(), main_menu_.items[1].get(), &group_menu_, &cri_menu_})
    menu->OnClick = [this, menu] { EnableCommands(*menu); };
}

bool Dialog::IsEnabled(const CommandRow& command) {
  const ToCri* cri = Grid().Selected();
  switch (command.needs) {
    case CommandRow::kNothing:
      return true;
    case CommandRow::kGroup:
      return SelectedGroup();
    case CommandRow::kCriterion:
      return cri;
    case CommandRow::kFormula:
      return cri && !cri->IsPattern();
    case CommandRow::kPattern:
      return cri && cri->IsPattern();
    case CommandRow::kCondition:
      return cri && page_ == kConditions;
  }
  return false;
}

void Dialog::EnableCommands(ui::MenuItem& menu) {
  const ToCri* cri = Grid().Selected();
  for (const auto& item : menu.items)
    for (const CommandRow& command : kCommands) {
      if (command.name != item->Name()) continue;
      item->enabled = IsEnabled(command);
      item->visible = command.needs != CommandRow::kPattern || page_ >= kCandlePatterns;
      for (const auto& period : item->items) period->checked = cri && cri->Period == period->tag;
    }
}

void Dialog::Do(ui::MenuItem& item) {
  for (const CommandRow& command : kCommands)
    if (command.name == item.Name() && IsEnabled(command))
      return command.run ? (this->*command.run)() : Transfer(static_cast<char>(item.tag));
}

void Dialog::Command(const std::string& name) {
  for (ui::MenuItem* menu : {&main_menu_, &search_menu_})
    if (ui::MenuItem* item = menu->Find(name))
      return item->parent->OnCommand ? item->parent->OnCommand(*item) : Do(*item);
}

void Dialog::KeyDown(int& key, unsigned shift) {
  Form::KeyDown(key, shift);
  if (shift == ui::kCtrl && (key == ui::kUp || key == ui::kDown))
    return MoveCri(std::exchange(key, ui::kNoKey) == ui::kUp ? -1 : 1);
  if (key == ui::kNoKey || shift != 0 || !(groups_.Focused() || Grid().Focused())) return;
  for (const CommandRow& command : kCommands)
    if (command.key == key && command.OfGroups() == groups_.Focused()) {
      key = ui::kNoKey;
      if (IsEnabled(command)) (this->*command.run)();
      return;
    }
}

void Dialog::ShowPage(int page) {
  page_ = page;
  (*this)["pcCriType"].SetValue(page);
  (*this)[Format("sbPage%d", page)].SetValue(1);
  main_menu_.items[1]->caption = kKinds[page].button;
  main_menu_.items[2]->enabled = main_menu_.items[3]->enabled = page == kConditions;
  SetMenu(&main_menu_);
  Grid().SetFocus();
}

ToCriGrp* Dialog::SelectedGroup() const { return groups_.Object<ToCriGrp>(0, groups_.Current().row); }

void Dialog::FillGroupList(const ToCriGrp* selected) {
  const std::vector<ToCriGrp*> groups = KOVA().Criteria().GetGroupsByPosition();
  groups_.SetSize(1, static_cast<int>(groups.size()));
  if (groups_.Current().row < 0) groups_.Select({0, 0});
  for (int row = 0; ToCriGrp * group : groups) {
    groups_.Set(0, row, group->Name());
    groups_.SetObject(0, row, group);
    groups_.FitRow(row);
    if (group == selected) groups_.Select({0, row});
    ++row;
  }
  ShowGroup();
}

void Dialog::ShowGroup() {
  ToCriGrp* group = SelectedGroup();
  if (group) KOVA().Criteria().SetActiveCriGrp(group->Id());
  FillGrids();
  for (CriteriaGrid& grid : grids_) grid.SelectCri(group ? group->GetActiveCri() : nullptr);
  ActivateCondition();
}

void Dialog::FillGrids() {
  for (CriteriaGrid& grid : grids_) {
    grid.Fill(SelectedGroup());
    for (int row = 0; ToCri * cri : grid.Criteria()) cri->OrderNo = row++;
  }
}

void Dialog::ActivateCondition() {
  if (const ToCri* cri = grids_[kConditions].Selected()) SelectedGroup()->SetActiveCri(cri->Id);
}

std::optional<TfrmDlgFCGroupSetup_Lite::Chosen> TfrmDlgFCGroupSetup_Lite::Execute(ui::Form* owner,
                                                                                  CriteriaChanges* changes) {
  Picker picker(owner);
  const bool confirmed = picker.ShowModal() == ui::kOk;
  if (changes) changes->Add(picker.Changes());
  return confirmed ? picker.GetSelectedCri() : std::nullopt;
}
