#include "sample/folder/folder.h"

#include <stdexcept>

#include "foundation/files/Files.h"
#include "sample/folder/Output.h"

namespace sample {
namespace {

constexpr char kMark[] = "SAMPLE.TXT";

// An earlier market may have had other securities.
constexpr const char* kHistoryFolders[] = {
    "STKDATA", "STKDATA.WEK", "STKDATA.MON", "REALDATA",    "PQLDATA",      "FORDATA", "TRUDATA", "DSLFDATA",
    "OFFDATA", "MARDATA",     "BRKDATA",     "BRKDATA.SAV", "SELFDATA.BRK", "SAVDATA", "FUND",    "NEWS"};

}  // namespace

void WriteFolder(const Market& market, const std::string& folder) {
  Output out(folder);
  if (!out.Has(kMark) && !Files::List(folder).empty())
    throw std::runtime_error(folder + " holds files that are not the sample market's: nothing was written");
  out.Text(kMark, "範例資料：這個資料夾裡的公司、券商與價格全屬虛構，不可作為投資依據。\n");
  for (const char* history : kHistoryFolders) out.Remove(history);
  WriteLists(out, market);
  WriteBars(out, market);
  WriteChips(out, market);
  WriteCompanies(out, market);
  if (!out.Has("CONFIG.VOR")) out.Text("CONFIG.VOR", "ID=abcd\nNO=1\n");
}

}  // namespace sample
