#include <algorithm>

#include "application/ToCustBrkMgr.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/groups/TfrmfDlgSelfBrkDef.h"
#include "foundation/files/TGxPATH.h"
#include "screens/base/Screen.h"
#include "shell/home/TfrmChild01.h"
#include "shell/home/commands.h"

namespace home {
namespace {

TArrayOfString ChangedNames(const StringList& before, const StringList& after) {
  TArrayOfString names;
  for (const StringList* lines : {&before, &after})
    for (int i = 0; i < lines->Count(); ++i)
      if (const std::string name = lines->Name(i);
          before.Value(name) != after.Value(name) && std::ranges::count(names, name) == 0)
        names.push_back(name);
  return names;
}

void DeleteResultsOf(const TArrayOfString& lists) {
  ToKOVA::DeleteTempFiles(Format("F%6.6d", kStockBrokersScreen));
  const auto names_one = [&](const std::string& file) {
    return std::ranges::any_of(lists, [&](const std::string& id) { return file.find("-B" + id) != file.npos; });
  };
  if (std::ranges::any_of(KOVA().ListOldDataFiles(TGxPATH::TempFolder(), ToKOVA::FileAge::Any), names_one))
    ToKOVA::DeleteTempFiles(".");
}

}  // namespace

void OpenBrokerStocks(const Click& click) {
  TfrmChild01& child = click.child;
  if (!child.CanSwitchScreen()) return;
  child.OpenScreen(kHomeScreen);
  std::string broker;
  if (!ToDlgUtil::SelectBroker(&child, broker)) return;
  child.SetSecondID(broker);
  child.LoadAllBrokerCodes();
  child.OpenScreen(kBrokerStocksScreen);
}

void DefineSelfBrokers(const Click& click) {
  TfrmChild01& child = click.child;
  if (!child.CanSwitchScreen()) return;
  const StringList before = KOVA().BrokerLists().Lines();
  const std::string chosen = TfrmfDlgSelfBrkDef::Execute(&child);
  const TArrayOfString changed = ChangedNames(before, KOVA().BrokerLists().Lines());
  if (!changed.empty()) {
    DeleteResultsOf(changed);
    KOVA().ReloadTables();
    child.LoadAllBrokerCodes();
  }

  TfrmFunc& screen = *child.Screen();
  if (!chosen.empty()) {
    child.SetSecondID(chosen);
    if (screen.FuncType != kBrokerStocksScreen) return child.OpenScreen(kBrokerStocksScreen);
    child.ComeBack();
    screen.SetScreenBroker(chosen);
    screen.DoRecalc();
  } else if (screen.FuncType == kBrokerStocksScreen) {
    if (std::ranges::count(changed, screen.Param.laBroker) > 0) screen.DoRecalc();
  } else if (screen.FuncType == kStockBrokersScreen && !changed.empty()) {
    screen.DoRecalc();
  } else if (IsChartScreen(screen.FuncType) && !changed.empty()) {
    screen.DoReload();
  }
}

}  // namespace home
