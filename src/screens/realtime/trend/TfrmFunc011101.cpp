#include "screens/realtime/trend/TfrmFunc011101.h"

#include <bit>

#include "application/TolStkGrpMgr.h"
#include "dialogs/pickers/TfrmStkSelect.h"
#include "screens/base/Screen.h"
#include "screens/realtime/trend/Tleh011101.h"

namespace {

constexpr char kModeKey[] = "DISPLAYMODE011101";

bool SameLimits(const PriceLimits& a, const PriceLimits& b) {
  return std::bit_cast<std::uint32_t>(a.reference) == std::bit_cast<std::uint32_t>(b.reference) && a.up == b.up &&
         a.down == b.down;
}

}  // namespace

Tleh011101& TfrmFunc011101::Trend() const { return static_cast<Tleh011101&>(*Handler); }
Tlo011101& TfrmFunc011101::Panes() const { return static_cast<Tlo011101&>(*Layout); }
ToLO* TfrmFunc011101::CreateLO() { return ui::New<Tlo011101>(*this); }
std::unique_ptr<ToLEH> TfrmFunc011101::CreateLEH() { return std::make_unique<Tleh011101>(*this, Panes()); }

// ---- Modes and loading

void TfrmFunc011101::AfterCreate() {
  Trend().Data.mode = TrendMode::Of(ParamFile.GetInt(kModeKey)).Cycled(chart_, 0);
  Param.DisplayMode = Trend().Data.mode.Number();
  Panes().ArrangeFor(Mode());
}

void TfrmFunc011101::SaveExtraParams() { ParamFile.SetInt(kModeKey, Param.DisplayMode); }

void TfrmFunc011101::CycleDisplayMode(int step) { Show(Mode().Cycled(chart_, step / 10)); }

void TfrmFunc011101::ToggleTickList() {
  Mode().kind == TrendMode::kTickList ? CycleDisplayMode(0) : Show({TrendMode::kTickList, Mode().variant});
}

void TfrmFunc011101::Show(TrendMode mode) {
  Param.DisplayMode = mode.Number();
  Trend().TickPager.End();
  DoRecalc();
}

bool TfrmFunc011101::GetEnlarged() const { return Child.Record.RealTime.Enlarged; }

void TfrmFunc011101::SetEnlarged(bool enlarged) {
  if (Mode().kind != TrendMode::kStock) return;
  Child.Record.RealTime.Enlarged = enlarged;
  TrendData& data = Trend().Data;
  data.prices = StockPriceScale(data.quote.Limits(), data.minutes, enlarged);
  Panes().Refresh({TrendSection::PriceAxis, TrendSection::PriceChart});
}

void TfrmFunc011101::DoReload(Reload) {
  if (!Handler) return;
  TakeGroupOfChild();
  Trend().Data = LoadTrend({GetFuncStockId(), Mode(), Leh().Market().otc, GetEnlarged()}, Trend().TickPager);
  Panes().ArrangeFor(Mode());
  Leh().SetDisplayOption(Tleh0110::kNewest);
  Layout->InvalidatePanesExcept(TGxCIS::SetOf({static_cast<std::uint8_t>(GetInfoPane()->tag)}));
}

// The charts wait for the next minute, unless the prices that they are scaled by have only just come.
void TfrmFunc011101::ReloadQuote() {
  using enum TrendSection;
  TrendData& data = Trend().Data;
  const PriceLimits before = data.quote.Limits();
  LoadQuoteAndTrades(data, GetFuncStockId(), Trend().TickPager);
  if (!SameLimits(before, data.quote.Limits())) return DoReload();
  Panes().Refresh({Readout, Quote, Book, Trades, Description, Label});
}

// ---- The security

void TfrmFunc011101::SetStockId(const std::string& id) {
  TfrmFunc0110::SetStockId(id);
  if (MarketKind == SecuKind::Index) {
    chart_ = TrendMode::kIndex;
    if (const auto code = KOVA().GetCodeKind(id)) Param.Market = code->kind == 2 ? kMarketOtc : kMarketListed;
  } else if (MarketKind != SecuKind::Unknown) {
    const bool contract = MarketKind == SecuKind::Futures || MarketKind == SecuKind::Option;
    chart_ = contract ? TrendMode::kContract : TrendMode::kStock;
  }
  Child.ForgetCompanyData();
  if (Handler) Show(Mode().kind == TrendMode::kTickList ? Mode() : Mode().Cycled(chart_, 0));
}

bool TfrmFunc011101::CheckStock() {
  const std::string id = GetFuncStockId().empty() ? Child.StkID() : GetFuncStockId();
  Child.FollowStkID(id);
  return !KOVA().Groups().GetStkName(id).empty() && !KOVA().Groups().FindIndexNameRec(id);
}

bool TfrmFunc011101::SelectStock(std::string& text) {
  if (!TfrmStkSelect::Execute(&Child, "選擇股票", text)) return false;
  SetStockId(text);
  return true;
}

