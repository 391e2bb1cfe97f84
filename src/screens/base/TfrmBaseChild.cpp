// A child window's life, the switch between its screens, and what it relays to them.
#include "screens/base/TfrmBaseChild.h"

#include <algorithm>

#include "dialogs/ToDlgUtil.h"
#include "foundation/Guard.h"
#include "records/layouts/fund_records.h"
#include "screens/base/Screen.h"
#include "screens/base/Temporarily.h"
#include "screens/base/child/quick_codes.h"
#include "toolkit/MainForm.h"

TfrmBaseChild::TfrmBaseChild(ui::MainForm& main, int type, const TrChildForm* restore)
    : ChildForm(main, Format("frmChild%2.2d", type)), type_(type), history_(GetDefaultFuncType()) {
  SetBackColor(ui::kBlack);
  OnCloseQuery = [this] {
    CancelActiveCalc();
    return true;
  };
  Guard("TfrmBaseChild.Create: ERR_S=", [&](std::string& step) {
    step = "4";
    for (const TrBrokerInfo& broker : KOVA().Brokers()) SecondList.push_back(broker.Code);
    if (!SecondList.empty()) second_ = SecondList.front();
    step = "6";
    Record.LoadSwitches(KOVA().settings.user);
    if (restore) Record.TakeLayoutFields(*restore), way_ = Way::Restored;
    step = "8";
    Record.RealTime.Load(KOVA().settings.user, type);
    LoadQuickCodes(QuickCodes);
    LoadQuoteListFields();
  });
}

TfrmBaseChild::~TfrmBaseChild() {
  screen_ = nullptr;
  FreeOwned();  // screens may use their child until they are gone
}

void TfrmBaseChild::BeforeFree() { SaveSwitches(); }

void TfrmBaseChild::SaveSwitches() {
  Record.SaveSwitches(KOVA().settings.user);
  if (type_ == kHomeChild) Record.RealTime.Save(KOVA().settings.user);
}

void TfrmBaseChild::PostMain(const ui::Message& message) { ui::Post(Main().Id(), message); }
void TfrmBaseChild::SendMain(const ui::Message& message) { ui::Send(Main().Id(), message); }

// ---- The switch

int TfrmBaseChild::iActiveFuncType() const { return screen_ ? screen_->FuncType : -1; }
int TfrmBaseChild::GetDefaultFuncType() const { return type_ == kEditChild ? kEditStartScreen : kHomeScreen; }

bool TfrmBaseChild::CanSwitchScreen() const { return !screen_ || !screen_->Layout->ProgressShown(); }

void TfrmBaseChild::CancelActiveCalc() {
  if (screen_) screen_->Cancelled = true;
}

void TfrmBaseChild::LeaveScreen(int next) {
  screen_->BeforeReplace();
  if (const ui::Rect r = screen_->Layout->Bounds(); Record.FreeLayout)
    Record.LayoutBounds = {r.left, r.top, r.right, r.bottom};
  Guard(Format("TfrmBaseChild.PtySet_iActiveFuncType: OldAft=%d, NewAft=%d", screen_->FuncType, next),
        [&] { KeepChosenStock([&] { screen_->RestoreSelection(); }); });
}

void TfrmBaseChild::PtySet_iActiveFuncType(int number) {
  ComeBack();
  if (screen_ && screen_->FuncType == number) return screen_->DoSetup();
  if (screen_) LeaveScreen(number);
  if (type_ == kHomeChild) KOVA().ExRightsAdjustSwitch = false;  // the new screen writes its title at once
  TfrmFunc* const next = CREATE_FUNC_FORM(number);
  if (!next) return;
  history_.Record(iActiveFuncType(), number, screen_ && way_ != Way::Back && screen_->ComesBack());
  if (TfrmFunc* const old = std::exchange(screen_, next)) old->Retire();
  KOVA().settings.user.SetInt(Format("ACTIVE_FUNC_TYPE_%d", type_), number);
  next->RegisterWithChild();
  Main().ContentChanged();
  SetText(GetCaptionText());
  ui::Post(Id(), {kScreenShown, static_cast<std::intptr_t>(std::exchange(way_, Way::Opened)),
                  static_cast<std::intptr_t>(next->Id())});
}

void TfrmBaseChild::SetCaptionFromFunc(const ui::Message& shown) {
  if (!screen_ || static_cast<std::intptr_t>(screen_->Id()) != shown.l) return;  // it has been replaced already
  const Temporarily way(way_, static_cast<Way>(shown.w));
  screen_->Param.CalcDate = AsDateTime(KOVA().GetCachedSeries(0).front());
  screen_->DoRefresh();
}

