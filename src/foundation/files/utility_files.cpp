#include "foundation/files/utility_files.h"

#include <stdexcept>

#include "foundation/TellUser.h"
#include "foundation/files/Files.h"
#include "foundation/files/StartProgram.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/damaged_files.h"
#include "foundation/text/Text.h"

namespace {

void AddFilesIn(std::string_view folder, StringList& files) {
  for (const auto& entry : Files::List(folder)) {
    std::string path = Files::Combine(folder, entry.name);
    if (!entry.folder)
      files.Add(std::move(path));
    else if (!entry.link)
      AddFilesIn(path, files);
  }
}

}  // namespace

bool TGxU::SaveToFile(const StringList& lines, std::string_view file, bool is_private) {
  return SaveToFile(ToBig5(lines.Text()), file, is_private);
}

bool TGxU::SaveToFile(std::span<const std::uint8_t> bytes, std::string_view file, bool is_private) {
  const bool saved = Files::Save(file, bytes, is_private);
  if (!saved) TGxDEBUG::LogExcept(Format("TGxU.SaveToFile Error: _sFN=%s", file));
  return saved;
}

bool TGxU::SaveBufferToFile(std::string_view file, std::span<const std::uint8_t> bytes) {
  return !bytes.empty() && SaveToFile(bytes, file);
}

Files::Loaded TGxU::ReadLines(StringList& lines, std::string_view file) {
  Bytes bytes;
  const Files::Loaded loaded = Files::Load(file, bytes);
  damaged_files::CheckText(file, bytes);
  constexpr std::string_view kMark = "\xEF\xBB\xBF";  // by which editors tell a text in UTF-8
  if (const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size()); text.starts_with(kMark))
    lines.SetText(text.substr(kMark.size()));
  else
    lines.SetText(FromBig5(bytes));
  return loaded;
}

void TGxU::LoadVersionedText(StringList& lines, std::string_view file, std::string_view built_in,
                             std::string_view tag) {
  const bool unreadable = ReadLines(lines, file) == Files::Loaded::Unreadable;
  if (!lines.Empty() && (tag.empty() || lines[0] == tag)) return;
  lines.SetText(built_in);
  if (!unreadable) SaveToFile(lines, file);
}

std::string TGxU::GetVersion(const StringList& values, std::string_view otherwise) {
  const std::string version = values.Value("VERSION");
  return version.empty() ? std::string(otherwise) : version;
}
void TGxU::SetVersion(StringList& values, std::string_view version) { values.SetValue("VERSION", version); }

bool TGxU::CheckFileExists(std::string_view file, bool raise) {
  const bool exists = Files::Exists(file);
  if (raise && !exists) throw std::runtime_error("File not found: " + std::string(file));
  return exists;
}
bool TGxU::CheckFileDir(std::string_view file, bool create) { return TGxPATH::CheckFileFolder(file, create); }

bool TGxU::CheckNameChars(std::string_view name) {
  const std::string refused = "\\/:*?\"<>|";
  if (name.find_first_of(refused) == name.npos) return true;
  TellUser("名稱不可包含下列任何字元:\r\n" + refused);
  return false;
}

void TGxU::DeleteTree(std::string_view folder, bool remove_folder) {
  if (folder.empty() || !Files::FolderExists(folder)) return;
  for (const auto& entry : Files::List(folder)) {
    const std::string path = Files::Combine(folder, entry.name);
    if (entry.folder && !entry.link)
      DeleteTree(path, remove_folder);
    else if (!Files::Delete(path))
      TGxDEBUG::LogExcept("DeleteFile Except: sFN=" + path);
  }
  if (remove_folder && !Files::Delete(folder))
    TGxDEBUG::LogExcept(std::string(folder) + (Files::FolderExists(folder) ? " exist" : " not exist"));
}

void TGxU::RemoveEmptyFolders(std::string_view folder) {
  for (const auto& entry : Files::List(folder)) {
    if (!entry.folder || entry.link) continue;
    const std::string path = Files::Combine(folder, entry.name);
    RemoveEmptyFolders(path);
    Files::Delete(path);
  }
}

bool TGxU::ListFilesRecursive(std::string_view folder, StringList& files) {
  files.Clear();
  AddFilesIn(folder, files);
  return true;
}
bool TGxU::ListFolderFiles(std::string_view folder, StringList& files) {
  return ListFilesRecursive(folder, files) && !files.Empty();
}

bool TGxU::RunHidden(std::string_view program) {
  return Files::Exists(program) && StartProgram(program, {}, ProgramWindow::Hidden);
}
bool TGxU::RunUpgrade(std::string_view folder) { return RunHidden(Files::Combine(folder, "UPGRD.EXE")); }
