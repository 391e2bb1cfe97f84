#include "application/catalogues/HelpLinks.h"

#include "application/lines.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"

void HelpLinks::Load() {
  file_ = TGxDirMgr::MainFilePath("KOVADOC\\HELPURL.TXT");
  const Files::Loaded loaded = ReadLinesOrLog(lines_, file_);
  if (loaded == Files::Loaded::Missing) LogSystemFileError(file_);
  if (loaded == Files::Loaded::Unreadable) file_.clear();
}

std::string HelpLinks::FileOf(std::string_view topic, std::string_view otherwise) {
  if (topic.empty()) return std::string(otherwise);
  if (std::string link = Trim(lines_.Value(topic)); !link.empty()) return link;
  const int index = lines_.IndexOfName(topic);
  if (index >= 0 && otherwise.empty()) return {};
  if (index >= 0) lines_.Delete(index);
  lines_.Add(Format("%s=%s", topic, otherwise));
  if (!file_.empty()) TGxU::SaveToFile(lines_, file_);
  return std::string(otherwise);
}
