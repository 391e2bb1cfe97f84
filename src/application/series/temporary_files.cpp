// The folders of the screens' results, and the deleting of results and value buffers.
#include "application/ToKOVA.h"
#include "application/catalogues/screens.h"
#include "application/lines.h"
#include "application/series/buffer_names.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/values/number_ranges.h"
#include "screening/ToCriGrpMgr.h"

namespace {

// Without the screens' settings, and without what the provider's server sent.
void AddDataFiles(const std::string& folder, TArrayOfString& files) {
  for (const Files::Entry& entry : Files::List(folder)) {
    const std::string name = UpperCase(entry.name), path = Files::Combine(folder, entry.name);
    if (!entry.folder && !name.ends_with(".PAR")) files.push_back(path);
    if (entry.folder && !entry.link && !name.starts_with("SRV")) AddDataFiles(path, files);
  }
}

bool HasGroupFolder(int screen) {
  constexpr NumberRange kWithout[] = {10000,          {10100, 10199}, {10212, 10222}, {10300, 10303},
                                      {11001, 11005}, 11101,          {20100, 20113}};
  return !IsIn(screen, kWithout);
}

}  // namespace

void ToKOVA::DeleteValueBuffers(int indicator, int item) {
  DeleteTempFiles("VALBUFF",
                  indicator == -1 ? TArrayOfString() : TArrayOfString{CustomLineBufferMark(indicator, item)});
}

void ToKOVA::DeleteAllBufferFiles() {
  DeleteTempFiles(".", {CriterionBufferMark(), "F010515\\", "F010516\\", "F010517\\", "F011000\\", "F011001\\",
                        "F011002\\", "F011003\\"});
}

void ToKOVA::DeleteTempFiles(std::string_view sub_folder, const TArrayOfString& parts) {
  const std::string temporary = Files::Native(TGxPATH::TempFolder());
  const std::string folder = Files::Native(Files::Combine(temporary, sub_folder));
  if (!folder.starts_with(temporary)) return;
  TArrayOfString files;
  AddDataFiles(folder, files);
  for (const std::string& file : files) {
    const std::string below = Replace(file.substr(temporary.size()), "/", "\\");
    bool wanted = parts.empty();
    for (const std::string& part : parts) wanted = wanted || TGxU::ContainsTextCI(below, Replace(part, "/", "\\"));
    if (wanted && !Files::Delete(file)) TGxlFileMgr::MarkTemp(file);
  }
}

TArrayOfString ToKOVA::ListOldDataFiles(std::string_view folder, FileAge age) {
  TArrayOfString files;
  AddDataFiles(Files::Native(folder), files);
  if (age == FileAge::Any) return files;
  const DateTime newest = TGxUnionDate::WordToDateTime(TGxDTU::DateWordOf(AsDateTime(GetCachedSeries(0).front())));
  const DateTime limit = (newest == kNoDateTime ? Clock::Now() : newest) - std::chrono::days(3);
  std::erase_if(files, [&](const std::string& file) { return TGxDTU::FileDateOf(file) >= limit; });
  return files;
}

std::string ToKOVA::GetFuncDataPath(int screen, std::string_view group_id) const {
  std::string path = TGxPATH::TempFolder();
  if (const int group = TGxU::LeadingNumberToInt(Trim(group_id), -1); group >= 0 && HasGroupFolder(screen))
    path += Format("\\G%6.6d", group);
  if (screen == kMultiSearchScreen) screen = kSearchScreen;  // both search by the user's conditions
  path += Format("\\F%6.6d", screen);
  if (screen == kTrackingScreen || screen == kStatisticsScreen || screen == kWatchListScreen)  // have a group each
    path += Format("\\%6.6d", screen);
  TGxPATH::ForceDirectories(path);
  return Files::Native(path);
}
