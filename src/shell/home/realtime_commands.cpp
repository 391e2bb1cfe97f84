#include <algorithm>

#include "application/categories.h"
#include "application/warnings/TolWarnStk.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/TfrmDlgFCGroupSetup.h"
#include "dialogs/criteria/warning_dialogs.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/Clock.h"
#include "screens/base/Screen.h"
#include "screens/realtime/options/TfrmFunc011120.h"
#include "screens/realtime/trend/TfrmFunc011101.h"
#include "shell/TfrmMain.h"
#include "shell/home/TfrmChild01.h"
#include "shell/home/commands.h"
#include "toolkit/services/utility_windows.h"

namespace home {
namespace {

ToParam& UserSettings() { return KOVA().settings.user; }

void OpenQuoteList(TfrmChild01& child, int screen, int category) {
  if (!child.CanSwitchScreen()) return;
  if (child.iActiveFuncType() == screen) return child.SetActiveFuncMode(category);
  child.Record.ModeNumber = category;  // with which a quote list begins
  child.OpenScreen(screen);
}

// None: cancelled, or no number of 0 or more.
std::optional<int> AskCount(TfrmChild01& child, const ToDlgUtil::NumberQuestion& question, int preset) {
  std::string text = std::to_string(preset);
  if (!ToDlgUtil::AskNumber(&child, question, text)) return {};
  const int count = TGxU::LeadingNumberToInt(Trim(text), -1);
  return count < 0 ? std::nullopt : std::optional(count);
}

TfrmFunc011101* TrendOf(const Click& click) { return dynamic_cast<TfrmFunc011101*>(click.child.Screen()); }

void ShowTrend(TfrmFunc011101& trend, int mode) {
  if (std::exchange(trend.Param.DisplayMode, mode) != mode) trend.CycleDisplayMode(0);
}

bool ShowsWarnedStocks(const TfrmChild01& child) {
  return child.iActiveFuncType() == kRankedQuotesScreen && child.Screen()->Param.F1_GROUP_INDEX == kWarnedStocksMode;
}

}  // namespace

void UpdateRealTimeMenus(const Click& menu) {
  const int screen = menu.child.iActiveFuncType();
  const std::pair<const char*, bool> kItems[] = {{"即時報價", IsQuoteListScreen(screen)},
                                                 {"個股走勢", screen == kTrendScreen},
                                                 {"熱門股設定", HistoryGroupOf(screen) == kHotStocksScreen},
                                                 {"選擇權", screen == kOptionsScreen},
                                                 {"指標更新頻率", IsChartScreen(screen)}};
  for (const auto& [name, enabled] : kItems) menu.item.Find(name)->enabled = enabled;
}

// ---- Quote lists

void FillQuoteMenu(TfrmChild01& child, ui::MenuItem& menu, int screen, const Categories& categories) {
  menu.items.clear();
  for (int index = 0; const Category& category : categories)
    menu.Add(std::make_unique<ui::MenuItem>(Replace(category.name, "&", "&&"), 0, category.name)).OnClick =
        [&child, screen, index = index++] { OpenQuoteList(child, screen, index); };
  menu.enabled = !categories.empty();
}

void ChooseCategory(const Click& click) {
  TfrmChild01& child = click.child;
  child.OpenScreen(click.item.tag);
  ui::Post(child.Id(), [&child, screen = click.item.tag] {  // behind the first load of a new screen
    if (child.iActiveFuncType() == screen) child.Screen()->Handler->SpareHookB();
  });
}

void AskRankingInterval(const Click& click) {
  std::string text = std::to_string(UserSettings().GetInt("INTERVAL011002"));
  if (ToDlgUtil::AskNumber(&click.child,
                           {.caption = click.item.caption,
                            .prompt = "輸入更新間隔(秒)",
                            .hint = "建議值: 60\r\n容許值: 10 以上\r\n不更新:  0",
                            .keypad = false},
                           text))
    UserSettings().SetInt("INTERVAL011002", ParseInt(Trim(text), 0));
}

// ---- Warnings

void OpenWarnedStocks(const Click& click) { OpenQuoteList(click.child, kRankedQuotesScreen, kWarnedStocksMode); }

void UpdateWarningMenu(const Click& menu) {
  TGxU::FindMenuItemIn(&menu.item, "啟動警示")->checked = UserSettings().GetBool("IS_WARN_ON");
  TGxU::FindMenuItemIn(&menu.item, "儲存警示記錄")->enabled = ShowsWarnedStocks(menu.child);
  FillQuoteMenu(menu.child, *menu.item.items.back(), kWarningRecordsScreen, GetWarnRecordFolders());
}

void ToggleWarnings(const Click& click) {
  if (!KOVA().Warnings) return;
  KOVA().Warnings->SetWarnOn(!KOVA().Warnings->IsWarnOn());
  click.child.PostMain({kWarningHits, kEveryWarning});
}

void SetUpWarnings(const Click& click) {
  CriteriaChanges changes;
  if (const auto warnings = KOVA().Warnings; warnings && ExecuteWarnSetupDialog(&click.child, *warnings, changes))
    click.child.PostMain({kWarningHits, kEveryWarning});
  click.child.TellCriteriaChanges(changes);
}

void SaveWarnRecord(TfrmChild01& child) {
  if (!ShowsWarnedStocks(child)) return;
  const StringList lines = KOVA().Warnings ? ToList(KOVA().Warnings->QuoteLines()) : StringList();
  if (lines.Empty()) return void(ToDlgUtil::ShowNotice(&child, "沒有警示股票可供紀錄!!!"));
  const std::string file =
      Files::Combine(TGxPATH::CurrentFolder(), "KVREAL\\RECORDS\\" + Clock::Format(Clock::Now(), "hh-nn-ss"));
  if (!TGxU::SaveToFile(lines, file)) return ToDlgUtil::ReportFailedSave(&child, Files::Native(file));
  child.PostMain({kWarningRecordsChanged, kEveryWarning});
  ToDlgUtil::ShowNotice(&child, "警示股票已紀錄在  " + Files::Native(file));
}

// ---- The ticker

void UpdateTickerMenu(const Click& menu) { menu.item.Find("啟動")->checked = UserSettings().GetBool("MarqueeOn"); }

void ToggleTicker(const Click& click) {
  UserSettings().SetBool("MarqueeOn", !UserSettings().GetBool("MarqueeOn"));
  if (KOVA().Warnings) KOVA().Warnings->UpdateTicker();
  click.child.MainWindow.ForEachChild([](TfrmBaseChild& child) {
    if (IsQuoteListScreen(child.iActiveFuncType())) child.Screen()->DoReload();  // shows or hides its ticker
  });
}

void AskTickerVolume(const Click& click) {
  const auto lots = AskCount(click.child, {"設定最小張數(跑馬燈)", "輸入數字(最小值:50):"},
                             std::max(1, UserSettings().GetInt("MarqueeVol", 100)));
  if (!lots) return;
  UserSettings().SetInt("MarqueeVol", std::max(1, *lots));
  if (KOVA().Warnings) KOVA().Warnings->UpdateTicker();
}

// ---- The trend of one security

void AskTrendAverage(const Click& click) {
  const auto minutes =
      AskCount(click.child, {"設定即時個股走勢平均線", "輸入數字:(建議:5)"}, UserSettings().GetInt("MAC_F5"));
  if (!minutes) return;
  UserSettings().SetInt("MAC_F5", *minutes);
  if (click.child.iActiveFuncType() == kTrendScreen) click.child.Screen()->DoReload();
}

void UpdateTrendMenu(const Click& menu) {
  const TfrmFunc011101* const trend = TrendOf(menu);
  if (!trend) return;
  const TrendMode mode = trend->Mode();
  for (const auto& item : menu.item.items) {
    if (item->tag == 0) continue;
    item->enabled = TrendMode::Of(item->tag).kind == mode.kind;
    item->checked = item->tag == mode.Number();
  }
  ui::MenuItem& enlarged = *menu.item.Find("放大走勢圖(Ctrl+↑)");
  enlarged.enabled = mode.kind == TrendMode::kStock;
  enlarged.checked = trend->GetEnlarged();
  menu.item.Find("走勢圖")->checked = mode.variant == 0 && mode.kind != TrendMode::kTickList;
}

void ShowPlainTrend(const Click& click) {
  TfrmFunc011101* const trend = TrendOf(click);
  if (!trend) return;
  const bool tick_list = trend->Mode().kind == TrendMode::kTickList;
  ShowTrend(*trend, tick_list ? TrendMode::kStock : trend->Mode().kind);  // the screen finds the security's kind
}

void SetTrendMode(const Click& click) {
  if (TfrmFunc011101* const trend = TrendOf(click)) ShowTrend(*trend, click.item.tag);
}

// ---- Options

void ChooseOptionProduct(const Click& click) {
  if (auto* const board = dynamic_cast<TfrmFunc011120*>(click.child.Screen())) board->SelectUnderlying();
}

}  // namespace home
