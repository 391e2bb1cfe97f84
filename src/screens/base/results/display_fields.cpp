#include "screens/base/results/display_fields.h"

#include "foundation/text/Text.h"
#include "screening/TolDispField.h"
#include "screens/base/cells/cell_text.h"

namespace {
DisplayField CopyOf(const ToDispField& field) {
  return {field.FieldNumber, field.GetCriteriaCode(), field.Decimals,
          field.GroupId,     field.Criteria,          field.GetCriteriaDisplayText()};
}
}  // namespace

bool DisplayField::IsStockText() const { return code >= code::kStockCode && code <= code::kIndustry; }

DisplayFields DisplayFieldsOf(const TolDispField& fields, int set_number) {
  DisplayFields copies;
  for (const ToDispField& field : fields.GetFieldSet(set_number)) copies.push_back(CopyOf(field));
  return copies;
}

DisplayField PlainDisplayField(int number, int code, int decimals) {
  return CopyOf({0, number, decimals, Format("[%d,-1,X]", code), DisplayField().group_id});
}
