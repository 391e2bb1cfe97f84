// What the main window does by itself from time to time, and with errors that nobody else has caught.
#include <algorithm>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "chart/panes/ToPict.h"
#include "dialogs/ToDlgUtil.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/files/damaged_files.h"
#include "foundation/files/unsaved_files.h"
#include "foundation/threads/ToMyThread.h"
#include "records/service/operations.h"
#include "screens/base/TfrmBaseChild.h"
#include "screens/base/TfrmFunc.h"
#include "shell/TfrmMain.h"

namespace {

void TellOfFiles(ui::Form& owner, TArrayOfString (*take)(), const std::string& what, ui::Color color,
                 const std::string& advice = {}) {
  constexpr std::size_t kMostNames = 5;
  if (ToDlgUtil::IsProgressMessageShown()) return;  // a second notice would not be seen
  TArrayOfString names = take();
  if (names.empty()) return;
  // What the user has made can't be fetched again.
  const bool provided = std::ranges::any_of(names, [](const auto& name) { return name.find("KOVAFILE") == name.npos; });
  for (std::string& name : names) name = Files::NameOf(name);
  if (names.size() > kMostNames) names.resize(kMostNames), names.push_back("...");
  ToDlgUtil::ShowNotice(&owner, what + "\r\n" + Join(names, "\r\n") + (provided ? advice : "") + "\r\n詳見 EXCEPT.ERR",
                        color);
}

}  // namespace

void TfrmMain::TellOfUnsavedFiles() {
  if (!told_unwritable_) TellOfFiles(DialogOwner(), unsaved_files::Take, "存檔失敗:", ui::kRed);
}

void TfrmMain::tmrKOVATimer() {
  // The end of a clear does not come once the user has gone off line, or to a screen that takes no events.
  constexpr int kLongestClear = 120'000;
  if (kova_->clearing && Clock::Ticks() - clear_began_ >= kLongestClear) EndMarketClear();
  if (kova_->clearing || closing_) return;
  if (++ticks_ % 300 == 299) kova_->RefreshIndexInfo();
  if (!forced_close_ && Clock::Format(Clock::Now(), "hhnn") == settings_.exit_time) {
    TGxDEBUG::LogExcept("Force Shutdown");
    return ForceClose();
  }
  // What waits for the user is posted: the exit time has to be noticed meanwhile.
  ui::Post(Id(), [this] {
    TellOfFiles(DialogOwner(), damaged_files::TakeNames, "檔案損毀,部分內容無法讀取:", ui::kYellow,
                "\r\n行情檔案請以「盤後資料下載」重新取得");
    TellOfUnsavedFiles();
  });
  if (ticks_ % 60 == 40) ui::Post(Id(), [] { ToDlgUtil::CheckDiskSpace(2); });
  if (ticks_ % 60 != 50) return;
  if (!temp_file_lister_) ListOldTempFiles();
  if (!offering_upgrade_ && Files::Exists(Files::Combine(TGxPATH::ProgramFolder(), "UPGRD.EXE")))
    ui::Post(Id(), [this] {
      offering_upgrade_ = true;
      StartUpgrade();
      offering_upgrade_ = false;
    });
  kova_->ClearCachedSeries();  // bars have begun since the axes were read, or today's has gone: nobody traded
  FollowDownload();
}

// Off line no event tells the screens that the day before has another volume and close. The feed needs some seconds for
// it, so they wait for the next minute.
void TfrmMain::FollowDownload() {
  kova_->ClearLiveValues();
  IFiles* const service = kova_->Service();
  if (!service) return;
  const auto before = std::exchange(history_, razo::HistoryStamp(*service, Gateway::GetWeightIndexID()));
  const bool changing = before && before != history_;
  if (std::exchange(history_changing_, changing) && !changing && !Gateway::IsConnected())
    DO_PROCESS_EVENT_LIST("@J,996");
}

namespace {

void CollectOldFiles(const std::string& folder, DateTime limit, ToMyThread::Signals& signals, TArrayOfString& files) {
  for (const Files::Entry& entry : Files::List(folder)) {
    if (signals.Stopping()) return;
    std::string path = Files::Combine(folder, entry.name);
    if (entry.folder) {
      if (!entry.link) CollectOldFiles(path, limit, signals, files);
    } else if (const auto times = Files::FileTimes(path);
               times && times->written < limit && !UpperCase(path).ends_with(".PAR")) {
      files.push_back(std::move(path));
    }
  }
}

}  // namespace

void TfrmMain::ListOldTempFiles() {
  const DateTime newest = TGxUnionDate::WordToDateTime(kova_->LastDataDate());
  const DateTime limit =
      (newest == kNoDateTime ? Clock::Now() : newest) - std::chrono::days(settings_.user.GetInt("MaxTempDataDay", 3));
  temp_file_lister_ = std::make_unique<ToMyThread>([folder = TGxPATH::TempFolder(), limit, main = Id()](auto& signals) {
    TArrayOfString files;
    CollectOldFiles(folder, limit, signals, files);
    if (signals.Stopping()) return;
    ui::Post(main, [files = std::move(files)] {
      for (const std::string& file : files) TGxlFileMgr::MarkTemp(file);
    });
  });
  temp_file_lister_->Start();
}

void TfrmMain::appKOVAException(ui::Component* sender, const std::exception& error) {
  SetText(error.what());
  TGxDEBUG::LogExcept(Format("appKOVA: [%s] %s", sender ? sender->ClassName() : "", error.what()));
  std::string place = "UNKNOWN";
  if (const auto* const screen = dynamic_cast<TfrmFunc*>(sender))
    place = Format("FUNC:%6.6d", screen->FuncType);
  else if (const auto* const child = dynamic_cast<TfrmBaseChild*>(sender))
    place = Format("CHILD:%6.6d: FUNC:%d", child->GetChildType(), child->iActiveFuncType());
  else if (sender == this)
    place = "MAIN: MainForm";
  else if (dynamic_cast<ToPict*>(sender))
    place = ActiveScreen() ? Format("FUNC:%6.6d, ToPict: Tag=%d", ActiveScreen()->FuncType, sender->tag) : place;
  else if (sender)
    place = Format("COMPONENT: ClassName=%s, CompName=%s", sender->ClassName(), sender->Name());
  TGxDEBUG::LogExcept(place);
}
