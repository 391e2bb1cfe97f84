#include "application/categories.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "application/lines.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/text/Text.h"
#include "records/layouts/list_records.h"

namespace {

Categories Numbered(const TArrayOfString& names, int first) {
  Categories categories;
  for (const std::string& name : names) categories.push_back({name, first++});
  return categories;
}

}  // namespace

Categories GetSectorGroups() {
  using enum SystemGroup;
  return KOVA().GetSectorNameList({kBothBoards, kListed, kOverTheCounter, kNewListings, kEmerging, kIndices});
}

const TrNdxIdLst* FindCategory(std::string_view shortcut) {
  if (shortcut.empty()) return nullptr;
  for (const TrNdxIdLst& index : KOVA().Indices()) {
    const bool is_category = index.Market == 1 || index.Market == 2 || index.Market == 5 || index.Market == 101;
    if (is_category && index.Shortcut.str() == shortcut) return &index;
  }
  return nullptr;
}

Categories GetSortKinds() {
  return Numbered(
      SplitItems("類股順序,代碼順序,漲跌幅度,震盪幅度,成交張數,成交總值,內外盤比,週轉比率,今昨量比,漲停板股票,"
                 "跌停板股票,自定警示股,暫停撮合,注意處置-交易所,買超量順序,買超率順序,委買量順序,委賣量順序,"
                 "將除權息股,成交價順序,雙向當沖-現股,先買當沖-現股,融券賣出-平盤下,借券賣出-平盤下,分盤交易"),
      kFirstSortKind);
}

Categories GetLegacyGroups() {
  StringList lines;
  ReadLinesOrLog(lines, TGxDirMgr::AppFilePath("USER_M\\VORSTK.TXT"));
  Categories groups;
  for (int i = 0; i < lines.Count(); ++i) {
    if (Trim(lines[i]).empty()) continue;
    const std::string name = Trim(lines.Value(i));
    groups.push_back(
        {name.empty() ? "未命名" : name, kFirstLegacyGroup + std::clamp(ParseInt(lines.Name(i), 0), 0, 99999)});
  }
  return groups;
}

Categories GetOtherCategories() {
  const StringList lines = KOVA().LoadTextFile("STKSORT.IDX").value_or(StringList());
  if (lines.Empty()) TGxDEBUG::LogExcept("KOVADOC\\STKSORT.IDX 不存在");
  TArrayOfString names;
  for (int i = 0; i < lines.Count(); ++i)
    if (std::string name = Trim(lines.Name(i)); !name.empty()) names.push_back(std::move(name));
  return Numbered(names, 0);
}

Categories GetWarnRecordFolders() {
  TArrayOfString names;
  for (const Files::Entry& entry : Files::List(InCurrentFolder("KVREAL\\RECORDS")))
    if (entry.name.find('.') == std::string::npos) names.push_back(entry.name);
  return Numbered(names, 0);
}
