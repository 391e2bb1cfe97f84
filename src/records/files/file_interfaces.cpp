#include "records/files/file_interfaces.h"

#include "records/lists/TGxSysFileMgr.h"

Status IGenericFile::HeaderPtr(const std::uint8_t*& header, bool& found) const {
  header = file_->Header();
  found = header != nullptr;
  return kDone;
}

Status IGenericFile::GetFileData(Bytes& data, bool& found) const {
  const Status status = Answer(data, [&] { return file_->ToVariant(); });
  found = !data.empty();
  return status;
}

Status IGenericFile::RecordPtr(int i, const std::uint8_t*& record, bool& found) const {
  record = file_->Record(i);
  found = record != nullptr;
  return kDone;
}

Status IGenericFile::SaveToFile(std::string_view name) const {
  return Guard(Format("TIGenericFile.SaveToFile Error: _sFN=%s", name), kFailed,
               [&] { return file_->SaveToFile(name) ? kDone : kFailed; });
}

Status IGenericFile::MakeRecord(int i, Ref<IGenericFileRec>& record) const {
  return Answer(record, [&]() -> Ref<IGenericFileRec> {
    const FileType& kind = file_->Kind();
    Ref<const std::uint8_t> bytes = file_->Share(i);
    if (!bytes || !kind.make_record) return nullptr;
    if (file_->RecordSize() < kind.record_size) {  // intraday files may hold fewer bars a day: the others are empty
      const auto whole = std::make_shared<Bytes>(static_cast<std::size_t>(kind.record_size));
      std::copy_n(bytes.get(), file_->RecordSize(), whole->begin());
      bytes = {whole, whole->data()};
    }
    return kind.make_record(std::move(bytes));
  });
}

Status IDatedFile::IndexOfDate(TrDateW date, int& index, bool& found) const {
  int before, after;
  return SearchIndexes(date, index, before, after, found);
}

Status IDatedFile::SearchIndexes(TrDateW date, int& index, int& before, int& after, bool& found) const {
  const auto place = dated_.SearchAscending(date);
  index = place.found, before = place.before, after = place.after;
  found = static_cast<bool>(place);
  return kDone;
}

Status IFundDataFile::FundRec(Ref<IFundDataFileRec>& record) const {
  bool found;
  return FundRecEx(record, found);
}

Status IIDedFile::IndexOfId(std::string_view id, int& index, bool& found) const {
  index = list_.IndexOfKey(id);
  found = index >= 0;
  return kDone;
}

Status IRealStkLstFile::ChecksumWord(std::uint16_t& word) const {
  if (!file_->Header()) return kFailed;
  word = file_->HeaderCheckWord();
  return kDone;
}

Status IRealStkLstFile::MarkChanged() const {
  if (const auto manager = manager_.lock()) manager->MarkChanged(file_->Type());
  return kDone;
}

Ref<IIDedFile> WrapSysFile(Ref<ToIDedFile> file, std::weak_ptr<TGxSysFileMgr> manager) {
  if (!file || !file->Kind().make_record) return nullptr;
  switch (file->Type()) {
    case file_type::kClosedBrokers:
      return std::make_shared<IDeadBroFile>(std::move(file));
    case file_type::kClosedDealers:
      return std::make_shared<IDeadSelfBroFile>(std::move(file));
    case file_type::kFeedSecurities:
    case file_type::kSecurities:
      return std::make_shared<IRealStkLstFile>(std::move(file), std::move(manager));
    default:
      return std::make_shared<IIDedFile>(std::move(file));
  }
}

Ref<IGenericFile> WrapDatedFile(const Ref<ToGenericFile>& file) {
  if (auto fund = std::dynamic_pointer_cast<ToFundDataFile>(file)) return std::make_shared<IFundDataFile>(fund);
  if (auto dated = std::dynamic_pointer_cast<ToDatedFile>(file)) return std::make_shared<IDatedFile>(dated);
  return nullptr;
}
