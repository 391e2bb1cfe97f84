// The name of a screen's result, and opening it.
#include <algorithm>

#include "foundation/Guard.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "screens/base/Screen.h"

std::string TfrmFunc::GetDataFolder() { return KOVA().GetFuncDataPath(FuncType, FuncStkGroupID); }

std::string TfrmFunc::GetFuncDataFileName(const TrFuncParam& par) {
  return Files::Combine(GetDataFolder(), Format("%4.4X-%4.4X-%4.4X-M%d-S%s-B%s-C%s", par.Period, par.DateStart,
                                                par.DateEnd, par.CalcMode, ResultNamePart(par.laStock),
                                                ResultNamePart(par.laBroker), ResultNamePart(par.laSelfBrk)));
}

std::string TfrmFunc::GetCriteriaDataFileName(const TrFuncParam& par, const std::string& fallback_stock) {
  const TArrayOfInteger families = GetDataFamilies();
  if (families.empty()) return {};
  const auto part = [](const std::string& text) { return Trim(text).empty() ? "X" : ResultNamePart(text); };
  const std::string& stock = par.laStock.empty() ? fallback_stock : par.laStock;
  const int period = std::max(0, par.Period);
  const TrDateW end = TGxDTU::DateWordOf(par.DateEnd);
  const std::string folder =
      Format("%d_%d_%d_%d_%d_%d_%d_%d_%s_%s_%s", par.CalcMode, period, par.MAC_HP, par.MAC_LP, par.MAC1, par.MAC2,
             par.UDPER1, par.UDPER2, part(stock), part(par.laBroker), part(par.laSelfBrk));
  std::string name = Format("%4.4X_%4.4X", TGxDTU::DateWordOf(par.DateStart), end);
  for (const int family : families) {
    const TArrayOfSingle newest = KOVA().GetSeriesRange(family, period, stock, 0, 0).dates;
    const bool known = !newest.empty() && HasValue(newest[0]);
    name += Format("_%4.4X", known ? std::min(TGxDTU::DateWordOf(AsDateTime(newest[0])), end) : 0);
  }
  return Files::Combine(Files::Combine(GetDataFolder(), folder), name);
}

ResultFile TfrmFunc::OpenFuncDataFile() {
  Bytes content;
  if (!TGxlFileMgr::FileExists(F_sDataFileName) || Files::Load(F_sDataFileName, content) != Files::Loaded::Yes)
    return {};
  if (content.size() < sizeof(TrResultHeader) || (content.size() - sizeof(TrResultHeader)) % sizeof(TrKovaFile) != 0)
    return {};  // a cut table is computed again, not shown as if it were whole
  const ResultFile file = TGxPATH::OpenStreamAsKovaFile(std::move(content));
  return CheckResultFile(file) ? file : nullptr;
}

ResultFile TfrmFunc::OpenOrCompute() {
  const std::string name = F_sDataFileName;
  ResultFile file;
  do {  // anew when 還原權值 was switched on the way: some rows would have real prices, others adjusted ones
    if (ResultFile cached = TfrmFunc::OpenFuncDataFile()) return cached;
    if (Cancelled) return {};
    file = CalcAndOpen(Param);
  } while (outdated_ && !Cancelled);
  if (file) TGxlFileMgr::SaveToFile(file->AsGenericFile()->Buffer(), name);
  return file;
}

void TfrmFunc::DoFuncDataFile_Open() {
  Result = nullptr;
  ColumnIds = Handler->GetColumnIds(Param.CalcMode);
  F_sDataFileName = GetFuncDataFileName(Param);
  if (!F_sDataFileName.empty()) Result = OpenFuncDataFile();
  if (Result) DoFileOpened();
  shown_ |= Result != nullptr;
  declined_ = Cancelled && !shown_;
  if (IsCriteriaScreen()) SetMatchCount(Result ? Result->Count() : 0);
}

void TfrmFunc::OpenResultGuarded() {
  if (opening_) return;
  opening_ = true;
  if (!Guard("TfrmFunc.DoFuncDataFile_Open: ", [&](std::string& step) {
        step = Format("fft=%d, F_sDataFileName=[%s]", FuncType, GetFuncDataFileName(Param));
        DoFuncDataFile_Open();
      }))
    Result = nullptr;
  opening_ = false;
  PostWaitingMessages();
}

void TfrmFunc::CloseFuncData() {
  if (Handler) Handler->ReloadDisplayFields();
  Result = nullptr;
}

void TfrmFunc::DeleteFuncDataFile() {
  if (const std::string name = GetFuncDataFileName(Param); !name.empty()) TGxlFileMgr::MarkTemp(name);
}

// Only the place is written, into the file as it is now: it may have been deleted, or computed anew by another window.
void TfrmFunc::SaveViewState(int index) {
  const auto set_place = [&](TrResultHeader& header) {
    const bool changed = header.ItemIndex != index || header.ActiveTable != ActiveTable;
    header.ItemIndex = index;
    header.ActiveTable = ActiveTable;
    return changed;
  };
  TrResultHeader* const shown = HeaderOf(Result);
  if (!shown || !set_place(*shown) || !TGxlFileMgr::FileExists(F_sDataFileName)) return;
  Bytes content;
  if (Files::Load(F_sDataFileName, content) == Files::Loaded::Yes && content.size() >= sizeof(TrResultHeader) &&
      set_place(*reinterpret_cast<TrResultHeader*>(content.data())))
    TGxlFileMgr::SaveToFile(content, F_sDataFileName);
}
