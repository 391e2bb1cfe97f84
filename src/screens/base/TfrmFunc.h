#pragma once
// A numbered screen: its layout and handler, its settings and, for tables, a cached result. The constructor only
// stores; what the screen overrides is first called from Created(). It is released when the child switches, and goes
// once the running event has returned: BeforeFree comes later than the next screen's Created.
#include <array>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "application/TrCalcFilePar.h"
#include "foundation/files/ToParam.h"
#include "foundation/values/TGxCIS.h"
#include "screens/base/messages.h"
#include "screens/base/results/result_header.h"
#include "screens/base/screen_tables.h"
#include "screens/base/securities.h"
#include "toolkit/Application.h"
#include "toolkit/Timer.h"

class TfrmBaseChild;
class TfrmDlgKova;
class ToLEH;
class ToLO;
class ToPict;
namespace ui {
class StringGrid;
}

std::string FormatDataDate(PackedDateTime date);  // with the time of its bar, when it has one

struct ChartLink {  // what a pop-up or another screen shows for this one
  std::string stock;
  int period = 0;
  PackedDateTime date = 0;
};
struct RankItem {  // a row, as dialogs offer it
  std::string id, text;
};
struct Criterion {
  int period = -1;  // -1: that of the screen
  std::string formula, group_id, server_text;
};

class TfrmFunc : public ui::Component {
 public:
  TfrmFunc(TfrmBaseChild& child, int number);
  ~TfrmFunc() override;
  void Created() override;  // throws when the screen cannot be made
  void BeforeFree() override;
  void Receive(const ui::Message& message) override;  // messages wait while it is busy

  TfrmBaseChild& Child;
  const int FuncType;
  ToLO* Layout = nullptr;  // both from Created on
  ToLEH* Handler = nullptr;
  TrFuncParam Param;
  ToParam ParamFile;           // written every few seconds, and when the screen ends
  std::string FuncStkGroupID;  // each reload takes it from the child's record
  std::string LastKey;
  bool Cancelled = false;  // ends every long loop; until it is cleared nothing is computed
  Civil Time;              // of the last tick
  int LinkScreen = kChartScreen, DoubleClickScreen = kChartScreen;  // for a typed security, for a row
  TArrayOfInteger ScreenCycle;                                      // through which "*" goes

  // ---- Life
  virtual ToLO* CreateLO();  // ui::New<TLo>(*this)
  virtual std::unique_ptr<ToLEH> CreateLEH();
  virtual void AfterCreate() {}
  virtual void RegisterWithChild() {}            // it has become the child's screen
  virtual void DoRefresh();                      // soon after that: the first load
  virtual void BeforeReplace() {}                // a switch begins; it may still fail
  bool ComesBack() const { return !declined_; }  // by Esc
  virtual void RestoreSelection() {}             // the same; a table hands its current row to the child
  virtual void DoBeforeDestroy();
  virtual void FreeScreenData() {}
  virtual void DisplayOptionsChanged();  // fonts, bold lines, the chart's background, captions: it paints again
  virtual void DoTimer();                // every second, but not during the market clear

  // ---- Title, texts, the security
  const std::string& GetTitle() const { return title_; }
  void SetTitle(const std::string& title);
  std::string GetFuncTitle(int screen) const;
  std::string SubTitle;
  virtual void SetSubTitle(const std::string& text);
  TArrayOfString TextLines;
  TArrayOfInteger ItemNumbers;  // of a list of news: one for each line
  virtual void SetTextLines(const TArrayOfString& lines);
  void DrawHelpLine(ToPict& pane);
  virtual ToPict* GetInfoPane();
  virtual void SetStockId(const std::string& id);  // and the child's
  const std::string& GetFuncStockId() const;
  SecuKind MarketKind = SecuKind::Unknown;
  float Capital = 0;  // of that security, from the stock table
  void SetScreenBroker(const std::string& id);
  void InitStockFromList();
  int GetKLineWidth();  // the child's, 2 to 70
  void SetKLineWidth(int width);

