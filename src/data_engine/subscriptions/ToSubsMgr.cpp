// The registry of subscriptions: commands, resets and dumps.
#include "data_engine/subscriptions/ToSubsMgr.h"

#include "data_engine/DataService.h"
#include "feed/ToKernel.h"
#include "foundation/Guard.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"

namespace {

constexpr std::string_view kSubscribe = "SUBSCRIBE", kUnsubscribe = "UNSUBSCRIBE", kAll = "ALL";
constexpr char kSingle = ';', kComposite = '#';
constexpr int kMostLinesWhileDecoding = 1000;

char SeparatorOf(std::string_view commands) {
  const std::string head = UpperCase(commands.substr(0, kSubscribe.size()));
  for (const std::string_view verb : {kSubscribe, kUnsubscribe})
    if (verb.substr(0, kSubscribe.size()) == head && commands.size() > verb.size()) return commands[verb.size()];
  return kSingle;
}

std::string CommaText(const std::set<std::string>& texts) { return JoinDelimited({texts.begin(), texts.end()}, ','); }

StringList Dump(const TolSubsStk& stocks) {
  StringList lines;
  for (int i = 0; const auto& [id, stock] : stocks) {
    lines.Add(id);
    if (!stock.F_olSubsCri.empty())
      lines.Add(Format("%d:F_TickCount=%d,F_olSubsCri=%s", i, stock.F_TickCount, CommaText(stock.F_olSubsCri)));
    ++i;
  }
  return lines;
}

StringList Dump(const std::map<std::string, ToSubsCri>& criteria) {
  StringList lines;
  for (int i = 0; const auto& [text, criterion] : criteria) {
    TArrayOfString texts, lists;
    for (const Subscription& one : criterion.subscriptions)
      texts.push_back(one.text), lists.push_back(CommaText(one.ids));
    std::string items;
    for (int place = 0; const ToSubsCriItem& item : criterion.items) {
      TArrayOfString ids;
      for (const auto& [id, state] : item.States) ids.push_back(id);
      items += Format("[%d:%s]", place++, JoinDelimited(ids, ','));
    }
    lines.Add(text);
    lines.Add(Format("%d:F_Cri=%s,F_OrgCri=%s,F_OrgStk=%s,F_slSubsStkID=%s,F_Pass=0", i++, text,
                     JoinDelimited(texts, ','), JoinDelimited(lists, ','), items));
  }
  return lines;
}

StringList Dump(const std::map<std::string, ToSubsCriComp>& criteria) {
  StringList lines;
  for (int i = 0; const auto& [text, criterion] : criteria) {
    std::set<std::string> entries;
    for (const Subscription& one : criterion.subscriptions)
      entries.insert(JoinDelimited({one.text, CommaText(one.ids), one.reported}, ','));
    lines.Add(text);
    lines.Add(Format("%d: F_OrgCri=%s,F_OrgStk=%s,F_slSubsStkID=%s,F_CalcPrd=%d", i++, text, CommaText(entries),
                     CommaText(criterion.Ids()), criterion.period));
    lines.Add("");
  }
  return lines;
}

}  // namespace

struct ToSubsMgr::Request {
  std::string criterion;
  Subscription subscription;
  TArrayOfString unknown_ids = {};
};

std::string ToSubsMgr::SubscribeK1000(std::string_view commands) {
  const char separator = SeparatorOf(commands);
  const TArrayOfString lines = SplitLines(commands);
  const bool many = std::ssize(lines) > kMostLinesWhileDecoding;
  TArrayOfString accepted;
  if (many) service_.Kernel()->SetCeaseDecode(true);
  Guard("ToSubsMgr._SubscribeK1000", [&] {
    for (const std::string& line : lines) {
      const TArrayOfString fields = SplitDelimited(line, separator);
      if (fields.size() < 2) continue;
      const std::string verb = UpperCase(fields[0]),
                        rest = JoinDelimited({fields.begin() + 1, fields.end()}, separator);
      if (!RunCommand(verb, separator, rest)) continue;
      accepted.push_back(UpperCase(rest) == kAll ? verb + separator + rest : line);
    }
  });
  if (many) service_.Kernel()->SetCeaseDecode(false);
  DropUnsubscribed();
  return Join(accepted, "\r\n");
}

