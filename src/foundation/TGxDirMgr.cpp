#include "foundation/TGxDirMgr.h"

#include "foundation/Files.h"
#include "foundation/TGxPATH.h"
#include "foundation/Text.h"

namespace {

constexpr const char* kFolders[] = {
    "DIR_000000,KOVADOC,KOVADOC",
    "DIR_010000,KOVAFILE,KOVAFILE",
    "DIR_010200,USER,KOVAFILE\\USER",
    "DIR_010201,GRAPH,KOVAFILE\\GRAPH",
    "DIR_010300,PARAMS,KOVAFILE\\USER\\PARAMS",
    "DIR_010301,GROUP,KOVAFILE\\USER\\GROUP",
    "DIR_010302,CRITERIA,KOVAFILE\\USER\\CRITERIA",
    "DIR_010303,EDITTEXT,KOVAFILE\\USER\\EDITTEXT",
    "DIR_010304,LINE,KOVAFILE\\USER\\LINE",
    "DIR_010305,EXPORT,KOVAFILE\\USER\\EXPORT",
    "DIR_010306,EXPORT,KOVAFILE\\USER\\BROKER",
    "DIR_020000,KOVATEMP,KOVATEMP",
    "DIR_020200,IMAGE,KOVATEMP\\IMAGE",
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
  static const StringList& folders = *[] {
    auto list = new StringList(true);
    for (const char* row : kFolders) {
      const auto parts = Split(row, ",");
      const int id = ParseInt(parts[0].substr(4), -1);
      list->Add(Format("%8.8X", id), std::make_shared<ToDirINFO>(ToDirINFO{parts[2], id, parts[1]}));
    }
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
std::string TGxDirMgr::AppFilePath(std::string_view file) { return PathIn(TGxPATH::ProgramFolder(), file, false); }
