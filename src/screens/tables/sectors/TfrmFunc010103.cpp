#include "screens/tables/sectors/TfrmFunc010103.h"

#include "application/TolStkGrpMgr.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/TGxSortTypeOP.h"
#include "screens/base/Screen.h"
#include "screens/tables/base/looks.h"
#include "screens/tables/sectors/sector_panes.h"
#include "screens/tables/sectors/sector_shares.h"

using namespace tables;

namespace {

constexpr int kComparisonScreen = 10103;
constexpr int kTurnover = code::kVolume, kTurnoverChange = code::kVolumeChangePercent;  // of an index
constexpr int kDate = 4, kTraded = 5;                                                   // slots

Column WithUnit(const char* caption, int slot, std::string unit) {
  return {.caption = caption, .width = 1, .slot = slot, .text = [=](const TrKovaFile& row) {
            const auto value = GetRecordValue(row, slot);
            return value ? TGxU::FormatByCode(kTwoDecimals, *value) + unit : "";
          }};
}

}  // namespace

TfrmFunc010103::TfrmFunc010103(TfrmBaseChild& child, int number)
    : TfrmFunc010100(child, number), sectors_(KOVA().GetIndexCodes()) {}

bool TfrmFunc010103::Compares() const { return FuncType == kComparisonScreen; }

TableDescription TfrmFunc010103::Describe(const TableArgs& args) {
  const int first = Compares() ? code::kChangePercent : kTurnover;
  return {
      .period = 0,
      .stocks = [this] { return sectors_; },
      .slots = {{first}, {kTurnoverChange}, {}, {}, {code::kDate}, {kTurnover}},
      .derive =
          [day = args.par.DateEnd](TrKovaFile& row) {
            row.Info.Name.set(KOVA().Groups().GetStkName(row.Info.Code.str(), StkName::Long));
            if (!IsOfDay(row.Values[kDate], day) || GetRecordValue(row, kTraded) == 0) ClearValues(row);
          },
      .finish =
          [first, par = args.par](TableResult& result) {
            TArrayOfSingle market =
                GetCodeValues({first, kTurnoverChange, kTurnover, code::kDate}, {}, Gateway::GetWeightIndexID(), par);
            if (!IsOfDay(market.back(), par.DateEnd) || market[2] == 0) market.assign(market.size(), kNoValue);
            for (const std::size_t slot : {0, 1})
              result.header.At<F32>(kMarketValuesAt + sizeof(F32) * slot) = market[slot];
            if (first == kTurnover) RankByTurnover(result.rows, market.front());
          },
      // For reports; the panes have columns of their own.
      .lead = {{"編號", 1, kRowNumberColumn}, {"類股名稱", 1, kNameColumn}, {"類股代碼", 1, kCodeColumn}},
      .columns = Compares() ? ColumnList{{"成交價增減幅度", 1, 0}, {"成交值增減幅度", 1, 1}}
                            : ColumnList{WithUnit("成交值", turnover_slots::kTurnover, "億元"),
                                         WithUnit("成交值增減幅度", turnover_slots::kChange, "%"),
                                         WithUnit("成交值佔比", turnover_slots::kShare, "%")},
  };
}

ToLO* TfrmFunc010103::CreateLO() {
  return (Compares() ? MakeComparisonLayout : MakeTurnoverLayout)(*this, static_cast<int>(sectors_.size()));
}

std::unique_ptr<ToLEH> TfrmFunc010103::CreateLEH() {
  return Compares() ? MakeComparisonHandler(*this) : MakeTurnoverHandler(*this);
}

TGxCIS::Set TfrmFunc010103::GetTablePanes() {
  return Compares() ? TGxCIS::SetOf({kComparisonList}) : TGxCIS::SetOf({kTurnoverList});
}

int TfrmFunc010103::GetDefaultSortKey() { return TGxSortTypeOP::kUnsorted; }

void TfrmFunc010103::DoKeyDown(int& key, unsigned shift) {
  ToPict& list = *GetMainTabular();
  int row = list.Tabular.GetItemIndex();
  switch (key) {
    case ui::kHome:
      row = 0;
      break;
    case ui::kEnd:
      row = -1;
      break;
    case ui::kLeft:
    case ui::kUp:
      --row;
      break;
    case ui::kRight:
    case ui::kDown:
      ++row;
      break;
    default:
      return TfrmFunc::DoKeyDown(key, shift);
  }
  key = ui::kNoKey;
  if (RecordCount() > 0) Handler->DoCellClick(list, Wrapped(row, RecordCount()));
}
