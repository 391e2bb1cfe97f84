// The home window's pop-up menu. The tags of its first level are those that a screen enables.
#include "dialogs/help.h"
#include "dialogs/output/output_dialogs.h"
#include "screens/base/TfrmFunc.h"
#include "screens/base/ToLEH.h"
#include "screens/base/ToLO.h"
#include "screens/chart/TfrmFunc0108.h"
#include "shell/TfrmMain.h"
#include "shell/home/TfrmChild01.h"
#include "shell/home/commands.h"

namespace home {
namespace {

using Shortcut = TfrmBaseChild::Shortcut;

void GoBack(const Click& c) {
  if (c.child.CanSwitchScreen()) c.child.GoBack();
}

void OpenSettings(const Click& c) {
  c.child.SendKey(c.child.iActiveFuncType() == kWatchListScreen ? ui::kSpace : ui::kInsert);
}

void StopCalculation(const Click& c) {
  if (c.child.Screen()->IsCalculating()) c.child.GoBack();  // it may have ended while the menu was open
}

void NextDisplayMode(const Click& c) {
  TfrmFunc& screen = *c.child.Screen();
  if (screen.FuncType == kChartScreen || screen.FuncType == kMultiChartScreen)
    screen.DoToolClick(TfrmFunc0108::kEditLayouts);
  else
    screen.NextDisplayMode();
}

void FindStock(const Click& c) {
  std::string text;
  c.child.Screen()->SelectStock(text);
}

void Exit(const Click& c) {
  TfrmMain& main = c.child.MainWindow;
  if (c.child.CanSwitchScreen()) ui::Post(main.Id(), [&main] { main.Close(); });
}

template <int key, unsigned shift = 0>
void Key(const Click& c) {
  c.child.SendKey(key, shift);
}

void Star(const Click& c) {
  char32_t star = U'*';
  c.child.Screen()->DoKeyPress(star);
}

void SetUpScreen(const Click& c) { c.child.Screen()->DoSetup(); }
void SetUpGroups(const Click& c) { c.child.GroupSetup(); }

void UpdateWatchListMenu(const Click& menu) {
  for (const auto& item : menu.item.items)
    item->enabled = item->tag == kWatchListScreen || menu.child.iActiveFuncType() == kWatchListScreen;
}

void UpdateWindowControl(const Click& menu) {
  TrChildForm& record = menu.child.Record;
  if (!record.FreeLayout) record.MovePage = false;
  menu.item.Find("自動縮放")->checked = !record.FreeLayout;
  menu.item.Find("移動頁面")->checked = record.MovePage;
  for (const char* name : {"移動頁面", "頁面比例調整(Ctrl+Z)"}) menu.item.Find(name)->enabled = record.FreeLayout;
}

void ToggleFreeLayout(const Click& c) {
  c.child.SetMoveMode(!c.child.Record.FreeLayout);
  c.child.Record.MovePage = false;
}

// clang-format off
constexpr Row kPopup[] = {
    {0, "回上頁(ESC)", GoBack, kPopupBack},
    {0, "設定...", OpenSettings, kPopupSetup},
    {0, "重新計算", [](const Click& c) { c.child.Screen()->DoRecalc(); }, kPopupRecalc},
    {0, "中斷計算", StopCalculation, kPopupStopCalc},
    {0, "切換顯示模式 (Del)", NextDisplayMode, kPopupDisplayMode},
    {0, "-"},
    {0, "個股技術分析", OpenStockChart, kPopupStockChart},
    {0, "券商技術分析", OpenStockChart, kPopupBrokerChart},
    {0, "指標功能", nullptr, kPopupIndicators},  // these three are filled by the chart's menus
    {0, "畫線功能", nullptr, kPopupDrawing},
    {0, "擷取相似度樣本", nullptr, kPopupLikeness},
    {0, "即時系統設定", UpdateRealTimeMenus, kPopupRealTime},
      {1, "功能循環(＊)", Star},
      {1, "即時報價"},
        {2, "欄位設定", [](const Click& c) { c.child.Screen()->Handler->SpareHookA(); }},
        {2, "分類股票", ChooseCategory, 11001},
        {2, "排列順序", ChooseCategory, 11002},
        {2, "排列更新間隔設定", AskRankingInterval},
        {2, "產業分類", ChooseCategory, 11003},
        {2, "自選股票", UpdateWatchListMenu},
          {3, "切換", ChooseCategory, kWatchListScreen},
          {3, "編輯", SetUpGroups},
          {3, "插入(Insert)", Key<ui::kInsert>},
          {3, "刪除(Delete)", Key<ui::kDelete>},
      {1, "個股走勢", UpdateTrendMenu},
        {2, "平均線設定", AskTrendAverage},
        {2, "走勢圖及明細表切換(＊)", Star},
        {2, "走勢圖功能循環(Enter)", Key<ui::kEnter>},
        {2, "放大走勢圖(Ctrl+↑)", Key<ui::kUp, ui::kCtrl>},
        {2, "上支股票(↑)", Key<ui::kUp>},
        {2, "下支股票(↓)", Key<ui::kDown>},
        {2, "-"},
        {2, "走勢圖", ShowPlainTrend},
        {2, "分量圖", SetTrendMode, 10},
        {2, "CDP", SetTrendMode, 20},
        {2, "加權指數", SetTrendMode, 30},
        {2, "類股指數", SetTrendMode, 40},
        {2, "霞谷指標(量)", SetTrendMode, 11},
        {2, "霞谷指標(值)", SetTrendMode, 21},
      {1, "熱門股設定", SetUpScreen},
      {1, "選擇權"},
        {2, "更換月份(點選月份)", SetUpScreen},
        {2, "更換商品(點選標的)", ChooseOptionProduct},
      {1, "指標更新頻率", [](const Click& c) { c.child.SetIndicatorRefreshRate(); }},
      {1, "自定警示股", UpdateWarningMenu},
        {2, "啟動警示", ToggleWarnings},
        {2, "設定警示條件", SetUpWarnings},
        {2, "儲存警示記錄", [](const Click& c) { SaveWarnRecord(c.child); }},
        {2, "警示股票報價", OpenWarnedStocks},
        {2, "查閱警示記錄"},
      {1, "跑馬燈", UpdateTickerMenu},
        {2, "啟動", ToggleTicker},
        {2, "設定最小張數", AskTickerVolume},
    {0, "-"},
    {0, "個股基本資料", nullptr, kPopupCompany},
      {1, "主要股東", OpenScreen, 10210},
      {1, "轉投資", OpenScreen, 10211},
      {1, "綜合財報", OpenScreen, 10218},
      {1, "營收統計(月)", OpenScreen, 10216},
      {1, "盈餘統計(月)", OpenScreen, 10217},
      {1, "簡易損益表(季)", OpenScreen, 10213},
      {1, "簡易資產負債表A(季)", OpenScreen, 10214},
      {1, "簡易資產負債表B(季)", OpenScreen, 10215},
      {1, "除權除息", OpenScreen, 10219},
      {1, "股東會", OpenScreen, 10220},
      {1, "名詞註解", OpenScreen, 10221},
      {1, "大事紀", OpenScreen, 10222},
      {1, "產業鏈資訊", OpenWebLink, 9010},
      {1, "個股記事本", ToolClick, TfrmFunc::kEditNotesTool},
    {0, "券商買賣明細 (；)", [](const Click& c) { c.child.DoStkShortcut(Shortcut::Brokers); }, kPopupBrokerDetail},
    {0, "籌碼財報簡表 (．)", [](const Click& c) { c.child.DoStkShortcut(Shortcut::Finance); }, kPopupFinance},
    {0, "分價分量統計 (，)", [](const Click& c) { c.child.DoStkShortcut(Shortcut::PriceVolume); }, kPopupFinance},
    {0, "-"},
    {0, "查詢股票(104)", FindStock, kPopupFindStock},
    {0, "加入股票搜尋群組", AddToWatchList, kPopupAddToGroup},
    {0, "設定股票搜尋群組", SetUpGroups, kPopupGroupSetup},
    {0, "匯出到霖岳自選股", ExportStocks, kPopupExportStocks},
    {0, "列印畫面", [](const Click& c) { TfrmDlgPrintScreen::Execute(c.child); }, kPopupPrint},
    {0, "轉出報表", ExportReport, kPopupReport},
    {0, "-"},
    {0, "主功能表(Ctrl+M)", [](const Click& c) { c.child.MainWindow.RunCommand(MainCommand::ToggleMainMenu); }, kPopupMainMenu},
    {0, "選擇視窗(Ctrl+S)", [](const Click& c) { c.child.MainWindow.RunCommand(MainCommand::ChooseLayout); }, kPopupWindowLayout},
    {0, "視窗控制", UpdateWindowControl, kPopupWindowControl},
      {1, "自動縮放", ToggleFreeLayout},
      {1, "移動頁面", [](const Click& c) { c.child.Record.MovePage = !c.child.Record.MovePage; }},
      {1, "頁面比例調整(Ctrl+Z)", [](const Click& c) { c.child.AdjustPageRatio(); }},
      {1, "視窗控制說明", [](const Click& c) { ToAsgUtils::ShowHelp(&c.child, "WINADMIN"); }},
    {0, "畫面說明 (&?)", [](const Click& c) { ShowScreenHelp(c.child); }, kPopupHelp},
    {0, "結束程式", Exit, kPopupExit},
};
// clang-format on

void UpdatePopupMenu(TfrmChild01& child) {
  TfrmFunc* const screen = child.Screen();
  if (!screen) return;
  const TGxCIS::Set tags = screen->GetPopupTags();
  const bool computing = screen->Busy() || screen->IsCalculating();
  for (const auto& item : child.Popup.items)
    item->enabled =
        item->tag == kPopupMainMenu || item->tag == kPopupWindowLayout ||
        (TGxCIS::InSet(static_cast<std::uint8_t>(item->tag), tags) && computing == (item->tag == kPopupStopCalc));
}

}  // namespace

void BuildPopupMenu(TfrmChild01& child) {
  AddRows(child, child.Popup, kPopup);
  AddChartMenus(child);
  child.Popup.OnClick = [&child] { UpdatePopupMenu(child); };
}

}  // namespace home
