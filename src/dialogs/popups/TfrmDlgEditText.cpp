#include "dialogs/popups/TfrmDlgEditText.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "application/stock_notes.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/simple/button_menu.h"
#include "dialogs/simple/questions.h"
#include "foundation/text/StringList.h"
#include "foundation/text/Text.h"
#include "foundation/time/TGxDTU.h"
#include "toolkit/StringGrid.h"

namespace {

enum Column { kDate, kTitle, kText, kColumns };

std::optional<TrDateW> DateOf(std::string_view text) {
  const TrDateW date = TGxUnionDate::TextToDate(Trim(text), '-');
  return TGxUnionDate::IsDateWord(date) && TGxUnionDate::IsValidDate(date) ? std::optional(date) : std::nullopt;
}

std::string DateText(TrDateW date) { return TGxUnionDate::FormatDate(date, 0); }

// With the year in three digits, so that texts sort as their dates do.
TArrayOfString Sortable(TArrayOfString note) {
  if (const auto date = note.empty() ? std::nullopt : DateOf(note[kDate])) {
    const Ymd parts = TGxUnionDate::Decode(*date);
    note[kDate] = Format("%3.3d-%2.2d-%2.2d", parts.year, parts.month, parts.day);
  }
  return note;
}

bool EditNote(ui::Form* owner, TArrayOfString& note) {
  ui::Form form(owner, "TfrmDlgNewEditText", "新增文字標記");
  const auto pick_date = [&] {
    if (DateTime date = Clock::Now(); TfrmDlgDatePicker::Execute(&form, date))
      form["Edit1"].SetText(DateText(TGxUnionDate::DateTimeToWord(date)));
  };
  form.Build({{ui::Label("", "日期"), ui::Number("Edit1", note[kDate]), ui::Button("BitBtn1", "選擇日期", pick_date)},
              {ui::Label("", "標題"), ui::Edit("Edit2", note[kTitle])},
              {ui::Group("gbxText", "內文", {{ui::Memo("Memo1", note[kText]).Width(440).Height(220)}})},
              OkCancelRow()});
  form["Edit1"].OnExit = [&] {  // the calendar and the way out stay open
    if (DateOf(form["Edit1"].Text()) || form.Result() ||
        !(form["Edit2"].Focused() || form["Memo1"].Focused() || form["bbOK"].Focused()))
      return;
    ToDlgUtil::ShowNotice(&form, "日期格式錯誤\r\n正確格式:" + DateText(TGxUnionDate::Today()), ui::kRed);
    form["Edit1"].SetFocus();
  };
  form.OnCloseQuery = [&] {  // what has been written is not thrown away for its date
    if (form.Result() != ui::kOk || DateOf(form["Edit1"].Text())) return true;
    ToDlgUtil::ShowNotice(&form, "資料錯誤.", ui::kRed);
    form["Edit1"].SetFocus();
    return false;
  };
  if (form.ShowModal() != ui::kOk) return false;
  StringList lines;
  lines.SetText(form["Memo1"].Text());
  note[kDate] = form["Edit1"].Text();
  note[kTitle] = Trim(Replace(form["Edit2"].Text(), ",", "."));
  note[kText] = Trim(lines.Text());
  return true;
}

class TfrmDlgEditText : public ui::Form {
 public:
  TfrmDlgEditText(ui::Form* owner, const std::string& id, const std::string& name, NoteRows notes, std::string file);

 private:
  int Current() const;  // the note; -1: the empty last row
  void ShowNotes(int current);
  void Store(NoteRows notes, const TArrayOfString& changed);
  void Add();
  void Modify();
  void Delete();

