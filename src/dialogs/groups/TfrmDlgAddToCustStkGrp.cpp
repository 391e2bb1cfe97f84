#include "dialogs/groups/TfrmDlgAddToCustStkGrp.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/simple/questions.h"
#include "foundation/text/Text.h"
#include "toolkit/Form.h"

std::optional<TfrmDlgAddToCustStkGrp::Choice> TfrmDlgAddToCustStkGrp::Execute(ui::Form* owner, const PickLines& rows,
                                                                              const TArrayOfString& current_ids) {
  const TolStkGrpMgr& groups = KOVA().Groups();
  TArrayOfString group_ids, group_names, texts;
  for (int i = 0; i < groups.GetCount(); ++i)
    if (groups.GetGroupID(i) != TolStkGrpMgr::kAllStocks) {
      group_ids.push_back(groups.GetGroupID(i));
      group_names.push_back(groups.GetGroupName(i));
    }
  if (group_ids.empty()) {
    ToDlgUtil::ShowNotice(owner, "先新增一個群組", ui::kYellow);
    return std::nullopt;
  }
  for (const PickLine& row : rows) texts.push_back(Trim(row.text));

  ui::Form form(owner, "TfrmDlgAddToCustStkGrp", "加入股票搜尋群組");
  const auto select = [&](int from, int to) {
    form["cbxFrom"].SetValue(from);
    form["cbxTo"].SetValue(to);
  };
  const auto select_all = [&] { select(0, static_cast<int>(rows.size()) - 1); };
  form.Build({{ui::Label("", "從"), ui::ComboBox("cbxFrom", texts)},
              {ui::Label("", "到"), ui::ComboBox("cbxTo", texts)},
              {ui::Label("", "加入群組"), ui::ComboBox("cbxStkGrpList", group_names)},
              {ui::Button("bbOK", "確定", ui::kOk), ui::Button("bbCancel", "取消", ui::kCancel),
               ui::Button("btnSelectAll", "全選", select_all)}});
  form["cbxStkGrpList"].SetValue(0);
  TArrayOfInteger found;
  for (std::size_t i = 0; i < std::min<std::size_t>(2, current_ids.size()); ++i)
    if (const auto row = std::ranges::find(rows, Trim(current_ids[i]), &PickLine::code); row != rows.end())
      found.push_back(static_cast<int>(row - rows.begin()));
  if (found.empty())
    select_all();
  else
    select(std::ranges::min(found), std::ranges::max(found));
  if (form.ShowModal() != ui::kOk) return std::nullopt;

  Choice choice{group_ids.at(form["cbxStkGrpList"].Value()), {}};
  const int from = form["cbxFrom"].Value(), to = form["cbxTo"].Value();
  for (int i = std::min(from, to); i >= 0 && i <= std::max(from, to); ++i)
    if (!rows[i].code.empty()) choice.ids.push_back(rows[i].code);
  return choice;
}
