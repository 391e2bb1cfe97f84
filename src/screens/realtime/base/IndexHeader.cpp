#include "screens/realtime/base/IndexHeader.h"

#include "application/Gateway.h"
#include "foundation/text/utility_text.h"
#include "screens/base/cells/cell_text.h"

namespace {

using namespace live::of_market;

struct Caption {
  const char* text;
  float left, top, width;
};
constexpr Caption kCaptions[] = {
    {"昨收指數", 0, 1, 4},  {"成交總值", 0, 2, 4},  {"億", 8, 2, 1},        {"億", 12, 2, 1},
    {"委買張", 13.5, 0, 3}, {"委賣張", 13.5, 1, 3}, {"買賣差", 13.5, 2, 3}, {"買賣比", 13.5, 3, 3},
    {"委買筆", 21, 0, 3},   {"委賣筆", 21, 1, 3},   {"均買張", 28.5, 0, 3}, {"均賣張", 28.5, 1, 3},
    {"成交張", 35.5, 0, 3}, {"成交筆", 35.5, 1, 3}, {"成均張", 35.5, 2, 3}, {"買賣量比", 42, 0, 4},
    {"買賣值比", 42, 1, 4}, {"委買賣氣", 42, 2, 4}, {"漲跌家數", 42, 3, 4}, {"漲", 0, 3, 1},
    {"跌", 5, 3, 1},        {"平", 10, 3, 1}};
constexpr ui::Color kCaptionColor = 0x00CC00;

constexpr int kRatio = kThreeDecimals;

enum Ink { kWhite, kRed, kCyan, kGreen, kSign, kAroundOne, kLimitUp, kLimitDown };
struct Figure {
  int code;
  float left, top, width;
  int format;
  Ink ink;
  Cell::Align align = Cell::kRight;
};
constexpr Figure kFigures[] = {{live::kIndexChange, 8, 0, 3, kSignedTwoOrBlank, kSign},
                               {kTurnover, 4, 2, 4, kTwoOrBlank, kWhite},
                               {kBidLots, 16.5, 0, 3.5, kNoDecimals, kRed},
                               {kAskLots, 16.5, 1, 3.5, kNoDecimals, kCyan},
                               {kLotsBalance, 16.5, 2, 3.5, kNoDecimals, kSign},
                               {kLotsRatio, 16.5, 3, 3.5, kRatio, kAroundOne},
                               {kBidOrders, 24, 0, 3.5, kNoDecimals, kRed},
                               {kAskOrders, 24, 1, 3.5, kNoDecimals, kCyan},
                               {kOrdersBalance, 24, 2, 3.5, kNoDecimals, kSign},
                               {kOrdersRatio, 24, 3, 3.5, kRatio, kAroundOne},
                               {kLotsPerBid, 31.5, 0, 3, kRatio, kRed},
                               {kLotsPerAsk, 31.5, 1, 3, kRatio, kCyan},
                               {kLotsPerOrderBalance, 31.5, 2, 3, kRatio, kSign},
                               {kLotsPerOrderRatio, 31.5, 3, 3, kRatio, kAroundOne},
                               {kTradedLots, 38.5, 0, 3.4f, kNoDecimals, kRed},
                               {kTrades, 38.5, 1, 3.4f, kNoDecimals, kCyan},
                               {kLotsPerTrade, 38.5, 2, 3.4f, kRatio, kWhite},
                               {kRising, 1, 3, 2, kNoDecimals, kRed, Cell::kCentre},
                               {kAtLimitUp, 3, 3, 2, kNoDecimals, kLimitUp, Cell::kCentre},
                               {kFalling, 6, 3, 2, kNoDecimals, kCyan, Cell::kCentre},
                               {kAtLimitDown, 8, 3, 2, kNoDecimals, kLimitDown, Cell::kCentre},
                               {kUnchanged, 11, 3, 2, kNoDecimals, kGreen, Cell::kCentre}};

CellColors ColorsOf(Ink ink, float value) {
  switch (ink) {
    case kRed:
      return {ui::kRed};
    case kCyan:
      return {ui::kAqua};
    case kGreen:
      return {ui::kLime};
    case kSign:
      return {TGxU::ColorOfChange(value)};
    case kAroundOne:
      return {TGxU::ColorOfChange(value - 1)};
    case kLimitUp:
      return GetUpDownColors(0, TGxU::kAtLimitUp);
    case kLimitDown:
      return GetUpDownColors(0, TGxU::kAtLimitDown);
    case kWhite:
      break;
  }
  return {ui::kWhite};
}

}  // namespace

void IndexHeader::Refresh(const StockMarket& market) {
  if (market_->otc != market.otc) Clear();
  market_ = &market;
  TArrayOfInteger listed{live::kIndexValue, live::kIndexStep, kEstimatedTurnover}, asked;
  for (const Figure& figure : kFigures) listed.push_back(figure.code);
  for (const int code : listed) asked.push_back(market.Code(code));
  const TArrayOfSingle answer = Gateway::PreGet_RealDataBatch("", kLatestRecord, asked);
  if (answer.size() != asked.size()) return;
  for (std::size_t i = 0; i < answer.size(); ++i)
    if (HasValue(answer[i])) values_[listed[i]] = answer[i];
}

float IndexHeader::Value(int listed_code) const {
  const auto found = values_.find(listed_code);
  return found == values_.end() ? 0 : found->second;
}

Cells IndexHeader::Lay(int columns) const {
  Cells cells{{0, 0, 4, market_->index_name, kCaptionColor, {}, Cell::kLeft}};
  for (const Caption& c : kCaptions)
    if (static_cast<float>(columns) > c.left)
      cells.push_back({c.left, c.top, c.width, c.text, kCaptionColor, {}, Cell::kLeft});

  const float index = Value(live::kIndexValue), change = Value(live::kIndexChange), direction = Value(live::kIndexStep),
              estimate = Value(kEstimatedTurnover);
  cells.push_back({4, 0, 4, TGxU::FormatByCode(kTwoOrBlank, index), TGxU::ColorOfChange(change)});
  cells.push_back({4, 1, 4, TGxU::FormatByCode(kTwoOrBlank, index - change), ui::kLime});
  cells.push_back({9, 2, 3, "(" + (estimate > 0 ? TGxU::FormatByCode(kNoDecimals, estimate) : "") + ")", ui::kWhite});
  cells.push_back({11, 0, 1, direction > 0 ? "↑" : direction < 0 ? "↓" : "", TGxU::ColorOfChange(direction)});
  for (const Figure& f : kFigures) {
    const float value = Value(f.code);
    const CellColors colors = ColorsOf(f.ink, value);
    std::string text = TGxU::FormatByCode(f.format, value);
    if (f.format != kSignedTwoOrBlank) text = FormatFieldValue(f.code, std::move(text), value);
    cells.push_back({f.left, f.top, f.width, std::move(text), colors.font, colors.back, f.align});
  }
  return cells;
}
