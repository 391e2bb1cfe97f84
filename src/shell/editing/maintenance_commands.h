#pragma once
// What the editing window does to the data folder as a whole. Each asks, works under a notice, and tells a failure.
// Cutting and rechecking go on after their command has returned (Upkeep.h).
#include <string>

#include "application/Gateway.h"
#include "toolkit/Form.h"

namespace maintenance {

void SetSaveDays(ui::Form& owner);
void ListSecurity(ui::Form& owner);
void DelistSecurity(ui::Form& owner);
void ChangeListings(ui::Form& owner, Gateway::Listing what, const std::string& caption);  // those without a code
bool NoWarrants();
void ToggleNoWarrants(ui::Form& owner);  // holds from the next rebuild of the lists on

struct RecheckKind {
  int kind;
  const char *name, *label;
};
inline constexpr RecheckKind kRecheckKinds[] = {
    {0, "股價資料(日線)", "日線資料"},      {1, "股價資料(週線)", "週線資料"}, {2, "股價資料(月線)", "月線資料"},
    {4, "分時資料", "5分線資料"},           {5, "券商資料", "券商資料"},       {6, "分價量資料", "分價量資料"},
    {7, "融資券資料", "融資券資料"},        {8, "外資資料", "外資資料"},       {9, "當沖資料", "當沖資料"},
    {11, "自營商資料(日)", "日自營商資料"}, {13, "投信資料", "投信資料"}};
void Recheck(ui::Form& owner, const RecheckKind& kind);
void RecheckAll(ui::Form& owner);

}  // namespace maintenance