bool ToSubsMgr::RunCommand(const std::string& verb, char separator, const std::string& rest) {
  if (verb == kSubscribe)
    return separator == kSingle ? AddSubsCri(rest) : separator == kComposite && AddSubsCriComp(rest);
  if (verb != kUnsubscribe) return false;
  const std::lock_guard lock(mutex_);
  if (UpperCase(rest) != kAll) return DecSubsCri(rest) || DecSubsCriComp(rest);
  singles_ = {}, composites_ = {};
  return true;
}

std::string ToSubsMgr::InitK1000(std::string_view text) {
  TArrayOfString done;
  const TArrayOfString lines = SplitLines(text);
  if (lines.empty()) {
    const std::lock_guard lock(mutex_);
    for (auto last = singles_.criteria.rbegin(); last != singles_.criteria.rend(); ++last)
      for (const Subscription& one : last->second.subscriptions) done.push_back(one.text);
    singles_.criteria.clear();
  }
  const auto is_criterion = [this](const std::string& line) {
    const std::lock_guard lock(mutex_);
    return singles_.criteria.contains(line);
  };
  Guard("INIT_K1000", [&] {
    for (const std::string& line : lines)
      if (!is_criterion(line) && AddSubsCri(line)) done.push_back(line);
  });
  DropUnsubscribed();
  return Join(done, "\r\n");
}

void ToSubsMgr::DropUnsubscribed() {
  const std::lock_guard lock(mutex_);
  singles_.DropUnsubscribed();
  composites_.DropUnsubscribed();
  has_subscriptions_ = !singles_.criteria.empty() || !composites_.criteria.empty();
}

std::optional<ToSubsMgr::Request> ToSubsMgr::Parse(const std::string& subscription) {
  constexpr std::size_t kReportedField = 4;
  TArrayOfString fields = SplitDelimited(NormalizeCri(subscription), '|');
  if (fields.empty()) return {};
  if (fields.size() < 2) fields.push_back("0");
  fields.resize(kReportedField + 1);
  Request request{fields[0],
                  {subscription, fields[kReportedField].empty() ? subscription : fields[kReportedField], {}}};
  TArrayOfString ids = SplitDelimited(fields[1], ',');
  if (ids.size() == 1) ids = SplitDelimited(service_.GetStkGroupText(ids[0]), ',');
  for (const std::string& given : ids) {
    const std::string id = NumericFutureId(Trim(given));
    if (const auto security = service_.Kernel()->CaseOfSecuType(id))
      request.subscription.ids.insert(security->SecurityID());
    else
      request.unknown_ids.push_back(id);
  }
  return request;
}

bool ToSubsMgr::AddSubsCri(const std::string& subscription) {
  const std::optional<Request> request = Parse(subscription);
  if (!request || request->subscription.ids.empty()) return false;
  {
    const std::lock_guard lock(mutex_);
    ToSubsCri* criterion = singles_.FindOrAdd(request->criterion);
    if (!criterion) return false;
    criterion->AddOne(request->subscription);
    has_subscriptions_ = true;
  }
  for (const std::string& id : request->subscription.ids) Watch(id, request->criterion);
  return true;
}

void ToSubsMgr::Watch(const std::string& id, const std::string& text) {
  const std::lock_guard lock(mutex_);
  ToSubsCri* criterion = singles_.Find(text);
  if (!criterion || !criterion->Watches(id)) return;  // cancelled meanwhile
  singles_.StocksOf(criterion->period)[id].F_olSubsCri.insert(text);
  if (criterion->items[0].States.contains(id)) return;

  const std::optional<SubsView> security = View(id);
  const auto follows = [&](const auto& entry) { return entry.second.items[0].States.contains(id); };
  if (security && security->future && std::ranges::none_of(singles_.criteria, follows))
    singles_.every_trade[id].F_TickCount = security->trade_count;  // the trades so far are no news
  for (ToSubsCriItem& item : criterion->items) item.States[id] = {};
  if (security) Guard("(SrvData)Razo_ResetK1000: sSecuID=" + id, [&] { criterion->Reset(*security); });
}

