// Closing, in an order that saves everything whatever fails, and the hand-over to the upgrade program.
#include <algorithm>
#include <stdexcept>

#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/popups/TfrmSplash.h"
#include "foundation/Guard.h"
#include "foundation/files/Files.h"
#include "foundation/files/StartProgram.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/utility_text.h"
#include "foundation/threads/ToMyThread.h"
#include "hosts/ToSrvDataMgr.h"
#include "screens/base/TfrmBaseChild.h"
#include "screens/base/TfrmFunc.h"
#include "shell/TfrmMain.h"
#include "shell/connection/TfrmDlgConnection.h"
#include "toolkit/MenuItem.h"

namespace {
void Step(const std::function<void()>& step) { Guard("TfrmMain.FormClose", step); }
}  // namespace

void TfrmMain::ForceClose() {
  forced_close_ = true;
  ui::Post(Id(), [this] { Close(); });
}

void TfrmMain::EndWithSession() {
  Guard("TfrmMain.EndWithSession", [&] { SaveChanges(); });
  ForceClose();
}

bool TfrmMain::FormCloseQuery() {
  TfrmBaseChild* const child = ActiveChildWindow();
  const auto refused = [&] {
    if (child->Screen() && child->Screen()->IsCalculating())
      return ToDlgUtil::ShowNotice(child, "請先中斷計算...", ui::kYellow);
    return !upgrade_requested_ && !ToDlgUtil::Confirm(child, "結束程式?") && !upgrade_requested_;
  };
  // Whoever closes the program without a question also cancels one that is open.
  if (child && !forced_close_ && !closing_ && refused() && !forced_close_) return false;
  run_upgrader_ = upgrade_requested_ && !forced_close_;
  closing_ = true;
  for (TfrmBaseChild* child : ChildWindows()) child->CancelActiveCalc();
  return true;
}

void TfrmMain::FormClose() {
  closing_ = true;
  for (ui::Timer* timer : {&tmrKOVA_, &tmrWarnStk_, &tmrIdle_, &tmrEvents_, &tmrSave_}) timer->SetEnabled(false);
  Step([&] {
    if (connection_) connection_->Stop();
  });
  Step([&] { StopWarnings(); });
  Step([&] {
    if (kova_) SaveSession();
  });
  Step([&] {
    if (!forced_close_) TellOfUnsavedFiles();  // else nobody may be there to read it
  });
  Step([&] { CloseAllChildren(); });
  SetVisible(false);
  Step([&] { ShowSplash("KOVA_OUT.JPG", {736, 542}); });
  ui::Application::Terminate();
}

// The rest waits until no event is running any more: screens use the application object up to their own end.
TfrmMain::~TfrmMain() {
  Step([&] { temp_file_lister_ = nullptr; });
  FreeOwned();
  SrvDataMgr = nullptr;
  CloudMgr = nullptr;
  Step([&] { kova_ = nullptr; });
  Step([&] { settings_.program.SaveToFile(); });
  Step([&] { settings_.user.SaveToFile(); });
  Step([&] { TGxU::RemoveEmptyFolders(TGxPATH::TempFolder()); });
  if (closing_) Step([&] { StartOnce(Files::Combine(TGxPATH::CurrentFolder(), "BATCHKV1.BAT")); });
  if (run_upgrader_) Step([&] { TGxU::RunUpgrade(TGxPATH::ProgramFolder()); });
  ui::Application::OnException = earlier_handler_;
}

// Only the upgrade program that came with the installation is ever run: a downloaded one is deleted.
void TfrmMain::StartUpgrade() {
  const std::string upgrader = "UPGRD.EXE", folder = Files::Combine(TGxPATH::MainPath(), "UPGRADE");
  Files::Delete(Files::Combine(folder, upgrader));
  const bool waiting =
      std::ranges::any_of(Files::List(folder), [](const auto& entry) { return !entry.name.starts_with('.'); });
  if (!waiting || !ToDlgUtil::Confirm(&DialogOwner(), "系統偵測到新版程式,\r\n將進行系統更新")) return;

  const std::string program = Files::NameOf(start_.file);
  const auto beside_program = [](const std::string& name) { return Files::Combine(TGxPATH::ProgramFolder(), name); };
  StringList info;
  info.SetValue("VERSION", "2009-03-12-000");
  info.SetValue("UPGRD_EXE", beside_program(upgrader));
  info.SetValue("DateTime", Clock::Format(Clock::Now(), "YYYY/MM/DD hh:nn:ss"));
  info.SetValue("CURR_DIR", TGxPATH::CurrentFolder());
  info.SetValue("EXESOURCE", Files::Combine(folder, program));
  info.SetValue("EXEDESTINATION", beside_program(program));
  info.SetValue("PARAMCOUNT", std::to_string(start_.parameters.size()));
  for (int i = 0; const std::string& given : TGxU::SplitFields(settings_.switches, ' '))
    info.SetValue(Format("PARAM%d", i++), given);
  if (!TGxU::SaveToFile(info, beside_program("UPGRADE.INF"))) return;
  upgrade_requested_ = true;
  ui::Post(Id(), [this] { Close(); });
}
