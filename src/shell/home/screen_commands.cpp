#include "application/TolStkGrpMgr.h"
#include "dialogs/help.h"
#include "screens/base/Screen.h"
#include "screens/base/child/child_menus.h"
#include "shell/home/TfrmChild01.h"
#include "shell/home/commands.h"
#include "toolkit/services/utility_windows.h"

namespace home {
namespace {

constexpr int kFirstSignalScreen = 10429, kLastSignalScreen = 10473;

bool NeedsSecurity(int screen) {
  return (screen >= kHoldersScreen && screen <= kEventsScreen && screen != kGlossaryScreen) ||
         screen == kStockBrokersScreen || screen == kChartScreen || screen == kTrendScreen;
}

}  // namespace

std::string TitleOf(const ui::MenuItem& item) { return Trim(TGxU::CaptionAfterDot(item)); }

void OpenFuncByMenu(const Click& click) {
  TfrmChild01& child = click.child;
  TfrmFunc& screen = *child.Screen();
  const int number = click.item.tag;
  if (!child.CanSwitchScreen() || !screen.CheckStock()) return;
  if (NeedsSecurity(number) && screen.MarketKind == SecuKind::Unknown) return;
  if (number == screen.FuncType && child.State() != ui::WindowState::Minimized) return child.SendKey(ui::kInsert);
  if (number >= kFirstSignalScreen && number <= kLastSignalScreen)
    KOVA().settings.user.SetString(Format("NAME%6.6d", number), click.item.parent->caption);
  child.OpenScreen(number);
}

void OpenScreen(const Click& click) { click.child.OpenScreen(click.item.tag); }

void OpenStockChart(const Click& click) {
  if (!click.child.CanSwitchScreen()) return;
  click.child.FollowStkID(click.child.Screen()->GetFuncStockId());  // a table hands over its current row instead
  click.child.OpenScreen(kChartScreen);
}

void CheckActiveScreen(const Click& menu) { CheckActiveScreenItem(menu.item, menu.child.iActiveFuncType()); }

void UpdateCompanyMenu(const Click& menu) {
  CheckActiveScreen(menu);
  TGxU::EnableMenuItems(menu.item, !KOVA().Groups().IsBenefitCert(menu.child.StkID()));
  for (const char* name : {"13.大事紀", "16.個股記事本"}) menu.item.Find(name)->enabled = true;
}

void OpenNews(const Click& click) {
  click.child.OpenScreen(kNewsScreen);
  if (click.child.iActiveFuncType() == kNewsScreen) click.child.LoadNewsList();
}

void ShowAnnouncements(const Click& click) {
  click.child.ShowDocument(TitleOf(click.item), Format("#%d", click.item.tag));
}

void ToolClick(const Click& click) {
  if (!click.child.Screen()->Busy()) click.child.Screen()->DoToolClick(click.item.tag);
}

void OpenCriteriaSetup(TfrmChild01& child, TfrmBaseChild::CriteriaPage page) {
  if (child.CanSwitchScreen()) child.OpenCriteriaSetup(page);  // not under the hands of a screening that is running
}

void ShowScreenHelp(TfrmChild01& child) { ToAsgUtils::ShowHelp(&child, Format("F%6.6d", child.iActiveFuncType())); }

}  // namespace home