bool ToSubsMgr::AddSubsCriComp(const std::string& subscription) {
  const std::optional<Request> request = Parse(subscription);
  if (!request) return false;
  for (const std::string& id : request->unknown_ids) TGxDEBUG::LogExcept("ToSubsMgr.AddSubsCriComp:-1," + id);
  if (request->subscription.ids.empty()) return false;
  const std::lock_guard lock(mutex_);
  ToSubsCriComp* criterion = composites_.FindOrAdd(request->criterion);
  if (!criterion) return false;
  for (const std::string& id : request->subscription.ids)
    composites_.StocksOf(criterion->period)[id].F_olSubsCri.insert(request->criterion);
  criterion->AddOne(request->subscription);
  has_subscriptions_ = true;
  return true;
}

// One that frees no security is carried out, but not acknowledged.
bool ToSubsMgr::DecSubsCri(const std::string& subscription) {
  const TArrayOfString fields = SplitDelimited(subscription, '|');
  ToSubsCri* criterion = fields.size() < 2 ? nullptr : singles_.Find(fields[0]);
  if (!criterion) return false;
  bool released = false;
  for (const std::string& id : criterion->DeleteOne(subscription).value_or(TArrayOfString())) {
    for (ToSubsCriItem& item : criterion->items) item.States.erase(id);
    released |= singles_.Release(id, fields[0]);
  }
  return released;
}

bool ToSubsMgr::DecSubsCriComp(const std::string& subscription) {
  const std::string text = FieldOf(subscription, '|', 0);
  ToSubsCriComp* criterion = composites_.Find(text);
  const std::optional<TArrayOfString> freed = criterion ? criterion->DeleteOne(subscription) : std::nullopt;
  if (!freed) return false;
  TolSubsStk& stocks = composites_.StocksOf(criterion->period);
  for (const std::string& id : *freed)
    if (composites_.Release(id, text) && stocks[id].F_olSubsCri.empty()) stocks.erase(id);
  return true;
}

void ToSubsMgr::TicksMerged(const std::string& id) {
  if (!has_subscriptions_) return;
  const std::lock_guard lock(mutex_);
  Guard("Razo_ResetK1000_Stock, sSecuID=" + id, [&] {
    const std::optional<SubsView> stock = View(id);
    if (stock && !stock->future)
      for (auto& [text, criterion] : singles_.criteria) criterion.Reset(*stock);
  });
}

void ToSubsMgr::MarketCleared() {
  const std::lock_guard lock(mutex_);
  for (auto& [text, criterion] : singles_.criteria) criterion.ResetAll(), criterion.mark = 0;
  for (auto& [text, criterion] : composites_.criteria) criterion.mark = 0;
  for (TolSubsStk* stocks :
       {&singles_.every_trade, &singles_.periodic, &composites_.every_trade, &composites_.periodic})
    for (auto& [id, stock] : *stocks) stock.F_TickCount = -1;
  last_periodic_minute_ = 0;
}

void ToSubsMgr::SaveCriList() {
  std::unique_lock lock(mutex_);
  const std::pair<const char*, StringList> dumps[] = {
      {"LCRI.TXT", Dump(singles_.criteria)},         {"LCOCRI.TXT", Dump(composites_.criteria)},
      {"LSTK.TXT", Dump(singles_.every_trade)},      {"LSTKPR.TXT", Dump(singles_.periodic)},
      {"LCOSTK.TXT", Dump(composites_.every_trade)}, {"LCOSTKPR.TXT", Dump(composites_.periodic)}};
  lock.unlock();
  for (const auto& [file, lines] : dumps)
    if (!TGxU::SaveToFile(lines, file)) TGxDEBUG::LogExcept(Format("ToSubsMgr.SaveCriList: %s", file));
}
