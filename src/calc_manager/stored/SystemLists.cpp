#include "calc_manager/stored/SystemLists.h"

#include "foundation/Guard.h"
#include "foundation/text/utility_text.h"
#include "records/files/file_types.h"
#include "records/lists/TGxSysFileMgr.h"

using namespace file_type;

namespace {

template <class Record>
std::optional<Record> Find(const std::shared_ptr<ToIDedFile>& list, std::string_view id) {
  const Record* record = list ? list->Record<Record>(list->IndexOfId(id)) : nullptr;
  return record ? std::optional(*record) : std::nullopt;
}

float CapitalIn(const std::shared_ptr<ToIDedFile>& capitals, std::string_view id) {
  const auto record = Find<TrCAPITALSTK>(capitals, id);
  return record && std::isfinite(record->Capital) ? record->Capital : 0.0f;
}

TrStkInfoRec InfoOf(const TrRealStkE26File& listed, float capital) {
  const auto byte = [](int value) { return static_cast<std::uint8_t>(value); };
  TrStkInfoRec info{};
  info.StockID.set(listed.StockID.str());
  info.ShortName.set(listed.ShortName.str());
  info.LongName.set(listed.LongName.str());
  info.IndustryCode.set(listed.IndustryCode.str());
  info.ClassCode.set(listed.ClassCode.str());
  info.Kind = byte(listed.Kind()), info.KindClass = byte(listed.KindClass()), info.Market = byte(listed.Market());
  info.AttrA = byte(listed.AttrA()), info.AttrB = byte(listed.AttrB()), info.AttrC = byte(listed.AttrC());
  info.Capital = RoundToInteger(capital);
  return info;
}

}  // namespace

bool SystemLists::ChangedOnDisk(int type) {
  const std::lock_guard lock(mutex_);
  const auto watch = watches_.find(type);
  if (watch != watches_.end() && !watch->second.Changed()) return false;
  watches_.insert_or_assign(type, FileWatch(FileNameOfType(type)));
  return true;
}

std::shared_ptr<ToIDedFile> SystemLists::List(int type) {
  if (RecordSizeOfType(type) == 0) return nullptr;
  return Guard(Format("SystemLists.List: %d", type), std::shared_ptr<ToIDedFile>(), [&] {
    if (type == kSecurities) {
      bool changed = false;
      for (const int source : {kNames, kFeedSecurities, kDelisted}) changed |= ChangedOnDisk(source);
      if (changed) {
        manager_->MarkChanged(kNames);
        manager_->MarkChanged(kFeedSecurities);
        manager_->RecreateRealStkC21File_E26();
      }
    } else if (type == kNames || type == kFeedSecurities) {
      List(kSecurities);
    } else if (ChangedOnDisk(type)) {
      manager_->MarkChanged(type);
    }
    return manager_->GetSysFile(type);
  });
}

void SystemLists::Rebuild(bool without_warrants) {
  const std::lock_guard lock(mutex_);
  without_warrants_ = without_warrants;
  watches_.clear();
  info_ = nullptr;
}

std::optional<TrRealStkE26File> SystemLists::Security(std::string_view id) {
  return Find<TrRealStkE26File>(List(kSecurities), id);
}

std::optional<TrNdxIdLst> SystemLists::Index(std::string_view id) {
  const std::shared_ptr<ToIDedFile> indices = List(kIndices);
  if (indices)
    for (const TrNdxIdLst& index : indices->Records<TrNdxIdLst>())
      if (index.TypeID.length == id.size() && SameText(index.TypeID.str(), id)) return index;
  return {};
}

std::optional<TrFutureAll> SystemLists::Contract(std::string_view id) { return Find<TrFutureAll>(List(kFutures), id); }

std::string SystemLists::DisplayName(std::string_view id) {
  if (const auto security = Security(id)) return TGxU::StripSpaces(security->ShortName.str());
  if (const auto index = Index(id)) return TGxU::StripSpaces(index->TypeName.str());
  if (const auto named = Find<TrStkNameLstFile>(List(kNames), id)) return TGxU::StripSpaces(named->StockName.str());
  return "";
}

float SystemLists::GetCapital(std::string_view id) { return CapitalIn(List(kCapitals), id); }

std::shared_ptr<const std::vector<TrStkInfoRec>> SystemLists::GetStkInfoRecs() {
  const std::shared_ptr<ToIDedFile> securities = List(kSecurities), capitals = List(kCapitals);
  const std::lock_guard lock(mutex_);
  if (info_ && securities == info_securities_ && capitals == info_capitals_) return info_;
  std::vector<TrStkInfoRec> records;
  if (securities)
    for (const TrRealStkE26File& listed : securities->Records<TrRealStkE26File>())
      if (!without_warrants_ || (listed.Kind() != TrStkInfoRec::kWarrant && listed.Kind() != TrStkInfoRec::kBond))
        records.push_back(InfoOf(listed, CapitalIn(capitals, listed.StockID.str())));
  info_securities_ = securities, info_capitals_ = capitals;
  return info_ = std::make_shared<const std::vector<TrStkInfoRec>>(std::move(records));
}
