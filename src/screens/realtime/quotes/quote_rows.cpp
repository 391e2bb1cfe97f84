#include "screens/realtime/quotes/quote_rows.h"

#include <algorithm>
#include <cstring>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "foundation/Guard.h"
#include "foundation/market/calc_codes.h"
#include "foundation/market/indicator_ids.h"
#include "foundation/text/utility_text.h"
#include "indicators/formulas/TGxSOC.h"

namespace quote_rows {
namespace {

using namespace live;

constexpr int kFixedFields[] = {kReference, kLimitUp, kLimitDown, kStatus};  // from kTripleSlot on

bool In(int code, int first, int last) { return code >= first && code <= last; }

int Argument(const TArrayOfString& token, std::size_t index, int otherwise) {
  if (index >= token.size()) return otherwise;
  const TArrayOfString number = TGxSOC::SplitTokenArgs(token[index]);  // the editor writes numbers as tokens
  return ParseInt(token[index].starts_with('[') && number.size() > 3 ? number[3] : token[index], otherwise);
}

std::string LiveItem(int code, const TArrayOfString& token) {
  if (code == kNoneAtAsk || code == kNoneAtBid || code == kRisingRun || code == kFallingRun)
    return Format("%d,%d", code, Argument(token, 3, 1));
  if (code == kLargeTrades) return Format("%d,%d,%d", code, Argument(token, 3, 3), Argument(token, 4, 50));
  return Format("%d,%d", code, kLatestRecord);
}

bool Same(const TrKovaFile& a, const TrKovaFile& b, int slot) {
  return std::memcmp(&a.Values[slot], &b.Values[slot], sizeof a.Values[slot]) == 0;
}

int SideOf(float status) { return ToInteger(status) & 15; }

}  // namespace

TrKovaFile NewRow(const std::string& id) {
  TrKovaFile row;
  row.Info = KOVA().GetSecuInfo(id);
  std::ranges::fill(row.Values, kNoValue);
  return row;
}

std::string DisplayName(const std::string& id) {
  const std::string name =
      In(Columns(id), 3, 6) ? TGxU::StripSpaces(KOVA().Groups().GetStkName(id, StkName::Long)) : "";
  return name.empty() ? id : name;
}

// The feed answers a field that stands alone. One that is part of a formula, or names another security, is calculated.
Filler::Filler(std::span<const DisplayField> fields) : codes_(kFields, -1) {
  for (const DisplayField& field : fields) {
    if (!In(field.number, 0, kFields - 1) || field.formula.empty()) continue;
    const TArrayOfString tokens = TGxSOC::SplitTokens(field.formula);
    const TArrayOfString token = tokens.size() == 1 ? TGxSOC::SplitTokenArgs(tokens[0]) : TArrayOfString{};
    int code = !token.empty() && (token.size() < 3 || token[2] == "X") ? field.code : -1;
    codes_[static_cast<std::size_t>(field.number)] = code;
    if (code == code::kMarginMarks || code == code::kMiniChart || In(code, code::kStockCode, code::kIndustry)) continue;
    if (!TGxU::NormalizeQuoteFieldId(code, false)) {
      formulas_.push_back(field);
      continue;
    }
    live_items_.push_back(LiveItem(code, token));
    live_slots_.push_back(field.number);
  }
  for (const int code : kFixedFields) {
    live_items_.push_back(LiveItem(code, {}));
    live_slots_.push_back(static_cast<int>(codes_.size()));
    codes_.push_back(code);
  }
}

void Filler::Fill(TrKovaFile& row) const {
  std::ranges::fill(row.Values, kNoValue);
  if (row.Info.Market == kMarketUnknown) return;
  const std::string id = IdOf(row);
  if (const auto live = Gateway::PreGet_RealDataBatch_Parameters(id, live_items_); live.size() == live_slots_.size())
    for (std::size_t i = 0; i < live.size(); ++i) row.Values[live_slots_[i]] = live[i];
  Calculate(row);
}

void Filler::Calculate(TrKovaFile& row) const {
  if (row.Info.Market == kMarketUnknown) return;
  const std::string id = IdOf(row);
  const PackedDateTime today = TGxDTU::PackDateTime(KOVA().TradingDate(), 0);
  for (const DisplayField& field : formulas_)
    Guard(Format("TfrmFunc011000.PostProcessRecords: iFieldNo=%d", field.number), [&] {
      const TArrayOfSingle value = Gateway::GetOneValueFromServer(
          {field.code}, {.id = id, .bar = today, .formula = field.formula, .group = field.group_id});
      if (!value.empty()) row.Values[field.number] = value[0];
    });
}

std::vector<int> ChangedColumns(const TrKovaFile& before, const TrKovaFile& now, const TArrayOfInteger& codes) {
  const bool new_status = !Same(before, now, kStatusSlot);
  bool all = new_status;
  for (int slot = kTripleSlot; slot < kStatusSlot; ++slot) all |= !Same(before, now, slot);
  std::vector<int> columns;
  if (new_status) columns.push_back(0);
  for (int slot = 0; slot < kFields; ++slot)
    if (all || !Same(before, now, slot) || codes[static_cast<std::size_t>(slot)] == code::kMiniChart)
      columns.push_back(slot + 1);
  return columns;
}

float StatusOf(const TrKovaFile& row) { return GetRecordValue(row, kStatusSlot).value_or(0); }

int NameStatus(float status) { return ToInteger(status) >> 12 & 15; }

std::optional<CellColors> OwnColors(int code, float status) {
  const auto deeper = [&](int second_level) { return In(code, second_level, second_level + 3); };
  const bool bid_lots = code == kBidVolume || deeper(kSecondBidVolume);
  const bool ask_lots = code == kAskVolume || deeper(kSecondAskVolume);
  const bool quoted = In(code, kBid, kLast) || code == kTickVolume || code == kChange || code == kChangePercent ||
                      deeper(kSecondBid) || deeper(kSecondAsk) || bid_lots || ask_lots;
  if (quoted && HasQuoteFlags(status)) return CellColors{ui::kYellow, ui::kBlack};
  if (code == code::kTurnover || code == kVolume || code == kNetBuyingPercent || code == kPreviousVolume)
    return CellColors{ui::kSilver};
  if (bid_lots) return CellColors{ui::kWhite};
  if (ask_lots) return CellColors{ui::kYellow};
  if (code == kTickVolume) return SideColors(SideOf(status));
  return {};
}

Cells TickerLine::Lay(int row) const {
  const auto top = static_cast<float>(row);
  const CellColors of_price = GetUpDownColors(0, TGxU::CompareState(price, reference, limit_up, limit_down));
  const CellColors of_volume = SideColors(HasValue(status) ? SideOf(status) : 0);
  return {{0.25f, top, 3, name, name_color, {}, Cell::kLeft},
          {3.25f, top, 2.5f, FullPriceText(2, false, price, false, 5), of_price.font, of_price.back},
          {6, top, 2.5f, TGxU::FormatByCode(kWholeOrBlank, volume), of_volume.font, of_volume.back}};
}

std::string CategoryCaption(std::string_view name) {
  std::string text = Trim(name);
  const auto plain = [](char c) { return In(c, '0', '9') || In(c, 'A', 'Z') || In(c, 'a', 'z'); };
  if (const auto close = text.find(')');
      text.starts_with('(') && close != std::string::npos && std::ranges::all_of(text.substr(1, close - 1), plain))
    text.erase(0, close + 1);
  return TGxU::StripSpaces(text);
}

}  // namespace quote_rows
