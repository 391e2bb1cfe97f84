// The criteria manager's commands for criteria. Those that need a selected criterion are only run with one.
#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/TfrmDlgFCGroupSetup.h"
#include "dialogs/criteria/TfrmFormulaEdit.h"
#include "dialogs/criteria/pattern_criteria.h"
#include "dialogs/criteria/trial_dialogs.h"
#include "dialogs/simple/TfrmDlgShowList.h"
#include "foundation/text/Text.h"
#include "screening/ToCriGrp.h"
#include "screening/formula_text.h"
#include "toolkit/Desktop.h"

namespace {

bool Edit(ui::Form* owner, ToCri& cri, ToCriGrp& group, TfrmFormulaEdit::Mode mode) {
  TfrmFormulaEdit editor(owner, cri, group, mode);
  if (editor.ShowModal() != ui::kOk) return false;
  cri.Assign(editor.Edited());
  return true;
}

std::string WithoutTags(std::string text) {
  for (std::size_t start, end; (start = text.find('<')) != text.npos && (end = text.find('>', start)) != text.npos;)
    text.erase(start, end - start + 1);
  return text;
}

}  // namespace

// It joins the group only when it is complete, so that nothing that saves meanwhile finds half a criterion.
void TfrmDlgFCGroupSetup::NewCri(int position) {
  ToCriGrp* group = SelectedGroup();
  if (!group) return void(ToDlgUtil::ShowNotice(this, "先新增一個群組", ui::kYellow));
  ToCri draft;
  draft.Kind = Grid().Kind();
  draft.Group = group;
  draft.SetName(group->GetFreeCriName(draft.Kind));
  if (!(draft.IsPattern() ? DrawPattern(this, draft) : Edit(this, draft, *group, TfrmFormulaEdit::Mode::Build))) return;
  ToCri* cri = group->NewCri(draft.Kind, position);
  if (!cri) return void(ToDlgUtil::ShowNotice(this, "無法產生新的形態物件!", ui::kRed));
  draft.Id = cri->Id;
  draft.OrderNo = cri->OrderNo;
  cri->Assign(draft);
  FillGrids();
  Grid().SelectCri(cri);
  ActivateCondition();
  SaveCriteria(this);
}

void TfrmDlgFCGroupSetup::DeleteCri() {
  const ToCri& cri = *Grid().Selected();
  if (!ToDlgUtil::Confirm(this, Format("%s\r\n(%s)", kKinds[page_].delete_question, cri.Name()))) return;
  SelectedGroup()->DeleteCri(cri.Id);
  changes_.cri_deleted = true;
  FillGrids();
  ActivateCondition();
  SaveCriteria(this);
}

void TfrmDlgFCGroupSetup::RenameCri() {
  std::string name = Grid().Selected()->Name();
  const Kind& kind = kKinds[page_];
  if (!ToDlgUtil::ChangeName(this, kind.rename_caption, kind.rename_prompt, name) || Trim(name).empty()) return;
  Grid().Selected()->SetName(name);
  changes_.name_changed = true;
  FillGrids();
  SaveCriteria(this);
}

void TfrmDlgFCGroupSetup::ModifyCri() {
  if (!Edit(this, *Grid().Selected(), *SelectedGroup(), TfrmFormulaEdit::Mode::Modify)) return;
  changes_.cri_modified = true;
  FillGrids();
  SaveCriteria(this);
}

void TfrmDlgFCGroupSetup::CopyCri() {
  const ToCri& source = *Grid().Selected();
  ToCri* copy = SelectedGroup()->NewCri(source.Kind);
  if (!copy) return;
  copy->SetName(source.Name() + "[複製]");
  copy->Period = source.Period;
  copy->SecuID = source.SecuID;
  copy->Formula = source.Formula;
  FillGrids();
  Grid().SelectCri(copy);
  ActivateCondition();
  SaveCriteria(this);
}

void TfrmDlgFCGroupSetup::MoveCri(int step) {
  ToCri* cri = Grid().Selected();
  const int row = Grid().Current().row + step;
  if (!cri || row < 0 || row >= Grid().RowCount()) return;
  std::swap(cri->OrderNo, Grid().Criteria()[static_cast<std::size_t>(row)]->OrderNo);
  FillGrids();
  Grid().SelectCri(cri);
}

void TfrmDlgFCGroupSetup::SetPeriod(int period) {
  ToCri* cri = Grid().Selected();
  if (!cri || cri->Period == period) return;
  cri->Period = period;
  changes_.cri_modified = true;
  FillGrids();
}

void TfrmDlgFCGroupSetup::SearchContent() {
  const std::string wanted = ToDlgUtil::Search(this, "尋找內容", {});
  if (wanted.empty()) return;
  StringList names;
  for (const ToCri* cri : Grid().Criteria()) {
    const std::string text = cri->IsPattern()
                                 ? WithoutTags(ToAsgUtils::PatternText(*cri, KOVA().OpeningMinute(cri->Sample.SecuID)))
                                 : cri->GetDisplayText();
    if (text.find(wanted) != text.npos) names.Add(cri->Name());
  }
  TfrmDlgShowList list(this, "使用 <<" + wanted + ">> 的條件公式");
  list.SetContent(names.Text());
  list.ShowModal();
}

void TfrmDlgFCGroupSetup::ShowSample() {
  if (const ToCri* cri = Grid().Selected(); cri && cri->IsPattern()) ShowLikenessSample(this, *cri);
}

void TfrmDlgFCGroupSetup::TryCondition() { TfrmDlgTestCalc::Execute(this, *Grid().Selected()); }
void TfrmDlgFCGroupSetup::TryReturn() { TfrmDlgReturnTrial::Execute(this, *Grid().Selected(), trade_lines_); }

void TfrmDlgFCGroupSetup::Transfer(char kind) {
  const std::string text = Grid().Selected()->GetCalcFormula(kind);
  if (text.empty()) return ui::ShowMessage("無法轉換");
  TfrmDlgShowList list(this, "轉至霖岳平台");
  list.SetContent(text);
  list.SetButtons({"OK", "COPY"});
  list.ShowModal();
}
