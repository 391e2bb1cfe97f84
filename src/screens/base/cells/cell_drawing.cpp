// The cells of a result's rows.
#include <algorithm>

#include "application/TolStkGrpMgr.h"
#include "chart/renderers/draw_primitives.h"
#include "chart/renderers/draw_text.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/utility_series.h"
#include "screens/base/Screen.h"

namespace {

constexpr ui::Color kDarkGrey = 0x3F3F3F;

// Futures, options and what is no stock have no buying and selling sides in the table.
bool HasSides(const TrKovaFile& record) {
  return record.Info.Market == kMarketListed || record.Info.Market == kMarketOtc;
}

void DrawPercentCell(ToPict& pane, float value, const ui::Rect& cell) {
  const int percent = RoundToInteger(value);
  ui::Rect box = TGxDRAW::InflateRectCopy(cell, -2, -1);
  pane.SetCanvasFontHeight(-2);
  pane.Coord.DrawTextRect(SetTextRectInfo(box, Format("%d", 100 - percent), ui::kAqua, kDarkGrey, align::kRight));
  box.right -= box.Width() / 2;
  pane.Coord.DrawTextRect(SetTextRectInfo(box, Format("%d", percent), ui::kRed, kDarkGrey, align::kLeft, 1, true));
}

void DrawBarCell(ToPict& pane, float value, const ui::Rect& cell) {
  ui::Rect box = TGxDRAW::InflateRectCopy(cell, -1, -1);
  pane.canvas.brush = {ui::kGreen};
  pane.canvas.FillRect(box);
  box.right = box.left + RoundToInteger(box.Width() * std::clamp(value, 0.0f, 100.0f) / 100.0);
  pane.canvas.brush = {ui::kRed};
  pane.canvas.FillRect(box);
}

// The newest trades of the day, three pixels apart.
void DrawMiniChart(ToPict& pane, const TrKovaFile& record, const ui::Rect& cell) {
  constexpr int kStep = 3;
  const ui::Rect box = TGxDRAW::InflateRectCopy(cell, -1, -1);
  const std::string id = IdOf(record);
  const TickKind kind = TickKindOf(getMktTypeOfSecuID(id));
  TArrayOfSingle prices;
  for (const TrTick& tick : Gateway::GetTickList(kind, id, -1, std::clamp(box.Width() / kStep, 10, 300)).ticks)
    if (const float price = tick.Price; HasValue(price) && price > 0)
      prices.push_back(price);
    else if (!prices.empty())
      prices.push_back(prices.back());
  if (prices.empty()) return;

  double low = std::ranges::min(prices), high = std::ranges::max(prices);
  if (low == high) low -= 1, high += 1;
  TGxU::AddRangeMargins(high, low, 0.08, 0.08);
  const auto y_of = [&](float price) {
    return box.bottom - 1 - RoundToInteger((price - low) * (box.Height() - 1) / (high - low));
  };
  ui::Canvas& canvas = pane.canvas;
  canvas.brush = {kDarkGrey};
  canvas.FillRect(box);
  canvas.SetPixel(box.left, y_of(prices[0]), ui::kLime);
  for (int i = 1, x = box.left; i < std::ssize(prices) && x + kStep < box.right; ++i, x += kStep) {
    const float before = prices[static_cast<std::size_t>(i - 1)], now = prices[static_cast<std::size_t>(i)];
    canvas.pen = {TGxU::ColorOfChange(now - before)};
    canvas.Line(x, y_of(before), x + kStep, y_of(now));
  }
  canvas.pen = {pane.BackColor()};
  canvas.brush = {pane.BackColor()};
}

std::string StockText(int field, const std::string& id) {
  if (field == code::kStockCode) return id;
  if (field == code::kLongName) return Trim(KOVA().Groups().GetStkName(id, StkName::Long));
  const auto industry = KOVA().Groups().GetStkIndustry(id);
  return industry ? industry->name : std::string();
}

}  // namespace

std::string ToLEH::GetCellText(int item, int column, const TrKovaFile& record, CellUse use) {
  const int kind = GetColumnField(column), field = FieldOf(kind);
  switch (kind) {
    case kRowNumberColumn:
      return std::to_string(item + 1);
    case kNameColumn:
      return TGxU::PadShortName(TGxU::StripSpaces(record.Info.Name.str()));
    case kCodeColumn:
      return record.Info.Code.str();
  }
  if (field == code::kMarginMarks) return KOVA().Groups().IsStock(record.Info.Code.str()) ? GetMarginMarks(record) : "";
  if (field >= code::kStockCode && field <= code::kIndustry) return StockText(field, record.Info.Code.str());
  const auto value = GetRecordValue(record, kind);
  if (!value) return {};
  const int triple = Screen.GetValueColumnCount();
  if (IsAtTheMarket(field, *value, GetRecordValue(record, triple + 1).value_or(0),
                    GetRecordValue(record, triple + 2).value_or(0)))
    return kAtTheMarket;
  const int flags = GetColumnFlags(column) | (use == CellUse::Report ? kNoDecimals : 0);  // a report shows its zeros
  return FormatFieldValue(field, TGxU::FormatByCode(flags, *value), *value);
}

