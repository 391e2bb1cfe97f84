// The provider's texts and pictures, and the user's folder.
#include "application/State.h"
#include "application/lines.h"
#include "foundation/TellUser.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/utility_text.h"
#include "records/service/operations.h"

std::optional<StringList> ToKOVA::LoadTextFile(std::string_view name) const {
  const auto text = Service() ? razo::DocumentText(*Service(), name) : std::nullopt;
  if (!text) return {};
  StringList lines;
  lines.SetText(*text);
  return lines;
}

std::string ToKOVA::GetHelpFileName(std::string_view topic, std::string_view otherwise) {
  return state_->help_links.FileOf(topic, otherwise);
}

const TArrayOfString& ToKOVA::ScreenPictures() const { return state_->screen_pictures; }

TArrayOfString ToKOVA::GetProductNames() const {
  TArrayOfString names;
  std::string name, ids;
  for (const auto& line : LoadTextFile("PRODUCT.INX").value_or(StringList()))
    if (TGxU::SplitKeyAndIds(line.text, name, ids)) names.push_back(name);
  return names;
}

TArrayOfString ToKOVA::GetProductMembers(int product) const {
  std::string name, ids;
  for (const auto& line : LoadTextFile("PRODUCT.INX").value_or(StringList()))
    if (TGxU::SplitKeyAndIds(line.text, name, ids) && product-- == 0) return SplitItems(ids);
  return {};
}

Bytes ToKOVA::GetImageFileData(int picture) const {
  Bytes file;
  return state_->service.Ask(&IFiles::GetImageFileData, picture, file) ? file : Bytes();
}

std::optional<Document> ToKOVA::GetDocText(std::string_view key) const {
  constexpr std::string_view kGlossary = "#10221";
  if (key == kGlossary) {
    StringList lines;
    ReadLinesOrLog(lines, TGxDirMgr::MainFilePath("KOVAHELP\\FUND.DOC"));
    return Document{Document::kText, ToArray(lines)};
  }
  int kind = Document::kText;
  std::string text;
  if (!state_->service.Ask(&IFiles::GetAnnouncement, key, kind, text)) return {};
  text.erase(text.find_last_not_of(" \t\r\n") + 1);
  return Document{kind, SplitLines(text)};
}

TArrayOfString ToKOVA::GetUsedIndicators(const TArrayOfString& keys) {
  StringList groups(true);
  for (const std::string& key : keys) {
    StringList lines;
    ReadLinesOrLog(lines, TGxDirMgr::CriteriaFilePath(AsFileName(key) + ".IDX"));
    for (const auto& line : lines)
      if (const TArrayOfString fields = TGxU::SplitFields(line.text, ';'); fields.size() >= 4) groups.Add(fields[3]);
  }
  return ToArray(groups);
}

bool ToKOVA::RestoreUserFolder(std::string_view name) {
  if (name.empty() || name.starts_with('.') || name != AsFileName(name) || SameText(name, "USER")) return false;
  const auto folder = [](std::string_view sub_folder) {
    return Files::Native(Files::Combine(InCurrentFolder("KOVAFILE"), sub_folder));
  };
  const std::string backup = folder(name), user = folder("USER"), fresh = folder("RESTORE"), old = folder("REPLACED");
  StringList files;
  if (!TGxU::ListFolderFiles(backup, files)) return false;

  const auto copy = [&](const StringList::Line& file) {
    const std::string target = fresh + file.text.substr(backup.size());
    if (Files::Copy(file.text, target, false)) return true;
    TGxDEBUG::LogExcept(Format("Copy %s %s", file.text, target));
    return false;
  };
  const auto exchange = [&] {
    if (!Files::FolderExists(user)) return Files::Rename(fresh, user);
    TGxU::DeleteTree(old, true);
    if (!Files::Rename(user, old)) return false;
    if (Files::Rename(fresh, user)) return true;
    Files::Rename(old, user);
    return false;
  };
  TGxU::DeleteTree(fresh, true);
  const bool restored = std::ranges::all_of(files, copy) && Files::FlushFolder(fresh) && exchange();
  TGxU::DeleteTree(restored ? old : fresh, true);
  if (!restored) TellUser(Format("無法回復%s設定值\r\n目前的設定保持不變", name));
  return restored;
}
