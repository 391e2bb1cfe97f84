#include "application/catalogues/field_names.h"

#include "application/State.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/utility_files.h"
#include "indicators/catalogue/ToCustIdxMgr.h"
#include "indicators/catalogue/TrDispInfo.h"

std::unordered_map<int, std::string> LoadFieldNames() {
  constexpr std::string_view kBuiltIn =
#include "application/catalogues/field_names.inc"
      ;
  StringList lines;
  TGxU::LoadVersionedText(lines, TGxDirMgr::MainFilePath("KOVADOC\\NAMEOFFA.TXT"), kBuiltIn, "20240912");
  std::unordered_map<int, std::string> names;
  for (int i = 0; i < lines.Count(); ++i)
    if (const auto code = ParseInt('$' + lines.Name(i)); code && !lines.Value(i).empty())
      names.emplace(*code, lines.Value(i));
  // The sellers less the buyers: files that were written before still name it the other way round.
  if (const auto brokers = names.find(0x1101F); brokers != names.end() && brokers->second == "買賣家數差")
    brokers->second = "賣買家數差";
  return names;
}

std::string ToKOVA::GetFieldName(int field) const {
  const auto found = state_->field_names.find(field);
  return found != state_->field_names.end() ? found->second : Format("%6.6X", field);
}

std::string ToKOVA::GetIdxLineName(const TrDispInfo& record, int item) const {
  constexpr int kVolumeIndicator = 1;
  if (item < 0 || item >= TrDispInfo::kItems) return {};
  if (record.IdxNumber == kVolumeIndicator && item == TrDispInfo::kBaseItems) return "資本額";
  if (record.IdxItemIds[item] == TrDispInfo::kCustomCode) {
    ToCustIdx* indicator = CustIdxs().Find(record.IdxNumber);
    const ToCustIdxItem* line =
        indicator ? indicator->Items().Find(record.IdxNumber, record.IdxParams[1][item]) : nullptr;
    return line ? line->GetCaption() : "";
  }
  std::string name = GetFieldName(record.IdxItemIds[item]);
  for (const auto& parameters : record.IdxParams)
    if (const std::size_t place = name.find("%d"); place != name.npos)
      name.replace(place, 2, std::to_string(parameters[item]));
  return name;
}
