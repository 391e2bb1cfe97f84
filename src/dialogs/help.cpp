#include "dialogs/help.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/text/Text.h"
#include "toolkit/Desktop.h"

namespace {

bool IsDocument(const std::string& name) {
  constexpr const char* kEndings[] = {".htm", ".html", ".mht",  ".chm", ".pdf", ".txt",
                                      ".doc", ".jpg",  ".jpeg", ".png", ".gif", ".bmp"};
  return std::ranges::any_of(kEndings, [&](const char* ending) { return LowerCase(name).ends_with(ending); });
}

// The help map is the provider's file: a name in it leads nowhere but into the help folder, and starts no program.
std::string HelpFile(const std::string& name) {
  if (!IsDocument(name) || name.find("..") != std::string::npos) return {};
  const std::string path = TGxDirMgr::MainFilePath("KOVAHELP\\" + name);
  return Files::Exists(path) ? Files::Native(path) : "";
}

}  // namespace

void ToAsgUtils::ShowHelp(ui::Form* owner, std::string_view topic) {
  OpenHelpFile(owner, KOVA().GetHelpFileName(topic));
}

void ToAsgUtils::OpenHelpFile(ui::Form* owner, const std::string& file, const std::string& not_found) {
  const bool address = file.starts_with("http://") || file.starts_with("https://");
  std::string target = HelpFile(address ? file.substr(file.rfind('/') + 1) : file);
  if (target.empty() && address) target = file;
  if (target.empty())
    ToDlgUtil::ShowNotice(owner, not_found);
  else if (!ui::desktop.Open(target))
    ToDlgUtil::ShowNotice(owner, "無法開啟!!!\r\n" + target);
}
