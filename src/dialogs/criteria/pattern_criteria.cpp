#include "dialogs/criteria/pattern_criteria.h"

#include "application/ToKOVA.h"
#include "dialogs/likeness/TfrmDlgLikenessSetup.h"
#include "foundation/text/Text.h"
#include "indicators/formulas/TGxSOC.h"
#include "screening/ToCri.h"

namespace {
int LikenessCode(const ToCri& pattern) {
  return pattern.Kind == ToCri::kCandles ? TGxSOC::kLikeK
         : pattern.Kind == ToCri::kBars  ? TGxSOC::kLikeBar
                                         : TGxSOC::kLikeLine;
}
}  // namespace

bool DrawPattern(ui::Form* owner, ToCri& pattern) {
  const bool candles = pattern.Kind == ToCri::kCandles;
  TfrmDlgLikenessSetup::Setup setup{LikenessCode(pattern), pattern.Name()};
  setup.sample.sSample = ToCri::kDrawnSample;
  setup.sample.iDayCount = candles ? 3 : 5;
  setup.sample.iLevelCount = TrLikePar::kMostRows;
  if (pattern.Kind == ToCri::kBars) setup.sample.fBarBase = TrLikePar::kMostRows / 2;
  if (candles) {  // only of these is it known what they will be compared with
    setup.formulas = {"[1,-1,X]", "[2,-1,X]", "[3,-1,X]", "[4,-1,X]"};
    setup.group_ids.assign(setup.formulas.size(), std::string(kNoCriteriaGroup));
    setup.dates = KOVA().GetSeriesRange(0, 0, kWeightIndexId).dates;
  }
  if (!TfrmDlgLikenessSetup::Execute(owner, setup)) return false;
  if (!Trim(setup.name).empty()) pattern.SetName(setup.name);
  setup.sample.sSample = ToCri::kDrawnSample;
  pattern.SetLikePar(setup.sample);
  return true;
}

void ShowLikenessSample(ui::Form* owner, const ToCri& pattern) {
  if (const TrLikePar sample = pattern.GetLikePar(); sample.HasGrid())
    TfrmDlgLikenessSetup::Show(owner, LikenessCode(pattern), pattern.Name(), sample);
}
