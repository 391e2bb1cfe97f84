#include "screens/tables/screening/TfrmFunc010515.h"

#include <algorithm>
#include <utility>

#include "dialogs/TfrmDlgKova.h"
#include "screening/ToCriGrpMgr.h"
#include "screens/base/Screen.h"
#include "screens/tables/screening/screening_dialogs.h"

using namespace tables;

namespace {

const ToCri* Condition() { return KOVA().Criteria().GetActiveCri(); }

void Activate(const std::string& group_id, const std::string& cri_id) {
  ToCriGrp* const group = KOVA().Criteria().FindCriGrp(group_id);
  if (!group) return;
  KOVA().Criteria().SetActiveCriGrp(group_id);
  if (group->FindCri(cri_id)) group->SetActiveCri(cri_id);
}

}  // namespace

TableDescription TfrmFunc010515::Describe(const TableArgs&) {
  const ToCri* const cri = Condition();
  if (cri) Param.Period = std::max(0, cri->Period);  // another window may have made another one active
  TableDescription table = FieldsTable(KOVA().Criteria().GetActiveDispFields(), cri ? cri->FieldSetNo : 0, 32.5);
  if (!cri) return table;
  table.heading = cri->Name();
  table.stamp += CalculationOf(cri->Group->Id(), cri->GetSerialText());
  return table;
}

std::unique_ptr<TfrmDlgKova> TfrmFunc010515::CreateSetupDialog() { return MakeScreeningDialog(*this, choices_); }

std::string TfrmFunc010515::GetFuncDataFileName(const TrFuncParam& par) {
  const ToCri* const cri = Condition();
  return cri ? ResultName(par, cri->Period, cri->Id, cri->FieldSetNo) : "";
}

std::optional<Criterion> TfrmFunc010515::GetCriteriaText() {
  const ToCri* const cri = Condition();
  if (!cri) return {};
  return Criterion{std::max(0, cri->Period), cri->GetSerialText(), cri->Group->Id(),
                   cri->HasCalcFormula() ? cri->GetCalcFormula() : ""};
}

// ---- Several conditions

TfrmFunc010601::ActiveCondition TfrmFunc010601::ActiveCondition::Now() {
  return {KOVA().Criteria().GetActiveCriGrp().Id(), Condition() ? Condition()->Id : ""};
}

void TfrmFunc010601::Created() {
  found_ = ActiveCondition::Now();
  if (const ToCri010601* const entry = KOVA().Criteria().MultiGroupList().GetActiveEntry())
    Activate(entry->GroupId, entry->CriId);
  left_ = ActiveCondition::Now();
  TfrmFunc010515::Created();
}

void TfrmFunc010601::DoSetup(const std::string& start, const std::string& end) {
  TfrmFunc010515::DoSetup(start, end);
  left_ = ActiveCondition::Now();
}

void TfrmFunc010601::GiveConditionBack() {
  const auto found = std::exchange(found_, {});
  if (found && left_ == ActiveCondition::Now()) Activate(found->group, found->id);
}

std::unique_ptr<TfrmDlgKova> TfrmFunc010601::CreateSetupDialog() { return MakeMultiScreeningDialog(*this, choices_); }

void TfrmFunc010601::Search() {
  std::vector<ToCri010601> entries;  // copies: the user may change the list in another window meanwhile
  for (const ToCri010601* entry : KOVA().Criteria().MultiGroupList().GetOrderedList()) entries.push_back(*entry);
  std::ranges::stable_partition(entries, std::not_fn(&ToCri010601::Active));  // the last one stays on the screen
  for (const ToCri010601& entry : entries) {
    const ToCri* const cri = entry.Resolve(KOVA().Criteria());
    if (Cancelled || !cri) continue;
    Param.Period = std::max(0, cri->Period);
    const TArrayOfSingle bars = KOVA().GetSeriesRange(0, Param.Period, kWeightIndexId).dates;
    const auto back = static_cast<std::size_t>(choices_.bars_back);
    Param.DateEnd =
        back < bars.size() ? AsDateTime(bars[back]) : TrFuncParam::kUnsetDate;  // for which nothing is computed
    Activate(entry.GroupId, entry.CriId);
    TfrmFunc010515::Search();
  }
}