std::string TfrmBaseChild::GetCaptionText() const {
  if (!screen_) return {};
  return type_ == kEditChild ? "編修資料-" + screen_->GetTitle() : screen_->GetTitle();
}

void TfrmBaseChild::GoBack() {
  if (!screen_) return;
  if (screen_->FuncType == GetDefaultFuncType()) {
    ui::Form& form = type_ == kEditChild ? static_cast<ui::Form&>(*this) : Main();
    return ui::Post(form.Id(), [&form] { form.Close(); });
  }
  if (IsChartScreen(screen_->FuncType) && ToDlgUtil::IsProgressMessageShown()) return;
  if (screen_->IsCalculating()) {
    TfrmFunc& asked = *screen_;
    if (ToDlgUtil::Confirm(this, "停止資料計算?")) asked.Cancelled = true;
    return;
  }
  if (screen_->Busy() || screen_->CancelSpecialMode()) return;
  while (history_.Previous() == screen_->FuncType) history_.DropPrevious();  // that would open its settings
  const Temporarily way(way_, Way::Back);
  Guard("TfrmBaseChild.GoBack: ", [&] { PtySet_iActiveFuncType(history_.Previous()); });
  history_.DropPrevious();
}

void TfrmBaseChild::SetActiveFuncMode(int mode) {
  ComeBack();
  Record.ModeNumber = mode;
  if (!screen_) return;
  screen_->Param.F1_GROUP_INDEX = mode;
  screen_->DoReload(TfrmFunc::Reload::Reset);
}

// ---- Relays

void TfrmBaseChild::Receive(const ui::Message& message) {
  if (message.number == kScreenShown)
    SetCaptionFromFunc(message);
  else if (screen_)
    ui::Send(screen_->Id(), message);
}

void TfrmBaseChild::RelayEvent(char letter, const TArrayOfString& fields) {
  if (screen_) screen_->DO_PKT(letter, fields);
}

TfrmFunc* TfrmBaseChild::ListeningScreen() const { return screen_ && !screen_->Busy() ? screen_ : nullptr; }

void TfrmBaseChild::KeyDown(int& key, unsigned shift) {
  if (TfrmFunc* const screen = ListeningScreen()) screen->DoKeyDown(key, shift);
  if (key == ui::kEscape) {
    key = ui::kNoKey;
    GoBack();
  }
}

void TfrmBaseChild::KeyPress(char32_t& character) {
  if (TfrmFunc* const screen = ListeningScreen())
    screen->DoKeyPress(character);
  else
    character = 0;
}

bool TfrmBaseChild::Wheel(int lines, unsigned shift) {
  if (TfrmFunc* const screen = ListeningScreen())
    lines < 0 ? screen->DoMouseWheelDown(shift) : screen->DoMouseWheelUp(shift);
  return true;
}

// ---- Size and place

void TfrmBaseChild::SetKLineWidth(int width) {
  Record.KLineWidth = std::max(2, width);
  KOVA().settings.user.SetInt("KLineWidth", Record.KLineWidth);
  KOVA().settings.user.SetInt("DisplayDayCount", Record.DisplayDayCount);
}

void TfrmBaseChild::Resize() {
  ChildForm::Resize();
  if (screen_ && Record.KLineWidth > 0) SetKLineWidth(Record.KLineWidth);
}

void TfrmBaseChild::SetMoveMode(bool free_layout) {
  if (std::exchange(Record.FreeLayout, free_layout) != free_layout && screen_) screen_->Layout->SetFill(!free_layout);
}

void TfrmBaseChild::AdjustPageRatio() {
  constexpr float kFullWidth = 1024, kFullHeight = 728;
  if (!screen_ || !Record.FreeLayout) return;
  ToLO& layout = *screen_->Layout;
  const ui::Rect now = layout.Bounds();
  float width = std::round(static_cast<float>(now.Width()) * 100 / kFullWidth);
  float height = std::round(static_cast<float>(now.Height()) * 100 / kFullHeight);
  if (ToDlgUtil::SetMainWindowSize(this, "頁面比例調整", width, height))
    layout.SetBounds(ui::Rect::Box(now.left, now.top, RoundToInteger(width * kFullWidth / 100),
                                   RoundToInteger(height * kFullHeight / 100)));
}

void TfrmBaseChild::StartDragByClient() {
  if (screen_ && Record.MovePage) DragWithMouse();
}

int TfrmBaseChild::GetPictureNumber() const { return KOVA().settings.IsTelexAccount() ? 773 : 5; }
