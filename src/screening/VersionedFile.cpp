#include "screening/VersionedFile.h"

#include "foundation/TellUser.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/files/damaged_files.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"

namespace {
constexpr std::string_view kFirstVersion = "20090101_01";  // the same records; its files may lack the line
}

std::optional<TArrayOfString> VersionedFile::Read(std::string_view kind) {
  stored_.clear();
  StringList lines;
  if (const Files::Loaded loaded = TGxU::ReadLines(lines, path_); loaded != Files::Loaded::Yes) {
    if (loaded == Files::Loaded::Unreadable) Files::KeepBeforeChange(path_);
    return {};
  }
  if (const std::string version = Trim(TGxU::GetVersion(lines, kFirstVersion));
      version != kVersion && version != kFirstVersion) {
    Files::KeepBeforeChange(path_);
    if (!kind.empty()) {
      TellUser(Format("(%s) 檔案格式錯誤: %s", kind, Files::NameOf(path_)));
      return {};
    }
  }
  TArrayOfString records;
  for (const auto& line : lines)
    if (!Trim(line.text).empty() && !IsVersionLine(line.text)) records.push_back(line.text);
  return records;
}

void VersionedFile::NotUnderstood() const { damaged_files::Report(path_); }

bool VersionedFile::Store(const TArrayOfString& records) {
  if (records == stored_) return true;
  if (records.empty()) {
    if (Files::Exists(path_) && !Files::Delete(path_)) return false;
  } else {
    StringList lines;
    TGxU::SetVersion(lines, kVersion);
    for (const std::string& record : records) lines.Add(record);
    if (!TGxlFileMgr::SaveToFile(lines, path_)) return false;
  }
  stored_ = records;
  return true;
}

bool IsVersionLine(std::string_view line) { return UpperCase(line.substr(0, 8)) == "VERSION="; }

std::string RecordName(std::string_view given) {
  std::string name(given);
  std::vector<std::size_t> open;
  for (std::size_t i = 0; i < name.size(); ++i) {
    char& c = name[i];
    if (c == '[')
      open.push_back(i);
    else if (c == ']' && !open.empty())
      open.pop_back();
    else if (c == ']' || c == ';' || c == '\r' || c == '\n')
      c = '_';
  }
  for (const std::size_t i : open) name[i] = '_';
  return name;
}
