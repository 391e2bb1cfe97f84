#include "foundation/TGxDELFILE.h"

#include "foundation/Files.h"

void TGxDELFILE::DeleteMatching(std::string_view mask) {
  const std::string folder = Files::FolderOf(mask);
  for (const auto& entry : Files::List(folder, Files::NameOf(mask)))
    if (!entry.folder) Files::Delete(Files::Combine(folder, entry.name));
}

void TGxDELFILE::DeleteTree(std::string_view folder) {
  if (folder.empty()) return;
  DeleteMatching(Files::Combine(folder, "*"));
  for (const auto& entry : Files::List(folder))
    if (entry.folder && !entry.link) DeleteTree(Files::Combine(folder, entry.name));
}
