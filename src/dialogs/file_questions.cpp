#include "dialogs/file_questions.h"

#include "dialogs/ToDlgUtil.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/text/Text.h"
#include "foundation/text/first_free.h"

std::string ExportFolder() { return Files::Native(TGxDirMgr::MainFilePath("KOVAFILE\\USER\\EXPORT")); }
std::string PictureFolder() { return Files::Native(TGxDirMgr::MainFilePath("KOVAFILE\\GRAPH")); }

namespace {
std::string WithExtension(const std::string& file, const std::string& extension) {
  if (extension.empty()) return file;
  const std::string name = UpperCase(Files::NameOf(file));
  return Files::FolderOf(file) + name + (name.find(extension) == std::string::npos ? extension : "");
}
}  // namespace

std::optional<std::string> AskFile(ui::Form* owner, ui::FileQuestion question, const std::string& extension) {
  Files::MakeFolder(question.folder);  // where that fails, the user chooses another
  question.ask_before_overwriting = false;
  for (;;) {
    auto file = ui::desktop.AskFile(owner, question);
    if (!file) return {};
    if (!question.save) return Files::Exists(*file) ? file : std::nullopt;
    file = WithExtension(*file, extension);
    const std::string name = Files::NameOf(*file);
    if (!Files::Exists(*file) || ToDlgUtil::ConfirmOverwrite(owner, name)) return file;
    question.folder = Files::FolderOf(*file), question.name = name;
  }
}

std::string FilterOf(const std::string& extension) { return Format("*%s|*%s", extension, extension); }

std::string FirstFreeFile(const std::string& folder, const std::string& stem, const std::string& extension) {
  return FirstFreeName(Files::Combine(folder, stem), 1, Files::Exists, extension);
}
