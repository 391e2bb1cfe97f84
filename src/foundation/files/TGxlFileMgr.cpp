#include "foundation/files/TGxlFileMgr.h"

#include <algorithm>

#include "foundation/TellUser.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"
#include "foundation/time/Clock.h"

namespace {

bool ToldUnless(bool loaded, std::string_view file) {
  if (!loaded) TellUser("載入失敗: " + std::string(file));
  return loaded;
}

bool Save(std::span<const std::uint8_t> bytes, std::string_view file, int kind) {
  const bool saved = Files::Save(file, bytes);
  if (!saved) TGxDEBUG::LogExcept(Format("SaveToFile Error(%d): _sFN=%s", kind, file));
  return saved;
}

// The date in a backup's name, "USER.YYYYMMDD".
DateTime BackupDate(std::string_view name) {
  const int date = ParseInt(name.substr(name.find('.') + 1), 0);
  return Clock::Join({date / 10000, date / 100 % 100, date % 100});
}

// A half copy must never pass for the day's backup: it gets its name when it is complete.
bool CopyUserFolder(const std::string& user, const std::string& backup) {
  const std::string unfinished = Files::FolderOf(backup) + "BACKUP";
  TGxU::DeleteTree(unfinished, true);
  StringList files;
  if (!TGxU::ListFolderFiles(user, files)) return false;
  const bool copied = std::ranges::all_of(files, [&](const StringList::Line& file) {
    return Files::Copy(file.text, unfinished + file.text.substr(user.size()), false);
  });
  if (copied && Files::FlushFolder(unfinished) && Files::Rename(unfinished, backup)) return true;
  TGxDEBUG::LogExcept("TGxlFileMgr.BackupUserFolder: " + backup);
  TGxU::DeleteTree(unfinished, true);
  return false;
}

}  // namespace

bool TGxlFileMgr::FileExists(std::string_view file) { return !Files::DeleteRetired(file) && Files::Exists(file); }
void TGxlFileMgr::MarkTemp(std::string_view file) {
  if (FileExists(file)) Files::Retire(file);
}
void TGxlFileMgr::DeleteMarkedFiles() { Files::DeleteRetired(Files::RetiredCount()); }
void TGxlFileMgr::DeleteSomeMarkedFiles() { Files::DeleteRetired(std::clamp(Files::RetiredCount() / 10, 10, 100) + 1); }
void TGxlFileMgr::DeleteFiles(const StringList& files) {
  for (const auto& file : files) Files::Delete(file.text);
}

bool TGxlFileMgr::LoadFromFile(StringList& lines, std::string_view file) {
  return ToldUnless(LoadStringList(lines, file), file);
}
bool TGxlFileMgr::LoadFromFile(Bytes& bytes, std::string_view file) {
  return ToldUnless(FileExists(file) && Files::Load(file, bytes) == Files::Loaded::Yes, file);
}
bool TGxlFileMgr::LoadStringList(StringList& lines, std::string_view file) {
  return FileExists(file) && TGxU::LoadLines(lines, file);
}

bool TGxlFileMgr::SaveToFile(const StringList& lines, std::string_view file) {
  return Save(ToBig5(lines.Text()), file, 100);
}
bool TGxlFileMgr::SaveToFile(std::span<const std::uint8_t> bytes, std::string_view file) {
  return Save(bytes, file, 104);
}
bool TGxlFileMgr::SaveLines(const TArrayOfString& lines, std::string_view file) {
  StringList list;
  for (const std::string& line : lines) list.Add(line);
  return !lines.empty() && TGxU::SaveToFile(list, file);
}

bool TGxlFileMgr::CopyFile(std::string_view source, std::string_view target, bool delete_source) {
  if (!FileExists(source)) return false;
  if (Files::Same(source, target)) return true;
  return Files::Copy(source, target) && (!delete_source || Files::Delete(source));
}
bool TGxlFileMgr::WriteFile(std::string_view file, std::span<const std::uint8_t> bytes) {
  return Files::Save(file, bytes);
}
bool TGxlFileMgr::AppendToFile(std::string_view file, std::span<const std::uint8_t> bytes) {
  return FileExists(file) && Files::Append(file, bytes);
}

bool TGxlFileMgr::BackupUserFolder() {
  const DateTime now = Clock::Now();
  const std::string folder = Files::Native(Files::Combine(TGxPATH::CurrentFolder(), "KOVAFILE"));
  const std::string backup = Files::Combine(folder, "USER." + Clock::Format(now, "YYYYMMDD"));
  const bool copied =
      !Files::FolderExists(backup) && CopyUserFolder(Files::Native(Files::Combine(folder, "USER")), backup);
  if (!Files::FolderExists(backup)) return false;
  for (const auto& entry : Files::List(folder, "USER.????????")) {
    const auto days = std::chrono::floor<std::chrono::days>(now - BackupDate(entry.name)).count();
    if (entry.folder && days > 14 && days <= 1000) TGxU::DeleteTree(Files::Combine(folder, entry.name), true);
  }
  return copied;
}

std::string TrimStr(std::string_view text) { return Trim(text); }

bool CopyOneFile(std::string_view source, std::string_view target, bool fail_if_exists) {
  return !(fail_if_exists && Files::Exists(target)) && Files::Copy(source, target);
}

bool SaveByteLines(std::string_view file, const TArraysOfByte& lines) {
  Bytes bytes;
  for (const TArrayOfByte& line : lines) {
    bytes.insert(bytes.end(), line.begin(), line.end());
    bytes.insert(bytes.end(), {'\r', '\n'});
  }
  return !file.empty() && TGxU::SaveToFile(bytes, file);
}

bool LoadByteLines(std::string_view file, TArraysOfByte& lines) {
  lines.clear();
  StringList list;
  if (!TGxU::LoadLines(list, file)) return false;
  for (const auto& line : list) lines.push_back(ToBig5(Trim(line.text)));
  while (!lines.empty() && lines.back().empty()) lines.pop_back();
  return true;
}
