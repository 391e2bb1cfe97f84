#include "screens/base/ToLO.h"

#include <algorithm>
#include <array>

#include "chart/renderers/draw_text.h"
#include "screens/base/TfrmBaseChild.h"
#include "screens/base/TfrmFunc.h"
#include "screens/base/cells/cell_text.h"

// What the progress pane shows: two lines, a gauge and the button that stops the work.
class ProgressPanel : public ui::DrawingControl {
 public:
  ProgressPanel(ToPict& pane, ui::Action cancel)
      : DrawingControl(&pane, "Progress"), Pane(pane), button_(Add(ui::Button("btnCancel", "X", std::move(cancel)))) {
    button_.SetHint("中斷計算");
    button_.SetFont({TGxDRAW::display.digit_font, ui::Scaled(14), ui::kBlack});
    SetFill(true);
  }

  ToPict& Pane;
  std::array<std::string, 2> Lines{"計算中,請稍候..."};
  ui::Color Ink = ui::kWhite;
  int Percent = 0;

  std::string Text() const override { return Lines[0] + '\n' + Lines[1]; }

  void MakeRoom() {  // the pane grows to both sides, as far as its layout goes
    int needed = 0;
    for (const std::string& line : Lines) {
      canvas.font = TGxDRAW::TextFont(line, LineHeight() - 4);
      needed = std::max(needed, canvas.TextSize(line).width + 2 * (button_size_ + 8));
    }
    const ui::Rect place = Pane.Bounds();
    const int room = Pane.Parent()->ClientRect().Width(), width = std::min(needed, room);
    if (width <= place.Width()) return;
    const int left = std::clamp(place.left - (width - place.Width()) / 2, 0, room - width);
    Pane.SetBounds({left, place.top, left + width, place.bottom});
  }

 protected:
  void Resize() override {
    DrawingControl::Resize();
    button_.SetBounds(ui::Rect::Box(ClientRect().right - button_size_ - 4, 6, button_size_, button_size_));
  }

  void Paint() override {
    const ui::Rect all = ClientRect();
    canvas.pen = {ui::kSilver};
    canvas.brush = {ui::kNavy};
    canvas.Rectangle(all);
    int top = 5;
    for (const std::string& line : Lines) {
      canvas.font.height = std::max(1, LineHeight() - 4);
      const ui::Rect box{button_size_ + 6, top, all.right - button_size_ - 6, top + LineHeight()};
      TGxDRAW::DrawTextRectFull(canvas, SetTextRectInfo(box, line, Ink, ui::kNavy), true);
      top = box.bottom;
    }
    const int quarter = all.Height() / 4;
    ui::Rect gauge = ui::Rect::Box(4, 3 * quarter + quarter / 4, all.Width() - 8, quarter / 2);
    canvas.brush = {ui::kWhite};
    canvas.FillRect(gauge);
    gauge.right = gauge.left + gauge.Width() * std::clamp(Percent, 0, 100) / 100;
    canvas.brush = {ui::kRed};
    canvas.FillRect(gauge);
  }

 private:
  int LineHeight() const { return 3 * Pane.ClientRect().Height() / 8; }
  const int button_size_ = ui::Scaled(20);
  ui::Control& button_;
};

ToLO::ToLO(TfrmFunc& screen) : ToBaseLO(&screen, "Layout"), Screen(screen), Child(screen.Child) {
  active_color_ = ui::kGreen;
}

TarDIMRC ToLO::GetLayoutTable() const { return {{0, 0, 40, 25, 40, 25}}; }

int ToLO::GetPaneCount() const { return static_cast<int>(GetLayoutTable().size()); }

