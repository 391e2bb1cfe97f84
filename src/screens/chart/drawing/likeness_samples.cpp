#include "application/ToKOVA.h"
#include "chart/renderers/bar_plot.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/likeness/TfrmDlgLikenessSetup.h"
#include "foundation/text/Text.h"
#include "indicators/formulas/TGxSOC.h"
#include "screening/ToCriGrpMgr.h"
#include "screens/chart/drawing/marked_range.h"
#include "screens/chart/panes/ChartPane.h"
#include "screens/chart/series/pane_series.h"

namespace {

struct Sample {
  char kind;
  int code;
  const char* missing;  // what the user is told when the pane has no such series
  std::vector<int> slots = {};
  std::vector<ChartStyle::Formula> formulas = {};
  float base = 0;
};

Sample SampleOf(const ChartPane& pane, PointerMode mode, std::vector<int> lines) {
  const TrDispInfo& record = pane.Record;
  const PaneLook& look = pane.Look();
  if (mode == PointerMode::CandleSample) {
    const auto parts = std::span(look.sources).subspan(kOpenSlot, 4);
    return {ToCri::kCandles, TGxSOC::kLikeK, "", {parts.begin(), parts.end()}, look.formulas};
  }
  const bool columns = mode == PointerMode::ColumnSample;
  if (columns && record.MainChartType == GT_VOLUME) lines = {kVolumeSlot};
  lines.resize(std::min<std::size_t>(lines.size(), columns ? 1 : TrLikePar::kMostPlanes));
  Sample sample = columns ? Sample{ToCri::kBars, TGxSOC::kLikeBar, "找不到柱狀指標!!!", lines}
                          : Sample{ToCri::kLines, TGxSOC::kLikeLine, "找不到折線!!!", lines};
  for (const int item : lines) sample.formulas.push_back(ItemFormula(record, item, record.PeriodIndex, pane.Code()));
  if (columns && !lines.empty()) {
    sample.base = look.CentreOf(record, lines[0]).value_or(0);
    sample.formulas.push_back({.text = TGxSOC::BuildCode(TGxSOC::kNumber, -1, "X", {Format("%f", sample.base)})});
  }
  return sample;
}

}  // namespace

void MakeLikenessCri(ui::Form* owner, ChartPane& pane, PointerMode mode, std::vector<int> lines, int newer, int older) {
  constexpr int kPrecision = 50, kLongestInDetail = 20;
  const std::string group_id = KOVA().Criteria().GetActiveCriGrp().Id();
  if (group_id == ToCriGrp::kBlankId) return void(ToDlgUtil::ShowNotice(owner, "找不到使用中的群組", ui::kRed));
  const Sample sample = SampleOf(pane, mode, std::move(lines));
  if (sample.slots.empty()) return void(ToDlgUtil::ShowNotice(owner, sample.missing));
  newer = std::max(0, newer);
  older = std::min(older, static_cast<int>(pane.Dates().size()) - 1);
  if (older < newer) return;

  TfrmDlgLikenessSetup::Setup setup{.code = sample.code,
                                    .name = KOVA().Criteria().GetActiveCriGrp().GetFreeCriName(sample.kind),
                                    .dates = pane.Dates()};
  TrLikePar& like = setup.sample;
  like.sSample = pane.Code();
  like.iPeriod = pane.Record.PeriodIndex;
  like.iExtra = AsDateTime(setup.dates[newer]);
  like.iDayCount = older - newer + 1;
  like.iLevelCount = kPrecision;
  like.fBarBase = sample.base;
  like.bSameColour = like.bNoShadow = mode == PointerMode::CandleSample && like.iDayCount > kLongestInDetail;
  const PaneSlots slots = pane.SlotsBetween(newer, older);
  for (const int slot : sample.slots) setup.values.insert(setup.values.end(), slots[slot].begin(), slots[slot].end());
  for (const ChartStyle::Formula& formula : sample.formulas) {
    setup.formulas.push_back(formula.text);
    setup.group_ids.push_back(formula.group_id);
  }
  if (!TfrmDlgLikenessSetup::Execute(owner, setup)) return;

  ToCriGrp* const group = KOVA().Criteria().FindCriGrp(group_id);
  ToCri* const pattern = group && like.HasGrid() ? group->NewCri(sample.kind) : nullptr;
  if (!pattern) return void(ToDlgUtil::ShowNotice(owner, "無法產生新的形態物件!", ui::kRed));
  pattern->SetName(setup.name);
  pattern->SetLikePar(like);
  if (!group->SaveToFile()) ToDlgUtil::ReportFailedSave(owner, group->Name());
}
