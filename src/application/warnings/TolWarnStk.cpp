#include "application/warnings/TolWarnStk.h"

#include <algorithm>
#include <set>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "application/warnings/ToStkWarnThrd.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/files/damaged_files.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"
#include "foundation/time/TGxDTU.h"
#include "records/layouts/list_records.h"
#include "screening/ToCriGrpMgr.h"

namespace {

constexpr std::size_t kSweepBatch = 20;  // stocks a second, so that the first hits do not hold up those of new trades
constexpr std::size_t kStockIdLength = 4;

std::string FileName() { return TGxDirMgr::CriteriaFilePath("REALWARN.CRI"); }

TArrayOfString Sorted(TArrayOfString ids) {
  std::ranges::sort(ids);
  ids.erase(std::ranges::unique(ids).begin(), ids.end());
  return ids;
}

bool IsTickerLine(const WarnLine& line) {
  return line.GroupId() == ToCriGrp::kBlankId && line.CriId() == ToCriGrp::kBlankId;
}

ToWarnStkItem TickerItem() {
  ToParam& settings = KOVA().settings.user;
  const int volume = std::max(1, settings.GetInt("MarqueeVol", 100));
  const std::string blank(ToCriGrp::kBlankId);
  // The data service reads the threshold out of the name.
  return {.Line = WarnLine(blank, blank),
          .Active = settings.GetBool("MarqueeOn"),
          .Formula =
              Format("999999;A;C;4;0;-1;X;瞬間量大於%d;[106505,-1,X][978956,-1,X,>>][978961,-1,X,%d]", volume, volume)};
}

TArrayOfString StocksOf(const WarnLine& line) {
  const auto watch_list = line.WatchList();
  return Sorted(watch_list ? KOVA().Groups().LoadGroupKnownOnly(*watch_list) : line.Stocks());
}

int LastCheckOf(const TArrayOfString& stocks) {
  const TolStkGrpMgr& groups = KOVA().Groups();
  int last = kLastCheckOfStocks;
  for (const std::string& id : stocks) {
    if (groups.FindEmgStkName(id)) return kLastCheckOfEmerging;
    if (groups.IsFutures(id) || groups.CheckIsOptionObj(id)) last = kLastCheckOfContracts;
  }
  return last;
}

ToWarnStkItem UserItem(int number, const WarnLine& line) {
  ToWarnStkItem item{.Number = number, .Line = line};
  ToCriGrpMgr& criteria = KOVA().Criteria();
  const ToCri* cri = criteria.FindCri(line.GroupId(), line.CriId());
  if (!cri) return item;
  item.CriName = cri->Name();
  item.Formula = criteria.GetCalcFormula(line.GroupId(), cri->GetSerialText()).lines.Text();
  item.Active = line.Active() && !item.Formula.empty();
  item.CalcPeriod = std::max(cri->Period, 0);
  item.Stocks = StocksOf(line);
  return item;
}

// What is calculated: of a criterion's record neither the name nor its place in the group.
std::string Calculated(const std::string& formula) {
  enum { kActive = 1, kOrder = 3, kDisplayFields, kName = 7, kFields = 9 };
  TArrayOfString lines = SplitLines(formula);
  for (std::string& line : lines)
    if (TArrayOfString fields = Split(line, ";"); fields.size() >= kFields) {
      for (const int field : {kActive, kOrder, kDisplayFields, kName}) fields[static_cast<std::size_t>(field)].clear();
      line = Join(fields, ";");
    }
  return Join(lines, "\n");
}

bool IsTheSame(const ToWarnStkItem& a, const ToWarnStkItem& b) {
  return a.Line == b.Line && a.Active == b.Active && a.CalcPeriod == b.CalcPeriod && a.Stocks == b.Stocks &&
         Calculated(a.Formula) == Calculated(b.Formula);
}

std::size_t SweepEnd(const ToWarnStkItem& item) {
  return item.Stocks.empty() ? KOVA().Stocks().size() : item.Stocks.size();
}

// Before the first connection of a day the quotes of an earlier one are checked: their date tells it.
std::string TimeOfCheck(int minute) {
  const std::string old = KOVA().DateOfOldQuotes();
  return old.empty() ? Format("%2.2d:%2.2d", minute / 60, minute % 60) : old;
}

// The next that the warning watches: of its own stocks, or else of the stock table.
TArrayOfString NextStocks(const ToWarnStkItem& item, std::size_t& cursor, std::size_t most) {
  TArrayOfString ids;
  for (; cursor < SweepEnd(item) && ids.size() < most; ++cursor) {
    std::string id = item.Stocks.empty() ? Trim(KOVA().Stocks()[cursor].StockID.str()) : item.Stocks[cursor];
    if (!item.Stocks.empty() || id.size() == kStockIdLength) ids.push_back(std::move(id));
  }
  return ids;
}

}  // namespace

TolWarnStk::TolWarnStk() : user_id_(KOVA().settings.USER_GLOBAL_ID), on_(KOVA().settings.user.GetBool("IS_WARN_ON")) {
  LoadFromFile();
}

