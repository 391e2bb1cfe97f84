#include "screens/tables/company/TfrmFunc010222.h"

#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/utility_files.h"
#include "hosts/ToSrvDataMgr.h"
#include "screens/base/Screen.h"

namespace {

struct Tleh010222 : Tleh0102 {
  using Tleh0102::Tleh0102;
  void DrawPane7(ToPict& pane) override {
    pane.Tabular.SetColumns({0.5, 42, 0.5}, 1, false, static_cast<int>(Screen.TextLines.size()));
  }
  void CellTextPane7(const TrCellTextEvent& cell, TrTextRectInfo& info) override { DrawTextLineCell(cell, info); }
};

}  // namespace

std::unique_ptr<ToLEH> TfrmFunc010222::CreateLEH() { return std::make_unique<Tleh010222>(*this, *Layout); }

void TfrmFunc010222::DoFuncDataFile_Open() {
  TextLines.clear();
  const bool glossary = FuncType == kGlossaryScreen;
  const std::string id = Param.laStock;
  if (!glossary && id.size() <= 2) return;
  if (const auto server = SrvDataMgr) {
    const LongWork waiting(*this);
    server->FetchBinFile({"NEWS", glossary ? "FUND.DOC" : id + ".TXT", "VORNEWS"});
  }
  std::string file = TGxDirMgr::MainFilePath("KOVAHELP\\FUND.DOC");
  StringList lines;
  if (glossary || TGxPATH::NewsFileName(id, file)) TGxU::LoadLines(lines, file);
  TextLines = ToArray(lines);
}
