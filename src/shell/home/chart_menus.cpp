// The three sub-menus of the pop-up that belong to the technical chart.
#include "dialogs/help.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "screens/base/Screen.h"
#include "screens/chart/TfrmFunc0108.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/drawing/DrawingTools.h"
#include "screens/chart/panes/ChartPane.h"
#include "shell/home/TfrmChild01.h"
#include "shell/home/commands.h"

namespace home {
namespace {

using enum TfrmFunc0108::Command;
constexpr int kScaleMenu = 13, kValueWindowMenu = 17;

TfrmFunc0108* ChartOf(const TfrmChild01& child) { return dynamic_cast<TfrmFunc0108*>(child.Screen()); }
bool IsSecurityChart(const TfrmFunc& screen) {
  return screen.FuncType == kChartScreen || screen.FuncType == kMultiChartScreen;
}

void SetValueWindow(const Click& c) {
  if (TfrmFunc0108* const screen = ChartOf(c.child)) screen->Chart().SetValueWindowMode(c.item.tag);
}

void Draw(const Click& c) {
  if (TfrmFunc0108* const screen = ChartOf(c.child); screen && IsSecurityChart(*screen))
    screen->SetDrawTool(c.item.tag);
}

void CheckValueWindow(const Click& menu) {
  for (const auto& item : menu.item.items) item->checked = item->tag == menu.child.Record.F0108_DISPLAY_F6;
}

// clang-format off
constexpr Row kIndicatorMenu[] = {
    {0, "版面切換 (Delete)", ToolClick, kEditLayouts},
    {0, "參數更改 (Insert)", ToolClick, kSetupIndicator},
    {0, "指標更換 (空白鍵)", ToolClick, kChooseIndicator},
    {0, "週期(全部圖)更換 (F7)", ToolClick, kPeriodOfAll},
    {0, "週期(個別圖)更換 (*)", ToolClick, kPeriodOfPane},
    {0, "三天5分鐘走勢 (Enter)", ToolClick, kFiveMinuteChart},
    {0, "當天分價分量 (,)", ToolClick, kPriceVolume},
    {0, "-"},
    {0, "編輯指標 (Ctrl+Insert)", ToolClick, kEditComposition},
    {0, "指標參數-存成預設", ToolClick, kSaveIndicatorDefault},
    {0, "版面-存成預設", ToolClick, kSaveLayoutDefault},
    {0, "-"},
    {0, "除權還原圖 (Ctrl＋F9) ", ToolClick, kToggleExRights},
    {0, "K線等比及對數切換 (F9)", ToolClick, kToggleLogScale},
    {0, "圖形壓縮 (Ctrl＋↑↓) ", nullptr, kScaleMenu},
      {1, "Ctrl＋↑", ToolClick, kScaleUp},
      {1, "Ctrl＋↓", ToolClick, kScaleDown},
    {0, "平均線-隱藏顯示 (F5)", ToolClick, kToggleAverages},
    {0, "查價線-隱藏顯示 (F2)", ToolClick, kTogglePriceLine},
    {0, "背景底線-隱藏顯示 (F4)", ToolClick, kToggleGrid},
    {0, "指標值視窗-隱藏顯示 (F6)", CheckValueWindow, kValueWindowMenu},
      {1, "實際數值", SetValueWindow, 1},
      {1, "實際數值↑", SetValueWindow, 3},
      {1, "與前一日差值", SetValueWindow, 2},
      {1, "隱藏視窗", SetValueWindow, 0},
    {0, "計算公式視窗-隱藏顯示", ToolClick, kToggleProgress},
    {0, "編輯個股記事本", ToolClick, kEditNotes},
    {0, "顯示個股記事本", ToolClick, kToggleNotes},
    {0, "顯示十字線 (F1/ESC) ", ToolClick, kToggleCursorMode},
    {0, "畫面顯示天數", ToolClick, kDisplayDays},
    {0, "-"},
    {0, "指標說明 (？)", ToolClick, kIndicatorHelp},
    {0, "其他說明", ToolClick, kRangeHelp},
};

constexpr Row kDrawingMenu[] = {
    {0, "趨勢線", Draw, 0},
    {0, "平行線", Draw, 1},
    {0, "水平線", Draw, 2},
    {0, "上升甘氏線", Draw, 3},
    {0, "下降甘氏線", Draw, 4},
    {0, "黃金分割率", Draw, 5},
    {0, "股票箱", Draw, 6},
    {0, "股票箱(2)", Draw, 16},
    {0, "雷達週期線", Draw, 7},
    {0, "黃金週期線", Draw, 8},
    {0, "標示價位", Draw, 9},
    {0, "-"},
    {0, "刪除部分畫線", Draw, 10},
    {0, "刪除全部畫線", Draw, 11},
    {0, "儲存畫線", Draw, 12},
    {0, "繪圖說明", [](const Click& c) { ToAsgUtils::ShowHelp(&c.child, "LINE"); }},
};

constexpr Row kSampleMenu[] = {
    {0, "K線形態樣本", Draw, DrawingTools::kCandleSample},
    {0, "折線型態樣本", Draw, DrawingTools::kLineSample},
    {0, "柱狀圖形態樣本", Draw, DrawingTools::kColumnSample},
};
// clang-format on

bool IsOffered(const TfrmFunc0108& screen, int command) {
  const auto among = [command](int first, int last) { return command >= first && command <= last; };
  if (among(kSetupIndicator, kSaveLayoutDefault) && screen.IsModeReadOnly()) return false;
  return IsSecurityChart(screen) || !(among(kEditLayouts, kSaveLayoutDefault) || among(kToggleExRights, kScaleMenu) ||
                                      among(kToggleNotes, kToggleCursorMode));
}

void UpdateIndicatorMenu(TfrmFunc0108& screen, ui::MenuItem& menu) {
  const TrChildForm& options = screen.Child.Record;
  const std::pair<int, bool> switches[] = {{kToggleExRights, KOVA().ExRightsAdjustSwitch},
                                           {kToggleLogScale, options.IsLnK},
                                           {kToggleAverages, options.F0108_ONOFF_F5},
                                           {kTogglePriceLine, screen.Chart().PriceLineOption()},
                                           {kToggleGrid, options.F0108_ONOFF_F4},
                                           {kValueWindowMenu, options.F0108_DISPLAY_F6 != 0},
                                           {kToggleNotes, options.F0108_ONOFF_FX},
                                           {kToggleProgress, KOVA().settings.user.GetBool("F8CalcProgress", true)}};
  for (const auto& item : menu.items) {
    item->enabled = IsOffered(screen, item->tag);
    for (const auto& [command, on] : switches)
      if (item->tag == command) item->checked = on;
  }
}

void UpdateDrawingMenu(TfrmFunc0108& screen, ui::MenuItem& menu) {
  for (const auto& item : menu.items) item->enabled = IsSecurityChart(screen) || item->Name() == "繪圖說明";
}

void UpdateSampleMenu(TfrmFunc0108& screen, ui::MenuItem& menu) {
  const Tlo0108& chart = screen.Chart();
  const int type = chart.Active().Record.MainChartType;
  const auto shows = [&](int family) { return !chart.GetVisibleLineIndexes(family, family + 10).empty(); };
  const auto offer = [&](const char* name, bool can) { menu.Find(name)->enabled = can && IsSecurityChart(screen); };
  offer("K線形態樣本", IsInFamily(type, GT_KLINE) || type == GT_PACK_KLINE);
  offer("折線型態樣本", shows(GT_LINE));
  offer("柱狀圖形態樣本", shows(GT_BAR) || type == GT_VOLUME);
}

}  // namespace

void AddChartMenus(TfrmChild01& child) {
  const auto add = [&child](const char* name, std::span<const Row> rows, void (*update)(TfrmFunc0108&, ui::MenuItem&)) {
    ui::MenuItem& menu = *child.Popup.Find(name);
    AddRows(child, menu, rows);
    menu.OnClick = [&child, &menu, update] {
      if (TfrmFunc0108* const screen = ChartOf(child)) update(*screen, menu);
    };
  };
  add("指標功能", kIndicatorMenu, UpdateIndicatorMenu);
  add("畫線功能", kDrawingMenu, UpdateDrawingMenu);
  add("擷取相似度樣本", kSampleMenu, UpdateSampleMenu);
}

}  // namespace home
