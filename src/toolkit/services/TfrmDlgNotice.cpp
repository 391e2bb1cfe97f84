#include "toolkit/services/TfrmDlgNotice.h"

#include <algorithm>

#include "foundation/files/Files.h"
#include "foundation/text/Text.h"
#include "foundation/threads/Loop.h"
#include "foundation/time/Clock.h"
#include "toolkit/Application.h"
#include "toolkit/services/TGxSCR.h"

namespace {

ui::Handle shown = 0;

TfrmDlgNotice* Shown() {
  auto* const notice = static_cast<TfrmDlgNotice*>(ui::Find(shown));
  return notice && !notice->Freeing() ? notice : nullptr;
}

// A path has no blanks to break at, so a line that is too long is broken anywhere.
std::string BrokenAt(int columns, const std::string& text) {
  std::vector<std::string> lines;
  for (std::string line : Split(text, "\n")) {
    for (; Columns(line) > columns; line.erase(0, lines.back().size())) lines.push_back(CutColumns(line, columns));
    lines.push_back(line);
  }
  return Join(lines, "\n");
}

}  // namespace

TfrmDlgNotice::TfrmDlgNotice(ui::Form* owner, ui::Color text_color, ui::Color back_color, bool with_button)
    : Form(owner, "TfrmDlgNotice", "設定"), lblMsg_(Add(ui::Label("lblMsg"))) {
  SetBorder(ui::Border::None);
  SetOnTop(true);
  SetBackColor(back_color);
  lblMsg_.SetFont({"標楷體", 2 * GetFont().height, text_color});
  lblMsg_.SetAlign(2);
  if (with_button) {
    pnlBottom_ = &Add(ui::Panel("pnlBottom", {{ui::Button("bbCancel", "關閉", ui::kCancel)}}));
    OnKeyDown = [this](int& key, unsigned) {
      if (key == ui::kEscape) Close();
    };
  }
}

int TfrmDlgNotice::MessageHeight() const {
  const std::string text = lblMsg_.Text();
  return lblMsg_.GetFont().height * static_cast<int>(2 + std::ranges::count(text, '\n'));
}

void TfrmDlgNotice::SetMessage(const std::string& text) {
  ui::Canvas canvas;
  canvas.font = lblMsg_.GetFont();
  const int columns = std::max(20, TGxSCR::ScreenWidth() * 9 / 10 / canvas.TextSize("0").width);
  lblMsg_.SetText(BrokenAt(columns, Replace(Replace(text, "\r\n", "\n"), "\r", "\n")));
  int widest = 0;
  for (const std::string& line : Split(lblMsg_.Text(), "\n")) widest = std::max(widest, canvas.TextSize(line).width);
  const int width = std::max(ui::Scaled(411), widest + ui::Scaled(32)), height = MessageHeight();
  const int bottom = pnlBottom_ ? 2 * pnlBottom_->Bounds().Height() : 0;
  SetClientSize(width, height + bottom);
  lblMsg_.SetBounds({0, 0, width, height});
  if (pnlBottom_) pnlBottom_->SetBounds({0, height + bottom / 4, width, height + bottom * 3 / 4});
  if (Visible()) Repaint();
}

void ShowTimedNotice(const std::string& text, int milliseconds, ui::Form* owner, ui::Color text_color,
                     ui::Color back_color) {
  if (IsNoticeShown()) return;
  auto* const notice = ui::New<TfrmDlgNotice>(owner, text_color, back_color, false);
  const ui::Handle id = shown = notice->Id();
  notice->free_on_close = true;
  notice->SetMessage(text);
  TGxSCR::PlaceControl(*notice, owner);
  notice->Show();
  notice->Repaint();
  if (milliseconds <= 0) return;
  {
    const ui::Busy busy(owner ? *owner : *notice);  // who waits here is still there afterwards
    for (const auto end = Clock::Ticks() + milliseconds; Shown() && shown == id && Clock::Ticks() < end;)
      Loop::Wait(static_cast<int>(std::min<std::int64_t>(end - Clock::Ticks(), 10)));
  }
  if (shown == id) CloseNotice();
}

bool ShowModalNotice(ui::Form* owner, const std::string& text, ui::Color text_color) {
  if (IsNoticeShown()) return true;
  TfrmDlgNotice notice(owner, text_color, ui::kNavy, true);
  shown = notice.Id();
  notice.SetMessage(text);
  TGxSCR::PlaceControl(notice, owner);
  notice.ShowModal();
  return true;
}

bool IsNoticeShown() { return Shown(); }

void CloseNotice() {
  TfrmDlgNotice* const notice = Shown();
  if (!notice) return;
  if (notice->free_on_close)
    notice->Release();
  else
    notice->Close();  // a modal one
}

void WarnLowDiskSpace(int gigabytes) {
  const std::int64_t free = Files::FreeSpace("");
  if (free >= 0 && free >> 30 < gigabytes)
    ShowTimedNotice(Format("硬碟剩餘空間%dGB", free >> 30), 3000, nullptr, ui::kYellow, ui::kRed);
}