  // ---- Keys, commands, events. A key that is used becomes 0. A busy screen gets none.
  virtual void DoKeyDown(int& key, unsigned shift);
  virtual void DoKeyPress(char32_t& character);
  virtual void DoMouseWheelDown(unsigned shift);
  virtual void DoMouseWheelUp(unsigned shift);
  virtual bool CancelSpecialMode() { return false; }  // Esc; true: it has left a mode of its own and stays
  static constexpr int kEditNotesTool = 19;           // the one that every screen has
  virtual void DoToolClick(int tag);
  void DoTypedCommand(const std::string& text);  // the shortcut of a category, or a quick code
  void OpenScreen(int screen);                   // soon, with the current row as the child's stock
  virtual bool ConfirmOpen() { return true; }
  virtual bool CheckStock() { return true; }           // may a menu open another screen from here?
  virtual bool CheckPeriodAllowed() { return false; }  // true: what needs day bars is refused, and the user was told
  virtual std::optional<ChartLink> GetChartLink();     // for the brokers' trades,
  virtual std::optional<ChartLink> GetChartLinkB() { return GetChartLink(); }  // the chip and report summary,
  virtual std::optional<ChartLink> GetChartLinkC() { return GetChartLink(); }  // the price-volume table
  virtual std::string GetLastStockId();  // what is offered for adding to a watch list; several with commas
  void ShowPriceVolume(const std::string& id, PackedDateTime date);
  TGxCIS::Set GetPopupTags();
  virtual TGxCIS::Set GetExtraPopupTags() { return {}; }
  virtual TGxCIS::Set GetDisabledPopupTags();
  virtual TArrayOfString GetSubscribeList() { return {}; }                   // keys such as "@Q,2330,"
  virtual void DO_PKT(char /*letter*/, const TArrayOfString& /*fields*/) {}  // of all windows' keys; never waits
  virtual void ShowWarningText(const TArrayOfString& hits);                  // of the ticker

  // ---- Settings
  std::string GetParamFileName() const;
  virtual void ResetGroupId();  // while they are loaded
  virtual void InitDefaultParams() {}
  virtual void SaveExtraParams() {}
  virtual void SaveSettings();  // what has changed since the last time, while the screen goes on
  virtual std::unique_ptr<TfrmDlgKova> CreateSetupDialog();  // null: it has none
  // None: cancelled. The texts name the dates that the dialog selects.
  virtual std::optional<TrFuncParam> ExecuteSetupDialog(const std::string& start, const std::string& end);
  virtual void OnRecordSelected(TrFuncParam& /*confirmed*/) {}
  virtual void DoSetup(const std::string& start = {}, const std::string& end = {});  // the dialog, then a reload
  // After a cancel: what is shown stays. Where nothing is yet, a stored result is opened, but none computed.
  void LeaveSetup();

  // ---- Loading
  enum class Reload { Keep, Reset };  // Reset closes the result first
  virtual void DoReload(Reload how = Reload::Keep);
  virtual void DoRecalc();
  virtual void DoRefreshMessage() { DoReload(); }
  virtual void DoReloadMessage();
  void TakeGroupOfChild();  // into FuncStkGroupID
  void PostRedraw();        // the screens of all windows
  // The user has edited these in some window.
  virtual void NotesChanged() {}
  virtual void OwnIndicatorChanged(int /*number*/, std::intptr_t /*layout*/) {}

  // ---- The cached result
  ResultFile Result;
  ResultFile ResultView;  // when set, the tables show this in its place
  std::string F_sDataFileName;
  TArrayOfInteger ColumnIds;  // the handler's, for the result that is open
  virtual bool HasFuncDataFile() { return Result != nullptr; }
  std::string GetDataFolder();  // by watch list, screen and, where it has one, criteria group
  virtual TArrayOfInteger GetDataFamilies() { return DataFamiliesOf(FuncType); }
  virtual std::string GetFuncDataFileName(const TrFuncParam& par);  // "": there is no result
  // A name that changes when one of the screen's data families gets new data.
  virtual std::string GetCriteriaDataFileName(const TrFuncParam& par, const std::string& fallback_stock);
  virtual bool CheckResultFile(const ResultFile& /*cached*/) { return true; }  // false: it counts as missing
  virtual ResultFile OpenFuncDataFile();  // the cached one. A screen that computes answers OpenOrCompute()
  ResultFile OpenOrCompute();             // what is computed is saved under F_sDataFileName
  virtual void DoFuncDataFile_Open();     // names, opens and sorts Result
  void OpenResultGuarded();               // the same, unless it is running
  void CloseFuncData();
  void DeleteFuncDataFile();

