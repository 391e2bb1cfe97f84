#include "screens/tables/base/TfrmFunc010400.h"

#include <algorithm>
#include <future>

#include "application/TolStkGrpMgr.h"
#include "dialogs/pickers/TfrmStkSelect.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/market/calc_codes.h"
#include "foundation/threads/Loop.h"
#include "foundation/values/TGxCRC.h"
#include "records/service/operations.h"
#include "screens/base/Screen.h"
#include "screens/base/Temporarily.h"
#include "screens/tables/base/TfrmDlg010400.h"

using namespace tables;

// ---- The description

void TfrmFunc010400::Redescribe() { description_ = Describe({FuncType, Param, KOVA().settings.IsTelexAccount()}); }

const Column* TfrmFunc010400::ColumnAt(int column) const {
  const auto index = static_cast<std::size_t>(column), fixed = description_.lead.size();
  if (index < fixed) return &description_.lead[index];
  return index - fixed < description_.columns.size() ? &description_.columns[index - fixed] : nullptr;
}

TArrayOfInteger TfrmFunc010400::InitColumnMap() {
  Redescribe();
  TArrayOfInteger map;
  for (int i = 0; const Column* const column = ColumnAt(i); ++i) map.push_back(column->slot);
  return map;
}

int TfrmFunc010400::GetValueColumnCount() {
  const auto reference = std::ranges::find(description_.slots, kPriceTriple[0], &Slot::code);
  return reference == description_.slots.end() ? TfrmFunc::GetValueColumnCount()
                                               : static_cast<int>(reference - description_.slots.begin());
}

// ---- Life and settings

ToLO* TfrmFunc010400::CreateLO() { return ui::New<TLo010400>(*this); }
std::unique_ptr<ToLEH> TfrmFunc010400::CreateLEH() { return std::make_unique<Tleh010400>(*this, *Layout); }

void TfrmFunc010400::InitDefaultParams() {
  Param.Period = description_.period.value_or(Param.Period);
  if (!description_.title.empty()) SetTitle(description_.title);
}

void TfrmFunc010400::DoRefresh() { Child.WayToScreen() == TfrmBaseChild::Way::Back ? DoReload() : DoSetup(); }

std::unique_ptr<TfrmDlgKova> TfrmFunc010400::CreateSetupDialog() {
  if (description_.setup.dates == Dates::None || description_.setup.dates == Dates::LastDataDay) return nullptr;
  return std::make_unique<TfrmDlg010400>(Child, description_.setup);
}

void TfrmFunc010400::DoSetup(const std::string& start, const std::string& end) {
  const Temporarily asked(asked_anew_, true);
  TfrmFunc::DoSetup(start, end);
}

void TfrmFunc010400::OnRecordSelected(TrFuncParam& confirmed) {
  if (!description_.setup.stock || confirmed.laStock == Param.laStock) return;
  TfrmFunc::SetStockId(confirmed.laStock);
  confirmed.Market = Param.Market;
}

void TfrmFunc010400::SetStockId(const std::string& id) {
  const bool another = id != Param.laStock;
  TfrmFunc::SetStockId(id);
  if (!Handler || !another || !description_.setup.stock) return;
  Cancelled = false;
  DoReload(Reload::Reset);
}

void TfrmFunc010400::ChangeStock() {
  std::string id;
  if (!TfrmStkSelect::Execute(&Child, "", id)) return;
  SetStockId(id);
  Child.SetStkID(id);
}

std::optional<ChartLink> TfrmFunc010400::GetChartLink() {
  const TrKovaFile* const row = GetCurrentRecord();
  const std::string id = row ? Trim(row->Info.Code.str()) : std::string();
  if (id.empty()) return {};
  return ChartLink{id, Param.Period, Param.DateEnd};
}

TGxCIS::Set TfrmFunc010400::GetTablePanes() {
  return description_.frame == Frame::Facing ? TGxCIS::SetOf({4, 6}) : TGxCIS::SetOf({4});
}

void TfrmFunc010400::SetActiveTable(int position) {
  ActiveTable = description_.frame == Frame::Facing ? position : 0;
  if (auto* const layout = dynamic_cast<TLo010400*>(Layout)) layout->ShowMarkers();
}

// ---- The cached result

std::string TfrmFunc010400::GetFuncDataFileName(const TrFuncParam& given) {
  TrFuncParam par = given;
  if (!description_.setup.stock) par.laStock.clear();  // else each row that is chosen would rename the result
  return GetCriteriaDataFileName(par, Gateway::GetWeightIndexID());
}

namespace {
// It takes a look at every history file: on a large market too long for the window to stand still.
std::uint64_t AwaitMarketStamp(TfrmFunc& screen) {
  constexpr int kUnnoticed = 20;  // milliseconds
  IFiles* const service = KOVA().Service();
  if (!service) return 0;
  auto stamp = std::async(std::launch::async, [service] { return razo::MarketStamp(*service).value_or(0); });
  std::optional<TfrmFunc::LongWork> work;
  const std::int64_t began = Clock::Ticks();
  while (stamp.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready) {
    if (Clock::Ticks() - began < kUnnoticed) continue;
    if (!work) work.emplace(screen);
    Loop::Pump();
  }
  return stamp.get();
}
}  // namespace

