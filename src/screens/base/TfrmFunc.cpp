// A screen's life, messages, keys and commands.
#include "screens/base/TfrmFunc.h"

#include <algorithm>
#include <stdexcept>

#include "application/TolFuncInfo.h"
#include "application/TolStkGrpMgr.h"
#include "application/categories.h"
#include "application/warnings/TolWarnStk.h"
#include "dialogs/TfrmDlgKova.h"
#include "foundation/Guard.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/values/TGxSortTypeOP.h"
#include "records/layouts/list_records.h"
#include "screens/base/Screen.h"
#include "toolkit/MainForm.h"

std::string FormatDataDate(PackedDateTime date) {
  constexpr int kMonthAndDay = 96, kStepMinutes = 5;
  const TrDateW day = TGxDTU::DateWordOf(date);
  const TrTimeW time = TGxDTU::TimeWordOf(date);
  if (!TGxUnionDate::IsValidDate(day)) return {};
  if (time == 0) return TGxUnionDate::FormatDate(day, Gateway::GetDayDateFormat());
  return TGxUnionDate::FormatDate(day, kMonthAndDay) + " " +
         Gateway::IndexToTimeText(kStepMinutes, kWeightIndexId, 0, time);
}

// ---- Life

TfrmFunc::TfrmFunc(TfrmBaseChild& child, int number)
    : Component(&child, "frmFunc"), Child(child), FuncType(number), Time(Clock::Split(Clock::Now())) {}

TfrmFunc::~TfrmFunc() { FreeOwned(); }  // the panes go while the screen that they ask is still there

void TfrmFunc::Created() {
  const bool made = Guard("TfrmFunc.Create: ERR_S=", [&](std::string& step) {
    const auto mark = [&](int number) { step = Format("%d, FuncType=%d", number, FuncType); };
    mark(5);
    title_ = GetFuncTitle(FuncType);
    LoadParams();
    mark(6);
    Layout = CreateLO();
    if (Layout->GetLayoutCount() < 2) Param.DisplayMode = 0;
    column_map_ = InitColumnMap();
    FreshTables = GetTablePanes();
    auto handler = CreateLEH();
    Handler = handler.get();
    Layout->BindLEH(std::move(handler));
    Handler->Created();
    ColumnIds = Handler->GetColumnIds(Param.CalcMode);
    mark(7);
    Layout->SetParent(&Child);
    const auto& kept = Child.Record.LayoutBounds;
    if (!Child.Record.FreeLayout)
      Layout->SetFill(true);
    else
      Layout->SetBounds(kept.Empty() ? Child.Main().WorkArea()
                                     : ui::Rect{kept.left, kept.top, kept.right, kept.bottom});
    Layout->ArrangePanes();
    mark(8);
    tmrFunc_.OnTimer = [this] { Tick(); };
    tmrFunc_.SetEnabled(true);
    mark(9);
    Handler->SetCurrentColumn(-1);
    if (GetSortKey() != TGxSortTypeOP::kUnsorted) Handler->SetHotItem(SortColumn());
    AfterCreate();
  });
  if (!made) throw std::runtime_error(Format("screen %d could not be made", FuncType));
}

ToLO* TfrmFunc::CreateLO() { return ui::New<ToLO>(*this); }
std::unique_ptr<ToLEH> TfrmFunc::CreateLEH() { return std::make_unique<ToLEH>(*this, *Layout); }

void TfrmFunc::Retire() {
  Cancelled = retired_ = true;
  tmrFunc_.SetEnabled(false);
  Layout->SetVisible(false);
  Release();
}

// The child may show another screen by now, so only the view is kept: nothing is handed to the child.
void TfrmFunc::BeforeFree() {
  const std::string operation = Format("TfrmFunc.doOnDestroy: FuncType=%d", FuncType);
  retired_ = true;
  Guard(operation, [&] { DoBeforeDestroy(); });
  Guard(operation, [&] { FreeScreenData(); });
  Guard(operation, [&] {
    if (const int index = CurrentIndex(); index >= 0) SaveViewState(CFR_ItemIndex = index);
    KeepOwnRow(CFR_ItemIndex);
    ParamFile.SetInt(kOwnTable, ActiveTable);
  });
  ParamFile.SetInt("CFR_ItemIndex", CFR_ItemIndex);
  Guard(operation, [&] { SaveSettings(); });
  Child.ScreenSettings[FuncType] = ParamFile.Values;
}

void TfrmFunc::DoBeforeDestroy() {
  Cancelled = true;
  Child.ForgetCompanyData();
}

void TfrmFunc::DisplayOptionsChanged() { Layout->RefreshPanes(); }

void TfrmFunc::Tick() {
  if (!KOVA().clearing) Guard(Format("doOnFuncTimerTimer: FuncType=%d", FuncType), [&] { DoTimer(); });
}

