#include "foundation/files/TGxDirMgr.h"

#include "foundation/files/Files.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/text/Text.h"

namespace {

constexpr struct {
  int id;
  const char *name, *path;
} kFolders[] = {
    {0, "KOVADOC", "KOVADOC"},
    {10000, "KOVAFILE", "KOVAFILE"},
    {10200, "USER", "KOVAFILE\\USER"},
    {10201, "GRAPH", "KOVAFILE\\GRAPH"},
    {10300, "PARAMS", "KOVAFILE\\USER\\PARAMS"},
    {10301, "GROUP", "KOVAFILE\\USER\\GROUP"},
    {10302, "CRITERIA", "KOVAFILE\\USER\\CRITERIA"},
    {10303, "EDITTEXT", "KOVAFILE\\USER\\EDITTEXT"},
    {10304, "LINE", "KOVAFILE\\USER\\LINE"},
    {10305, "EXPORT", "KOVAFILE\\USER\\EXPORT"},
    {10306, "EXPORT", "KOVAFILE\\USER\\BROKER"},
    {20000, "KOVATEMP", "KOVATEMP"},
    {20200, "IMAGE", "KOVATEMP\\IMAGE"},
};

// Without a file: the folder, with the separator behind it.
std::string PathIn(const std::string& folder, std::string_view file, bool make_folder = true) {
  const std::string path = Files::Combine(folder, file);
  if (make_folder) TGxPATH::CheckFileFolder(path, true);
  return file.empty() ? Files::Combine(Files::Native(path), "") : Files::Native(path);
}
std::string UserPath(std::string_view folder, std::string_view file) {
  return PathIn(Files::Combine(TGxPATH::CurrentFolder(), folder), file);
}

}  // namespace

const StringList& TGxDirMgr::Folders() {
  static const StringList folders = [] {
    StringList list(true);
    for (const auto& [id, name, path] : kFolders)
      list.Add(Format("%8.8X", id), std::make_shared<ToDirINFO>(ToDirINFO{path, id, name}));
    return list;
  }();
  return folders;
}

std::string TGxDirMgr::UserFilePath(std::string_view file) { return UserPath("KOVAFILE\\USER", file); }
std::string TGxDirMgr::ParamsFilePath(std::string_view file) { return UserPath("KOVAFILE\\USER\\PARAMS", file); }
std::string TGxDirMgr::GroupFilePath(std::string_view file) { return UserPath("KOVAFILE\\USER\\GROUP", file); }
std::string TGxDirMgr::CriteriaFilePath(std::string_view file) { return UserPath("KOVAFILE\\USER\\CRITERIA", file); }

std::string TGxDirMgr::TempFilePath(std::string_view file) {
  const bool absolute = file.find(':') != file.npos || file.starts_with('/');
  return PathIn(absolute ? "" : TGxPATH::TempFolder(), file);
}
std::string TGxDirMgr::MainFilePath(std::string_view file) { return PathIn(TGxPATH::MainPath(), file, false); }

std::string TGxDirMgr::AppFilePath(std::string_view file) {
  const std::string own = PathIn(TGxPATH::ProgramFolder(), file, false), common = MainFilePath(file);
  return !Files::Exists(own) && Files::Exists(common) ? common : own;
}
