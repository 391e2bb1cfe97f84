#include "dialogs/file_questions.h"

#include "dialogs/first_free.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/text/Text.h"

std::string ExportFolder() { return Files::Native(TGxDirMgr::MainFilePath("KOVAFILE\\USER\\EXPORT")); }
std::string PictureFolder() { return Files::Native(TGxDirMgr::MainFilePath("KOVAFILE\\GRAPH")); }

std::optional<std::string> AskFile(ui::Form* owner, const ui::FileQuestion& question) {
  Files::MakeFolder(question.folder);  // where that fails, the user chooses another
  const auto file = ui::desktop.AskFile(owner, question);
  return file && (question.save || Files::Exists(*file)) ? file : std::nullopt;
}

std::string FilterOf(const std::string& extension) { return Format("*%s|*%s", extension, extension); }

std::string WithExtension(const std::string& file, const std::string& extension) {
  const std::string name = UpperCase(Files::NameOf(file));
  return Files::FolderOf(file) + name + (name.find(extension) == std::string::npos ? extension : "");
}

std::string FirstFreeFile(const std::string& folder, const std::string& stem, const std::string& extension) {
  return FirstFreeName(Files::Combine(folder, stem), 1, Files::Exists, extension);
}