TolWarnStk::~TolWarnStk() { StopChecks(); }  // all of them, before the wait for the first lets another deliver

void TolWarnStk::LoadFromFile() {
  StringList texts;
  unreadable_ = TGxU::ReadLines(texts, FileName()) == Files::Loaded::Unreadable;
  std::vector<WarnLine> lines;
  for (const auto& text : texts) {
    const auto line = WarnLine::Parse(text.text);
    if (line && !IsTickerLine(*line)) lines.push_back(*line);
    if (!line && !Trim(text.text).empty()) damaged_files::Report(FileName());
  }
  Rebuild(lines);
  if (std::ssize(lines) < texts.Count()) SaveToFile();
}

void TolWarnStk::Rebuild(const std::vector<WarnLine>& lines) {
  std::vector<ToWarnStkItem> before = std::exchange(items_, {TickerItem()});
  for (const WarnLine& line : lines) items_.push_back(UserItem(next_number_++, line));
  for (ToWarnStkItem& item : items_) {
    const auto same = std::ranges::find_if(before, [&](const ToWarnStkItem& old) { return IsTheSame(old, item); });
    if (same == before.end()) continue;
    same->CriName = item.CriName;
    item = std::move(*same);
    before.erase(same);
  }
  for (const ToWarnStkItem& gone : before) End(gone);
}

void TolWarnStk::FollowWatchLists() {
  for (ToWarnStkItem& item : items_) {
    if (!item.Active || StocksOf(item.Line) == item.Stocks) continue;
    End(item);
    item = UserItem(next_number_++, item.Line);
  }
}

std::vector<WarnLine> TolWarnStk::Lines() const {
  std::vector<WarnLine> lines;
  for (const ToWarnStkItem& item : items_)
    if (!item.IsBuiltIn()) lines.push_back(item.Line);
  return lines;
}

bool TolWarnStk::SetLines(const std::vector<WarnLine>& lines) {
  Rebuild(lines);
  return SaveToFile();
}

bool TolWarnStk::SaveToFile() {
  if (unreadable_ && Files::KeepCopy(FileName()).empty()) return false;
  unreadable_ = false;
  TArrayOfString texts;
  for (const WarnLine& line : Lines()) texts.push_back(line.Text());
  if (texts.empty()) return !Files::Exists(FileName()) || Files::Delete(FileName());
  return TGxlFileMgr::SaveLines(texts, FileName());
}

void TolWarnStk::DeleteUnusedAlerts() const {
  ToCriGrp& alerts = *KOVA().Criteria().FindCriGrp(ToCriGrp::kAlertsId);
  std::set<std::string> used;
  for (const WarnLine& line : Lines())
    if (line.GroupId() == alerts.Id()) used.insert(line.CriId());
  for (const ToCri* cri : alerts.GetOrderedCriList(ToCri::kCondition))
    if (!used.contains(cri->Id)) alerts.DeleteCri(cri->Id);
  alerts.SaveToFile();
}

void TolWarnStk::SetWarnOn(bool on) {
  if (on == on_) return;
  on_ = on;
  KOVA().settings.user.SetBool("IS_WARN_ON", on);
  if (!on) UnregisterAll();  // the ticker is registered again by the next cycle
  ClearAllHits();
}

void TolWarnStk::UpdateTicker() {
  End(items_[0]);
  items_[0] = TickerItem();
}

void TolWarnStk::UnregisterAll() {
  KOVA().OpenWarnStk("", 0, "FFFFFFFF" + user_id_ + '|', {});
  for (ToWarnStkItem& item : items_) item.Registered = false, item.SweepCursor = 0;
}

void TolWarnStk::ClearAllHits() {
  StopChecks();
  newest_line_.clear();
  for (ToWarnStkItem& item : items_) {
    item.Hits.clear();
    item.SweepCursor = 0;
    item.LastCheckMinute = 0;
  }
}

void TolWarnStk::Cycle() {
  checks_.remove_if([](const ToStkWarnThrd& check) { return check.Ended(); });
  if (KOVA().clearing) return;
  if (user_id_ != KOVA().settings.USER_GLOBAL_ID) {  // events under the old one no longer reach the windows
    UnregisterAll();
    user_id_ = KOVA().settings.USER_GLOBAL_ID;
  }
  Register(items_[0]);
  if (!on_) return;
  for (ToWarnStkItem& item : items_) {
    if (item.IsPeriodic())
      StartPeriodicCheck(item);
    else
      Register(item);
  }
  for (std::size_t tried = 0; tried < items_.size(); ++tried) {  // one warning in turn
    ToWarnStkItem& item = items_[turn_++ % items_.size()];
    if (item.Registered && !item.IsBuiltIn() && item.SweepCursor < SweepEnd(item)) return Sweep(item);
  }
}

std::string TolWarnStk::Key(const ToWarnStkItem& item) const { return Format("%8.8d%s", item.Number, user_id_); }