  // ---- Computing it. All of it runs on the graphical thread; long loops ask KeepGoing.
  class LongWork {  // while it lives the screen is busy, shows its progress pane and cannot be freed
   public:
    explicit LongWork(TfrmFunc& screen);
    ~LongWork();

   private:
    TfrmFunc& screen_;
    const bool outermost_;
    const ui::Busy busy_;
  };
  bool Busy() const { return busy_; }
  virtual bool IsCalculating();
  bool KeepGoing();                                    // lets the user in every 50 ms; false: cancelled, or outdated
  virtual bool UsesAdjustedPrices() { return false; }  // now. What is computed when that changes is outdated
  bool ShowProgress(const std::optional<std::string>& first, const std::string& second, int percent);  // and that
  ResultFile CalcAndOpen(const TrFuncParam& par);  // null: cancelled, outdated, busy, or nothing to compute
  virtual ResultFile DoCalcPipeline(TrCalcFilePar& par);

  virtual ResultFile FuncDataFile_New_Stock(const TrCalcFilePar& par);  // the rows, without values
  virtual TArrayOfString Func_GetActiveStockIdList();
  virtual void CalcInputStocks(TarKovaFile& rows, const TArrayOfString& ids) { CalcStockList(rows, ids); }
  void CalcStockList(TarKovaFile& rows, const TArrayOfString& ids);  // adds the indices that have no row yet
  TrResultHeader InitFuncDataHeader(const TrCalcFilePar& par);       // with the screen's own fields
  virtual void FillFuncDataHeader(TrResultHeader&, const TrCalcFilePar&) {}

  virtual bool DoCalcBatches(TrCalcFilePar& par, ResultFile& file);
  bool RunCalcLoop(TrCalcFilePar& par, ResultFile& file);
  virtual std::string GetBrokerName(const TrFuncParam& par);  // the broker codes for which it computes, with commas
  virtual void CalcBatch(TarKovaFile& batch, const std::string& broker,
                         const TrCalcFilePar& par);  // what stays is kept
  virtual void SelectCalcRecords(TarKovaFile& /*batch*/, const TrCalcFilePar&) {}
  void CalcRecords(std::span<TrKovaFile> rows, const std::string& broker, TrCalcFilePar par);
  virtual void AdjustRecord(TrCalcFilePar& /*dates_of_a_batch*/) {}
  virtual TGxCIS::Set GetCalcOptions() { return {}; }      // slots that are computed as of the last data day
  virtual int MapCalcIndex(int period) { return period; }  // their period
  virtual TArrayOfString GetHeaderTexts(const TrFuncParam&) { return {}; }  // the argument of each slot's code
  void FillValues(std::span<TrKovaFile> rows, const std::string& broker, const TGxCIS::Set& slots,
                  const TrCalcFilePar& par);
  void FillValuesOfCriteria(std::span<TrKovaFile> rows, const TrFuncParam& par);  // the display fields
  // A value for each code, from the start to the end date; a negative code has none.
  static TArrayOfSingle GetCodeValues(const TArrayOfInteger& codes, const TArrayOfString& arguments,
                                      const std::string& id, const TrFuncParam& par, const std::string& broker = {}) {
    return GetCodeValues(codes, arguments, TArrayOfString{id}, par, broker);
  }
  static TArrayOfSingle GetCodeValues(const TArrayOfInteger& codes, const TArrayOfString& arguments,
                                      const TArrayOfString& ids, const TrFuncParam& par, const std::string& broker);
  virtual void PostProcessRecords(std::span<TrKovaFile> /*rows*/, const TrCalcFilePar&) {}
  virtual bool DoWriteFuncData(const TrCalcFilePar&, ResultFile&) { return true; }  // the passes over the whole table

  virtual bool IsCriteriaScreen() { return false; }
  virtual std::optional<Criterion> GetCriteriaText();               // the built-in one that is named like the title
  void RunScreening(TarKovaFile& batch, const TrCalcFilePar& par);  // keeps and counts the rows that match
  int MatchCount() const { return match_count_; }
  void SetMatchCount(int count);

