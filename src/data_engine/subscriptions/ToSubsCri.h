#pragma once
// Subscribed criteria, and the securities that they watch. Plain data: the manager guards them.
#include <set>

#include "data_engine/subscriptions/ToSubsCriItem.h"
#include "data_engine/subscriptions/subs_text.h"
#include "security_calc/CalcRequest.h"

struct Subscription {
  std::string text;
  std::string reported;  // in its hits
  std::set<std::string> ids;
};

// What both kinds of criteria have.
struct Subscribed {
  explicit Subscribed(std::string_view criterion);

  int period = 0;         // minutes; 0: on every trade
  std::int64_t mark = 0;  // see IsPeriodDue
  std::vector<Subscription> subscriptions;

  bool IsDue(const Civil& now, DueMode mode) { return IsPeriodDue(now, mark, period, mode); }
  bool Watches(const std::string& id) const;
  std::set<std::string> Ids() const;
  void AddOne(Subscription subscription);  // unless it has one of that text
  // Answers the securities that nothing watches any more; none: there is no such subscription.
  std::optional<TArrayOfString> DeleteOne(std::string_view text);
  void AddHits(TArrayOfString& hits, const std::string& id, float value) const;  // one for each that watches it
};

struct ToSubsCri : Subscribed {
  explicit ToSubsCri(std::string_view criterion);
  bool Valid() const;

  void Reset(const SubsView& security);  // a stock or a future
  void ResetAll();                       // for a new day
  // `value` is what hits report; a condition on the last trade's volume that holds puts that there.
  bool Fires(const SubsView& stock, float& value);

  std::vector<ToSubsCriItem> items;
};

struct ToSubsCriComp : Subscribed {
  explicit ToSubsCriComp(std::string_view criterion);
  bool Valid() const { return valid; }

  bool Holds(const SubsView& stock) const;  // all of its formulas, at the current bar

  bool valid = false;
  std::vector<TrStkDataObjParInfo> formulas;
};

struct ToSubsStk {
  int F_TickCount = -1;  // a stock's total volume at its last check; the trades of a future that have been examined
  std::set<std::string> F_olSubsCri;  // the texts of its criteria; one may be gone
};
using TolSubsStk = std::map<std::string, ToSubsStk>;

// The criteria of one kind by their texts, and their securities by id.
template <class Criterion>
struct TolSubsCri {
  std::map<std::string, Criterion> criteria;
  TolSubsStk every_trade, periodic;

  TolSubsStk& StocksOf(int period) { return period == 0 ? every_trade : periodic; }
  Criterion* Find(const std::string& text) {
    const auto found = criteria.find(text);
    return found == criteria.end() ? nullptr : &found->second;
  }
  Criterion* FindOrAdd(const std::string& text) {  // null: it is not valid
    if (Criterion* known = Find(text)) return known;
    Criterion made(text);
    return made.Valid() ? &criteria.emplace(text, std::move(made)).first->second : nullptr;
  }
  bool Release(const std::string& id, const std::string& text) {  // true: it was among the security's criteria
    bool released = false;
    for (TolSubsStk* stocks : {&every_trade, &periodic})
      if (const auto stock = stocks->find(id); stock != stocks->end())
        released |= stock->second.F_olSubsCri.erase(text) > 0;
    return released;
  }
  void DropUnsubscribed() {
    std::erase_if(criteria, [](const auto& entry) { return entry.second.subscriptions.empty(); });
  }
};
