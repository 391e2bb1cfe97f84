#pragma once
// The main window: it starts and ends the program, keeps the child windows, and is the switchboard between them and
// the feed. Made by ui::New, which runs the start; what Close leaves to be done is done by Free.
#include <deque>
#include <memory>
#include <optional>

#include "application/Settings.h"
#include "shell/main_commands.h"
#include "toolkit/MainForm.h"
#include "toolkit/Timer.h"

class TfrmBaseChild;
class TfrmDlgConnection;
class TfrmFunc;
class TfrmSplash;
class ToKOVA;
class ToMyThread;
struct TrChildForm;

struct ProgramStart {
  std::string file;  // of the executable
  TArrayOfString parameters = {};
};

class TfrmMain : public ui::MainForm {
 public:
  explicit TfrmMain(ProgramStart start);
  ~TfrmMain() override;
  void Created() override;
  void Receive(const ui::Message& message) override;

  // ---- Child windows and their layouts (windows/)
  std::vector<TfrmBaseChild*> ChildWindows() const;  // the active one first; not to be kept while messages are pumped
  void ForEachChild(const std::function<void(TfrmBaseChild&)>& act);  // it may pump, and children may go meanwhile
  TfrmBaseChild* ActiveChildWindow() const;
  TfrmFunc* ActiveScreen() const;
  bool CanSwitchScreen() const;

  void OpenScreen(int child_type, int screen);  // nothing when it is shown
  struct Restored {
    std::string stock, second;
    const TrChildForm* record;
  };
  TfrmBaseChild* NewChild(int child_type, int screen, const Restored& restored = {});  // null: none was made
  void CloseAllChildren();
  void SaveLayout();  // unless it is read-only

  // ---- The menu (main_menu.cpp)
  ui::MenuItem& MainMenu() { return *menu_; }
  void RunCommand(MainCommand command);
  void SetBoldDisplay(bool bold);
  void SetChartBackground(bool navy);
  void DeleteAllBufferFiles();
  virtual bool ShowOtherCategories() const { return true; }

  // ---- The feed (event_routing.cpp)
  TfrmDlgConnection& Connection();  // made at first use
  void ToggleConnection();
  std::string GatherKeys();
  // Hands the lines to the screens, a few milliseconds' worth at a time, so that the user comes first.
  void DO_PROCESS_EVENT_LIST(const std::string& lines);

  // ---- The end (shut_down.cpp)
  void ForceClose();      // soon, and without a question
  void EndWithSession();  // the same, when the system may leave little time for it
  // The backup of the user's settings that is to be restored when everything has been saved; "": none.
  const std::string& PendingBackup() const { return pending_backup_; }

 protected:
  virtual TfrmBaseChild* CreateChildForm(int child_type, const TrChildForm* restore);
  virtual void CreateSrvDataMgr();
  virtual void ShowCloudMenu() {}
  ui::MenuItem& ItemOf(MainCommand command);

 private:
  // start_up.cpp
  void StartUp(std::string& step);
  void ReadDisplayOptions();
  void CreateKovaObject();
  void AskUserID();
  void RestoreBounds();
  void FormShow();
  void ShowSplash(const std::string& picture, ui::Size size);
  void SetSplashText(const std::string& text);
  void CloseSplash();

  // windows/
  bool RestoreLayout();
  void ReplaceWindows();  // by those of the layout
  void ReadLayoutLock();
  void ChooseLayout();
  void Arrange(const std::vector<ui::Rect>& places);
  void ArrangeByPattern(int pattern);
  void ChooseArrangement();
  ui::Form& DialogOwner();

  // main_menu.cpp
  void BuildMenu();
  void UpdateSystemMenu();
  void ApplyMainMenu();
  void RefreshScreens();
  void SetFonts(const ui::Font& chinese, const ui::Font& digits);
  void ChooseFont(MainCommand which);
  void AskSetting(MainCommand which);
  void EditCloudHosts();
  void ClearTemporaryData();
  void RestoreBackup(const std::string& date);
  void RunDownloader(MainCommand which);

  // event_routing.cpp
  void RouteEvents();
  void RouteEvent(const std::string& line);
  void MarketClear(std::string& stage);
  void EndMarketClear();
  void TellOfLostDay(TrDateW day);
  void PassOn(const ui::Message& message);
  bool DeletePatternResults(int cell, int screen);

  // warning_relay.cpp
  void StartWarnings();
  void RunWarningCycle();
  void ReloadWarnList();
  void FollowWatchLists();  // and what has become known of their members
  void ClearWarningHits();
  void StopWarnings();

  // housekeeping.cpp
  void tmrKOVATimer();
  void FollowDownload();
  void TellOfUnsavedFiles();
  void ListOldTempFiles();
  void appKOVAException(ui::Component* sender, const std::exception& error);

  // saving.cpp
  void SaveChanges();
  void SaveSession();

  // shut_down.cpp
  bool FormCloseQuery();
  void FormClose();
  void StartUpgrade();

  static constexpr int kSaveInterval = 8'000;

  const ProgramStart start_;
  Settings settings_;
  std::unique_ptr<ToKOVA> kova_;  // null when the start has failed before it
  TArrayOfString cloud_hosts_;
  std::unique_ptr<ui::MenuItem> menu_;
  std::unique_ptr<TfrmSplash> splash_;
  std::unique_ptr<ui::Form> lost_day_;
  TrDateW lost_date_ = 0;  // that it names
  TfrmDlgConnection* connection_ = nullptr;
  std::function<void(ui::Component*, const std::exception&)> earlier_handler_;

  std::string layout_name_, saved_layout_;  // the text as it was read or written last
  bool layout_read_only_ = false, layout_unreadable_ = false, replacing_windows_ = false;
  bool told_unwritable_ = false;  // that nothing can be saved

  std::deque<std::string> events_;  // not yet routed
  bool routing_ = false;
  std::int64_t clear_began_ = 0;
  ui::Timer tmrKOVA_{this}, tmrWarnStk_{this}, tmrIdle_{this, 100}, tmrEvents_{this, 1}, tmrSave_{this, kSaveInterval};
  int ticks_ = 0;
  std::optional<std::uint64_t> history_;  // its stamp a minute ago
  bool history_changing_ = false;
  std::unique_ptr<ToMyThread> temp_file_lister_;

  bool closing_ = false, forced_close_ = false;
  bool offering_upgrade_ = false, upgrade_requested_ = false, run_upgrader_ = false;
  std::string pending_backup_;
};

// The edition that the program starts as. It has no cloud hosts: all screening is done here.
class TfrmPelmarMain : public TfrmMain {
 public:
  using TfrmMain::TfrmMain;
  bool ShowOtherCategories() const override { return false; }

 protected:
  TfrmBaseChild* CreateChildForm(int child_type, const TrChildForm* restore) override;
  void CreateSrvDataMgr() override {}
  void ShowCloudMenu() override;
};
