#pragma once
// The live market. Bytes of the data hosts go in and become quotes, ticks, series, rankings and news; changes are
// announced in the exchange object, and what is missing is asked for there. The day is kept in the folder KVREAL below
// the current folder, and cleared each morning.
//
// Made and freed on the graphical thread, where its timers run; any thread may ask. During the market clear queries
// answer nothing. Texts of several lines have CR LF behind each.
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "feed/ToSecu.h"
#include "feed/wire/frame.h"

class FeedOwner;
class TGxSysFileMgr;
class ToShareMem;
struct KernelState;
namespace razo {
struct TrDecodeStatus;
}

struct KernelOptions {
  ByteSet leading;           // the feeds that are accepted; none: the main feed
  int stock_groups = 8;      // 10 leave room for those of the co-brand feeds
  bool merge_ticks = false;  // trades of one second and price become one, once a stock has 6000
  bool rankings = true;
  bool index_series = true;  // false: the series 'C' and 'M' are not served
};

inline constexpr int kConnections = 4;
inline constexpr int kRealTimeConnection = 0, kBackfillConnection = 1;

struct PriceVolumes {  // one entry for each traded price, from the highest down
  Bytes Flags;         // 'C' the last price, else 'O', 'H', 'L' or a blank
  TArrayOfSingle Prices, Quantities;
};
struct IntlIndexValues {
  float Reference = 0, Change = 0, Latest = 0, Low = 0, High = 0;
  bool Complete() const { return Latest != 0 && Low != 0 && High != 0; }
};
struct Headline {
  int Number = 0;
  std::string Text;
};
enum class Board { TSE, OTC };

class ToKernel {
 public:
  // Loads the day from KVREAL and starts the timers. All three must outlive the kernel.
  ToKernel(FeedOwner& owner, TGxSysFileMgr& system_files, ToShareMem& exchange, const KernelOptions& options = {});
  ~ToKernel();  // joins its threads, then saves
  ToKernel(const ToKernel&) = delete;
  ToKernel& operator=(const ToKernel&) = delete;

  // ---- Bytes in
  // For the connection's decode thread. Answers how many were taken: -1 none for now, offer them again; 0 there is no
  // such connection.
  int WriteToDecodeBuff(int connection, ByteView bytes);
  // The same work on the caller's thread: first what waits, then these bytes, then the market clear if it is due.
  void DecodeNow(int connection, ByteView bytes = {});
  int GetDecodeBuffCount(int connection) const;
  std::array<int, kConnections> GetDecodeThrdCounts() const;  // of damaged frames
  razo::TrDecodeStatus GetDecodeStatus() const;
  void SetDecodeEnabled(bool enabled);  // of the threads that exist
  void TerminateDCodeThrd(int connection);
  void SetCeaseDecode(bool cease);

  // ---- Switches
  ByteSet LeadingSet() const;
  void SetLeadingSet(const ByteSet& leading);
  void SetClearMktTime(int hhmm);
  void DisableRankings();
  void DisableFutures();  // packets of futures with a product code, and of options, are passed over
  void DisableTimer();

  // ---- The day
  TrDateW GetClearDate() const;  // the trading date: of the last clear, else the previous trading date, else yesterday
  void ReadPrevTradeDate();
  bool IsTradingTime() const;
  bool DuringClearMarket() const;
  bool ClearTheRealMarket();  // now, without events and without a new trading date; false: one is running
  void DO_CREATE_STOCKLIST();
  void SaveAllStores();
  void BackupKVREAL(int days_kept = 30);  // the copy is made in the background
  void ClearAllListsTicks();              // saved ticks leave memory
  void ClearOneSecu(std::string_view id);
  void WaitForFiles();  // until what is saved, copied or removed in the background is done

  // ---- Backfill
  void RequestAllLeading(int value);  // -1: the stock list of each accepted feed
  void NewResendRequestList();
  int GetRsndCmdCount() const;
  void SetBackgroundResendLevel(int commands_waiting);  // above 1000 the background requests rest

  // ---- For the layers above
  void PostEvent(const std::string& event);
  void WriteToKeep(std::string_view message);  // for "EXCEPT.ERR", within a second; never waits for the file

  // ---- Securities; nullptr: none
  std::shared_ptr<ToSecu> CaseOfSecuType(std::string_view id) const;  // of any kind, indices first
  std::shared_ptr<ToSecu> FindSecurityObject(SecuType type, std::string_view id) const;
  std::string MapCoBrandId(std::string_view id) const;  // the first id of the co-brand feed, unless it has this one
  int StkGroupCount() const;
  TArrayOfString GetStkGroup(int group) const;
  int GetStkStatusByte(std::string_view id) const;  // a stock's kind byte; 255: unknown

  // ---- Values; kNoValue: none
  float GET_REAL_DATA(std::string_view id, int code, int n = kNoParameter, int threshold = 0);
  // Ids between commas; requests one a line, "code,parameter,...". For each id a row with a value for each request.
  TArrayOfSingle GET_REAL_DATA_Batch(std::string_view ids, std::string_view requests);
  static bool IsMarketStatCode(int code);
  float GetMarketStatValue(int code, int slot = kNoParameter);
  TArrayOfSingle GetMarketStatArray(int code, int period);  // by the minute for period 11, else by five minutes
  Bytes DoGetListBCDKLM(char letter);                       // the records of a five-second series
  int GetSeriesCount(int series) const;                     // 0 to 5: those of the letters B, C, D, K, M, L

  // ---- Ticks
  TickWindow GET_TICKLIST(std::string_view id, int count, int last, int log_number = 0);
  std::string QueryTicks(std::string_view id, std::string_view from, std::string_view to);  // "YYYYMMDDhhmm"
  std::optional<PriceVolumes> GetStkPqlPrcQty(std::string_view id);
  TrPQLDATA GetTodayPqlRec(std::string_view id);

  // ---- Stocks
  std::string GetStkListByKind(int kind, int count);  // ids, one a line
  std::string GetSortedIdList(int ranking);           // the best 25 as "id,price,value,state", one a line
  std::string GetTradeAttrText(std::string_view id);
  void ReleaseStkCategoryFile();  // the owner's stock-information records have changed
  void SaveSubscribeCri(int levels);

  // ---- Contracts
  std::string GetFutContractInfo(std::string_view id);
  std::string FindFutIdByKeys(std::string_view keys);
  std::string GetFutureExecDate(std::string_view id);
  std::string GetOptContractInfo(std::string_view id);
  std::string FindOptIdByKeys(std::string_view keys);
  std::string GetOptContractList();
  std::string GetOptIdList(std::string_view product, int month);  // between commas
  std::string GetSpotIdList();                                    // "product=underlying", between commas

  // ---- Abroad, news; 0 and empty: none
  float GetForexRate(int item);
  float GetForexBid(int item);
  float GetForexAsk(int item);
  std::string GetForexRecText(std::string_view item);
  IntlIndexValues GetIntlIndexOHLC(int item);
  TArrayOfSingle GetIntlIndexTicks(int item);
  std::string GetIntlIndexTickText(std::string_view item_from_to);
  std::vector<Headline> GetNewsList();
  std::optional<std::string> GetNewsText(int number);
  std::vector<Headline> GetAnnouncements(Board board);  // by their numbers

  // Quotes, ticks and series as text, by the numbers 10000-10014, 10018-10023 and 10031-10037.
  std::string GetRealData_A_TO_Z(int item, std::string_view arguments);

 private:
  std::unique_ptr<KernelState> state_;
};