ToWarnStkItem* TolWarnStk::Find(int number) {
  const auto found = std::ranges::find(items_, number, &ToWarnStkItem::Number);
  return found == items_.end() || !found->Active ? nullptr : &*found;
}

void TolWarnStk::Register(ToWarnStkItem& item) {
  if (!item.Watches() || item.Registered || item.Line.PeriodCode() != 0) return;
  KOVA().OpenWarnStk(item.Formula, item.CalcPeriod, Key(item) + '|', item.Stocks);
  item.Registered = true;
}

void TolWarnStk::End(const ToWarnStkItem& item) {
  if (item.Registered) KOVA().OpenWarnStk("", 0, Key(item) + '|', {});
  for (ToStkWarnThrd& check : checks_)
    if (check.IsChecking(item.Number)) check.Stop();
}

// What holds already is found without waiting for the stock's next trade. The service tells of it by an event.
void TolWarnStk::Sweep(ToWarnStkItem& item) {
  if (const TArrayOfString ids = NextStocks(item, item.SweepCursor, kSweepBatch); !ids.empty())
    KOVA().CalcWarnStk(Key(item), ids);
}

void TolWarnStk::FetchHits(int number) {
  ToWarnStkItem* item = Find(number);
  const auto hits = item ? KOVA().GetWarnStkResult(Key(*item) + '|') : std::nullopt;
  if (hits && Sorted(*hits) != item->Hits) HandOver(*item, *hits);
}

void TolWarnStk::StartPeriodicCheck(ToWarnStkItem& item) {
  const auto checking = [&](const ToStkWarnThrd& check) { return check.IsChecking(item.Number); };
  if (!item.Watches() || std::ranges::any_of(checks_, checking) || !KOVA().Kovadata()) return;
  const Civil clock = Clock::Split(Clock::Now());
  const int now = TGxDTU::MinutesOf(clock.hour, clock.minute, 0);
  if (item.LastCheckMinute > now) item.LastCheckMinute = 0;  // a host has set the clock back
  const auto minute = DueMinute(MinutesOfPeriodCode(item.Line.PeriodCode()), item.LastCheckMinute, now,
                                TGxUnionDate::Today() == KOVA().TradingDate(), LastCheckOf(item.Stocks));
  if (!minute) return;
  const bool first = std::exchange(item.LastCheckMinute, *minute) == 0;  // which may come at any time
  std::size_t cursor = 0;
  std::vector<ToStkWarnThrd::Stock> stocks;
  for (const std::string& id : NextStocks(item, cursor, SweepEnd(item)))
    stocks.push_back({id, KOVA().Groups().FindIndexNameRec(id) != nullptr,
                      first ? std::nullopt : BarBefore(*minute, item.CalcPeriod, KOVA().OpeningMinute(id))});
  checks_.emplace_back(ToStkWarnThrd::Task{item.Number, KOVA().Kovadata(), KOVA().Requester(""), item.Formula,
                                           item.CalcPeriod, KOVA().TradingDate(), std::move(stocks)},
                       [this, number = item.Number](TArrayOfString hits) {
                         if (ToWarnStkItem* checked = Find(number)) HandOver(*checked, std::move(hits));
                       });
}

void TolWarnStk::StopChecks() {
  for (ToStkWarnThrd& check : checks_) check.Stop();
}

void TolWarnStk::HandOver(ToWarnStkItem& item, TArrayOfString hits) {
  const WarnHits news{item.Number, item.CriName, item.Hits, Sorted(std::move(hits))};
  item.Hits = news.now;
  TArrayOfString fresh;
  std::ranges::set_difference(news.now, news.before, std::back_inserter(fresh));
  if (!item.IsBuiltIn() && !fresh.empty()) newest_line_ = LineOf(fresh.back(), news.name);
  if (const auto tell = OnHits) tell(news);
}

std::string TolWarnStk::LineOf(const std::string& stock, const std::string& criterion) {
  const Civil now = Clock::Split(Clock::Now());
  return Format("  %s %s%s  %s", TimeOfCheck(now.hour * 60 + now.minute), stock,
                KOVA().Groups().GetStkName(stock, StkName::Long), criterion);
}

TArrayOfString TolWarnStk::QuoteLines() const {
  TArrayOfString lines;
  for (const ToWarnStkItem& item : items_) {
    if (!item.Active || item.IsBuiltIn()) continue;
    // The stored hits stay: what is new in the service's list is still to be announced.
    const auto fresh = item.IsPeriodic() ? std::nullopt : KOVA().GetWarnStkResult(Key(item) + '|');
    const TArrayOfString hits = fresh ? Sorted(*fresh) : item.Hits;
    const std::string head = Format("#%s %d檔", item.CriName, hits.size());
    if (fresh) lines.push_back(head);
    if (const int minute = item.LastCheckMinute; minute > 0) lines.push_back(head + ' ' + TimeOfCheck(minute));
    lines.insert(lines.end(), hits.begin(), hits.end());
  }
  return lines;
}
