#include "screens/chart/mode_files.h"

#include <cstddef>
#include <cstring>
#include <utility>

#include "application/ToKOVA.h"
#include "chart/renderers/draw_primitives.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/market/indicator_ids.h"
#include "foundation/text/Text.h"
#include "foundation/time/TGxPRD.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/ToCustIdxMgr.h"
#include "indicators/catalogue/ToParamMgr.h"
#include "indicators/catalogue/TolIdxInfo.h"

namespace {

std::string BuiltInName(const ModeFile& mode) {
  return mode.screen == kBrokerChartScreen   ? "MOD_BRK.DEF"
         : mode.screen == kDealerChartScreen ? "MOD_SBRK.DEF"
                                             : Format("MODDEF%2.2d.%6.6d", mode.arrangement, mode.screen);
}

Files::Loaded Read(const std::string& file, Bytes& bytes) {
  return file.empty() || Files::DeleteRetired(file) ? Files::Loaded::Missing : Files::Load(file, bytes);
}

Bytes BuiltInRecords(const ModeFile& mode) {
  const std::string file = TGxDirMgr::TempFilePath(BuiltInName(mode));
  Bytes bytes;
  if (KOVA().Params().GetLayoutParams(mode.arrangement, file)) Files::Load(file, bytes);
  Files::Delete(file);
  return bytes;
}

bool TakeRecord(TrDispInfo& record, const Bytes& bytes, int pane) {
  if (bytes.size() < (pane + 1) * sizeof record) return false;
  std::memcpy(&record, bytes.data() + pane * sizeof record, sizeof record);
  if (record.PeriodIndex < 0 || record.PeriodIndex >= Period::kCount) record.PeriodIndex = 0;
  ToParamMgr::Limit(record);
  return true;
}

void Repair(TrDispInfo& record) {
  if (record.IsCustom()) KOVA().Params().SyncCustomItems(record);
  if (record.IdxNumber == 703) record.MainChartType = GT_DUAL_BAR_SIGNED;
  for (int item = TrDispInfo::kBaseItems; item < record.Count(); ++item)
    if (TGxU::StyleOrderIndex(record.IdxChartTypes[item]) >= TGxU::StyleOrderIndex(GT_KLINE))
      record.IdxChartTypes[item] = GT_LINE;
}

// What each paint computes, so that a layout that was only looked at is not written again.
void ClearComputedFields(TrDispInfo& record) {
  constexpr std::size_t kFrom = offsetof(TrDispInfo, RangeHigh);
  record.NeedsCalculation = false;
  std::memset(reinterpret_cast<std::uint8_t*>(&record) + kFrom, 0, sizeof record - kFrom);
}

}  // namespace

ModeFile ModeFile::OfBrokerChart(int screen) {
  constexpr int kFivePanes = 9;
  ModeFile mode{screen, kFivePanes};
  mode.path = TGxDirMgr::ParamsFilePath(BuiltInName(mode));
  return mode;
}

std::string ModeFile::UserDefault() const {
  return TGxDirMgr::ParamsFilePath(screen == kBrokerChartScreen   ? Format("券商預設版面%2.2d.USR", arrangement)
                                   : screen == kDealerChartScreen ? Format("自營商預設版面%2.2d.USR", arrangement)
                                                                  : BuiltInName(*this));
}

PaneRecords ModeFile::Load() {
  Bytes bytes, built_in;
  const Files::Loaded loaded = Read(path, bytes);
  if (loaded == Files::Loaded::Unreadable) TGxDEBUG::LogExcept("LoadModeFile: fn=" + std::exchange(path, {}));
  ToParamMgr::CheckFile(path, bytes);
  const bool is_new = loaded != Files::Loaded::Yes;
  if (is_new) Read(UserDefault(), bytes);

  PaneRecords records{};
  for (int pane = 0; pane < kMostPanes; ++pane) {
    TrDispInfo& record = records[pane];
    const bool stored = TakeRecord(record, bytes, pane);
    if (pane >= TGxDRAW::GetModePaneCount(arrangement)) continue;
    if (!stored) {
      if (built_in.empty()) built_in = BuiltInRecords(*this);
      TakeRecord(record, built_in, pane);
    }
    if (is_new || !stored) record = KOVA().Params().GetParam(record.PeriodIndex, record.IdxNumber);
    Repair(record);
  }
  if (is_new) Save(records);
  return records;
}

int ModeFile::PaneWithoutIndicator(const PaneRecords& records, int arrangement) {
  for (int pane = 0; pane < TGxDRAW::GetModePaneCount(arrangement); ++pane)
    if (const int indicator = records[pane].IdxNumber;
        !KOVA().IdxInfos().Exists(indicator) && !KOVA().CustIdxs().Exists(indicator))
      return pane;
  return -1;
}

PaneRecords ModeFile::Essence(PaneRecords records) const {
  for (TrDispInfo& record : records) {
    ClearComputedFields(record);
    if (screen == kMultiChartScreen) continue;
    const TrDispInfo none{};
    record.ShortSecuId = none.ShortSecuId, record.ShortSecuName = none.ShortSecuName;
    record.SecuId = none.SecuId, record.SecuName = none.SecuName;
    record.ShortShownId = none.ShortShownId, record.ShownId = none.ShownId;
    record.BrokerId = none.BrokerId, record.BrokerName = none.BrokerName;
    record.IsStock = none.IsStock;
  }
  return records;
}

bool ModeFile::Save(PaneRecords records) const {
  if (path.empty()) return true;
  if (const int pane = PaneWithoutIndicator(records, arrangement); pane >= 0) {
    TGxDEBUG::LogExcept(Format("SAVE_BUFFER_INFO: pane %d shows an unknown indicator: fn=%s", pane, path));
    return false;
  }
  for (TrDispInfo& record : records) ClearComputedFields(record);
  const ByteView bytes = BytesOfAll(records);
  Bytes before;
  if (Read(path, before) != Files::Loaded::Unreadable &&
      (std::ranges::equal(before, bytes) || TGxlFileMgr::WriteFile(path, bytes)))
    return true;
  TGxDEBUG::LogExcept("ERROR1: SAVE_BUFFER_INFO: fn=" + path);
  return false;
}