  // ---- Showing it: columns, order, the current row
  virtual int GetFixedColumnCount() { return 3; }
  virtual int GetValueColumnCount() { return 11; }      // also the first slot of reference, limit-up and limit-down
  virtual std::string GetColumnWidths() { return {}; }  // of the current display mode, in cells, with commas
  virtual TArrayOfInteger InitColumnMap();              // the kind of each column: cell_text.h
  int MapColumn(int column);
  int GetDisplayModeIndex() const;
  void SetDisplayMode(int mode);
  void NextDisplayMode();

  virtual int GetDefaultSortKey();  // TGxSortTypeOP::kUnsorted: the rows keep the order of the file
  virtual int GetSortKey();
  virtual bool GetSortDirection();  // descending?
  int SortColumn() const;           // of the current display mode
  void SetSortColumn(int column, bool descending);
  virtual void DoFileOpened();
  TrKovaFile* RecordAt(int index);  // in the order shown; null: none
  int RecordCount() const;

  virtual TGxCIS::Set GetTablePanes() { return {}; }
  virtual TGxCIS::Set GetSortableColumns() { return {}; }  // panes whose vertical line follows the current row
  int TablePosition(int pane);                             // among the table panes; -1: it is none
  int RecordIndexOf(const ToPict& pane, int item);
  int ActiveTable = 0;        // such a position: the table that has the current row
  int CFR_ItemIndex = 0;      // the row at which the tables open; -1 once they have
  TGxCIS::Set FreshTables{};  // those that have not
  virtual void SetActiveTable(int position) { ActiveTable = position; }
  ToPict* GetMainTabular();  // the pane of the active table; null: none
  virtual TrKovaFile* GetCurrentRecord();
  virtual void GotoRecord(ToPict& pane);  // hands its current row to the child and keeps the place in the file
  void RestoreCurrentRecord();            // the same for the active table
  void ScrollTables(int key);
  // Whose row the user has left, for when the table comes back or is loaded anew.
  void KeepOwnRow(int index);
  int FindOwnRow(int place);  // of several the nearest to that place; the place itself when there is none
  virtual void ExportToChild(int index) { ExportStockIds(index); }
  void ExportStockIds(int index);            // the rows become the child's stock list
  void ExportStockList(int index);           // or its list of brokers
  TArrayOfString GetResultStockIds() const;  // in the order of the file

  // Pickers. What is chosen becomes the current row, when the table has it. Without a choice `text` is what was typed.
  virtual bool SelectStock(std::string& text);
  std::optional<std::string> SelectBroker(const std::string& start = {});
  std::string StepStock(int direction);  // the neighbour in the child's list, or among all stocks
  bool StepStockKey(int key);            // the page keys; true: there is another stock now

  virtual std::vector<RankItem> CollectRecords();
  virtual std::string FormatRankItem(int index, const std::string& id, const std::string& name);
  virtual void FillGrid(ui::StringGrid& grid, int first, int last);  // below its header row

 private:
  friend class TfrmBaseChild;
  void Retire();
  void Tick();
  void ShowWarningHits(int warning);
  void PostWaitingMessages();
  void RunQuickCode(const std::string& text, int repetitions);
  void LoadParams();
  void ApplySort();
  void SaveViewState(int index);
  int CurrentIndex();
  void ShowRecord(const std::string& id);
  void CalcBatchSafely(TarKovaFile& batch, const std::string& broker, const TrCalcFilePar& par);

  static constexpr const char *kOwnRow = "CFR_ItemID", *kOwnTable = "CFR_ActiveTable";

  ui::Timer tmrFunc_{this};
  std::string title_;
  // The screen's security and broker when the result was opened last, by this screen or the one before.
  std::pair<std::string, std::string> opened_for_;
  TArrayOfInteger column_map_;
  std::array<int, 2> sort_columns_{};
  std::vector<ui::Message> waiting_;  // that came while it was busy
  std::int64_t last_pump_ = 0;
  int match_count_ = 0;
  bool busy_ = false, opening_ = false, stepping_ = false, retired_ = false;
  bool shown_ = false, declined_ = false;     // a result; cancelled before there was one
  bool adjusted_ = false, outdated_ = false;  // of the calculation that runs, or ran last
};
