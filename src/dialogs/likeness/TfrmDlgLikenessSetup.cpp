#include "dialogs/likeness/TfrmDlgLikenessSetup.h"

#include <algorithm>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "application/trials/condition_trial.h"
#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_marks.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/help.h"
#include "dialogs/likeness/LevelGrid.h"
#include "dialogs/likeness/pattern_drawing.h"
#include "foundation/text/Text.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/period_names.h"
#include "indicators/formulas/TGxSOC.h"
#include "indicators/likeness/TGxLIKE.h"

using TfrmDlgLikenessSetup::Setup;
using TGxLIKE::kBars;
using TGxLIKE::kCandles;
using TGxLIKE::kLines;

namespace {

constexpr int kTopLevel = TrLikePar::kMostRows, kMostDrawnDays = 100, kTrialPeriods[] = {1, 5, 10, 20};

std::string BarText(PackedDateTime bar, int period, const std::string& id) {
  return Gateway::BarDateTimeText(id, period, bar, Gateway::GetDayDateFormat());
}

class LikenessForm : public ui::Form {
 public:
  enum class Use { Edit, Show };
  LikenessForm(ui::Form* owner, Setup setup, Use use);
  Setup Edited();

 private:
  ui::Control& Field(const std::string& name) { return (*this)[name + (drawn_ ? "2" : "")]; }
  ui::Row Stepper(const std::string& label, const std::string& name, int low, int high, int value);
  ui::Item SampleGroup();
  ui::Item TrialPanel();
  void MakeReadOnly();
  std::string SecurityId() const { return drawn_ ? setup_.trial_id : setup_.sample.sSample; }
  int LineCount() { return kind_ == kCandles ? 4 : kind_ == kLines ? Field("udLineCount").Value() : 1; }
  TArrayOfSingle Values();
  TrLikePar Sample();
  void DrawSample();
  void DrawByHand();
  void RunTrial();

