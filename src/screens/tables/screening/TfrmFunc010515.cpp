#include "screens/tables/screening/TfrmFunc010515.h"

#include <algorithm>
#include <utility>

#include "dialogs/TfrmDlgKova.h"
#include "screening/ToCriGrpMgr.h"
#include "screens/base/Screen.h"
#include "screens/tables/screening/screening_dialogs.h"

using namespace tables;

namespace {
constexpr const char *kGroupKey = "CriGrpID", *kConditionKey = "CriID";
}

ConditionId TfrmFunc010515::Condition() const {
  const ConditionId own{ParamFile.GetValue(kGroupKey), ParamFile.GetValue(kConditionKey)};
  return own.cri.empty() ? ConditionId::Active() : own;
}

void TfrmFunc010515::SetCondition(const ConditionId& id) {
  if (id.cri.empty()) return;  // none is marked: the criteria may be damaged, and come back
  ParamFile.SetString(kGroupKey, id.group);
  ParamFile.SetString(kConditionKey, id.cri);
}

void TfrmFunc010515::OfferChoices() {
  choices_.condition = Child.WayToScreen() == TfrmBaseChild::Way::Restored ? Condition() : ConditionId::Active();
}

TableDescription TfrmFunc010515::Describe(const TableArgs&) {
  const ToCri* const cri = Condition().Find();
  if (!cri) return FieldsTable(KOVA().Criteria().GetActiveDispFields(), 0, 32.5);
  Param.Period = std::max(0, cri->Period);  // it may have been given another one
  TableDescription table = FieldsTable(cri->Group->DispFields, cri->FieldSetNo, 32.5);
  table.heading = cri->Name();
  table.stamp += CalculationOf(cri->Group->Id(), cri->GetSerialText());
  return table;
}

std::unique_ptr<TfrmDlgKova> TfrmFunc010515::CreateSetupDialog() { return MakeScreeningDialog(*this, choices_); }

std::string TfrmFunc010515::GetFuncDataFileName(const TrFuncParam& par) {
  const ToCri* const cri = Condition().Find();
  return cri ? ResultName(par, cri->Period, cri->Group->Id() + '-' + cri->Id, cri->FieldSetNo) : "";
}

std::optional<Criterion> TfrmFunc010515::GetCriteriaText() {
  const ToCri* const cri = Condition().Find();
  if (!cri) return {};
  return Criterion{std::max(0, cri->Period), cri->GetSerialText(), cri->Group->Id(),
                   cri->HasCalcFormula() ? cri->GetCalcFormula() : ""};
}

// ---- Several conditions

std::unique_ptr<TfrmDlgKova> TfrmFunc010601::CreateSetupDialog() { return MakeMultiScreeningDialog(*this, choices_); }

// The running bar when the newest date was left chosen, else the newest one that had ended by then.
PackedDateTime TfrmFunc010601::BarOfChosenDate(int period) const {
  constexpr PackedDateTime kNone = TrFuncParam::kUnsetDate;  // for which nothing is computed
  constexpr TrTimeW kEndOfDay = 0xFFFF;
  if (choices_.date == 0) {
    const PackedDateTime newest = KOVA().NewestTradedBar(period, kWeightIndexId);
    return newest == 0 ? kNone : newest;
  }
  const int step = TGxPRD::MinutesPerStep(period), step_of_date = TGxPRD::MinutesPerStep(choices_.period_of_date);
  const int time = step && step_of_date ? TGxDTU::TimeWordOf(choices_.date) * step_of_date / step : kEndOfDay;
  const PackedDateTime end = TGxDTU::PackDateTime(TGxDTU::DateWordOf(choices_.date), static_cast<TrTimeW>(time));
  const int back = KOVA().FindDateIndex(0, period, kWeightIndexId, end, Nearest::Older);
  return back < 0 ? kNone : AsDateTime(KOVA().GetSeriesRange(0, period, kWeightIndexId, back, back).dates.at(0));
}

void TfrmFunc010601::Search() {
  std::vector<ConditionId> conditions;  // the last one stays on the screen
  if (Child.WayToScreen() == TfrmBaseChild::Way::Restored) {
    conditions = {Condition()};
  } else {
    auto entries = KOVA().Criteria().MultiGroupList().GetOrderedList();
    std::ranges::stable_partition(entries, std::not_fn(&ToCri010601::Active));
    for (const ToCri010601* entry : entries) conditions.push_back({entry->GroupId, entry->CriId});
  }
  for (const ConditionId& condition : conditions) {
    const ToCri* const cri = condition.Find();  // the user may change the list in another window meanwhile
    if (Cancelled || !cri) continue;
    Param.Period = std::max(0, cri->Period);
    Param.DateEnd = BarOfChosenDate(Param.Period);
    SetCondition(condition);
    TfrmFunc010515::Search();
  }
}
