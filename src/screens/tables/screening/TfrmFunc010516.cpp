#include "screens/tables/screening/TfrmFunc010516.h"

#include <algorithm>

#include "application/TolStkGrpMgr.h"
#include "dialogs/TfrmDlgKova.h"
#include "dialogs/criteria/TfrmDlgSearchDisplayFieldSetup.h"
#include "foundation/time/TGxPRD.h"
#include "foundation/values/TGxSortTypeOP.h"
#include "screening/ToCriGrp.h"
#include "screens/base/Screen.h"
#include "screens/tables/base/table_rules.h"
#include "screens/tables/screening/screening_dialogs.h"

using namespace tables;

namespace {

constexpr int kBarSlot = TrKovaFile::kSlots - 1;  // of a row of the statistics

std::string FieldSetKey(int screen) { return Format("FLDAI%6.6d", screen); }
PackedDateTime BarOf(const TrKovaFile& row) { return AsDateTime(row.Values[kBarSlot]); }

std::string BarText(const TrKovaFile& row, int period) {
  constexpr int kMonthAndDay = 96;
  const PackedDateTime bar = BarOf(row);
  const int step = TGxPRD::MinutesPerStep(period);
  const std::string day =
      TGxUnionDate::FormatDate(TGxDTU::DateWordOf(bar), step ? kMonthAndDay : Gateway::GetDayDateFormat());
  return step ? day + ' ' + Gateway::IndexToTimeText(step, row.Info.Code.str(), 1, TGxDTU::TimeWordOf(bar)) : day;
}

}  // namespace

int OwnFieldsScreen::FieldSet() {
  return std::clamp(ParamFile.GetInt(FieldSetKey(FuncType)), 0, TfrmDlgSearchDisplayFieldSetup::kSets - 1);
}

void OwnFieldsScreen::TakeChoices() { ParamFile.SetInt(FieldSetKey(FuncType), choices_.field_set); }

TableDescription OwnFieldsScreen::OwnFieldsTable(float width) {
  return FieldsTable(OwnCriteriaGroup(FuncType).DispFields, FieldSet(), width);
}

// ---- Tracking

TableDescription TfrmFunc010516::Describe(const TableArgs&) {
  TableDescription table = OwnFieldsTable(32.5);
  table.title = "自選追蹤";
  table.heading = KOVA().Groups().GetGroupNameByID(FuncStkGroupID);
  return table;
}

void TfrmFunc010516::ResetGroupId() {
  FuncStkGroupID = ParamFile.GetString("FuncStkGroupID", TolStkGrpMgr::kAllStocks);
  if (KOVA().Groups().FindGroupIndex(FuncStkGroupID) < 0) FuncStkGroupID = TolStkGrpMgr::kAllStocks;
}

void TfrmFunc010516::BeforeReplace() { Child.Record.GroupID = Child.Record.SavedGroupID; }

std::unique_ptr<TfrmDlgKova> TfrmFunc010516::CreateSetupDialog() { return MakeTrackingDialog(*this, choices_); }

std::string TfrmFunc010516::GetFuncDataFileName(const TrFuncParam& par) {
  return ResultName(par, par.Period, "x", FieldSet());
}

// ---- Statistics

TableDescription TfrmFunc010517::Describe(const TableArgs& args) {
  TableDescription table = OwnFieldsTable(34);
  table.setup.stock = true;
  table.stocks = [] { return TArrayOfString(); };
  table.code = args.par.laStock;
  table.heading = KOVA().Groups().GetStkName(args.par.laStock, StkName::Long);
  table.date_text = Gateway::DateRangeText(args.par.DateStart, args.par.DateEnd) + KindOfBars();
  table.help = "<INS>設定,　<F2>換股票,　<F5>重新計算,　<ESC>離開,　　　　　　　　　　　　　　　　　　　　";
  table.lead = {{"編號", 2, kRowNumberColumn},
                {.caption = "日期",
                 .width = 4,
                 .slot = kCodeColumn,
                 .ink = Fixed(ui::kWhite),
                 .text = [period = args.par.Period](const TrKovaFile& row) { return BarText(row, period); }}};
  return table;
}

std::unique_ptr<TfrmDlgKova> TfrmFunc010517::CreateSetupDialog() { return MakeStatisticsDialog(*this, choices_); }

void TfrmFunc010517::DoKeyDown(int& key, unsigned shift) {
  if (key != ui::kF2) return TfrmFunc::DoKeyDown(key, shift);
  key = ui::kNoKey;
  ChangeStock();
}

std::optional<ChartLink> TfrmFunc010517::GetChartLink() {
  const TrKovaFile* const row = GetCurrentRecord();
  if (!row) return {};
  return ChartLink{Param.laStock, 0, TGxDTU::PackDateTime(TGxDTU::DateWordOf(BarOf(*row)), 0)};
}

std::string TfrmFunc010517::GetFuncDataFileName(const TrFuncParam& par) {
  return ResultName(par, par.Period, par.laStock, FieldSet());
}

ResultFile TfrmFunc010517::FuncDataFile_New_Stock(const TrCalcFilePar& par) {
  TArrayOfSingle bars = KOVA().GetSeriesRange(0, par.Period, par.laStock, par.DateStart, par.DateEnd).dates;
  std::erase_if(bars, [&](float bar) {
    return !HasValue(bar) || AsDateTime(bar) < par.DateStart || AsDateTime(bar) > par.DateEnd;
  });
  TarKovaFile rows(bars.size(), {KOVA().GetSecuInfo(par.laStock), {}});  // newest first, until the end
  for (std::size_t i = 0; i < rows.size(); ++i) ClearValues(rows[i]), rows[i].Values[kBarSlot] = bars[i];

  DisplayFields fields = Fields();
  for (int slot = kFieldSlots; const int code : kPriceTriple) fields.push_back(PlainDisplayField(slot++, code, 2));
  TrCalcParam request;
  FillCalcParam(0, par.Period, par.laStock, par.DateEnd, par.DateStart, -1, {}, nullptr, request);
  for (int done = 0; const DisplayField& field : fields) {
    if (!ShowProgress({}, field.caption, ++done * 100 / static_cast<int>(fields.size()))) return {};
    if (field.IsStockText()) continue;
    const TArrayOfSingle values = KOVA().CalcFormula(request, bars, field.formula, field.group_id);
    for (std::size_t i = 0; i < std::min(values.size(), rows.size()); ++i) rows[i].Values[field.number] = values[i];
  }
  std::ranges::reverse(rows);
  return MakeResult(InitFuncDataHeader(par), rows);
}

int TfrmFunc010517::GetDefaultSortKey() { return TGxSortTypeOP::kUnsorted; }

std::vector<RankItem> TfrmFunc010517::CollectRecords() {
  std::vector<RankItem> items;
  for (int i = 0; const TrKovaFile* const row = RecordAt(i); ++i)
    items.push_back({Param.laStock, FormatRankItem(i, BarText(*row, Param.Period), {})});
  return items;
}
