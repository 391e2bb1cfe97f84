#include "dialogs/indicator/StyleDialog.h"

#include "application/ToKOVA.h"
#include "dialogs/help.h"
#include "dialogs/indicator/shared_controls.h"
#include "dialogs/simple/questions.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "screening/ToCriGrpMgr.h"
#include "screening/formula_text.h"

namespace {

std::string ButtonOf(const StyleField& field) {  // "C0" has "SC0", "lblColor0" has "bbColor0"
  return field.name.starts_with("lbl") ? "bb" + field.name.substr(3) : "S" + field.name;
}

}  // namespace

StyleDialog::StyleDialog(ui::Form* owner, StyleDescription description, ChartStyle style, ui::Color of_line)
    : Form(owner, description.name, description.caption),
      description_(std::move(description)),
      style_(std::move(style)),
      of_line_(of_line) {
  ui::Rows looks, formulas;
  bool after_color = false;
  for (const StyleField& field : description_.fields) {
    if (field.kind == StyleField::Flag && after_color)  // it is about that colour
      looks.back().push_back(RowOf(field).front());
    else
      (field.kind == StyleField::Formula ? formulas : looks).push_back(RowOf(field));
    after_color = field.kind == StyleField::Color;
  }
  ui::Rows rows{{ui::Item(preview_).Width(440).Height(170)}, {ui::Panel("pnlLook", std::move(looks))}};
  if (!formulas.empty()) rows.push_back({ui::Panel("pnlFormulas", std::move(formulas))});
  rows.push_back(OkCancelRow());
  if (description_.extra == StyleDescription::Defaults)
    rows.back().push_back(ui::Button("bbDefault", "預設值", ui::kCancel));
  if (description_.extra == StyleDescription::Help)
    rows.back().push_back(
        ui::Button("BitBtn1", "說明", [this] { ToAsgUtils::ShowHelp(this, description_.help_topic); }));
  Build(std::move(rows));

  for (const StyleField& field : description_.fields) ShowField(field);
  if (description_.formulas == StyleDescription::Hidden) (*this)["pnlFormulas"].SetVisible(false);
  if (description_.formulas == StyleDescription::Fixed) (*this)["pnlFormulas"].SetEnabled(false);
  preview_.events[PaneEvent::OnDrawContent] = [this](PaneEvent&) { description_.preview(preview_, Style(), of_line_); };
}

ui::Row StyleDialog::RowOf(const StyleField& field) {
  const auto repaint = [this] { preview_.Invalidate(); };
  switch (field.kind) {
    case StyleField::Color: {
      const auto ask = [this, &field] { AskColor(field); };
      return {ui::Label("", field.label), ColorLabel(field.name, ask), ShortButton(ButtonOf(field), "設", ask)};
    }
    case StyleField::Flag:
      return {ui::CheckBox(field.name, field.label, repaint)};
    case StyleField::Formula: {
      const auto ask = [this, &field] { AskFormula(field); };
      return {ui::Button(ButtonOf(field), field.label, ask), ui::Label(field.name, "", ask).Width(310).Height(22)};
    }
    default:
      return {ui::Label("", field.label), ui::Number(field.name, "", repaint).Width(80),
              ui::Label("", field.kind == StyleField::Pixels ? "圖點" : ""), ui::Space()};
  }
}

void StyleDialog::ShowField(const StyleField& field) {
  ui::Control& control = (*this)[field.name];
  switch (field.kind) {
    case StyleField::Color:
      return ShowColor(control, field.place == StyleField::kOfLine ? of_line_ : style_.Color(field.place));
    case StyleField::Flag:
      return control.SetValue(style_.Flag(field.place));
    case StyleField::Formula: {
      const ChartStyle::Formula formula = style_.FormulaAt(field.place);
      const std::string words =
          formula.text.empty()
              ? ""
              : ToAsgUtils::FormatCriteriaText(formula.text, KOVA().Criteria().FindCriGrp(formula.group_id));
      control.SetBackColor(ui::kWhite);
      control.SetText(words);
      return control.SetHint(words);
    }
    default:
      control.SetText(style_.Field(field.place));
      control.OnExit = [this, &field, &control] {
        // The way to the buttons that end the dialog stays open.
        if (!IsValid(field) && Visible() && !(*this)["bbOK"].Focused() && !(*this)["bbCancel"].Focused())
          control.SetFocus();
      };
  }
}

bool StyleDialog::IsValid(const StyleField& field) {
  const std::string text = (*this)[field.name].Text();
  return field.kind == StyleField::Pixels ? TGxU::LeadingNumberToInt(text, -1) >= 0 : !text.empty();
}

void StyleDialog::AskColor(const StyleField& field) {
  ui::Control& label = (*this)[field.name];
  if (!ChooseColor(label)) return;
  if (field.place == StyleField::kOfLine) of_line_ = label.BackColor();
  preview_.Invalidate();
}

void StyleDialog::AskFormula(const StyleField& field) {
  const auto formula = PickFormula(this, PickedFor::Place);
  if (!formula) return;
  style_.SetFormula(field.place, *formula);
  ShowField(field);
}

ChartStyle StyleDialog::Style() {
  ChartStyle style = style_;
  for (const StyleField& field : description_.fields) {
    if (field.place < 0 || field.place >= style.Count() || field.kind == StyleField::Formula) continue;
    const ui::Control& control = (*this)[field.name];
    if (field.kind == StyleField::Color)
      style.SetColor(field.place, control.BackColor());
    else if (field.kind == StyleField::Flag)
      style.SetFlag(field.place, control.Value());
    else
      style.SetField(field.place, control.Text());
  }
  return style;
}
