#include "dialogs/popups/TfrmSplash.h"

#include <algorithm>

#include "foundation/files/Files.h"
#include "toolkit/services/TGxSCR.h"

TfrmSplash::TfrmSplash(ui::Component* owner) : Form(owner, "TfrmSplash", "啟始畫面"), end_(Clock::Ticks() + 2 * 60000) {
  SetBorder(ui::Border::None);
  SetClientSize(std::min(720, TGxSCR::ScreenWidth() / 2), std::min(540, TGxSCR::ScreenHeight() / 2));
  TGxSCR::PlaceControl(*this, nullptr);
  face_.SetFill(true);
  face_.OnPaint = [this] { Draw(); };
}

void TfrmSplash::SetImage(const std::string& file, int width, int height) {
  Bytes bytes;
  if (Files::Load(file, bytes) != Files::Loaded::Yes || !picture_.Decode(bytes)) picture_ = ui::Canvas();
  SetClientSize(width, height);
  TGxSCR::PlaceControl(*this, nullptr);
  face_.Repaint();
}

void TfrmSplash::SetStatusText(const std::string& text, ui::Color color) {
  status_ = text;
  status_color_ = color;
  face_.Repaint();
}

bool TfrmSplash::IsTimeUp() const { return Clock::Ticks() >= end_; }

void TfrmSplash::Draw() {
  const int margin = ui::Scaled(20), text_height = ui::Scaled(24);
  ui::Canvas& canvas = face_.canvas;
  const ui::Rect all = face_.ClientRect();
  canvas.brush = {ui::kBlack};
  canvas.FillRect(all);
  if (picture_.Width() > 0) canvas.Draw(all, picture_);
  canvas.brush.style = ui::BrushStyle::Clear;
  canvas.font = {"細明體", text_height, status_color_};
  canvas.Text({margin, all.bottom - margin - text_height, all.right, all.bottom - margin}, status_);
}
