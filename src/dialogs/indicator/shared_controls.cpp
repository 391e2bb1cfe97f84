#include "dialogs/indicator/shared_controls.h"

#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/TfrmFormulaEdit.h"
#include "foundation/market/indicator_ids.h"
#include "screening/ToCriGrp.h"
#include "screening/ToCriGrpMgr.h"
#include "toolkit/Desktop.h"

ui::Item ColorLabel(std::string name, ui::Action click) {
  return ui::Label(std::move(name), "", std::move(click)).Width(44).Height(20);
}

void ShowColor(ui::Control& label, ui::Color color) { label.SetBackColor(color); }

bool ChooseColor(ui::Control& label) {
  ui::Color color = label.BackColor();
  if (!ui::desktop.AskColor(label.ParentForm(), color)) return false;
  ShowColor(label, color);
  return true;
}

ui::Item ShortButton(std::string name, std::string text, ui::Action click) {
  return ui::Button(std::move(name), std::move(text), std::move(click)).Width(30);
}

std::optional<ChartStyle::Formula> PickFormula(ui::Form* owner, PickedFor purpose) {
  const std::string group_id = KOVA().Criteria().GetActiveCriGrp().Id();
  constexpr unsigned kAllButPlainValues = 0b1111110;
  constexpr int kClassicIndicators = 3;
  const auto formula =
      ExecuteFormulaEditLite(owner, purpose == PickedFor::Line ? TokenPick{.category = kClassicIndicators}
                                                               : TokenPick{.excluded_kinds = kAllButPlainValues});
  if (!formula) return {};
  return ChartStyle::Formula{TGxU::FormulaIdOrDefault(group_id, *formula), *formula};
}

void TellUnlessSaved(ui::Form* owner, bool saved, const std::string& what) {
  if (!saved) ToDlgUtil::ReportFailedSave(owner, what);
}
