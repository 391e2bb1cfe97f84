#include "shell/home/TfrmChild01.h"

#include <algorithm>

#include "foundation/Guard.h"
#include "foundation/text/Text.h"
#include "screens/base/TfrmFunc.h"
#include "shell/TfrmMain.h"
#include "shell/home/commands.h"
#include "shell/home/menus.h"
#include "shell/home/pattern_groups.h"
#include "shell/screen_factory.h"
#include "shell/windows/window_keys.h"
#include "toolkit/services/utility_windows.h"

namespace {

// What a quick code can run besides screens and web links, by the name of its menu item.
constexpr std::pair<int, const char*> kTypedCommands[] = {
    {100, "10. 交流園地"},    {101, "即時新聞"},         {102, "交易所公告"},      {103, "櫃檯中心公告"},
    {104, "交易所緊急公告"},  {105, "櫃檯中心緊急公告"}, {106, "4.國際金融"},      {300, "3.設定公式條件"},
    {301, "4.設定顯示欄位"},  {302, "3.設定公式條件"},   {10602, "8.自訂K線型態"}, {10603, "9.自訂股價型態"},
    {11002, "2.自定警示報價"}};

ui::MenuItem* FindVisible(const ui::MenuItem& menu, int tag) {
  for (const auto& item : menu.items) {
    if (!item->visible) continue;
    if (ui::MenuItem* const found = item->tag == tag ? item.get() : FindVisible(*item, tag)) return found;
  }
  return nullptr;
}

ui::MenuItem* ItemOfCommand(ui::MenuItem& menu, int number) {
  const int command = number - kFirstCommand;
  if (home::IsWebLink(command)) return FindVisible(menu, command);
  const auto found = std::ranges::find(kTypedCommands, command, &std::pair<int, const char*>::first);
  return found == std::end(kTypedCommands) ? nullptr : menu.Find(found->second);
}

}  // namespace

TfrmChild01::TfrmChild01(TfrmMain& main, const TrChildForm* restore)
    : TfrmBaseChild(main, kHomeChild, restore), MainWindow(main) {
  Guard("TfrmChild01.Create: ERR_S=", [&] {
    home::BuildPopupMenu(*this);
    home::BuildMainMenu(*this);
  });
  SetMenu(&Menu);
  SetPopup(&Popup);
}

TfrmFunc* TfrmChild01::CREATE_FUNC_FORM(int number) { return CreateScreen(*this, number); }

void TfrmChild01::OpenScreen(int screen) { MainWindow.OpenScreen(kHomeChild, screen); }

// ---- Quick codes

bool TfrmChild01::HasMenuItem(int number) {
  if (number >= kFirstCommand) return ItemOfCommand(Menu, number);
  if (number == kHomeScreen || number == kNewsScreen || home::IsCandlePatternScreen(number)) return true;
  if (IsChartScreen(number)) return true;  // the brokers' and the dealers' charts have quick codes, but no items
  return number > kHomeScreen && FindVisible(Menu, number);
}

bool TfrmChild01::HasMenuCaption(const std::string& caption) {
  const std::string wanted = Trim(caption.substr(caption.find('.') + 1));
  return TGxU::FindMenuItem(Menu, wanted) || TGxU::FindMenuItem(MainWindow.MainMenu(), wanted);
}

void TfrmChild01::RunMenuCommand(int number) {
  ui::MenuItem* const item = ItemOfCommand(Menu, number);
  if (!item) return;
  if (item->items.empty()) return item->Click();
  item->Open(ToScreen({0, 0}));
}

// ---- Keys

void TfrmChild01::SendKey(int key, unsigned shift) {
  if (Screen() && !Screen()->Busy()) Screen()->DoKeyDown(key, shift);
}

void TfrmChild01::KeyDown(int& key, unsigned shift) {
  if (!Screen() || RunMenuShortcut(key, shift)) key = ui::kNoKey;
  if (key != ui::kNoKey) TfrmBaseChild::KeyDown(key, shift);
  if (key != ui::kNoKey && RunHotKey(key, shift)) key = ui::kNoKey;
}

// These two come before the screen, which may use the key without looking at the shift state.
bool TfrmChild01::RunMenuShortcut(int key, unsigned shift) {
  if (shift == ui::kAlt && key == ui::kF1) return home::OpenCriteriaSetup(*this, CriteriaPage::Conditions), true;
  if (shift == ui::kCtrl && key == 'W') return home::SaveWarnRecord(*this), true;
  return false;
}

bool TfrmChild01::RunHotKey(int key, unsigned shift) {
  if (shift == ui::kAlt && key == ui::kF4) return MainWindow.RunCommand(MainCommand::Exit), true;
  if (shift == ui::kCtrl && key == 'L') return home::OpenCriteriaSetup(*this, CriteriaPage::Formulas), true;
  if (shift == ui::kCtrl && key == 'Z') return AdjustPageRatio(), true;
  return RunWindowKey(MainWindow, *this, key, shift);
}

void TfrmChild01::KeyPress(char32_t& character) {
  TfrmBaseChild::KeyPress(character);
  const char32_t c = character;
  if (c == U',') return DoStkShortcut(Shortcut::PriceVolume);
  if (c == U'.') return DoStkShortcut(Shortcut::Finance);
  if (c == U';') return DoStkShortcut(Shortcut::Brokers);
  if (c == U'/' || c == U'?') return home::ShowScreenHelp(*this);
  if ((c >= U'0' && c <= U'9') || (c >= U'A' && c <= U'Z') || (c >= U'a' && c <= U'z'))
    StartTyping(static_cast<char>(std::exchange(character, 0)));
}

void TfrmChild01::StartTyping(char first) {
  ComeBack();
  TfrmFunc* const screen = Screen();
  std::string text(1, first);
  screen->Cancelled = false;
  const bool security = screen->SelectStock(text);
  if (screen != Screen()) return;
  if (!security) return screen->DoTypedCommand(text);
  SetStkID(text);
  OpenScreen(screen->LinkScreen);
}
