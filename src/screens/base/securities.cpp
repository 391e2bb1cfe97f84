#include "screens/base/securities.h"

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "foundation/text/Text.h"
#include "records/layouts/result_records.h"

SecuKind getMktTypeOfSecuID(const std::string& id) {
  const TolStkGrpMgr& groups = KOVA().Groups();
  if (groups.IsStock(id)) return SecuKind::Stock;
  if (groups.IsFutures(id)) return SecuKind::Futures;
  if (groups.CheckIsOptionObj(id)) return SecuKind::Option;
  if (groups.FindEmgStkName(id)) return SecuKind::Emerging;
  return groups.FindIndexNameRec(id) ? SecuKind::Index : SecuKind::Unknown;
}

std::string IdOf(const TrKovaFile& row) {
  return Trim(row.Info.Code.str()) + (row.Info.Market == kMarketOption ? Trim(row.Info.Name.str()) : "");
}
