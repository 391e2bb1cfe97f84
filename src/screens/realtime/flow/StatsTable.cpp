#include "screens/realtime/flow/StatsTable.h"

#include "application/Gateway.h"
#include "chart/panes/ToPict.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/utility_compare.h"
#include "screens/realtime/base/TfrmFunc0110.h"
#include "screens/realtime/flow/flow_series.h"

using namespace flow;

namespace {

constexpr int kNone = -1;
// Inks that depend on a value.
constexpr ui::Color kOfIndex = 0x1000000, kBySign = 0x1000001, kAskBySign = 0x1000002;

struct Figure {
  int code = kNone, format = kWholeOrBlank;
  ui::Color ink = ui::kWhite;
};
struct Item {
  const char* caption;
  float width;
  Figure lines[2];
};
enum ItemName : std::size_t { kTimeItem, kIndexItem, kLotsItem = 3, kOrdersItem, kTradedItem = 8, kTradesItem };
constexpr Item kItems[] = {
    {"時 間", 3, {}},
    {"", 4, {{live::kIndexValue, kTwoOrBlank, kOfIndex}, {live::kIndexChange, kSignedTwoOrBlank, kBySign}}},
    {"成交值", 3.5, {{kTurnover, kTwoOrBlank, ui::kYellow}, {kTurnoverAdded, kSignedTwoOrBlank, ui::kRed}}},
    {"買賣張", 4, {{kBidLots, kWholeOrBlank, ui::kRed}, {kAskLots, kWholeOrBlank, ui::kAqua}}},
    {"買賣筆", 3.5, {{kBidOrders, kWholeOrBlank, ui::kRed}, {kAskOrders, kWholeOrBlank, ui::kAqua}}},
    {"平均", 2.5, {{kLotsPerBid, kTwoOrBlank, ui::kRed}, {kLotsPerAsk, kTwoOrBlank, ui::kAqua}}},
    {"增加張", 3.5, {{kBidLotsAdded, kSignedWhole, kBySign}, {kAskLotsAdded, kSignedWhole, kAskBySign}}},
    {"增加筆", 3.5, {{kBidOrdersAdded, kSignedWhole, kBySign}, {kAskOrdersAdded, kSignedWhole, kAskBySign}}},
    {"成交張", 4, {{kTradedLots}, {kTradedLotsAdded, kSignedWhole, kBySign}}},
    {"成交筆", 3.5, {{kTrades}, {kTradesAdded, kSignedWhole, kBySign}}},
    {"平均", 2.5, {{kLotsPerTrade, kTwoOrBlank}, {}}}};
constexpr float kGap = 0.5f, kFont = 0.95f;

ui::Color ColorOf(ui::Color ink, float value, float index_change) {
  if (ink == kAskBySign) return TGxU::PickBySign({ui::kFuchsia, ui::kAqua, ui::kLime}, value);
  return ink == kOfIndex ? TGxU::ColorOfChange(index_change) : ink == kBySign ? TGxU::ColorOfChange(value) : ink;
}

std::string TimeText(int time) { return Format("%6.6d", time); }

}  // namespace

StatsTable::Record StatsTable::Fetch(int number) const {
  static_assert(std::size(kItems) == Record::kItems);
  TArrayOfInteger codes{market_.Code(kRecordNumber), market_.Code(kRecordTime)};
  for (const Item& item : kItems)
    for (const Figure& figure : item.lines)
      if (figure.code != kNone) codes.push_back(market_.Code(figure.code));
  const TArrayOfSingle values = Gateway::PreGet_RealDataBatch("", number, codes);
  if (values.size() != codes.size()) return {};

  auto take = [value = values.begin()]() mutable {
    const float taken = *value++;
    return HasValue(taken) ? taken : 0;
  };
  Record record;
  record.number = RoundToInteger(take());
  record.time = RoundToInteger(take());
  for (std::size_t item = 0; item < Record::kItems; ++item)
    for (const std::size_t line : {0, 1})
      if (kItems[item].lines[line].code != kNone) record.lines[line][item] = take();
  return record;
}

void StatsTable::ReloadLatest() { latest_ = Fetch(kLatestRecord); }

