#include "dialogs/indicator/TfrmChartTypeSelect.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/indicator/shared_controls.h"
#include "foundation/market/indicator_ids.h"
#include "foundation/text/Text.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "toolkit/ListBox.h"

namespace TfrmChartTypeSelect {
namespace {

constexpr int kFamilies = 4, kFamilySize = 11, kCount = kFamilies * kFamilySize;

int FirstPlace(Mode mode) { return mode == Mode::Lines ? 0 : kCount; }

int PositionOf(Mode mode, int chart_type) {  // -1: none
  const int position = TGxU::StyleOrderIndex(chart_type) - FirstPlace(mode);
  return position >= 0 && position < kCount ? position : -1;
}

TArrayOfString Names(Mode mode) {
  const ToChartTypeMgr& types = KOVA().ChartTypes();
  return Split(mode == Mode::Lines ? types.LoadChartTypeNames() : types.LoadMainChartNames(), ",");
}

bool CanRename(const ui::ListBox& list) { return list.Value() >= 0 && list.Value() % kFamilySize != 0; }

void Rename(ui::Form& form, ui::ListBox& list, Mode mode) {
  std::string name = list.Text();
  if (!CanRename(list) || !ToDlgUtil::ChangeName(&form, "圖形命名", "輸入新名稱:", name)) return;
  name = Replace(name, ",", ".");
  if (name == list.Text() || Trim(name).empty()) return;
  const int position = list.Value();
  StringList names;
  for (int i = 0; const std::string& old : list.Items()) names.Add(i++ == position ? name : old);
  const ToChartTypeMgr& types = KOVA().ChartTypes();
  TellUnlessSaved(&form, mode == Mode::Lines ? types.SaveChartTypeNames(names) : types.SaveMainChartNames(names), name);
  list.SetItems(Names(mode), position);
}

}  // namespace

std::string NameOf(Mode mode, int chart_type) {
  const int position = PositionOf(mode, chart_type);
  return position < 0 ? "" : Names(mode).at(position);
}

bool Execute(ui::Form* owner, Mode mode, int& chart_type) {
  ui::Form form(owner, "TfrmChartTypeSelect", "選取圖形型態");
  ui::ListBox list(&form, "lbxChartTypes");
  list.SetColumns(kFamilies);
  list.SetItemHeight(ui::Scaled(24));
  list.SetNaturalSize({ui::Scaled(640), kFamilySize * ui::Scaled(24) + 2});
  list.SetItems(Names(mode), std::max(0, PositionOf(mode, chart_type)));
  form.Build(
      {{list},
       {ui::Button("bbOK", "選定", ui::kOk), ui::Button("bbRename", "更改名稱", [&] { Rename(form, list, mode); }),
        ui::Button("bbCancel", "取消", ui::kCancel)}});
  list.OnClick = form.OnOpen = [&] { form["bbRename"].SetEnabled(CanRename(list)); };
  list.OnDblClick = [&] { form.SetResult(ui::kOk); };
  if (form.ShowModal() != ui::kOk || list.Value() < 0) return false;
  chart_type = ChartTypeAt(FirstPlace(mode) + list.Value());
  return true;
}

}  // namespace TfrmChartTypeSelect
