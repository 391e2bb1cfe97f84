#include "screens/base/securities.h"

#include <cmath>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "foundation/text/Text.h"
#include "records/layouts/list_records.h"
#include "records/layouts/result_records.h"

SecuKind getMktTypeOfSecuID(const std::string& id) {
  const TolStkGrpMgr& groups = KOVA().Groups();
  if (groups.IsStock(id)) return SecuKind::Stock;
  if (groups.IsFutures(id)) return SecuKind::Futures;
  if (groups.CheckIsOptionObj(id)) return SecuKind::Option;
  if (groups.FindEmgStkName(id)) return SecuKind::Emerging;
  return groups.FindIndexNameRec(id) ? SecuKind::Index : SecuKind::Unknown;
}

std::string IdOf(const TrKovaFile& row) { return Trim(row.Info.Code.str()); }

TGxSTKPRC::Grid PriceGridOf(const std::string& code) {
  const TrStkInfoRec* const stock = KOVA().Groups().FindStkRec(code);
  return stock ? GridOfKind(stock->Kind) : TGxSTKPRC::Grid::kStocks;
}

std::optional<float> StepPrice(const std::string& code, float price, int steps) {
  const TolStkGrpMgr& groups = KOVA().Groups();
  if (groups.FindStkRec(code)) return TGxSTKPRC::StepPrice(steps, price, PriceGridOf(code));
  const TrFutInfoRec* const contract = groups.FindFutRec(code);
  // Indices are in that list too: they open with the stocks. And what a spread costs tells nothing of its steps.
  if (!contract || contract->IsCombined() || !KOVA().IsFutSession(code)) return {};
  if (groups.IsStockFutures(code)) return TGxSTKPRC::StepPrice(steps, price);
  const double step = std::pow(10, -KOVA().GetFloatPos(code, price));
  return static_cast<float>((std::round(price / step) + steps) * step);
}
