#include <algorithm>

#include "application/TolStkGrpMgr.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/groups/TfrmDlgAddToCustStkGrp.h"
#include "dialogs/output/output_dialogs.h"
#include "foundation/text/utility_text.h"
#include "screens/base/Screen.h"
#include "shell/home/TfrmChild01.h"
#include "shell/home/commands.h"

namespace home {
namespace {

// The rows are the dates or the brokers of the screen's security.
bool IsOfOneSecurity(TfrmFunc& screen) {
  const std::vector<RankItem> rows = screen.CollectRecords();
  return !rows.empty() && std::ranges::count(rows, screen.Param.laStock, &RankItem::id) == std::ssize(rows);
}

}  // namespace

void AddToWatchList(const Click& click) {
  TfrmChild01& child = click.child;
  TfrmFunc& screen = *child.Screen();
  PickLines rows;
  for (const RankItem& row : screen.CollectRecords()) rows.push_back({row.id, row.text});
  if (const std::string& id = screen.Param.laStock; IsOfOneSecurity(screen))
    rows = {{id, screen.FormatRankItem(0, id, Trim(KOVA().Groups().GetStkName(id)))}};
  const auto choice = TfrmDlgAddToCustStkGrp::Execute(&child, rows, TGxU::SplitFields(screen.GetLastStockId(), ','));
  if (!choice || choice->ids.empty()) return;
  const TolStkGrpMgr& groups = KOVA().Groups();
  if (!child.UpdateGroupMembers(choice->group_id, -1, choice->ids)) return;
  ToDlgUtil::ShowNotice(&child, Format("%s%s 已加入 %s", choice->ids.front(), choice->ids.size() > 1 ? "..." : "",
                                       groups.GetGroupNameByID(choice->group_id)));
}

void ExportStocks(const Click& click) {
  TfrmFunc& screen = *click.child.Screen();
  TfrmPelmarStock::Execute(&click.child, screen.GetTitle(),
                           IsOfOneSecurity(screen) ? TArrayOfString{screen.Param.laStock} : screen.GetResultStockIds());
}

void ExportReport(const Click& click) {
  TfrmFunc& screen = *click.child.Screen();
  if (!screen.HasFuncDataFile()) return;
  ToLEH& handler = *screen.Handler;
  TfrmDlgPrintText::Report report{
      .title = screen.GetTitle(),
      .columns = handler.GetHeaderLineText(),
      .row_titles = {},
      .fill = [&](ui::StringGrid& grid, int first, int last) { screen.FillGrid(grid, first, last); },
      .align = [&](int column) { return handler.GetCellAlignment(handler.GetColumnField(column)); }};
  if (std::string summary = handler.GetSettingsSummary(); !summary.empty()) report.title = std::move(summary);
  for (const RankItem& row : screen.CollectRecords()) report.row_titles.push_back(row.text);
  for (int column = 0; const float width : handler.GetColumnWidthsArray()) {
    if (width == 0) report.hidden_columns.push_back(column);
    ++column;
  }
  TfrmDlgPrintText::Execute(&click.child, report);
}

}  // namespace home
