#include <algorithm>

#include "application/TolStkGrpMgr.h"
#include "dialogs/pickers/TfrmStkSelect.h"
#include "foundation/text/utility_text.h"
#include "screens/base/Screen.h"
#include "screens/tables/company/TfrmFunc0102.h"

namespace {

constexpr float kHelpCells = 33;

struct TLo0102 : ToLO {
  using ToLO::ToLO;
  ui::Size GetGridSize() const override { return {36, 24}; }
  TarDIMRC GetLayoutTable() const override {
    TarDIMRC table = static_cast<const TfrmFunc0102&>(Screen).OwnPanes();
    table.insert(table.begin(),
                 {{0, 0, 36, 1, 36, 1}, {0, 23, kHelpCells, 1, kHelpCells, 1}, {kHelpCells, 23, 3, 1, 3, 1}});
    table.push_back(kProgressPlace);
    return table;
  }
  void SetTableBorders() override { FrameAsTable(); }
};

}  // namespace

TfrmFunc0102::TfrmFunc0102(TfrmBaseChild& child, int number) : TfrmFunc(child, number) {
  LinkScreen = number;
  ScreenCycle = {10210, 10211, 10218, 10216, 10217, 10213, 10214, 10215, 10219, 10220};
}

ToLO* TfrmFunc0102::CreateLO() { return ui::New<TLo0102>(*this); }

// A fund has no company behind it, only its events.
void TfrmFunc0102::CheckFundScreen() {
  if (FuncType != kEventsScreen && KOVA().Groups().IsBenefitCert(Param.laStock))
    Child.PostMain({kOpenScreen, kHomeChild, kEventsScreen});
}

void TfrmFunc0102::DoRefresh() {
  Param.DateStart = Param.DateEnd = Param.CalcDate;
  Child.ShowStkTitle();
  DoReload();
}

void TfrmFunc0102::DoRecalc() {
  Child.ForgetCompanyData();
  DoReload();
}

void TfrmFunc0102::SetStockId(const std::string& id) {
  TfrmFunc::SetStockId(id);
  if (!Handler) return;
  Child.ShowStkTitle();
  DoReload();
  Handler->SetTableItem(ToLEH::kEveryTable, 0);
}

bool TfrmFunc0102::SelectStock(std::string& text) {
  if (!TfrmStkSelect::Execute(&Child, "選擇股票", text)) return false;
  SetStockId(text);
  CheckFundScreen();
  return true;
}

void TfrmFunc0102::DoKeyDown(int& key, unsigned shift) {
  if (key != ui::kPageUp && key != ui::kPageDown) return TfrmFunc::DoKeyDown(key, shift);
  StepStockKey(std::exchange(key, ui::kNoKey));
}

void TfrmFunc0102::DoMouseWheelDown(unsigned) { Layout->NextPagePanes(GetTablePanes()); }
void TfrmFunc0102::DoMouseWheelUp(unsigned) { Layout->PrevPagePanes(GetTablePanes()); }

std::vector<RankItem> TfrmFunc0102::CollectRecords() {
  return {{Param.laStock, FormatRankItem(0, Param.laStock, Trim(Param.StockName))}};
}

void Tleh0102::DrawPane0(ToPict& pane) { pane.Tabular.SetColumns({3, 11, 15, 7, 7}, 1, true, 0); }
void Tleh0102::DrawPane1(ToPict& pane) { pane.Tabular.SetColumns({kHelpCells}, 1, true, 0); }

std::string Tleh0102::GetTitleText(int cell) {
  constexpr int kCapitalFormat = 0x2105;
  const std::string& id = Screen.GetFuncStockId();
  switch (cell) {
    case 0:
      return id;
    case 1:
      return Trim(KOVA().Groups().GetStkName(id, StkName::Long));
    case 2:
      return Screen.GetTitle();
    case 3: {
      const TArrayOfSingle close = KOVA().GetValuesOfCodes({id});
      return Trim("市價: " + TGxU::FormatByCode(kTwoOrBlank, close.empty() ? kNoValue : close[0]));
    }
    case 4:
      return Format("股本:%s億", Trim(TGxU::FormatByCode(kCapitalFormat, Screen.Capital)));
    default:
      return {};
  }
}

ui::Color Tleh0102::GetTitleColor(int cell, const std::string& text) {
  return cell < 2 ? GetStockColor({}) : ToLEH::GetTitleColor(cell, text);
}
