#include "screens/tables/TfrmFunc010000.h"

#include <algorithm>

#include "dialogs/ToDlgUtil.h"
#include "dialogs/help.h"
#include "dialogs/keys/TfrmDlgFuncMapEdit.h"
#include "dialogs/pictures.h"
#include "foundation/files/utility_files.h"
#include "screens/base/Screen.h"
#include "screens/base/child/quick_codes.h"
#include "toolkit/ListBox.h"
#include "toolkit/MainForm.h"

namespace {

constexpr ui::Color kPaper = ui::kWhite;
bool IsTelex() { return KOVA().settings.IsTelexAccount(); }

// A picture that opens a help topic, and is another one under the mouse.
class ToMyImage : public ui::DrawingControl {
 public:
  ToMyImage(ToPict& pane, int index, ui::Canvas picture)
      : DrawingControl(&pane, Format("Button%d", index)),
        normal_(std::move(picture)),
        hot_(GetImageBitmap(NormalPicture(index) - 1).value_or(normal_)) {
    tag = index;
    SetCursor(ui::Cursor::Hand);
    OnMouseEnter = [this] { under_mouse_ = true, Invalidate(); };
    OnMouseLeave = [this] { under_mouse_ = false, Invalidate(); };
    OnPaint = [this] { canvas.Draw(ClientRect(), under_mouse_ ? hot_ : normal_); };
  }
  static int NormalPicture(int index) { return 8 + 2 * index; }

 private:
  const ui::Canvas normal_, hot_;
  bool under_mouse_ = false;
};

class Tlo010000 : public ToLO {
 public:
  using ToLO::ToLO;
  TarDIMRC GetLayoutTable() const override { return {{0, 0, 40, 25, 40, 30}}; }
  void SetTableBorders() override {
    GetPane(0)->Border.SetVisible(false);
    static_cast<TfrmFunc010000&>(Screen).LayoutShortcutList();
  }
};

class Tleh010000 : public ToLEH {
 public:
  using ToLEH::ToLEH;

  void Created() override {
    constexpr int kMostButtons = 6;
    const TArrayOfString& topics = KOVA().ScreenPictures();
    for (int i = 0; i < std::min<int>(kMostButtons, static_cast<int>(topics.size())) && !IsTelex(); ++i) {
      auto picture = GetImageBitmap(ToMyImage::NormalPicture(i));
      if (!picture) continue;
      buttons_.push_back(ui::New<ToMyImage>(*Layout.GetPane(0), i, std::move(*picture)));
      buttons_.back()->OnClick = [this, topic = topics[static_cast<std::size_t>(i)]] {
        ToAsgUtils::ShowHelp(&Child, topic);
      };
    }
  }

  void DrawPane0(ToPict& pane) override {
    for (ToMyImage* button : buttons_)
      button->SetBounds(pane.Grid.GetBoxRect(34, static_cast<float>(7 + 3 * button->tag), 6, 1.5));
    DrawBackground(pane);
    DrawInfoLine(pane, 27.5, "資料來源:台灣證券交易所");
    DrawInfoLine(pane, 28.5, "廠商編號: " + KOVA().settings.program.GetValue("VENDORNO"));
  }

 private:
  void DrawBackground(ToPict& pane) {  // decoded once, and told as missing once
    const int number = IsTelex() ? 768 : 1280;
    const bool first = !std::exchange(background_asked_, true);
    if (first) background_ = GetImageBitmap(number);
    pane.canvas.brush = {kPaper};
    pane.canvas.FillRect(pane.ClientRect());
    if (background_)
      pane.canvas.Draw(pane.ClientRect(), *background_);
    else if (first)
      DrawImage(pane.canvas, pane.ClientRect(), number);
  }

  static void DrawInfoLine(ToPict& pane, float top, const std::string& text) {
    pane.SetCanvasFontHeight(1);
    pane.canvas.font.color = ui::kBlack;
    pane.canvas.font.style = ui::kBold;
    pane.canvas.brush = {kPaper, ui::BrushStyle::Clear};
    pane.canvas.Text(pane.Grid.GetBoxRect(1, top, 16, 1), text);
  }

  std::vector<ToMyImage*> buttons_;
  std::optional<ui::Canvas> background_;
  bool background_asked_ = false;
};

bool IsShortcut(const std::string& line) { return line.find('=') != std::string::npos && line[0] != '='; }

}  // namespace

ToLO* TfrmFunc010000::CreateLO() { return ui::New<Tlo010000>(*this); }
std::unique_ptr<ToLEH> TfrmFunc010000::CreateLEH() { return std::make_unique<Tleh010000>(*this, *Layout); }