void TfrmFunc::DoTimer() { Time = Clock::Split(Clock::Now()); }

// ---- Title, texts, the security

void TfrmFunc::SetTitle(const std::string& title) {
  title_ = Trim(title);
  if (Layout) Layout->RefreshPanes({0});
  if (Child.Screen() == this) Child.SetText(Child.GetCaptionText());
}

std::string TfrmFunc::GetFuncTitle(int screen) const {
  const int named = screen - kFirstCommand;  // three commands are called like the screen that they lead to
  const bool alias =
      named == kOwnCandlePatternScreen || named == kOwnPricePatternScreen || named == kRankedQuotesScreen;
  return KOVA().Screens().GetFuncName(alias ? named : screen);
}

void TfrmFunc::SetSubTitle(const std::string& text) {
  if (std::exchange(SubTitle, text) != text && Layout) Layout->RefreshPanes({0});
}

void TfrmFunc::SetTextLines(const TArrayOfString& lines) {
  if (lines == TextLines) return;
  TextLines = lines;
  DoReload();
}

void TfrmFunc::DrawHelpLine(ToPict& pane) {
  pane.SetCanvasFontHeight(1);
  pane.Coord.DrawTextRect(
      SetTextRectInfo(pane.Grid.GetRect(), GetScreenHelpLine(FuncType), ui::kSilver, pane.BackColor(), align::kLeft));
}

ToPict* TfrmFunc::GetInfoPane() { return Layout->GetPane(5); }

void TfrmFunc::SetStockId(const std::string& id) {
  if (id != Param.laStock) {
    Param.laStock = id;
    Param.StockName = KOVA().Groups().GetStkName(id);
  }
  MarketKind = getMktTypeOfSecuID(id);
  Param.Market = static_cast<std::uint8_t>(Gateway::GetMarketOfCode(id));
  Capital = KOVA().GetClosePrice(id);
  Child.FollowStkID(id);
}

const std::string& TfrmFunc::GetFuncStockId() const { return Param.laStock; }

void TfrmFunc::SetScreenBroker(const std::string& id) {
  Param.laBroker = id;
  Param.BrokerName = KOVA().GetBrokerName(id);
}

void TfrmFunc::InitStockFromList() {
  if (Child.StkID().empty()) Child.StockList = Func_GetActiveStockIdList();
}

int TfrmFunc::GetKLineWidth() {
  if (const int width = std::clamp(Child.Record.KLineWidth, 2, 70); width != Child.Record.KLineWidth)
    Child.SetKLineWidth(width);
  return Child.Record.KLineWidth;
}
void TfrmFunc::SetKLineWidth(int width) { Child.SetKLineWidth(width); }

// ---- Messages

void TfrmFunc::Receive(const ui::Message& message) {
  if (retired_) return;
  if (busy_ || opening_) return waiting_.push_back(message);
  switch (message.number) {
    case kGroupChosen:
    case kGroupEdited:
    case kGroupMembersChanged:
      if (FuncType == kWatchListScreen) DoRefreshMessage();
      break;
    case kReloadData:
    case kReloadDataNow:
    case kReloadAll:
      DoReloadMessage();
      break;
    case kRedraw:
      IsQuoteListScreen(FuncType) ? DoReloadMessage() : DisplayOptionsChanged();
      break;
    case kGroupRenamed:
      Layout->RefreshPanes({0});
      break;
    case kPatternChanged:
      DoRefreshMessage();
      break;
    case kNotesChanged:
      NotesChanged();
      break;
    case kOwnIndicatorChanged:
      OwnIndicatorChanged(static_cast<int>(message.w), message.l);
      break;
    case kWarningHits:
      ShowWarningHits(static_cast<int>(message.w));
      break;
  }
}

void TfrmFunc::PostRedraw() { Child.PostMain({kRedraw}); }

// ---- Warnings

void TfrmFunc::ShowWarningHits(int warning) {
  if (FuncType == kRankedQuotesScreen && Param.F1_GROUP_INDEX == kWarnedStocksMode &&
      warning >= ToWarnStkItem::kFirstOfUser)
    DoReload(Reload::Reset);
  if (!IsRealTimeScreen(FuncType) || !KOVA().Warnings || warning < 0) return;
  if (warning != ToWarnStkItem::kTicker) {
    if (ToPict* const pane = GetInfoPane()) pane->Repaint();
  } else if (const TArrayOfString hits = std::exchange(Child.Record.TickerHits, {});
             KOVA().settings.user.GetBool("MarqueeOn")) {
    ShowWarningText(hits);
  }
}

void TfrmFunc::ShowWarningText(const TArrayOfString& hits) {
  ToPict* const pane = GetInfoPane();
  for (const std::string& id : hits)
    if (pane && getMktTypeOfSecuID(id) != SecuKind::Unknown) Handler->DrawWarning(*pane, TolWarnStk::LineOf(id));
}

