#include "screens/tables/company/TfrmFunc010210.h"

#include "application/TolStkGrpMgr.h"
#include "foundation/text/utility_text.h"
#include "records/layouts/fund_records.h"
#include "screens/base/Screen.h"

namespace {

constexpr int kProductColumns = 60;
constexpr int kIndent = 4;  // pixels from the frame, as in the title

std::string RatioText(float percent) { return percent == 0 ? "N/A" : TGxU::FormatByCode(kTwoDecimals, percent); }

class Tleh010210 : public Tleh0102 {
 public:
  using Tleh0102::Tleh0102;

  void DrawPane3(ToPict& pane) override { pane.Tabular.SetColumns({5, 31}, 1, false, 2); }
  void CellTextPane3(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    const TrFUNDDATA* const fund = Fund();
    info.F_bHAlign = align::kLeft;
    if (cell.Column == 0) info.F_rRect.left += kIndent;
    info.F_iFontColor = cell.Column == 0 ? ui::kYellow : ui::kAqua;
    if (cell.Column == 0 && cell.Item == 0 && (fund || !Holders())) info.F_sText = "主要產品:";
    if (cell.Column == 0 || !fund) return;
    const std::string all = Trim(fund->Company.MainProducts.str()), first = CutColumns(all, kProductColumns);
    info.F_sText = cell.Item == 0 ? first : all.substr(first.size());
  }

  void DrawPane4(ToPict& pane) override { pane.Tabular.SetColumns(Widths(), 1, false, 1); }
  void CellTextPane4(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    Fill(cell,
         Holders() ? TArrayOfString{"主要股東", "法人代表", "身分", "持股率", "%"}
                   : TArrayOfString{"主要轉投資事業", "持股率", "%"},
         ui::kYellow, info);
  }

  void DrawPane5(ToPict& pane) override { pane.Tabular.SetColumns(Widths(), 1, false, pane.Grid.Rows()); }
  void CellTextPane5(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    Fill(cell, Entry(cell.Item), ui::kLime, info);
  }

  void DrawPane6(ToPict& pane) override {
    const TrFUNDDATA* const fund = Fund();
    const TrFundCompany none{}, &company = fund ? fund->Company : none;
    const auto day = [](TrDateW date) {
      return TGxUnionDate::IsValidDate(date) ? TGxUnionDate::FormatDate(date, 0) : "";
    };
    const struct {
      float row, left, label_width, width;
      const char* label;
      std::string value;
    } fields[] = {{0, 0, 5, 22, "公司地址:", company.Address.str()},
                  {0, 27, 3, 6, "電話:", company.Phone.str()},
                  {1, 0, 5, 5, "董 事 長:", company.Chairman.str()},
                  {1, 10, 5, 7, "總 經 理:", company.GeneralManager.str()},
                  {2, 0, 5, 5, "成立日期:", day(company.FoundedDate)},
                  {2, 10, 5, 5, Screen.Param.Market == kMarketOtc ? "上櫃日期:" : "上市日期:", day(company.ListedDate)},
                  {3, 0, 5, 24, "股務代理:", company.StockAgent.str()}};
    const auto draw = [&](float left, float row, float width, const std::string& text, ui::Color color) {
      pane.SetCanvasFontHeight(1);
      ui::Rect box = pane.Grid.GetBoxRect(left, row, width, 1);
      if (left == 0) box.left = pane.Grid.GetRect().left + kIndent;
      pane.Coord.DrawTextRect(SetTextRectInfo(box, text, color, pane.BackColor(), align::kLeft));
    };
    for (const auto& field : fields) {
      draw(field.left, field.row, field.label_width, field.label, ui::kYellow);
      draw(field.left + field.label_width, field.row, field.width, Trim(field.value), ui::kLime);
    }
  }

 private:
  bool Holders() const { return Screen.FuncType == kHoldersScreen; }
  TArrayOfSingle Widths() const { return Holders() ? TArrayOfSingle{10, 6, 9, 4, 1} : TArrayOfSingle{19, 4, 1}; }
  const TrFUNDDATA* Fund() {
    return KOVA().Groups().IsStock(Screen.GetFuncStockId()) ? Child.GetStkInfoSection() : nullptr;
  }

  TArrayOfString Entry(int i) {
    const TrFUNDDATA* const fund = Fund();
    if (!fund || i >= (Holders() ? fund->Holder.Count() : fund->Invest.Count())) return {};
    if (!Holders()) return {fund->Invest.BusinessName[i].str(), RatioText(fund->Invest.HoldingRatio[i])};
    const TrFundHolder& holders = fund->Holder;
    return {holders.HolderName[i].str(), holders.Representative[i].str(), holders.Title[i].str(),
            RatioText(holders.HoldingRatio[i])};
  }

  void Fill(const TrCellTextEvent& cell, const TArrayOfString& texts, ui::Color color, TrTextRectInfo& info) const {
    if (cell.Column >= std::ssize(texts)) return;
    const bool ratio = cell.Column == std::ssize(Widths()) - 2;
    info.F_sText = Trim(texts[cell.Column]);
    info.F_iFontColor = color;
    info.F_bHAlign = ratio ? align::kRight : align::kLeft;
    if (cell.Column == 0) info.F_rRect.left += kIndent;
  }
};

}  // namespace

TarDIMRC TfrmFunc010210::OwnPanes() const {
  return {{0, 1, 36, 2, 36, 2}, {0, 3, 36, 1, 36, 1}, {0, 4, 36, 15, 36, 15}, {0, 19, 36, 4, 36, 4}};
}

std::unique_ptr<ToLEH> TfrmFunc010210::CreateLEH() { return std::make_unique<Tleh010210>(*this, *Layout); }