void TfrmFunc010000::AfterCreate() {
  InitStockFromList();
  list_ = ui::New<ui::ListBox>(Layout, "lbShortcuts");
  list_->SetBackColor(kPaper);
  list_->SetCursor(ui::Cursor::Hand);
  list_->OnLook = [this](int item, ui::CellLook& look) {
    if (item != list_->Value()) look.font.color = IsOffered(item) ? ui::kBlue : ui::kGray;
  };
  list_->OnMouseMove = [this](const ui::Mouse& mouse) {
    if (const int item = list_->ItemAt({mouse.x, mouse.y}); item >= 0) list_->SetValue(item);
  };
  list_->OnMouseUp = [this](const ui::Mouse& mouse) {
    if (mouse.button == ui::kLeftButton && list_->ItemAt({mouse.x, mouse.y}) >= 0) OnShortcutSelect();
  };
  LoadShortcuts();
  LayoutShortcutList();
}

void TfrmFunc010000::LoadShortcuts() {
  StringList lines;
  shortcuts_unreadable_ = TGxU::ReadLines(lines, GetFuncUserFileName()) == Files::Loaded::Unreadable;
  shortcuts_ = ToArray(lines);
  FillShortcutList();
}

void TfrmFunc010000::LayoutShortcutList() {
  constexpr int kLines = QuickCodeMap::kMostKeys + 1;
  if (!list_) return;
  const ui::Rect box = IsTelex() ? Layout->Grid.GetBoxRect(0, 2, 6.5, 18) : Layout->Grid.GetBoxRect(0.5, 4, 7, 18);
  const int line = std::max(1, (box.Height() - 2) / kLines);
  list_->SetBounds(box);
  list_->SetFont({"標楷體", std::max(1, std::min(line, box.Width() / 8 - 2)), ui::kBlue});
  list_->SetItemHeight(line);
  list_->BringToFront();
}

void TfrmFunc010000::FillShortcutList() {
  TArrayOfString items{"設定快速鍵..."};
  for (const std::string& line : shortcuts_)
    items.push_back(IsShortcut(line)
                        ? Format("%-4s%s", QuickCodeMap::CodeOf(line), GetFuncTitle(QuickCodeMap::ScreenOf(line)))
                        : line);
  list_->SetItems(std::move(items));
}

bool TfrmFunc010000::IsOffered(int item) {
  if (item < 1 || item > std::ssize(shortcuts_)) return true;
  const std::string& line = shortcuts_[static_cast<std::size_t>(item - 1)];
  return IsShortcut(line) && Child.HasMenuItem(QuickCodeMap::ScreenOf(line));
}

void TfrmFunc010000::OnShortcutSelect() {
  const int item = list_->Value();
  if (item == 0)
    EditShortcuts();
  else if (item > 0 && IsOffered(item))
    DoTypedCommand(QuickCodeMap::CodeOf(shortcuts_[static_cast<std::size_t>(item - 1)]));
}

void TfrmFunc010000::EditShortcuts() {
  TfrmDlgFuncMapEdit::Source source{.caption = "設定快速鍵", .default_codes = std::string(GetDefaultQuickCodes())};
  source.title = [this](int screen) { return GetFuncTitle(screen); };
  source.accept_menu = source.accept_items = [this](const std::string& menu) { return Child.HasMenuCaption(menu); };
  QuickCodeMap codes{Child.QuickCodes.Values, shortcuts_};
  TfrmDlgFuncMapEdit::TreePlace place{ParamFile.GetValue("SelectedMenu"), ParamFile.GetValue("TopMenu")};
  if (!TfrmDlgFuncMapEdit::Execute(&Child, source, codes, place)) return;

  ParamFile.SetString("SelectedMenu", place.selected);
  ParamFile.SetString("TopMenu", place.top);
  Child.QuickCodes.Values = codes.table;
  Child.QuickCodes.Dirty = true;
  if (!Child.QuickCodes.SaveToFile()) ToDlgUtil::ReportFailedSave(&Child, Child.QuickCodes.FileName);
  shortcuts_ = codes.keys;

  if (shortcuts_unreadable_ || !TGxU::SaveToFile(ToList(shortcuts_), GetFuncUserFileName()))
    ToDlgUtil::ReportFailedSave(&Child, GetFuncUserFileName());
  FillShortcutList();
  UpdateOtherWindows();
}

// Else the new codes would not work there, and an edit there would write the old ones back.
void TfrmFunc010000::UpdateOtherWindows() {
  for (ui::ChildForm* window : Child.Main().Children()) {
    auto* const other = dynamic_cast<TfrmBaseChild*>(window);
    if (!other || other == &Child) continue;
    LoadQuickCodes(other->QuickCodes);
    if (auto* const page = dynamic_cast<TfrmFunc010000*>(other->Screen())) page->LoadShortcuts();
  }
}
