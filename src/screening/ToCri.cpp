#include "screening/ToCri.h"

#include <algorithm>

#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "indicators/formulas/TGxSOC.h"
#include "indicators/likeness/TGxLIKE.h"
#include "screening/ToCriGrp.h"
#include "screening/VersionedFile.h"
#include "screening/formula_text.h"
#include "screening/server_formula.h"

namespace {

constexpr std::size_t kFormulaFields = 9, kPatternFields = 13;

// Files exist whose formulas lack their last closing brackets.
std::string WithClosedBrackets(std::string formula) {
  if (!formula.starts_with('[') || !TGxSOC::SplitTokens(formula).empty()) return formula;
  const auto open = std::ranges::count(formula, '[') - std::ranges::count(formula, ']');
  std::string closed = formula + std::string(static_cast<std::size_t>(std::max<std::ptrdiff_t>(open, 0)), ']');
  return TGxSOC::SplitTokens(closed).empty() ? formula : closed;
}

}  // namespace

std::string ToCri::KindName(char kind) {
  switch (kind) {
    case kCondition:
      return "條件";
    case kFormula:
      return "公式";
    case kCandles:
      return "K形態";
    case kLines:
      return "線形態";
    case kBars:
      return "柱形態";
    default:
      return "";
  }
}

void ToCri::SetName(std::string_view name) { name_ = RecordName(name); }

void ToCri::Assign(const ToCri& edited) {
  ToCri result = edited;
  result.Active = Active;
  result.FieldSetNo = FieldSetNo;
  result.Group = Group;
  *this = std::move(result);
}

std::string ToCri::GetSerialText() const {
  const std::string head = Format("%s;%s;%s;%d;%d;%d;%s;%s;", Id, Active ? "A" : "N", std::string(1, Kind), OrderNo,
                                  FieldSetNo, Period, SecuID, name_);
  if (!IsPattern()) return head + Formula;
  return head + Format("%d;%s;%d;%s;%s", Sample.Period, Sample.SecuID, static_cast<std::int32_t>(Sample.End),
                       Sample.Pattern, Sample.Extra);
}

std::optional<ToCri> ToCri::FromSerialText(std::string_view record) {
  TArrayOfString fields = TGxU::SplitFields(std::string(record) + ';', ';');  // an empty formula is a field too
  if (fields.size() < kFormulaFields || fields[0].empty() || fields[2].size() != 1) return {};
  if (KindName(fields[2][0]).empty()) return {};
  fields.resize(kPatternFields);
  ToCri cri;
  cri.Id = fields[0];
  cri.Active = fields[1] == "A";
  cri.Kind = fields[2][0];
  cri.OrderNo = TGxU::LeadingNumberToInt(fields[3], -1);
  cri.FieldSetNo = TGxU::LeadingNumberToInt(fields[4]);
  cri.Period = TGxU::LeadingNumberToInt(fields[5]);
  if (!fields[6].empty()) cri.SecuID = fields[6];
  cri.SetName(fields[7]);
  if (cri.IsPattern())
    cri.Sample = {TGxU::LeadingNumberToInt(fields[8]), fields[9], static_cast<PackedDateTime>(ParseInt(fields[10], 0)),
                  fields[11], fields[12]};
  else
    cri.Formula = WithClosedBrackets(fields[8]);
  return cri;
}

std::string ToCri::GetReference() const {
  return TGxSOC::BuildCode(Kind == kCondition ? TGxSOC::kCondition : TGxSOC::kFormula, Period, SecuID, {Id});
}

std::string ToCri::GetDisplayText() const { return ToAsgUtils::FormatCriteriaText(Formula, Group); }

TrLikePar ToCri::GetLikePar() const {
  TrLikePar like = TGxLIKE::ParseLikeToken(Kind, Sample.Pattern);
  like.sSample = Sample.SecuID;
  like.iPeriod = Sample.Period;
  like.iExtra = Sample.End;
  return like;
}

void ToCri::SetLikePar(const TrLikePar& like) {
  const std::string options = Kind == kCandles ? Format("%d,%d,%d", like.bLog, like.bSameColour, like.bNoShadow)
                              : Kind == kBars  ? Format("%f", like.fBarBase)
                                               : "";
  Sample = {like.iPeriod, like.sSample, like.iExtra,
            Format("[[%s],%d,%d,%d,%d,%s]", options, like.iDayCount, like.iLevelCount, like.iGridCols, like.iGridRows,
                   TGxLIKE::IntListToText(like.abGrid)),
            Sample.Extra};
}

std::string ToCri::Expanded() const {
  if (!Group) return "";
  if (!IsPattern()) return InPeriod(Period, Group->ExpandFormula(Formula).text);
  return GetLikePar().HasGrid() ? Group->ExpandFormula(GetSerialText()).text : "";
}

std::string ToCri::GetCalcFormula(char kind) const {
  return PrepareFormula(SecuID, Period, kind ? kind : Kind, Expanded());
}
bool ToCri::HasCalcFormula() const { return !Expanded().empty(); }