void StatsTable::Reload() {
  ReloadLatest();
  const int before_latest = latest_.number;
  pager_.Fit(before_latest);
  page_.clear();
  for (int number = pager_.First(before_latest); number <= pager_.Last(before_latest); ++number)
    page_.push_back(Fetch(number));
}

bool StatsTable::KeyDown(int key) {
  if (key != ui::kPageUp && key != ui::kPageDown && key != ui::kHome && key != ui::kEnd) return false;
  ReloadLatest();
  if (key == ui::kPageUp) pager_.PageUp(latest_.number);
  if (key == ui::kPageDown) pager_.PageDown();
  if (key == ui::kHome) pager_.Home(latest_.number);
  if (key == ui::kEnd) pager_.End();
  Reload();
  return true;
}

// ---- On the screen

std::vector<PaneRow> StatsTable::Panes(float caption_height, int page_rows) {
  constexpr float kColumns = 44;
  constexpr ui::Color kLatestColor = 0x280000;
  const float lines = 2 * static_cast<float>(page_rows);
  return {{{0, 0, 40, caption_height, kColumns, 1}, PaneRole::Own, TQDBorder::Single, kBarColor},
          {{0, caption_height, 40, lines, kColumns, lines}},
          {{0, caption_height + lines, 40, 2, kColumns, 2}, PaneRole::Own, TQDBorder::Single, kLatestColor}};
}

Cells StatsTable::CaptionCells() const {
  Cells cells;
  for (float left = kGap; const Item& item : kItems) {
    cells.push_back({left, 0, item.width, item.caption, cells.size() % 2 ? ui::kLime : ui::kYellow});
    left += item.width + kGap;
  }
  cells[kTimeItem].align = Cell::kCentre;
  cells[kIndexItem].text = market_.index_name;
  cells[kIndexItem].font = IndexColor(market_);
  return cells;
}

void StatsTable::Lay(const Record& record, int top, Cells& cells) {
  float left = kGap;
  for (std::size_t i = 0; i < Record::kItems; left += kItems[i++].width + kGap)
    for (const std::size_t line : {0, 1}) {
      const Figure& figure = kItems[i].lines[line];
      const float value = record.lines[line][i];
      std::string text = i == kTimeItem && line == 0 && record.time != 0 ? TimeText(record.time)
                                                                         : TGxU::FormatByCode(figure.format, value);
      cells.push_back({left,
                       static_cast<float>(top + static_cast<int>(line)),
                       kItems[i].width,
                       std::move(text),
                       ColorOf(figure.ink, value, record.lines[1][kIndexItem]),
                       {},
                       Cell::kRight,
                       kFont});
    }
}

Cells StatsTable::PageCells() const {
  Cells cells;
  for (int row = 0; const Record& record : page_) Lay(record, 2 * row++, cells);
  return cells;
}

Cells StatsTable::LatestCells() const {
  Cells cells;
  Lay(latest_, 0, cells);
  return cells;
}

void StatsTable::DrawPage(ToPict& pane) const {
  DrawCells(pane, PageCells());
  pane.canvas.pen = {ui::kGray};
  for (int row = 1; row < pane.Grid.Rows() - 1; row += 2) {
    const ui::Rect line = pane.Grid.GetRowRect(row);
    pane.canvas.Line(line.left, line.bottom - 1, line.right, line.bottom - 1);
  }
}

// ---- The report

const TArrayOfString& StatsTable::ReportCaptions() {
  static const TArrayOfString captions{"時間",     "加權指數", "委買張數", "委賣張數",
                                       "委買筆數", "委賣筆數", "成交張數", "成交筆數"};
  return captions;
}

int StatsTable::RecordCount() const { return latest_.time == 0 ? 0 : latest_.number + 1; }

TArrayOfString StatsTable::ReportRow(int number) const {
  const Record record = Fetch(number);
  const auto& [upper, lower] = record.lines;
  TArrayOfString row{TimeText(record.time), TGxU::FormatByCode(kTwoOrBlank, upper[kIndexItem])};
  for (const float count : {upper[kLotsItem], lower[kLotsItem], upper[kOrdersItem], lower[kOrdersItem],
                            upper[kTradedItem], upper[kTradesItem]})
    row.push_back(TGxU::FloatToText(0, true, count));
  return row;
}