  const std::string id_;
  NoteRows notes_;
  std::string file_;
  ui::StringGrid grid_{this, "g0"};
  std::unique_ptr<ui::MenuItem> popup_;
};

TfrmDlgEditText::TfrmDlgEditText(ui::Form* owner, const std::string& id, const std::string& name, NoteRows notes,
                                 std::string file)
    : Form(owner, "TfrmDlgEditText", Format("編輯文字標記 - %s(%s)", name, id)),
      id_(id),
      notes_(std::move(notes)),
      file_(std::move(file)) {
  for (TArrayOfString& note : notes_) note.resize(std::max<std::size_t>(note.size(), kColumns));
  SetBorder(ui::Border::Sizeable);
  grid_.SetNaturalSize({ui::Scaled(720), ui::Scaled(400)});
  Build({{grid_},
         {ui::Button("bbAdd", "新增", [this] { Add(); }), ui::Button("bbDel", "刪除", [this] { Delete(); }),
          ui::Button("bbModify", "修改", [this] { Modify(); }), ui::Button("bbClose", "關閉", ui::kCancel)}});
  popup_ = ButtonMenu(*this, {{"bbAdd"}, {"bbDel"}, {"bbModify"}});
  grid_.SetPopup(popup_.get());
  ShowNotes(static_cast<int>(notes_.size()));
}

int TfrmDlgEditText::Current() const {
  const int note = grid_.Current().row - 1;
  return note >= 0 && note < std::ssize(notes_) ? note : -1;
}

void TfrmDlgEditText::ShowNotes(int current) {
  grid_.Clear();
  grid_.SetSize(kColumns, static_cast<int>(notes_.size()) + 2);
  grid_.SetFixed(0, 1);
  grid_.SetWidths({ui::Scaled(100), ui::Scaled(180), 0});
  grid_.SetRowTexts(0, {"日期", "標題", "內文"});
  for (int i = 0; i < std::ssize(notes_); ++i) {
    grid_.SetRowTexts(i + 1, {notes_[i][kDate], notes_[i][kTitle], Replace(notes_[i][kText], "\r\n", "<BR>")});
    grid_.FitRow(i + 1);
  }
  grid_.Select({0, current + 1});
}

// The list shows what the file holds: a change that could not be saved is not shown.
void TfrmDlgEditText::Store(NoteRows notes, const TArrayOfString& changed) {
  for (TArrayOfString& note : notes) note = Sortable(note);
  std::ranges::stable_sort(notes,
                           [](const auto& a, const auto& b) { return CompareText(Join(a, ","), Join(b, ",")) < 0; });
  if (!SaveNoteGrid(notes, file_)) return ToDlgUtil::ReportFailedSave(this, file_);
  notes_ = std::move(notes);
  ShowNotes(static_cast<int>(std::ranges::find(notes_, Sortable(changed)) - notes_.begin()));
}

void TfrmDlgEditText::Add() {
  NoteRows notes = notes_;
  const TArrayOfSingle bars = KOVA().GetSeriesRange(0, 0, id_, 0, 0).dates;
  const TrDateW newest = bars.empty() ? TGxUnionDate::Today() : TGxDTU::DateWordOf(AsDateTime(bars.front()));
  if (TArrayOfString& note = notes.emplace_back(TArrayOfString{DateText(newest), "", ""}); EditNote(this, note))
    Store(notes, note);
}

void TfrmDlgEditText::Modify() {
  NoteRows notes = notes_;
  if (Current() >= 0 && EditNote(this, notes[Current()])) Store(notes, notes[Current()]);
}

void TfrmDlgEditText::Delete() {
  if (Current() < 0 || !ToDlgUtil::Confirm(this, Format("刪除 %s ?", notes_[Current()][kDate]))) return;
  NoteRows notes = notes_;
  notes.erase(notes.begin() + Current());
  Store(notes, {});
}

}  // namespace

void EditStkNotes(ui::Form* owner, const std::string& id, const std::string& name) {
  const std::string file = GetNoteFileNames(id).text;
  if (auto notes = LoadNotes(id))
    TfrmDlgEditText(owner, id, name, std::move(*notes), file).ShowModal();
  else
    ToDlgUtil::ShowNotice(owner, "無法讀取: " + file, ui::kRed);
}
