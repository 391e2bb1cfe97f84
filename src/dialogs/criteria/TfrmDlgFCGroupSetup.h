#pragma once
// The manager of the user's criteria groups and their criteria. Every change goes straight into the application's
// objects and is saved at the latest when it closes, however that happens. The selected group and condition are the
// active ones afterwards.
#include <array>
#include <optional>
#include <string>

#include "application/trials/trade_lines.h"
#include "dialogs/criteria/criteria_grid.h"
#include "toolkit/Form.h"
#include "toolkit/MenuItem.h"

struct CriteriaChanges {  // what screens and warnings must hear of, also after a cancel
  bool group_deleted = false, name_changed = false, cri_deleted = false, cri_modified = false;

  void Add(const CriteriaChanges& more) {
    group_deleted |= more.group_deleted, name_changed |= more.name_changed;
    cri_deleted |= more.cri_deleted, cri_modified |= more.cri_modified;
  }
};

class TfrmDlgFCGroupSetup : public ui::Form {
 public:
  enum Page { kConditions, kFormulas, kCandlePatterns, kLinePatterns, kBarPatterns };
  explicit TfrmDlgFCGroupSetup(ui::Form* owner, TradeLines trade_lines = TradeLines::Plain, Page page = kConditions);
  const CriteriaChanges& Changes() const { return changes_; }
  void Command(const std::string& name);  // does what the menu item of that name does

 protected:
  ToCriGrp* SelectedGroup() const;  // none: nullptr
  std::array<CriteriaGrid, 5> grids_;

 private:
  struct CommandRow;
  static const CommandRow kCommands[];
  struct Kind;
  static const Kind kKinds[];

  void KeyDown(int& key, unsigned shift) override;
  void BuildMenus();
  void Do(ui::MenuItem& item);
  void EnableCommands(ui::MenuItem& menu);
  bool IsEnabled(const CommandRow& command);
  void ShowPage(int page);
  CriteriaGrid& Grid() { return grids_[static_cast<std::size_t>(page_)]; }
  void FillGroupList(const ToCriGrp* selected);
  void ShowGroup();
  void FillGrids();
  void ActivateCondition();

  // group_commands.cpp
  void NewGroup();
  void DeleteGroup();
  void RenameGroup();
  void CopyGroup();
  void MoveGroup(int step);
  void ExportGroup();
  void ImportGroup();

  // criterion_commands.cpp
  void AppendCri() { NewCri(-1); }
  void InsertCri() { NewCri(Grid().Current().row); }
  void NewCri(int position);
  void DeleteCri();
  void RenameCri();
  void ModifyCri();
  void CopyCri();
  void MoveCri(int step);
  void SetPeriod(int period);
  void SearchName() { Grid().SearchName("尋找名稱"); }
  void SearchContent();
  void ShowSample();
  void TryCondition();
  void TryReturn();
  void Transfer(char kind);

  const TradeLines trade_lines_;
  int page_ = kConditions;
  CriteriaChanges changes_;
  ui::MenuItem main_menu_, group_menu_, cri_menu_, search_menu_;
  ui::StringGrid groups_{this, "asgCriGrpList"};
};

struct TfrmDlgFCGroupSetup::Kind {  // the words of a page
  const char *button, *help_topic, *delete_question, *rename_caption, *rename_prompt;
};

namespace TfrmDlgFCGroupSetup_Lite {
struct Chosen {
  std::string group_id, cri_id;
};
// Picks one condition. Its pop-up menus change criteria too: that is added to `changes`.
std::optional<Chosen> Execute(ui::Form* owner, CriteriaChanges* changes = nullptr);
}  // namespace TfrmDlgFCGroupSetup_Lite
