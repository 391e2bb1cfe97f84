#include "foundation/files/TGxPATH.h"

#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"

namespace {
std::string main_path, program_folder;  // "": not set
std::string Absolute(std::string_view folder) {
  return folder.empty() || folder.starts_with('.') ? "" : Files::Native(folder);
}
}  // namespace

std::string TGxPATH::CurrentFolder() { return Files::StartFolder(); }
std::string TGxPATH::MainPath() { return main_path.empty() ? CurrentFolder() : main_path; }
std::string TGxPATH::Root() { return MainPath(); }
std::string TGxPATH::ProgramFolder() { return program_folder.empty() ? CurrentFolder() : program_folder; }
std::string TGxPATH::TempFolder() { return Files::Combine(CurrentFolder(), "KOVATEMP"); }

void TGxPATH::SetMainPath(std::string_view folder) { main_path = Absolute(folder); }
void TGxPATH::SetProgramFolder(std::string_view folder) { program_folder = Absolute(folder); }

void TGxPATH::StripTrailingBackslash(std::string& path) {
  if (path.ends_with('\\') || path.ends_with('/')) path.pop_back();
}

bool TGxPATH::DO_CHECK_DIRECTORY(std::string_view folder, bool create) {
  if (create) ForceDirectories(folder);
  return folder.empty() || Files::FolderExists(folder);
}

bool TGxPATH::CheckFileFolder(std::string_view file, bool create) {
  return DO_CHECK_DIRECTORY(ExtractFilePath(file), create);
}

void TGxPATH::ForceDirectories(std::string_view folder) {
  if (!folder.empty() && !Files::MakeFolder(folder)) TGxDEBUG::LogExcept("DO_CHECK_DIRECTORY: " + std::string(folder));
}

bool TGxPATH::NewsFileName(std::string_view id, std::string& file) {
  file.clear();
  if (id.find_first_of("\\/:") != id.npos) return false;  // ids come from the host: they name no other folder
  file = Files::Combine(Root(), "NEWS\\" + std::string(id) + ".TXT");
  return Files::Exists(file);
}

std::string TGxPATH::ExtractFilePath(std::string_view file) { return Files::FolderOf(file); }
std::string TGxPATH::ExtractFileName(std::string_view file) { return Files::NameOf(file); }
