#include "dialogs/pickers/PickForm.h"

#include <algorithm>

#include "dialogs/ToDlgUtil.h"
#include "foundation/text/Text.h"
#include "toolkit/CodeEdit.h"
#include "toolkit/services/TGxSCR.h"

PickForm::PickForm(ui::Form* owner, const Names& names, const std::string& caption, PickLines all, Rule rule)
    : Form(owner, names.form, caption),
      list(this, names.list),
      field_(names.field),
      all_(std::move(all)),
      shown_(all_),
      rule_(std::move(rule)) {
  list.SetFont({"細明體", ui::Scaled(20)});
  list.SetNaturalSize({ui::Scaled(280), 14 * (ui::Scaled(20) + 4) + 2});
  list.SetItems(TextsOf(shown_));
  list.OnClick = [this] { WriteSelected(); };
  list.OnMouseUp = [this](const ui::Mouse& m) {
    if (click_filters && !Result() && m.button == ui::kLeftButton && list.ItemAt({m.x, m.y}) >= 0) Filter();
  };
  list.OnDblClick = [this] { Confirm(); };
  OnKeyDown = [this](int& key, unsigned shift) { Step(key, shift); };
}

ui::Item PickForm::Field(const std::string& text) {
  return ui::CodeEdit(field_, text, [this] {
    if (!writing_) Filter();
  });
}

ui::Row PickForm::Buttons(const std::string& cancel) {
  return {ui::Button("btnOK", "確定", ui::kOk, [this] { Confirm(); }), ui::Button("btnCancel", cancel, ui::kCancel)};
}

void PickForm::Filter() {
  PickList matches = rule_(all_, (*this)[field_].Text());
  shown_ = std::move(matches.lines);
  list.SetItems(TextsOf(shown_), matches.selected);
  if (matches.selected < 0) list.SetTop(0);
}

void PickForm::Confirm() {
  chosen_ = list.Value() < 0 ? std::nullopt : std::optional(shown_[list.Value()]);
  SetResult(ui::kOk);
}

std::string PickForm::ChosenCode() { return chosen_ ? chosen_->code : Trim((*this)[field_].Text()); }

void PickForm::Step(int& key, unsigned shift) {
  if (shift & (ui::kAlt | ui::kCtrl) || !(list.Focused() || (*this)[field_].Focused())) return;
  if (key != ui::kUp && key != ui::kDown) return;
  const int count = static_cast<int>(shown_.size()), step = std::exchange(key, ui::kNoKey) == ui::kUp ? -1 : 1;
  if (count == 0) return;
  list.SetValue(list.Value() < 0 ? 0 : (list.Value() + step + count) % count);
  WriteSelected();
}

void PickForm::WriteSelected() {
  if (list.Value() < 0) return;
  writing_ = true;
  (*this)[field_].SetText(list.Text());
  writing_ = false;
}

std::string ToDlgUtil::Search(ui::Form* owner, const std::string& title, const TArrayOfString& texts) {
  PickLines lines;
  for (const std::string& text : texts) lines.push_back({{}, text});
  PickForm form(owner, {"TfrmDlgBplSearch", "edSearch", "lbxItem"}, "", std::move(lines), MatchTexts);
  form.click_filters = true;

  // Large enough for all texts, so that the window stands still while the user types.
  ui::Canvas measure;
  measure.font = form.list.GetFont();
  int width = ui::Scaled(212);
  for (const std::string& text : texts) width = std::max(width, measure.TextSize(text).width);
  const int row = measure.font.height + 4;
  const int rows = std::min(TGxSCR::ScreenHeight() * 2 / 3 / row, std::max(12, static_cast<int>(texts.size())));
  form.list.SetNaturalSize({width + ui::Scaled(32), rows * row + 2});
  form.Build({{ui::Label("pnlTitle", title).Align(2)}, {form.Field()}, {form.list}, form.Buttons("離開")});
  return form.ShowModal() == ui::kOk ? Trim(form["edSearch"].Text()) : "";
}
