#include "foundation/files/TGxDELFILE.h"

#include "foundation/files/Files.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"

void TGxDELFILE::DeleteMatching(std::string_view mask) {
  const std::string folder = Files::FolderOf(mask);
  for (const auto& entry : Files::List(folder, Files::NameOf(mask)))
    if (!entry.folder) Files::Delete(Files::Combine(folder, entry.name));
}

void TGxDELFILE::DeleteTree(std::string_view folder) {
  StringList files;
  if (!folder.empty() && TGxU::ListFolderFiles(folder, files)) TGxlFileMgr::DeleteFiles(files);
}

void DeletePeriodFiles(std::string_view folder, const TGxCIS::Set& periods) {
  for (std::uint8_t period = 0; period <= 50; ++period)
    if (TGxCIS::InSet(period, periods)) TGxDELFILE::DeleteMatching(Files::Combine(folder, Format("*.%2.2d", period)));
}
