#include "data_engine/maintenance/ToTolvanData.h"

#include "data_engine/Served.h"
#include "data_engine/maintenance/Maintenance.h"
#include "records/service/operations.h"

namespace {

using Outcome = Maintenance::Outcome;

template <class Interface>
struct Front : Interface {
  explicit Front(Ref<Maintenance> of) : maintenance(std::move(of)) {}
  const Ref<Maintenance> maintenance;
};

template <class Work>
Status Told(std::string_view method, Work work, int& code, std::string& message, bool& ok) {
  const std::optional<Outcome> done = Guard(method, std::optional<Outcome>(), work);
  const Outcome outcome = done.value_or(Outcome{Outcome::kFileFailed, "存檔失敗"});
  code = outcome.code, message = outcome.message, ok = outcome.code >= Outcome::kDone;
  return done ? kDone : kFailed;
}

struct ToModifyData : Front<IModifyData> {
  using Front::Front;
  static std::string IdOf(std::string_view key) { return Trim(key.substr(0, key.find('|'))); }

  Status ModifyRecords(int kind, std::string_view key, const Bytes& record, bool& ok) override {
    return Served("ToModifyData.ModifyRecords", ok)([&] {
      ok = record.size() == sizeof(TrSTKDATA) && maintenance->PutBar(kind, IdOf(key), *razo::Unpack<TrSTKDATA>(record));
    });
  }
  Status GetRecords(int kind, std::string_view key, int date, bool& ok) override {
    const auto word = static_cast<TrDateW>(date);
    return Served("ToModifyData.GetRecords",
                  ok)([&] { ok = word == date && maintenance->DeleteBar(kind, IdOf(key), word); });
  }
};

struct ToOnOffMarket : Front<IOnOffMarket> {
  using Front::Front;
  Status ApplyListingList(int& code, std::string& message, bool& ok) override {
    const auto work = [&] { return maintenance->DelistKind(TrStkInfoRec::kBond); };
    return Told("ToOnOffMarket.ApplyListingList", work, code, message, ok);
  }
  Status RestoreSecuList(int& code, std::string& message, bool& ok) override {
    const auto work = [&] { return maintenance->RestoreLists(); };
    return Told("ToOnOffMarket.RestoreSecuList", work, code, message, ok);
  }
  Status AddSecuList(std::string_view id, int& code, std::string& message, bool& ok) override {
    const auto work = [&] { return maintenance->Delist(id); };
    return Told("ToOnOffMarket.AddSecuList", work, code, message, ok);
  }
  Status AddOneSecu(std::string_view id, std::string_view name, int& code, std::string& message, bool& ok) override {
    const auto work = [&] { return maintenance->List(id, name); };
    return Told("ToOnOffMarket.AddOneSecu", work, code, message, ok);
  }
  Status ApplyDelistingList(int& code, std::string& message, bool& ok) override {
    const auto work = [&] { return maintenance->DelistKind(TrStkInfoRec::kWarrant); };
    return Told("ToOnOffMarket.ApplyDelistingList", work, code, message, ok);
  }
};

struct ToRecheckData : Front<IRecheckData> {
  using Front::Front;
#define RECHECK(family, ...)                                                   \
  Status Recheck##family(int& code, std::string& message, bool& ok) override { \
    using namespace history;                                                   \
    const auto work = [&] { return maintenance->Recheck({__VA_ARGS__}); };     \
    return Told("ToRecheckData.Recheck" #family, work, code, message, ok);     \
  }
  RECHECK(BRKDATA, kEachBroker)
  RECHECK(BRKSAV, kMainForce)
  RECHECK(DSLFDATA, kDealers)
  RECHECK(FORDATA, kForeign)
  RECHECK(MARDATA, kMargin, kMarketMargin)
  RECHECK(OFFDATA, kDayTrades)
  RECHECK(PQLDATA, kPriceVolume)
  RECHECK(REALDATA_M05, kFiveMinuteBars)
  RECHECK(REALDATA_M01, kOneMinuteBars)
  RECHECK(SAVDATA, kCustody)
  RECHECK(SELFDATA, kEachDealer)
  RECHECK(STKDATA, kDayBars)
  RECHECK(STKDATA_MON, kMonthBars)
  RECHECK(STKDATA_WEK, kWeekBars)
  RECHECK(BRKSAV_TRI, kBrokerCounts)
  RECHECK(TRUDATA, kTrusts)
#undef RECHECK
};

struct ToSaveDay : Front<ISaveDay> {
  using Front::Front;
  Status Get(Maintenance::Retention which, int& count) {
    return Served("ToSaveDay.Get", count)([&] { count = maintenance->DaysKept(which); });
  }
  Status Set(Maintenance::Retention which, int count) {
    return Guard("ToSaveDay.Set", false, [&] { return maintenance->KeepDays(which, count); }) ? kDone : kFailed;
  }
#define RETENTION(key)                                                             \
  Status Get##key(int& count) override { return Get(Maintenance::k##key, count); } \
  Status Set##key(int count) override { return Set(Maintenance::k##key, count); }
  RETENTION(BRKDAY)
  RETENTION(MARDAY)
  RETENTION(PQLDAY)
  RETENTION(REALDAY)
  RETENTION(STKDAY)
  RETENTION(WEEKDAY)
#undef RETENTION
};

}  // namespace

Status ToTolvanData::GetModifyData(Ref<IModifyData>& data) {
  return data = std::make_shared<ToModifyData>(maintenance_), kDone;
}
Status ToTolvanData::GetOnOffMarket(Ref<IOnOffMarket>& data) {
  return data = std::make_shared<ToOnOffMarket>(maintenance_), kDone;
}
Status ToTolvanData::GetRecheckData(Ref<IRecheckData>& data) {
  return data = std::make_shared<ToRecheckData>(maintenance_), kDone;
}
Status ToTolvanData::GetSaveDay(Ref<ISaveDay>& data) { return data = std::make_shared<ToSaveDay>(maintenance_), kDone; }
Status ToTolvanData::StopUpkeep() { return maintenance_->Stop(), kDone; }