  Setup setup_;  // its values stay as they were drawn, so that a day count that is half typed cuts nothing off
  const Use use_;
  const int kind_;
  const bool drawn_;
  TArrayOfSingle trial_dates_;  // as the two lists have them: oldest first
  ToPict pane_{this, "Panel1"};
};

LikenessForm::LikenessForm(ui::Form* owner, Setup setup, Use use)
    : Form(owner, "TfrmDlgLikenessSetup", "相似度搜尋設定"),
      setup_(std::move(setup)),
      use_(use),
      kind_(setup_.code - TGxSOC::kLikeK),
      drawn_(setup_.sample.sSample == TfrmDlgLikenessSetup::kDrawn) {
  if (setup_.sample.iDayCount < 1 && drawn_) setup_.sample.iDayCount = 3;
  std::ranges::copy_if(setup_.dates.rbegin(), setup_.dates.rend(), std::back_inserter(trial_dates_), HasValue);
  const char* const topic = kind_ == kCandles ? "LIKENESS_SHOW"
                            : kind_ == kLines ? "LIKENESS_SETUP"
                                              : "LIKENESS_SETUP_2";
  pane_.SetBackColor(ui::kBlack);
  pane_.SetNaturalSize({ui::Scaled(340), ui::Scaled(260)});
  pane_.events[PaneEvent::OnDrawContent] = [this](PaneEvent&) { DrawSample(); };

  ui::Rows rows{{SampleGroup(), pane_}};
  if (!trial_dates_.empty()) rows.push_back({TrialPanel()});
  rows.push_back({ui::Button("BitBtn1", "確定", ui::kOk), ui::Button("BitBtn2", "取消", ui::kCancel),
                  ui::Button("BitBtn4", "說明", [this, topic] { ToAsgUtils::ShowHelp(this, topic); })});
  Build(rows);

  if (kind_ == kCandles) {
    Field("cbIgnoreK").SetValue(setup_.sample.bSameColour);
    Field("cbIgnoreHL").SetValue(setup_.sample.bNoShadow);
  }
  if (!drawn_)
    for (const char* fact : {"leStkID", "lePeriod", "leEndDate", "leDayCount"}) (*this)[fact].SetReadOnly(true);
  if (!trial_dates_.empty()) {
    (*this)["UD1"].SetValue(0);
    (*this)["UD2"].SetValue(static_cast<int>(trial_dates_.size()) - 1);
    const auto no_group = [](const std::string& id) { return id == kNoCriteriaGroup; };
    (*this)["BitBtn3"].SetEnabled(!setup_.group_ids.empty() && std::ranges::all_of(setup_.group_ids, no_group));
  }
  if (use == Use::Show) MakeReadOnly();
}

Setup LikenessForm::Edited() {
  Setup edited = setup_;
  edited.name = Field("leLikenessName").Text();
  edited.values = Values();
  edited.sample = Sample();
  return edited;
}

ui::Row LikenessForm::Stepper(const std::string& label, const std::string& name, int low, int high, int value) {
  const std::string suffix = name + (drawn_ ? "2" : "");
  return {
      ui::Label("", label),
      ui::Number("le" + suffix, std::to_string(std::clamp(value, low, high)), [this] { pane_.Invalidate(); }).Width(60),
      ui::UpDown("ud" + suffix, "le" + suffix, low, high)};
}

ui::Item LikenessForm::SampleGroup() {
  const TrLikePar& sample = setup_.sample;
  const std::string page = drawn_ ? "2" : "";
  const auto redraw = [this] { pane_.Invalidate(); };
  const auto text = [](const char* label, const std::string& name, const std::string& content) -> ui::Row {
    return {ui::Label("", label), ui::Edit(name, content).Width(160)};
  };
  ui::Rows rows{text("名稱:  ", "leLikenessName" + page, setup_.name)};
  if (drawn_) {
    const int lines = sample.HasGrid() ? TGxLIKE::PlaneCount(sample.abGrid)
                                       : static_cast<int>(setup_.values.size()) / sample.iDayCount;
    rows.push_back(Stepper("型態:　天數:  ", "DayCount", 2, kMostDrawnDays, sample.iDayCount));
    if (kind_ == kLines) rows.push_back(Stepper("折線數:  ", "LineCount", 1, TrLikePar::kMostPlanes, lines));
    if (kind_ == kBars)
      rows.push_back(Stepper("基準軸線:  ", "BarBase", 0, kTopLevel, RoundToInteger(sample.fBarBase)));
  } else {
    rows.push_back(text("股票:  ", "leStkID", sample.sSample));
    rows.push_back(text("周期:  ", "lePeriod", TGxU::PeriodName(2, sample.iPeriod)));
    rows.push_back(text("結算日:  ", "leEndDate", BarText(sample.iExtra, sample.iPeriod, sample.sSample)));
    rows.push_back(text("天數:  ", "leDayCount", std::to_string(sample.iDayCount)));
    if (kind_ == kBars)
      rows.push_back(
          {ui::Label("", "基準軸線:  "), ui::Number("leBarBase", Format("%f", sample.fBarBase), redraw).Width(160)});
  }
  rows.push_back(Stepper("精準度:  ", "Precision", 5, kTopLevel, sample.iLevelCount));
  if (kind_ == kCandles) {
    rows.push_back({ui::CheckBox("cbIgnoreK" + page, "紅黑K視為相同　", redraw)});
    rows.push_back({ui::CheckBox("cbIgnoreHL" + page, "不比較影線　", redraw)});
  }
  if (drawn_) rows.push_back({ui::Button("Button1", "繪   製", [this] { DrawByHand(); })});
  return ui::Group("gbxSample", drawn_ ? "繪製型態" : "基準型態", rows);
}

ui::Item LikenessForm::TrialPanel() {
  TArrayOfString dates;
  for (const float date : trial_dates_) dates.push_back(BarText(AsDateTime(date), setup_.sample.iPeriod, SecurityId()));
  ui::Rows rises;
  for (int i = 0; i < std::ssize(kTrialPeriods); ++i) {
    const std::string n = std::to_string(i + 1);
    rises.push_back({ui::Number("ed" + n + '1', std::to_string(kTrialPeriods[i])).Width(50),
                     ui::UpDown("ud" + n + '1', "ed" + n + '1', 1, kOldestBar), ui::Label("", "期後"),
                     ui::Label("le" + n).Width(100).Color(ui::kBlue)});
  }
  const ui::Rows question{{ui::Label("", "相似度大於　"), ui::Number("lePercentage", "80")},
                          {ui::Label("", "起算日"), ui::ComboBox("UD1", dates)},
                          {ui::Label("", "結算日"), ui::ComboBox("UD2", dates)},
                          {ui::Label("", "成立次數　"), ui::Label("le0").Width(80).Color(ui::kBlue),
                           ui::Button("BitBtn3", "試算", [this] { RunTrial(); })}};
  return ui::Panel("Panel2",
                   {{ui::Group("gbxTrial", "試算", question), ui::Group("gbxRises", "成立後平均漲幅", rises)}});
}

void LikenessForm::MakeReadOnly() {
  SetText(drawn_ ? "顯示繪製資訊" : "顯示取樣資訊");
  (*this)["gbxSample"].SetEnabled(false);
  (*this)["BitBtn1"].SetVisible(false);
  (*this)["BitBtn2"].SetText("關閉");
}

TArrayOfSingle LikenessForm::Values() {
  if (!drawn_) return setup_.values;
  return ReshapePattern(setup_.values, setup_.sample.iDayCount, LineCount(), Field("udDayCount").Value(),
                        kind_ == kLines ? NewLevels::Staggered : NewLevels::Middle);
}

TrLikePar LikenessForm::Sample() {
  TrLikePar sample = setup_.sample;
  if (use_ == Use::Show) return sample;
  if (drawn_) sample.iDayCount = Field("udDayCount").Value();
  sample.iLevelCount = Field("udPrecision").Value();
  if (kind_ == kCandles) {
    sample.bSameColour = Field("cbIgnoreK").Value();
    sample.bNoShadow = Field("cbIgnoreHL").Value();
  } else if (kind_ == kBars) {
    const double base = drawn_ ? Field("udBarBase").Value() : ParseFloat(Field("leBarBase").Text()).value_or(0);
    sample.fBarBase = static_cast<float>(std::clamp(base, -1e12, 1e12));
  }
  const TArrayOfSingle values = Values();
  if (!TGxLIKE::CalcLikeness(kind_, values, sample)) return sample;
  sample.afSample = values;
  for (auto line = sample.afSample.begin(); line != sample.afSample.end(); line += sample.iDayCount)
    std::reverse(line, line + sample.iDayCount);
  return sample;
}

void LikenessForm::DrawSample() {
  const TrLikePar sample = Sample();
  if (kind_ == kCandles) TGxDRAW::DrawLikenessCandles(pane_, sample);
  if (kind_ == kLines) TGxDRAW::DrawLikenessPolylines(pane_, sample);
  if (kind_ == kBars) TGxDRAW::DrawLikenessRanges(pane_, sample);
}

void LikenessForm::DrawByHand() {
  TArrayOfSingle values = Values();
  const int days = Field("udDayCount").Value();
  if (kind_ == kBars) {
    values.resize(2 * days, static_cast<float>(Field("udBarBase").Value()));
    if (!TfrmDlgCustomDrawBAR::Execute(this, values, kTopLevel, days)) return;
    Field("udBarBase").SetValue(RoundToInteger(values.back()));
    values.resize(days);
  } else if (kind_ == kCandles ? !TfrmDlgCustomDrawK::Execute(this, values, kTopLevel, days)
                               : !TfrmDlgCustomDrawLINE::Execute(this, values, kTopLevel, days, LineCount())) {
    return;
  }
  setup_.values = std::move(values);
  setup_.sample.iDayCount = days;
  pane_.Invalidate();
}

void LikenessForm::RunTrial() {
  TArrayOfInteger bars_after;
  for (int i = 1; i <= std::ssize(kTrialPeriods); ++i) bars_after.push_back((*this)[Format("ud%d1", i)].Value());
  for (int i = 0; i <= std::ssize(kTrialPeriods); ++i) (*this)[Format("le%d", i)].SetText("");
  const int from = (*this)["UD1"].Value(), to = (*this)["UD2"].Value();
  const TArrayOfSingle bars(trial_dates_.rend() - 1 - std::max(from, to), trial_dates_.rend() - std::min(from, to));
  const std::string likeness = ToKOVA::GetLikenessFormula(setup_.code, Sample(), setup_.formulas);
  const ToDlgUtil::ProgressMessage notice("計算中,請稍候", this);
  const TArraysOfSingle series = KOVA().CalcFormulas({likeness, "[4,-1,X]"}, bars, setup_.sample.iPeriod, SecurityId());
  if (series.empty()) return;

  const float threshold =
      static_cast<float>(std::clamp(ParseFloat((*this)["lePercentage"].Text()).value_or(80), -1.0, 101.0));
  const RisesAfterHits trial = TryLikeness(series[0], series[1], threshold, bars_after);
  (*this)["le0"].SetText(Format("　%d", trial.hits));
  for (std::size_t i = 0; i < trial.percent.size(); ++i)
    (*this)[Format("le%d", i + 1)].SetText(Format("　%f%%", trial.percent[i]));
}

}  // namespace

bool TfrmDlgLikenessSetup::Execute(ui::Form* owner, Setup& setup) {
  LikenessForm form(owner, setup, LikenessForm::Use::Edit);
  if (form.ShowModal() != ui::kOk) return false;
  setup = form.Edited();
  return true;
}

void TfrmDlgLikenessSetup::Show(ui::Form* owner, int code, const std::string& name, const TrLikePar& sample) {
  LikenessForm(owner, {code, name, sample}, LikenessForm::Use::Show).ShowModal();
}