std::optional<ChartLink> TfrmFunc011101::GetChartLink() {
  if (!KOVA().IsInTradingSession()) return GetChartLinkC();
  return ChartLink{GetFuncStockId(), 0, TGxDTU::PackDateTime(KOVA().LastDataDate(), 0)};
}

std::optional<ChartLink> TfrmFunc011101::GetChartLinkC() {
  return ChartLink{GetFuncStockId(), 0, TGxDTU::PackDateTime(KOVA().TradingDate(), 0)};
}

std::vector<RankItem> TfrmFunc011101::CollectRecords() {
  return {{GetFuncStockId(), FormatRankItem(0, GetFuncStockId(), Trim(Param.StockName))}};
}

TGxCIS::Set TfrmFunc011101::GetExtraPopupTags() {
  return TGxCIS::SetOf({kPopupRealTime, kPopupFindStock, kPopupAddToGroup, kPopupPrint});
}

// ---- Keys

void TfrmFunc011101::DoKeyDown(int& key, unsigned shift) {
  if (key == ui::kF5)
    ToggleTickList();
  else if (key != ui::kDelete && !(Mode().kind == TrendMode::kTickList ? TickListKey(key) : ChartKey(key, shift)))
    return TfrmFunc0110::DoKeyDown(key, shift);
  key = ui::kNoKey;
}

void TfrmFunc011101::DoKeyPress(char32_t& character) {
  if (character != U'*') return TfrmFunc0110::DoKeyPress(character);
  character = 0;
  ToggleTickList();
}

bool TfrmFunc011101::ChartKey(int key, unsigned shift) {
  const bool arrow = key == ui::kUp || key == ui::kDown, page = key == ui::kPageUp || key == ui::kPageDown;
  if (key == ui::kEnter)
    CycleDisplayMode(10);
  else if (!arrow && !page)
    return false;
  else if (!(shift & ui::kCtrl))
    StepStockKey(key == ui::kUp || key == ui::kPageUp ? ui::kPageUp : ui::kPageDown);
  else if (arrow)
    SetEnlarged(!GetEnlarged());
  return true;
}

bool TfrmFunc011101::TickListKey(int key) {
  Pager& pager = Trend().TickPager;
  const int before = pager.Offset();
  // The pager counts from the newest trade, and a list that is paged back has not heard of the latest ones.
  const auto total = [&] {
    return Gateway::GetTickList(Trend().Data.quote.Ticks(), GetFuncStockId(), Pager::kNewest, 1).total;
  };
  switch (key) {
    case ui::kUp:
    case ui::kDown:
      SetStockId(StepStock(key == ui::kUp ? -1 : 1));
      return true;
    case ui::kPageUp:
      pager.PageUp(total());
      break;
    case ui::kPageDown:
      pager.PageDown();
      break;
    case ui::kHome:
      pager.Home(total());
      break;
    case ui::kEnd:
      pager.End();
      break;
    default:
      return false;
  }
  if (pager.Offset() != before) DoRecalc();
  return true;
}

// ---- The feed

TArrayOfString TfrmFunc011101::GetSubscribeList() {
  if (!Trend().TickPager.FollowsNewest()) return {};
  TArrayOfString keys = SecurityKeys(GetFuncStockId());
  if (Lo().PaneOf(PaneRole::IndexHeader))
    for (std::string& key : Leh().Market().Keys()) keys.push_back(std::move(key));
  if (const std::string& related = Trend().Data.related.id; !related.empty())  // its trades, when they are filled in
    for (const char* filled_in : {"@!,", "@4,"}) keys.push_back(filled_in + related);
  return keys;
}

void TfrmFunc011101::DoEvent(char letter, const TArrayOfString& fields) {
  if (fields.empty() || !Trend().TickPager.FollowsNewest()) return;
  const bool index = Mode().kind == TrendMode::kIndex;
  if (letter == 'J') return Mark("cursor", [this] { Leh().SetDisplayOption(Tleh0110::kNewest); });
  if (index && letter == 'Q' && IsEventOf(Leh().Market().index_id, letter, fields)) return MarkReload();
  const bool filled_in = letter == kReferenceEvent || letter == '4';
  if (filled_in && IsEventOf(Trend().Data.related.id, letter, fields)) return MarkReload();
  if (!IsEventOf(GetFuncStockId(), letter, fields)) return;
  if (letter == 'A' && (fields.size() < 2 || fields[1] != "0")) return;
  const bool quote_only = !index && std::string_view("AIQRU").find(letter) != std::string_view::npos;
  quote_only ? Mark("quote", [this] { ReloadQuote(); }) : MarkReload();
}

void TfrmFunc011101::DoTimer() {
  TfrmFunc0110::DoTimer();
  // An option is not known before the feed has named its product.
  const std::string id = Child.StkID().empty() ? GetFuncStockId() : Child.StkID();
  if (id != GetFuncStockId() || getMktTypeOfSecuID(id) != MarketKind) SetStockId(id);
}
