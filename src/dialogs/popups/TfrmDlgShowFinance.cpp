#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "dialogs/popups/FinanceSummary.h"
#include "dialogs/popups/close_on_touch.h"
#include "dialogs/popups/stock_popups.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "toolkit/Form.h"
#include "toolkit/StringGrid.h"

namespace {

enum class Part { Caption, Value, Unit };
constexpr struct {
  int list;
  Part part;
  float share;
  std::string_view colours;  // a letter for each row
} kColumns[] = {
    {0, Part::Caption, 5.5, "YYYYAAAAAYYG"}, {0, Part::Value, 4.5, "RRRRRRFYYLLS"},
    {1, Part::Caption, 6.5, "YYAAAYAAAAYG"}, {1, Part::Value, 4.5, "RRRRRYSSSSYS"},
    {1, Part::Unit, 1.2, "LLLLLLLLLLLL"},    {2, Part::Caption, 5.5, "YYYYAAAAYYYG"},
    {2, Part::Value, 3.6, "RRRRSSSSRRRS"},   {2, Part::Unit, 1.2, "LLLLLLLLLLLL"},
};

ui::Color ColourOf(char letter) {
  constexpr ui::Color colours[] = {ui::kYellow, ui::kAqua, ui::kGreen, ui::kRed, ui::kFuchsia, ui::kLime, ui::kSilver};
  return colours[std::string_view("YAGRFLS").find(letter)];
}

void Fill(ui::StringGrid& grid, const FinanceSummary& summary) {
  constexpr int kColumnCount = std::size(kColumns), kRowHeight = 30, kPixelsPerShare = 22;
  grid.SetSize(kColumnCount, FinanceSummary::kRows);
  grid.SetFixed(0, 0);
  grid.SetRowHeight(ui::Scaled(kRowHeight));
  std::vector<int> widths;
  int width = 0;
  for (int c = 0; c < kColumnCount; ++c) {
    const auto& column = kColumns[c];
    width += widths.emplace_back(ui::Scaled(ToInteger(column.share * kPixelsPerShare))) + 1;
    for (int r = 0; r < FinanceSummary::kRows; ++r) {
      const FinanceSummary::Row& row = summary.lists[column.list][r];
      grid.Set(c, r, column.part == Part::Caption ? row.caption : column.part == Part::Value ? row.text : row.unit);
    }
    if (column.part == Part::Unit) grid.Merge({c - 1, FinanceSummary::kDateRow}, 2, 1);
  }
  widths.back() = 0;
  grid.SetWidths(widths);
  grid.SetNaturalSize({width + 2, FinanceSummary::kRows * (ui::Scaled(kRowHeight) + 1) + 2});
  grid.SetBackColor(ui::kBlack);
  grid.OnLook = [&grid](ui::Cell cell, ui::CellLook& look) {
    const auto& column = kColumns[cell.column];
    const bool value = column.part == Part::Value;
    look.back = ui::kBlack;
    look.font = {
        value ? "ARIAL" : "細明體", ui::Scaled(20),
        value && grid.At(cell.column, cell.row).starts_with('-') ? ui::kAqua : ColourOf(column.colours[cell.row])};
    look.h_align = value ? 1 : column.part == Part::Unit ? 2 : 0;
  };
}

std::string ProductText(const std::string& id) {
  const std::string trading = KOVA().ConvertText(id), products = Trim(KOVA().GetTextById(code::kDescription, id));
  return trading.empty() ? products : trading + ":" + products;
}

}  // namespace

void TfrmDlgShowFinance::Execute(ui::Form* owner, const std::string& id, int period, PackedDateTime date,
                                 const TArrayOfString& field_definitions) {
  FinanceSummary summary;
  summary.SetFieldDefs(field_definitions);
  if (!id.empty()) summary.Load(id, period, date);

  ui::Form form(owner, "TfrmDlgShowFinance", "籌碼財報簡表　");
  form.SetBackColor(ui::kBlack);
  form.SetFont({"細明體", ui::Scaled(20), ui::kWhite});
  ui::StringGrid grid(&form, "g0");
  Fill(grid, summary);
  form.Build(
      {{ui::Label("lblStkID", Format(" %s %s", id, KOVA().Groups().GetStkName(id, StkName::Long))).Color(ui::kYellow),
        ui::Label("lblHeader", " 籌碼財報簡表"), ui::Space(), ui::Label("lblCP", summary.price_text).Color(ui::kAqua)},
       {grid},
       {ui::Label("lblProduct", id.empty() ? "" : ProductText(id))}});
  CloseOnTouch(form);
  form.ShowModal();
}