void TfrmFunc010400::DoFuncDataFile_Open() {
  Result = nullptr;
  // The downloader adds days and corrects old ones while the program runs.
  history_stamp_ = AwaitMarketStamp(*this);
  KOVA().FollowStoredData(history_stamp_);
  KOVA().ClearCachedSeries(0, 0);                                  // the day's first trade adds a bar
  Param.CalcDate = AsDateTime(KOVA().GetCachedSeries(0).front());  // the screen may have stayed open overnight
  if (description_.setup.dates == Dates::LastDataDay) Param.DateStart = Param.DateEnd = Param.CalcDate;
  Redescribe();
  TfrmFunc::DoFuncDataFile_Open();
}

ResultFile TfrmFunc010400::OpenFuncDataFile() {
  ResultFile file = OpenOrCompute();
  Redescribe();
  // Criteria that were edited on the way hold for a part of it. A reload follows, but not of each of several searches.
  if (file && HeaderOf(file)->Stamp != Stamp()) TGxlFileMgr::MarkTemp(F_sDataFileName);
  return file;
}

TrDateW TfrmFunc010400::NewestDay() {
  return TGxDTU::DateWordOf(GetCalcOptions() != TGxCIS::Set{} ? Param.CalcDate : Param.DateEnd);
}

// What was computed from a day that was still being traded does not pass for that day's close, nor what was computed
// in a running week or month for that of one that has ended.
std::uint32_t TfrmFunc010400::Stamp() {
  const TrDateW newest = NewestDay();
  const bool running = TGxDTU::DateWordOf(Param.DateEnd) == TGxDTU::DateWordOf(Param.CalcDate);
  std::string text =
      Format("%s|%s|%d|%d|%d|%d|%d|", description_.stamp, std::to_string(history_stamp_), newest,
             std::min(newest, KOVA().LastDataDate()), running, KOVA().settings.IsTelexAccount(), UsesAdjustedPrices());
  for (const Slot& slot : description_.slots)
    text += Format("%d,%d,%d,", slot.code, slot.parameter, slot.last_day ? 1 : 0);
  if (!description_.stocks) text += Join(TfrmFunc::Func_GetActiveStockIdList(), ",");
  return TGxCRC::Fingerprint(text);
}

bool TfrmFunc010400::CheckResultFile(const ResultFile& cached) {
  if (asked_anew_ && !Cancelled && NewestDay() > KOVA().LastDataDate()) return false;  // the market has moved on
  return HeaderOf(cached) && HeaderOf(cached)->Stamp == Stamp();
}

void TfrmFunc010400::FillFuncDataHeader(TrResultHeader& header, const TrCalcFilePar& par) {
  constexpr std::size_t kHighDays = 44, kLowDays = 52;
  header.Stamp = Stamp();
  if (description_.setup.day_counts.empty()) return;
  header.At<I32>(kHighDays) = par.MAC_HP;
  header.At<I32>(kLowDays) = par.MAC_LP;
}

// ---- Computing it

TArrayOfString TfrmFunc010400::Func_GetActiveStockIdList() {
  return description_.stocks ? description_.stocks() : TfrmFunc::Func_GetActiveStockIdList();
}

bool TfrmFunc010400::UsesAdjustedPrices() { return description_.formulas && KOVA().AdjustsFormulas(Param.Period); }

void TfrmFunc010400::AdjustRecord(TrCalcFilePar& par) {
  std::ranges::replace(par.ColumnIds, code::kMarginMarks, -1);  // the row itself has them
  if (description_.adjust) description_.adjust(par);
}

TGxCIS::Set TfrmFunc010400::GetCalcOptions() {
  TGxCIS::Set slots{};
  for (std::uint8_t slot = 0; slot < description_.slots.size(); ++slot)
    if (description_.slots[slot].last_day) TGxCIS::Include(slots, slot);
  return slots;
}

TArrayOfString TfrmFunc010400::GetHeaderTexts(const TrFuncParam&) {
  TArrayOfString texts;
  for (const Slot& slot : description_.slots) texts.push_back(slot.parameter ? std::to_string(slot.parameter) : "");
  return texts;
}

void TfrmFunc010400::PostProcessRecords(std::span<TrKovaFile> rows, const TrCalcFilePar&) {
  if (description_.derive) std::ranges::for_each(rows, std::ref(description_.derive));
}

bool TfrmFunc010400::DoWriteFuncData(const TrCalcFilePar&, ResultFile& file) {
  if (!HeaderOf(file)) return false;
  TableResult result{*HeaderOf(file), RowsOf(file)};
  for (TrKovaFile& row : result.rows)
    for (const int slot : description_.zero_slots) row.Values[slot] = GetRecordValue(row, slot).value_or(0);
  for (const int slot : description_.needed_slots)
    std::erase_if(result.rows, [&](const TrKovaFile& row) { return !HasValue(row.Values[slot]); });
  if (description_.finish) description_.finish(result);
  file = MakeResult(result.header, result.rows);
  return file != nullptr;
}
