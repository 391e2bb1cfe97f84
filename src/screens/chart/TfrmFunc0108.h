#pragma once
// The technical chart: one security in every pane (10800), a security for each pane (10801), or one security as one
// broker (10802) or dealer (10803) has traded it. This class takes keys, commands and events; Tlo0108 shows the panes.
#include <functional>

#include "screens/base/TfrmFunc.h"
#include "screens/chart/mode_files.h"

class ChartPane;
class Tlo0108;
struct CallingChart;

class TfrmFunc0108 : public TfrmFunc {
 public:
  using TfrmFunc::TfrmFunc;
  Tlo0108& Chart() const;

  enum Command {  // for DoToolClick; the tags of the child's menu
    kEditLayouts = 0,
    kSetupIndicator,
    kChooseIndicator,
    kPeriodOfAll,
    kPeriodOfPane,
    kEditComposition,
    kSaveIndicatorDefault,
    kSaveLayoutDefault,
    kFiveMinuteChart,
    kPriceVolume,
    kToggleExRights = 11,
    kToggleLogScale,
    kToggleAverages = 14,
    kTogglePriceLine,
    kToggleGrid,
    kToggleNotes = 18,
    kEditNotes = kEditNotesTool,
    kToggleCursorMode,
    kDisplayDays,
    kIndicatorHelp,
    kRangeHelp,
    kToggleProgress,
    kScaleUp = 999,
    kScaleDown,
    kScaleReset,
  };
  void DoToolClick(int tag) override;
  void SetDrawTool(int code);  // the tags of the drawing and likeness menus: DrawingTools.h
  bool CancelSpecialMode() override;
  void DoKeyDown(int& key, unsigned shift) override;
  void DoKeyPress(char32_t& character) override;

  // ---- Securities and brokers
  bool SelectStock(std::string& text) override;  // asks, then shows it; any other text is a typed command
  void LoadStock(const std::string& code);       // in 10801 into the active pane
  void SelectBrokerByKey(std::string text);
  void ChangeBroker(const std::string& code);

  // ---- Layouts
  void EditDisplayModes();
  bool IsModeReadOnly() const;

  // ---- What the child and the main window ask
  TArrayOfString GetSubscribeList() override;
  void DO_PKT(char letter, const TArrayOfString& fields) override;
  void DoTimer() override;
  void DoReload(Reload how = Reload::Keep) override;  // all anew, also the names of securities and brokers
  void DisplayOptionsChanged() override;
  void NotesChanged() override;
  void OwnIndicatorChanged(int number, std::intptr_t layout) override;
  std::optional<ChartLink> GetChartLink() override;
  bool CheckPeriodAllowed() override;
  bool IsCalculating() override { return false; }
  std::vector<RankItem> CollectRecords() override;
  TGxCIS::Set GetExtraPopupTags() override;
  TGxCIS::Set GetDisabledPopupTags() override;

  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void InitDefaultParams() override;
  void AfterCreate() override;
  void DoRefresh() override {}
  void SaveExtraParams() override;
  void SaveSettings() override;  // and the layout

 private:
  struct Keys;
  bool IsMultiChart() const { return FuncType == kMultiChartScreen; }
  bool IsBrokerChart() const { return FuncType >= kBrokerChartScreen; }

  std::string& Broker();
  void BindPanes();
  void StepSecurity(int direction);
  std::string NextStock(int direction);
  std::string NextBroker(int direction);
  void DO_PKT_I(const std::string& code, const std::string& argument);
  void RefreshAll(const std::string& code = {});

  void OpenDisplayMode();  // the one that the child's record names
  void SaveModeFile();     // what this window has changed of it
  bool IsModeSaved() const;
  void FollowOthers(const std::function<void()>& show);
  bool MaySaveMode() const;
  std::string WhyUnsaved(const PaneRecords& records) const;
  void SaveModeDefault();
  bool MayChangeLayout();  // else the user was told

  void SetPaneIndicator(int indicator);
  void ChooseIndicator();
  void ChoosePeriod(bool of_all_panes);
  void SetupIndicator();
  void EditPaneComposition();
  CallingChart ForDialogs();
  enum class Look { Edited, Kept };              // of its lines
  void ShowOwnIndicator(int number, Look look);  // as it is now, also when it has been deleted
  void SetDisplayDays();
  void ShowFiveMinuteChart();
  void StepScaleExpansion(int step);

  ModeFile mode_;
  PaneRecords saved_mode_{};                  // the essence of what was read or written last
  std::optional<std::int64_t> last_refresh_;  // ticks
  int last_minute_ = -1;
};