void ToLO::ArrangePanes() {
  constexpr float kLeastDoubleFramedLine = 20;  // pixels
  const TarDIMRC table = GetLayoutTable();
  if (table.empty()) return;
  if (auto* const panel = static_cast<ProgressPanel*>(ui::Find(panel_)); panel && &panel->Pane != GetProgressPane()) {
    panel->Pane.SetBackColor(BackColor());  // in this display mode it is a pane like the others
    panel->Pane.SetVisible(true);
    panel->Release();
    panel_ = 0;
  }
  const ui::Size grid = GetGridSize();
  SetGridAndBorder(grid.width, grid.height, SchemePaneBorderColor(), TQDBorder::Double, false);
  FreePanesFrom(GetPaneCount());
  ApplyPaneRects(table, GetPaneCount(), false, true, SchemePaneBorderColor());
  SetTableBorders();
  if (Grid.GetCellHeight() < kLeastDoubleFramedLine) ShareFrames();
  ShowProgressPane();
}

// In a low window two double frames would take a third of a line. Neighbours get a single one between them.
void ToLO::ShareFrames() {
  for (int i = 0; i < GetPaneCount(); ++i) {
    ToPict& pane = *GetPane(i);
    ui::Rect place = pane.Bounds();
    if (pane.Border.Width() != TQDBorder::Double || place.Height() < 1) continue;
    pane.Border.SetStyle(TQDBorder::Single);
    --place.top;
    pane.SetBounds(place);
  }
}

void ToLO::SetTableBorders() {
  for (int i = 3; i < GetPaneCount() - 1; ++i) GetPane(i)->Border.SetStyle(TQDBorder::Double);
}

void ToLO::FrameAsTable() {
  for (int i = 0, count = GetPaneCount(); i < count - 1; ++i) {
    ToPict& pane = *GetPane(i);
    pane.Border.SetStyle(TQDBorder::Double);
    if (i < 2) pane.SetBackColor(kBarColor);
    pane.Marker.SetVisible(Screen.TablePosition(i) == Screen.ActiveTable);
    pane.VertLine.SetVisible(TGxCIS::InSet(static_cast<std::uint8_t>(i), Screen.GetSortableColumns()));
  }
}

ToPict* ToLO::GetProgressPane() { return GetPaneCount() > 1 ? GetPane(GetPaneCount() - 1) : nullptr; }

ProgressPanel* ToLO::Panel() {
  if (auto* const panel = ui::Find(panel_)) return static_cast<ProgressPanel*>(panel);
  ToPict* const pane = GetProgressPane();
  if (!pane) return nullptr;
  auto* const panel = ui::New<ProgressPanel>(*pane, [this] { Screen.Cancelled = true; });
  panel_ = panel->Id();
  return panel;
}

void ToLO::ShowProgressPane() {
  ProgressPanel* const panel = Panel();
  if (!panel) return;
  panel->Pane.SetBackColor(ui::kNavy);
  panel->Pane.SetVisible(progress_shown_);
  if (progress_shown_) panel->MakeRoom();
}

void ToLO::BeginProgress() {
  ProgressPanel* const panel = Panel();
  if (!panel) return;
  progress_shown_ = true;
  panel->Percent = 0;
  panel->Lines[1].clear();
  panel->Pane.SetVisible(true);
  panel->Pane.BringToFront();
  panel->Invalidate();
  RefreshPanes();
}

void ToLO::HideProgressPane() {
  progress_shown_ = false;
  if (ToPict* const pane = GetProgressPane()) pane->SetVisible(false);
}

void ToLO::SetProgressText(int label, const std::string& text) {
  ProgressPanel* const panel = Panel();
  if (!panel) return;
  panel->Lines[label == 1] = text;
  panel->MakeRoom();
  panel->Invalidate();
}

void ToLO::SetProgress(const std::optional<std::string>& first, const std::string& second, int percent,
                       ui::Color color) {
  ProgressPanel* const panel = progress_shown_ ? Panel() : nullptr;
  if (!panel) return;
  if (first) panel->Lines[0] = *first;
  panel->Percent = percent;
  panel->Ink = color;
  SetProgressText(1, second);
}
