#include "records/lists/TGxSysFileMgr.h"

#include "foundation/Guard.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/TGxSLU.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/TGxCRC.h"
#include "foundation/values/TGxVAR.h"
#include "records/files/ToFundDataFile.h"
#include "records/lists/ToNdxIdLstFile.h"

namespace {

constexpr int kFewestSecurities = 1000;  // a real-time list with no more than that is still being received

template <class Source>
std::unique_ptr<ToIDedFile> MakeFile(int type, Source source) {
  if (type == file_type::kIndices) return std::make_unique<ToNdxIdLstFile>(std::move(source));
  return std::make_unique<ToIDedFile>(type, std::move(source));
}

void LogMissing(const std::string& file) { TGxDEBUG::LogExcept(file + " 不存在"); }

bool IsList(int type) { return type < 50 && RecordSizeOfType(type) > 0; }

// A security of the name list as the real-time list would have it.
TrRealStkE26File Synthesised(const TrStkNameLstFile& named) {
  const std::string id = CutColumns(TGxU::StripSpaces(named.StockID.str()), 6);
  const std::string name = TGxU::StripSpaces(named.StockName.str());
  const std::string_view group = std::string_view(id).substr(0, 2);
  TrRealStkE26File record{};
  record.StockID.set(id);
  record.LongName.set(name);
  record.ShortName.set(name);
  record.IndustryCode = record.ClassCode = {{'A', 'A'}};
  if (group >= "03" && group <= "08") record.KindByte = 0x24;  // warrants, listed
  if (group >= "70" && group <= "73") record.KindByte = 0x64;  // and over the counter
  return record;
}

}  // namespace

std::shared_ptr<ToIDedFile> TGxSysFileMgr::GetSysFile(int type) {
  std::shared_ptr<ToIDedFile> file;
  std::optional<std::uint16_t> check_word;
  {
    const std::lock_guard lock(mutex_);
    file = Cached(type, check_word);
  }
  if (file && type == file_type::kFeedSecurities) check_word = file->HeaderCheckWord();
  Report(check_word);
  return file;
}

std::shared_ptr<ToIDedFile> TGxSysFileMgr::Cached(int type, std::optional<std::uint16_t>& check_word) {
  if (!IsList(type)) return nullptr;
  std::shared_ptr<ToIDedFile>& file = files_[type];
  if (!file) {
    if (type == file_type::kSecurities && combined_.empty()) check_word = Combine();
    file = type == file_type::kSecurities ? MakeFile(type, combined_) : MakeFile(type, FileNameOfType(type));
    const bool combined = type == file_type::kNames || type == file_type::kFeedSecurities;
    if (file->Kind().check_size && !combined && file->BufferSize() == 0 && !Files::Exists(file->Name()))
      LogMissing(file->Name());
    if (type == file_type::kFeedSecurities && file->Count() <= kFewestSecurities) file.reset();
    if (file && combined) check_word = Combine();
  }
  return file;
}

// Outside the lock: whoever hears it has locks of his own.
void TGxSysFileMgr::Report(std::optional<std::uint16_t> check_word) {
  if (check_word && changed_) changed_(*check_word);
}

Bytes TGxSysFileMgr::GetSysFileBytes(int type) {
  return Guard("TGxSysFileMgr.GetSysFileBytes", Bytes(), [&] {
    const std::shared_ptr<ToIDedFile> file = GetSysFile(type);
    return file ? file->ToVariant() : Bytes();
  });
}

std::unique_ptr<ToIDedFile> TGxSysFileMgr::CreateSysFile(int type) {
  if (!IsList(type) || type == file_type::kFeedSecurities) return nullptr;
  return MakeFile(type, GetSysFileBytes(type));
}

void TGxSysFileMgr::MarkChanged(int type) {
  const std::lock_guard lock(mutex_);
  if (IsList(type)) files_[type].reset();
}

void TGxSysFileMgr::RecreateRealStkC21File_E26() {
  std::optional<std::uint16_t> check_word;
  {
    const std::lock_guard lock(mutex_);
    check_word = Combine();
  }
  Report(check_word);
}

std::optional<std::uint16_t> TGxSysFileMgr::Combine() {
  std::optional<std::uint16_t> check_word;
  Guard("RecreateRealStkC21File_E26: ERR_S=", [&](std::string& step) {
    step = "1:***2023-01-13";
    StringList left_out = LoadOffStockList();
    const ToIDedFile real(file_type::kFeedSecurities, FileNameOfType(file_type::kFeedSecurities));
    constexpr std::size_t kMostRecords = 65535;  // that the header can count
    std::vector<TrRealStkE26File> records;
    if (real.Count() > 0) {
      step = "2";
      for (const auto& [code, object] : IndexCodes()) left_out.Add(code);
      check_word = real.HeaderCheckWord();
      for (const auto& record : real.Records<TrRealStkE26File>())
        if (left_out.IndexOf(record.StockID.str()) < 0 && record.KindClass() != 2) records.push_back(record);
    }
    step = "3";
    const std::string names = FileNameOfType(file_type::kNames);
    if (!Files::Exists(names)) {
      if (!combined_.empty()) return;  // it stays as it is
      LogMissing(names);
    }
    const ToIDedFile named(file_type::kNames, names);
    for (const auto& record : named.Records<TrStkNameLstFile>()) {
      const std::string id = record.StockID.str();
      const bool foreign_index = CompareText(id, "1001") >= 0 && CompareText(id, "1018") <= 0;
      if (left_out.IndexOf(id) < 0 && !foreign_index && !id.starts_with("95") && !id.starts_with("96") &&
          !real.FindRecord(id))
        records.push_back(Synthesised(record));
    }
    step = "4";
    records.resize(std::min(records.size(), kMostRecords));
    Bytes bytes = TGxVAR::ToVariant(records);
    bytes.insert(bytes.begin(), 4, 0);
    auto* header = reinterpret_cast<U16*>(bytes.data());
    header[0] = TGxCRC::StreamCRC(bytes, 2);  // with the count still 0
    header[1] = static_cast<std::uint16_t>(records.size());
    combined_ = std::move(bytes);
  });
  files_[file_type::kSecurities].reset();
  return check_word;
}

StringList TGxSysFileMgr::LoadOffStockList() {
  return TGxSLU::LoadList(FileNameOfType(file_type::kDelisted), true, true, true).value();
}

bool TGxSysFileMgr::FreeOffStockList(StringList& list, bool save) {
  const bool saved = save && TGxU::SaveToFile(list, FileNameOfType(file_type::kDelisted));
  list.Clear();
  return saved;
}

StringList TGxSysFileMgr::GetNdxIdListFromNdxIdLst() {
  const std::lock_guard lock(mutex_);
  return IndexCodes();
}

StringList TGxSysFileMgr::IndexCodes() {
  StringList codes(true);
  Guard("ToFilesIMPL.GetNdxIdListFromNdxIdLst", [&] {
    std::optional<std::uint16_t> none;
    const std::shared_ptr<ToIDedFile> file = Cached(file_type::kIndices, none);
    for (const auto& record : file->Records<TrNdxIdLst>())
      if (std::string code = record.TypeID.str(); code.size() > 4) codes.Add(std::move(code));
  });
  return codes;
}

std::shared_ptr<ToGenericFile> TGxSysFileMgr::OpenDatedFile(int type, const std::string& name, int record_size) {
  if (type == file_type::kCompany) return std::make_shared<ToFundDataFile>(TGxPATH::Root(), name);
  if (!IsDatedType(type) || !Files::Exists(name)) return nullptr;
  return std::make_shared<ToDatedFile>(type, name, record_size);
}