// ---- Keys

void TfrmFunc::DoKeyDown(int& key, unsigned) {
  const auto day = [](PackedDateTime date) { return TGxUnionDate::FormatDate(TGxDTU::DateWordOf(date), 0); };
  switch (key) {
    case ui::kEnter:
      Handler->DoEnterKey();
      break;
    case ui::kPageUp:
    case ui::kPageDown:
    case ui::kEnd:
    case ui::kHome:
    case ui::kUp:
    case ui::kDown:
      ScrollTables(key);
      break;
    case ui::kLeft:
    case ui::kRight:
      Handler->MoveColumn(key);
      break;
    case ui::kInsert:
      DoSetup(day(Param.DateStart), day(Param.DateEnd));
      break;
    case ui::kDelete:
      NextDisplayMode();
      break;
    case ui::kF5:
      DoRecalc();
      break;
    default:
      return;
  }
  key = ui::kNoKey;
}

void TfrmFunc::DoKeyPress(char32_t& character) {
  if (character == U'*') {
    auto here = std::ranges::find(ScreenCycle, FuncType);
    if (here != ScreenCycle.end())
      Child.PostMain({kOpenScreen, kHomeChild, ++here == ScreenCycle.end() ? ScreenCycle.front() : *here});
    character = 0;
  }
}

void TfrmFunc::DoMouseWheelDown(unsigned shift) {
  int key = ui::kPageDown;
  DoKeyDown(key, shift);
}
void TfrmFunc::DoMouseWheelUp(unsigned shift) {
  int key = ui::kPageUp;
  DoKeyDown(key, shift);
}

// ---- Commands

void TfrmFunc::DoToolClick(int tool) {
  if (tool == kEditNotesTool) Child.EditStkNotes(Param.laStock, Param.StockName);
}

void TfrmFunc::OpenScreen(int screen) {
  RestoreCurrentRecord();
  if (ConfirmOpen()) Child.PostMain({kOpenScreen, kHomeChild, screen});
}

void TfrmFunc::DoTypedCommand(const std::string& text) { RunQuickCode(Trim(text), 1); }

void TfrmFunc::RunQuickCode(const std::string& text, int repetitions) {
  if (text.empty()) return;
  if (const TrNdxIdLst* const category = FindCategory(text)) {
    Child.PendingCategory = category->TypeName.str();
    return FuncType == kCategoryQuotesScreen ? DoReload(Reload::Reset) : OpenScreen(kCategoryQuotesScreen);
  }
  const int target = ParseInt(Child.QuickCodes.GetValue(text), -1), command = target - kFirstCommand;
  if (command == 77 || command == 91 || command == 95) {  // these stand for categories
    if (repetitions > 0) RunQuickCode(Format("%2.2d", command), repetitions - 1);
  } else if (target >= 0 && target != FuncType && Child.HasMenuItem(target)) {
    command < 0 ? OpenScreen(target) : Child.RunMenuCommand(target);
  }
}

std::optional<ChartLink> TfrmFunc::GetChartLink() {
  return ChartLink{Param.laStock, Param.Period, TGxDTU::PackDateTime(KOVA().LastDataDate(), 0)};
}

std::string TfrmFunc::GetLastStockId() { return Child.StkID(); }

TGxCIS::Set TfrmFunc::GetPopupTags() {
  TGxCIS::Set tags = GetExtraPopupTags();
  const auto add = [&](std::initializer_list<PopupTag> more) {
    for (const PopupTag each : more) TGxCIS::Include(tags, static_cast<std::uint8_t>(each));
  };
  add({kPopupBack, kPopupSetup, kPopupStockChart, kPopupFindStock, kPopupGroupSetup, kPopupPrint, kPopupMainMenu,
       kPopupWindowLayout, kPopupWindowControl, kPopupHelp, kPopupExit});
  if (KOVA().Groups().IsStock(Param.laStock)) add({kPopupCompany, kPopupBrokerDetail, kPopupFinance});
  if (HasFuncDataFile()) {
    add({kPopupAddToGroup, kPopupExportStocks, kPopupReport, kPopupRecalc});
    if (Layout->GetLayoutCount() > 1) add({kPopupDisplayMode});
  }
  const TGxCIS::Set disabled = GetDisabledPopupTags();
  for (std::size_t i = 0; i < tags.size(); ++i) tags[i] &= static_cast<std::uint8_t>(~disabled[i]);
  if (IsCalculating()) add({kPopupStopCalc});
  return tags;
}

TGxCIS::Set TfrmFunc::GetDisabledPopupTags() {
  return CreateSetupDialog() ? TGxCIS::Set{} : TGxCIS::SetOf({kPopupSetup});
}
