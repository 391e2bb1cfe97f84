#pragma once
// The user's warnings, kept in "REALWARN.CRI", and the ticker: the built-in warning of large trades. Those that are
// checked on every trade are registered with the data service, which tells of them by an event; periodic ones are
// checked by a worker. For the graphical thread, while the application object exists.
//
// The main window calls Cycle once a second, FetchHits for each "#" event, ClearAllHits after the market clear,
// LoadFromFile whenever criteria have changed and FollowWatchLists when the members of one have, or the securities that
// are known; it hears of all hits through OnHits.
#include <functional>
#include <list>
#include <memory>
#include <string>
#include <vector>

#include "application/warnings/WarnLine.h"

class ToStkWarnThrd;

struct ToWarnStkItem {
  static constexpr int kTicker = 0, kFirstOfUser = 100;

  int Number = kTicker;  // never given twice: hits of a warning that has gone find nobody
  WarnLine Line;
  std::string CriName = {};  // "" when the criterion is gone; then it is not active
  bool Active = false;
  std::string Formula = {};  // with the lines of all that it refers to
  int CalcPeriod = 0;
  TArrayOfString Stocks = {};  // sorted; none: every stock, but for a watch list
  TArrayOfString Hits = {};    // sorted

  bool Registered = false;
  std::size_t SweepCursor = 0;  // in its stocks, or the stock table: those before it were calculated once
  int LastCheckMinute = 0;      // of the day; 0: no periodic check yet

  bool IsBuiltIn() const { return Number < kFirstOfUser; }
  bool IsPeriodic() const { return Line.PeriodCode() > 0; }
  bool Watches() const { return Active && (!Stocks.empty() || !Line.WatchList()); }
};

struct WarnHits {
  int number;
  std::string name;            // of the criterion
  TArrayOfString before, now;  // sorted; the same only after a periodic check, whose time is news too
};

class TolWarnStk {
 public:
  TolWarnStk();   // from the file, switched on or off as the settings say
  ~TolWarnStk();  // ends the checks that run; call UnregisterAll before
  TolWarnStk(const TolWarnStk&) = delete;
  TolWarnStk& operator=(const TolWarnStk&) = delete;

  std::function<void(const WarnHits&)> OnHits;

  void Cycle();
  void FetchHits(int number);
  void ClearAllHits();
  void UnregisterAll();
  void LoadFromFile();      // warnings that are what they were go on, with their hits
  void FollowWatchLists();  // warnings whose stocks are others now start anew; the rest goes on

  bool IsWarnOn() const { return on_; }
  void SetWarnOn(bool on);  // the user's warnings; stores "IS_WARN_ON"
  void UpdateTicker();      // after "MarqueeOn" or "MarqueeVol" has changed

  const std::vector<ToWarnStkItem>& Items() const { return items_; }  // the ticker first
  // Of the user's newest hit; "" while there is none since the market clear, or since warnings were switched on or off.
  const std::string& NewestLine() const { return newest_line_; }
  // Of a hit of now. It begins with the minute, so that a second hit of the same stock is another line, or with the
  // date of old quotes.
  static std::string LineOf(const std::string& stock, const std::string& criterion = {});
  // For the quote list: of each active warning of the user "#name n檔", with the time of a periodic check or that date,
  // then its hits.
  TArrayOfString QuoteLines() const;

  // For the set-up dialog. False: the lines hold, but could not be written.
  std::vector<WarnLine> Lines() const;
  bool SetLines(const std::vector<WarnLine>& lines);
  void DeleteUnusedAlerts() const;  // criteria of the price and volume alerts that no line names

 private:
  void Rebuild(const std::vector<WarnLine>& lines);
  bool SaveToFile();
  ToWarnStkItem* Find(int number);
  std::string Key(const ToWarnStkItem& item) const;
  void Register(ToWarnStkItem& item);
  void End(const ToWarnStkItem& item);
  void Sweep(ToWarnStkItem& item);
  void StartPeriodicCheck(ToWarnStkItem& item);
  void StopChecks();
  void HandOver(ToWarnStkItem& item, TArrayOfString hits);

  std::string user_id_;  // under which they are registered
  std::vector<ToWarnStkItem> items_;
  std::string newest_line_;
  bool on_ = false, unreadable_ = false;
  int next_number_ = ToWarnStkItem::kFirstOfUser;
  std::size_t turn_ = 0;
  std::list<ToStkWarnThrd> checks_;
};
