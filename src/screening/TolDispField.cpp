#include "screening/TolDispField.h"

#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "indicators/formulas/TGxSOC.h"
#include "screening/ToCriGrpMgr.h"
#include "screening/formula_text.h"

namespace {
constexpr std::string_view kFileKind = "欄位";
}  // namespace

std::string ToDispField::GetCriteriaDisplayText() const {
  const bool names_criteria = Group && GroupId != ToCriGrp::kBlankId;
  return ToAsgUtils::FormatCriteriaText(Criteria, names_criteria ? Group->Manager().FindCriGrp(GroupId) : nullptr);
}

int ToDispField::GetCriteriaCode() const {
  const TarSocCode tokens = TGxSOC::ParseCodeList(Criteria);
  return tokens.empty() ? TGxU::LeadingNumberToInt(Criteria, -1) : tokens.back().iFAT;
}

bool ToDispField::IsStockTextField() const {
  const int code = GetCriteriaCode();
  return code >= code::kStockCode && code <= code::kIndustry;
}

void TolDispField::Assign(const TolDispField& other) {
  fields_ = other.fields_;
  for (auto& [place, field] : fields_) field.Group = group_;
}

const ToDispField* TolDispField::Find(int set, int field) const {
  const auto found = fields_.find({set, field});
  return found == fields_.end() ? nullptr : &found->second;
}

ToDispField& TolDispField::FindOrAdd(int set, int number) {
  ToDispField& field = fields_[{set, number}];
  field.SetNumber = set;
  field.FieldNumber = number;
  field.Group = group_;
  return field;
}

std::vector<ToDispField> TolDispField::GetFieldSet(int set) const {
  std::vector<ToDispField> fields;
  for (const auto& [place, field] : fields_)
    if (place.first == set) fields.push_back(field);
  return fields;
}

void TolDispField::LoadFromFile(std::string_view file_base) {
  file_ = VersionedFile(TGxDirMgr::CriteriaFilePath(std::string(file_base) + ".FLD"));
  VersionedFile defaults(TGxDirMgr::AppFilePath(group_->Id() + ".DEF"));
  VersionedFile& source = Files::Exists(file_.Path()) ? file_ : defaults;
  if (const auto records = source.Read(kFileKind); records && !SetRecords(*records)) source.NotUnderstood();
  file_.SetStored(Records());
}

bool TolDispField::SaveToFile() { return file_.Path().empty() || file_.Store(Records()); }

TArrayOfString TolDispField::Records() const {
  TArrayOfString records;
  for (const auto& [place, field] : fields_)
    records.push_back(
        Format("%6.6d;%6.6d;%s;%s;%d", place.first, place.second, field.GroupId, field.Criteria, field.Decimals));
  return records;
}

bool TolDispField::SetRecords(const TArrayOfString& records) {
  Clear();
  bool understood = true;
  for (const std::string& record : records) {
    const TArrayOfString items = TGxU::SplitFields(record, ';');
    if (items.size() < 5) {
      understood = false;
      continue;
    }
    ToDispField& field = FindOrAdd(TGxU::LeadingNumberToInt(items[0], -1), TGxU::LeadingNumberToInt(items[1], -1));
    field.Criteria = items[3];
    const bool plain = field.Criteria.starts_with('[') && !HasReference(field.Criteria);
    field.GroupId = plain ? ToCriGrp::kBlankId : std::string_view(items[2]);
    field.Decimals = TGxU::LeadingNumberToInt(items[4], 2);
  }
  return understood;
}

void TolDispField::ClaimReferences() {
  for (auto& [place, field] : fields_)
    if (field.GroupId != ToCriGrp::kBlankId || HasReference(field.Criteria)) field.GroupId = group_->Id();
}
