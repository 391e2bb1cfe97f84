#include "sample/folder/folder.h"

#include "sample/folder/Output.h"

namespace sample {
namespace {

// An earlier market may have had other securities.
constexpr const char* kHistoryFolders[] = {
    "STKDATA", "STKDATA.WEK", "STKDATA.MON", "REALDATA",    "PQLDATA",      "FORDATA", "TRUDATA", "DSLFDATA",
    "OFFDATA", "MARDATA",     "BRKDATA",     "BRKDATA.SAV", "SELFDATA.BRK", "SAVDATA", "FUND",    "NEWS"};

}  // namespace

void WriteFolder(const Market& market, const std::string& folder) {
  Output out(folder);
  out.Claim();
  for (const char* history : kHistoryFolders) out.Remove(history);
  WriteLists(out, market);
  WriteBars(out, market);
  WriteChips(out, market);
  WriteCompanies(out, market);
  WriteDocuments(out, market);
  WriteCriteria(out);
  if (out.Has("CONFIG.VOR")) return;  // the rest is the user's by now
  WriteUserLists(out, market);
  WriteUserCriteria(out);
  out.Text("CONFIG.VOR", "ID=abcd\nNO=1\n");
}

}  // namespace sample
