#include <algorithm>

#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/pickers/PickForm.h"
#include "dialogs/pickers/TfrmSelfBrkSelect.h"

namespace {

PickLines OpenOnes(const TarBrokerInfo& table) {
  PickLines lines;
  for (const TrBrokerInfo& broker : table)
    if (!broker.Closed) lines.push_back(BrokerLine(broker.Code, broker.Name));
  SortByText(lines);
  return lines;
}

bool Pick(PickForm& form, std::string& id) {
  form.Build({{form.Field(id)}, {form.list}, form.Buttons()});
  if (id.empty())
    form.list.SetValue(static_cast<int>(form.list.Items().size()) - 1);
  else
    form.Filter();
  if (form.ShowModal() != ui::kOk) return false;
  id = form.ChosenCode();
  return true;
}

}  // namespace

bool ToDlgUtil::SelectBroker(ui::Form* owner, std::string& id) {
  PickForm form(owner, {"TfrmBrkSelect", "edBrkID", "lbxBrkIDs"}, "選擇券商", OpenOnes(KOVA().Brokers()), MatchBrokers);
  form.click_filters = true;
  return Pick(form, id) && std::ranges::count(KOVA().Brokers(), id, &TrBrokerInfo::Code) > 0;
}

bool TfrmSelfBrkSelect::Execute(ui::Form* owner, std::string& id) {
  PickForm form(owner, {"TfrmSelfBrkSelect", "Edit1", "lbxBrkIDs"}, "選擇自營商", OpenOnes(KOVA().Dealers()),
                MatchDealers);
  return Pick(form, id);
}
