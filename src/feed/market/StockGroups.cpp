#include "feed/market/StockGroups.h"

#include "feed/securities/SecurityLists.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/utility_text.h"
#include "records/layouts/list_records.h"
#include "records/lists/TGxSysFileMgr.h"

namespace {

bool Before(const std::string& a, const std::string& b) { return CompareText(a, b) < 0; }

TArrayOfString FutureIds(const std::string& file) {
  constexpr std::string_view kVersion = "20231114";
  StringList lines;
  TGxU::LoadVersionedText(lines, file,
                          "20231114\n9501\n9502\n9503\n9504\n9505\n9506\n9507\n9508\n9509\n9510\n9511\n9512\n9615\n",
                          kVersion);
  TArrayOfString ids;
  for (const auto& line : lines)
    if (line.text != kVersion && !line.text.empty()) ids.push_back(line.text);
  return ids;
}

TArrayOfString LoadDlStkList(const std::string& file) {
  StringList lines;
  TGxU::LoadLines(lines, file);
  TArrayOfString ids;
  for (int i = 0; i < lines.Count() && !lines[i].empty(); ++i)
    if (const std::size_t dot = lines[i].find('.'); dot != std::string::npos) ids.push_back(lines[i].substr(0, dot));
  return ids;
}

TArrayOfString EmergingIds(const TArrayOfString& sorted_stocks) {
  StringList lines;
  TGxU::LoadLines(lines, FileNameOfType(file_type::kEmergingStocks));
  TArrayOfString ids;
  for (const auto& line : lines)
    if (std::string id = line.text.substr(0, line.text.find('='));
        !id.empty() && !std::ranges::binary_search(sorted_stocks, id, Before))
      ids.push_back(std::move(id));
  return ids;
}

std::string LineOf(const TrRealStkE26File& record) {  // of VORINT.STK
  std::string industry = record.IndustryCode.str();
  const int high_bits = record.KindByte >> 4;
  if (industry == "00") industry = high_bits == 1 ? "91" : high_bits == 3 ? "80" : industry;
  return Format("%s,%s,%s", record.StockID.str(), TGxU::StripSpaces(record.ShortName.str()), industry);
}

}  // namespace

StockGroups::Group StockGroups::GetStkGroupIndexOfSet(const ByteSet& leading) {
  return leading[kFirstCoBrand] ? kCoBrand81 : leading[kFirstCoBrand + 1] || leading[kLastCoBrand] ? kCoBrand82 : kAll;
}

TArrayOfString StockGroups::Ids(int group) const {
  const std::lock_guard lock(mutex_);
  return group >= 0 && group < Count() ? groups_[group] : TArrayOfString();
}

void StockGroups::Add(Group group, const std::string& id) {
  const std::lock_guard lock(mutex_);
  TArrayOfString& ids = groups_[group];
  if (const auto place = std::ranges::lower_bound(ids, id, Before); place == ids.end() || !SameText(*place, id))
    ids.insert(place, id);
}

void StockGroups::Set(Group group, TArrayOfString ids) {
  std::ranges::sort(ids, Before);
  ids.erase(std::unique(ids.begin(), ids.end(), SameText), ids.end());
  const std::lock_guard lock(mutex_);
  if (group < Count()) groups_[group] = std::move(ids);
}

void StockGroups::CREATE_STKGROUP(TGxSysFileMgr& system_files, const DayFiles& files) {
  constexpr int kLastCommonKind = 1, kLastStockKind = 2;
  const std::string name = FileNameOfType(file_type::kFeedSecurities);
  if (!Files::Exists(name)) return TGxDEBUG::LogExcept("File not Exists: " + name);
  const auto catalogue = system_files.GetSysFile(file_type::kFeedSecurities);
  if (!catalogue) return;

  TArrayOfString members[kWarrants + 1];
  for (const TrRealStkE26File& record : catalogue->Records<TrRealStkE26File>()) {
    if (record.KindClass() != 0 || record.Market() > 1) continue;
    const std::string id = record.StockID.str();
    if (!IsSafeId(id)) continue;
    if (record.Kind() == TrStkInfoRec::kWarrant) members[kWarrants].push_back(id);
    if (record.Kind() > kLastStockKind) continue;
    members[kAll].push_back(id);
    members[record.Market() == 0 ? kListed : kOverTheCounter].push_back(id);
    if (record.Kind() <= kLastCommonKind) members[kCommon].push_back(id);
  }
  for (int group = kAll; group <= kWarrants; ++group) Set(static_cast<Group>(group), std::move(members[group]));
  const TArrayOfString stocks = Ids(kAll);
  Set(kFutures, FutureIds(files.InRoot("VORINT.FUT")));
  Set(kDelisted, LoadDlStkList(files.InRoot("DLSTK.LST")));
  Set(kEmerging, EmergingIds(stocks));

  StringList lines, on_disk;
  for (const std::string& id : stocks)
    if (const auto* record = catalogue->Record<TrRealStkE26File>(catalogue->IndexOfId(id))) lines.Add(LineOf(*record));
  TGxU::LoadLines(on_disk, files.InRoot("VORINT.STK"));
  if (lines.Text() != on_disk.Text()) TGxU::SaveToFile(lines, files.InRoot("VORINT.STK"));
}

void StockGroups::CREATE_STKGROUP_81(int leading, SecurityLists& lists) {
  const Group group = GetStkGroupIndexOfSet(ByteSet().set(leading));
  TArrayOfString ids;
  for (int feed = kFirstCoBrand; feed <= kLastCoBrand; ++feed)
    if (GetStkGroupIndexOfSet(ByteSet().set(feed)) == group)
      lists.CoBrand(feed).ForEach([&](ToSecu_ZQ& security) {
        if (!security.Quote().IsZqFlagBit4()) ids.push_back(security.SecurityID());
      });
  Set(group, std::move(ids));
}