void ToLEH::GetCellColors(const TrCellTextEvent& cell, const TrKovaFile& record, TrTextRectInfo& info, int triple) {
  const int kind = GetColumnField(cell.Column);
  const CellColors colors = kind == kNameColumn ? CellColors{GetStockColor(record.Info.Code.str())}
                            : kind < 0          ? CellColors{ui::kSilver}
                                                : ValueColors(FieldOf(kind), kind, record, triple);
  info.F_iFontColor = colors.font;
  info.F_iBackColor = colors.back.value_or(cell.Pane.BackColor());
}

ui::Color ToLEH::GetStockColor(const std::string& id, int status) {
  if (status >= 1 && status <= 7) return status == 1 ? ui::kRed : ui::kFuchsia;
  const std::string& code = id.empty() ? Screen.GetFuncStockId() : id;
  switch (getMktTypeOfSecuID(code)) {
    case SecuKind::Stock: {
      const int market = Gateway::GetMarketOfCode(code);
      return market == kMarketListed ? ui::kYellow : market == kMarketOtc ? ui::kLime : ui::kWhite;
    }
    case SecuKind::Futures:
      return ui::kAqua;
    case SecuKind::Option:
      return ui::kSilver;
    case SecuKind::Index:
    case SecuKind::Emerging:
      return kSkyBlue;
    default:
      return ui::kWhite;
  }
}

void ToLEH::FitCell(ToPict& pane, TrTextRectInfo& info) {
  if (!info.F_sText.empty() && info.F_sText != kOwnerDraw) pane.FitTextRect(2, info);
}

void ToLEH::FillRecordCell(const TrCellTextEvent& cell, TrTextRectInfo& info) {
  TrKovaFile* const record = GetRecord(Screen.RecordIndexOf(cell.Pane, cell.Item));
  if (!record || SkipCell(cell, *record, info)) return;
  DrawValueCell(cell, *record, info);
  if (FieldOf(GetColumnField(cell.Column)) != code::kMarginMarks) FitCell(cell.Pane, info);
}

void ToLEH::DrawValueCell(const TrCellTextEvent& cell, const TrKovaFile& record, TrTextRectInfo& info) {
  const int kind = GetColumnField(cell.Column), field = FieldOf(kind);
  if (field == code::kOutsidePercent || field == code::kOutsidePercentBar) {
    const auto value = GetRecordValue(record, kind);
    if (!value || !HasSides(record)) return;
    (field == code::kOutsidePercentBar ? DrawBarCell : DrawPercentCell)(cell.Pane, *value, info.F_rRect);
    info.F_sText = kOwnerDraw;
    return;
  }
  if (field == code::kMiniChart) {
    cell.Pane.ClearArea(info.F_rRect);
    DrawMiniChart(cell.Pane, record, info.F_rRect);
    info.F_sText = kOwnerDraw;
    return;
  }
  info.F_sText = GetCellText(cell.Item, cell.Column, record, CellUse::Screen);
  if (field == code::kMarginMarks) {
    const int columns = Columns(info.F_sText);
    info.F_bHAlign = align::kRight;
    info.F_iFontColor = columns < 4 ? kLightBlue : ui::kRed;
    FitCell(cell.Pane, info);
    if (columns >= 7) cell.Pane.SetCanvasFontHeight(0.725f);
  } else if (!info.F_sText.empty()) {
    GetCellColors(cell, record, info, Screen.GetValueColumnCount());
    info.F_bHAlign = static_cast<std::uint8_t>(GetCellAlignment(kind));
  }
}

bool ToLEH::DrawDisplayFieldCell(const TrCellTextEvent& cell, const TrKovaFile& record, TrTextRectInfo& info) {
  const DisplayField* const field = FindDisplayField(GetColumnField(cell.Column));
  if (!field || !field->IsStockText()) return false;
  info.F_sText = StockText(field->code, record.Info.Code.str());
  info.F_iFontColor = ui::kSilver;
  info.F_bHAlign = align::kCentre;
  FitCell(cell.Pane, info);
  return true;
}

void ToLEH::DrawTextLineCell(const TrCellTextEvent& cell, TrTextRectInfo& info) {
  if (cell.Column != 1 || cell.Item < 0 || cell.Item >= std::ssize(Screen.TextLines)) return;
  info.F_sText = Screen.TextLines[static_cast<std::size_t>(cell.Item)];
  info.F_iFontColor = ui::kYellow;
  info.F_bHAlign = align::kLeft;
  info.F_sFontName = "標楷體";
}
