#include "calc_manager/stored/SystemLists.h"
#include "data_engine/maintenance/Maintenance.h"
#include "foundation/files/Files.h"
#include "foundation/text/TGxSLU.h"
#include "records/files/file_types.h"
#include "records/lists/TGxSysFileMgr.h"

namespace {

using Outcome = Maintenance::Outcome;

Outcome NotSaved(int list) { return {Outcome::kFileFailed, "存檔失敗: " + std::string(FindFileType(list).name)}; }

// A list that is there but does not hold together reads as empty. Writing to it would lose all its names.
bool IsWhole(const ToIDedFile& list) { return list.BufferSize() >= Files::Size(list.Name()); }

bool PutName(std::string_view id, std::string_view name) {
  ToIDedFile names(file_type::kNames, FileNameOfType(file_type::kNames));
  if (!IsWhole(names)) return false;
  TrStkNameLstFile record{};
  record.StockID.set(id);
  record.StockName.set(name);
  if (auto* known = names.Record<TrStkNameLstFile>(names.IndexOfId(id))) {
    *known = record;
  } else {
    names.SetHeaderBytes(BytesOf(U16{} = static_cast<std::uint16_t>(names.Count() + 1)));
    names.AppendRecord(BytesOf(record));
  }
  return names.SaveToFile(names.Name());
}

}  // namespace

Outcome Maintenance::ChangeDelisted(const std::function<void(StringList&)>& change) {
  StringList delisted = lists_.Manager()->LoadOffStockList();
  const int before = delisted.Count();
  change(delisted);
  const bool saved = delisted.Count() == before || lists_.Manager()->FreeOffStockList(delisted, true);
  listener_.lists_changed();
  return saved ? Outcome{} : NotSaved(file_type::kDelisted);
}

Outcome Maintenance::List(std::string_view given_id, std::string_view name) {
  constexpr int kLongestId = 6;
  const std::string id = UpperCase(Trim(given_id));
  if (!history::IsPlainName(id) || Columns(id) > kLongestId) return {Outcome::kRefused, "無此代碼"};
  if (lists_.Security(id)) return {Outcome::kRefused, "代碼重複"};
  if (!PutName(id, Trim(name))) return NotSaved(file_type::kNames);
  return ChangeDelisted([&](StringList& delisted) { TGxSLU::DeleteItem(delisted, id); });
}

Outcome Maintenance::Delist(std::string_view id) {
  const auto security = lists_.Security(Trim(id));
  if (!security) return {Outcome::kRefused, "無此代碼"};
  return ChangeDelisted([&](StringList& delisted) { delisted.Add(security->StockID.str()); });
}

Outcome Maintenance::DelistKind(int kind) {
  const std::shared_ptr<ToIDedFile> securities = lists_.List(file_type::kSecurities);
  if (!securities) return {Outcome::kRefused, "無此代碼"};
  return ChangeDelisted([&](StringList& delisted) {
    for (const TrRealStkE26File& security : securities->Records<TrRealStkE26File>())
      if (security.Kind() == kind) delisted.Add(security.StockID.str());
  });
}

Outcome Maintenance::RestoreLists() {
  const std::string defaults = FileNameOfType(file_type::kDefaultNames);
  if (Files::Exists(defaults)) {
    const ToIDedFile names(file_type::kNames, defaults);
    if (!IsWhole(names) || !names.SaveToFile(FileNameOfType(file_type::kNames))) return NotSaved(file_type::kNames);
  }
  return ChangeDelisted([](StringList& delisted) { delisted.Clear(); });
}
