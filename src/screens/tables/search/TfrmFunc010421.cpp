#include "screens/tables/search/TfrmFunc010421.h"

#include "foundation/files/Files.h"
#include "foundation/values/TGxCRC.h"
#include "screens/base/Screen.h"
#include "screens/tables/analyses/analyses.h"
#include "screens/tables/search/TfrmDlg010421.h"

using namespace tables;

namespace {
SearchKind KindOf(int screen) {
  if (screen == 10604) return {CompanyPart::Holders, "HOLDER.HEAD", "選擇所要搜尋的股東"};
  if (screen == 10605) return {CompanyPart::Investments, "INVEST.HEAD", "選擇所要搜尋的轉投資事業"};
  return {CompanyPart::Products, "PRODUCT.HEAD", "選擇所要搜尋的產品"};
}
}  // namespace

TableDescription TfrmFunc010421::Describe(const TableArgs&) {
  constexpr int kEpsColumn = 3;
  TableDescription table{.setup = {Dates::LastDataDay}, .stocks = [this] { return TakeFoundStocks(); }};
  for (const int figure : {code::kMonthRevenue, code::kRevenueOverLastMonth, code::kRevenueOverLastYear})
    table.slots.push_back({figure, 0, true});
  for (const int figure : kNewestQuarterFigures) table.slots.push_back({figure, 0, true});
  table.heading = LastKey;
  table.columns = CombinedReportColumns();
  table.columns[kEpsColumn].caption = "稅前EPS";
  return table;
}

void TfrmFunc010421::DoSetup(const std::string&, const std::string&) {
  if (Busy()) return;
  if (Child.WayToScreen() == TfrmBaseChild::Way::Restored) return DoReload();  // the last key again
  TfrmDlg010421 dialog(&Child, KindOf(FuncType), GetTitle(), LastKey);
  dialog.OnCount = [this](int found) { SetMatchCount(found); };
  found_ = dialog.Execute();
  if (!found_) {
    if (Result) SetMatchCount(Result->Count());
    return LeaveSetup();
  }
  LastKey = dialog.Key();
  DeleteFuncDataFile();
  Cancelled = false;
  DoReload();
}

std::string TfrmFunc010421::GetFuncDataFileName(const TrFuncParam&) {
  constexpr int kMonthAndDay = 96;
  const std::string today = TGxUnionDate::FormatDate(TGxUnionDate::Today(), kMonthAndDay);
  return Files::Combine(GetDataFolder(), Format("%6.6d.%s%8.8X", FuncType, today, TGxCRC::Fingerprint(LastKey)));
}

TArrayOfString TfrmFunc010421::TakeFoundStocks() {
  if (!found_)
    found_ = SearchAllStocks(KindOf(FuncType).part, LastKey,
                             [this](int percent, int) { return !Busy() || ShowProgress({}, LastKey, percent); });
  return std::exchange(found_, {}).value_or(TArrayOfString());
}
