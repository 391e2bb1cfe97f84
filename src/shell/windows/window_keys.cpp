#include "shell/windows/window_keys.h"

#include "application/ToKOVA.h"
#include "chart/renderers/draw_text.h"
#include "screens/base/TfrmBaseChild.h"
#include "shell/TfrmMain.h"

bool RunWindowKey(TfrmMain& main, TfrmBaseChild& child, int key, unsigned shift) {
  static constexpr std::pair<int, MainCommand> kCommands[] = {{'Q', MainCommand::Exit},
                                                              {'V', MainCommand::TileVertically},
                                                              {'H', MainCommand::TileHorizontally},
                                                              {'S', MainCommand::ChooseLayout},
                                                              {'M', MainCommand::ToggleMainMenu}};
  if (shift == ui::kAlt && key == 'D')
    return main.SetChartBackground(!KOVA().settings.user.GetBool("F8ColorDisplay")), true;
  if (shift != ui::kCtrl) return false;
  for (const auto& [letter, command] : kCommands)
    if (key == letter) return main.RunCommand(command), true;
  if (key == 'D') main.SetBoldDisplay(!TGxDRAW::display.bold);
  if (key == 'A' && child.State() != ui::WindowState::Minimized)
    child.SetState(child.State() == ui::WindowState::Maximized ? ui::WindowState::Normal : ui::WindowState::Maximized);
  return key == 'D' || key == 'A';
}
