#include "screens/realtime/quotes/TfrmFunc011001.h"

#include <algorithm>
#include <utility>

#include "application/TolStkGrpMgr.h"
#include "application/categories.h"
#include "application/warnings/TolWarnStk.h"
#include "dialogs/ToDlgUtil.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/utility_text.h"
#include "hosts/ToCloudMgr.h"
#include "hosts/ToSrvDataMgr.h"
#include "records/layouts/list_records.h"
#include "screens/base/Screen.h"
#include "screens/realtime/quotes/TfrmDlg011001.h"

namespace {

class Tleh011001 : public Tleh011000 {
 public:
  using Tleh011000::Tleh011000;
  bool IsSortEnabled() override {
    constexpr int kAllOtcStocks = 2;
    return Screen.FuncType != kCategoryQuotesScreen || Screen.Param.F1_GROUP_INDEX != kAllOtcStocks;
  }
};

// The rankings that follow the events "A", in the order of those events' numbers from 1.
constexpr int kRankingOfEvent[] = {13, 12, 9, 10};

}  // namespace

// ---- Categories

std::unique_ptr<ToLEH> TfrmFunc011001::CreateLEH() { return std::make_unique<Tleh011001>(*this, *Layout); }

Categories TfrmFunc011001::FillCategories() { return GetSectorGroups(); }

void TfrmFunc011001::ResetGroupId() {
  TfrmFunc::ResetGroupId();
  categories_ = FillCategories();
  const int chosen = Child.Record.ModeNumber, left = ParamFile.GetInt("F1_GROUP_INDEX");
  Param.F1_GROUP_INDEX = chosen >= 0 ? chosen : left;
  shown_ = {FuncStkGroupID, left};
}

void TfrmFunc011001::RegisterWithChild() { Child.Record.RealTime.LAST_VK_F1_FT = FuncType; }

TGxCIS::Set TfrmFunc011001::GetExtraPopupTags() {
  TGxCIS::Set tags = TfrmFunc011000::GetExtraPopupTags();
  TGxCIS::Include(tags, kPopupAddToGroup);
  return tags;
}

Category TfrmFunc011001::Current() {
  int& index = Param.F1_GROUP_INDEX;
  if (!Child.PendingCategory.empty() && Child.Screen() == this) {
    const auto found = std::ranges::find(categories_, std::exchange(Child.PendingCategory, {}), &Category::name);
    if (found != categories_.end()) Child.Record.ModeNumber = index = static_cast<int>(found - categories_.begin());
  }
  if (index < 0 || index >= std::ssize(categories_)) index = 0;  // it was chosen in a list with more categories
  return categories_.empty() ? Category{"", 0} : categories_[static_cast<std::size_t>(index)];
}

int TfrmFunc011001::GetCategoryId() { return Current().id; }

std::string TfrmFunc011001::ListCaption() { return quote_rows::CategoryCaption(Current().name); }

void TfrmFunc011001::OpenGroupSetup() {
  TArrayOfString names;
  for (const Category& category : categories_) names.push_back(category.name);
  if (const auto chosen = TfrmDlg011001::Execute(Child, GetChooserCaption(), names, Param.F1_GROUP_INDEX))
    Child.SetActiveFuncMode(*chosen);
}

void TfrmFunc011001::DoKeyDown(int& key, unsigned shift) {
  if (key != ui::kF1) return TfrmFunc011000::DoKeyDown(key, shift);
  key = 0;
  if (!categories_.empty()) Child.SetActiveFuncMode((Param.F1_GROUP_INDEX + 1) % static_cast<int>(categories_.size()));
}

void TfrmFunc011001::DoKeyPress(char32_t& character) {
  if (character != U'*') return TfrmFunc011000::DoKeyPress(character);
  character = 0;
  int key = ui::kF1;
  DoKeyDown(key, 0);
}

TArrayOfString TfrmFunc011001::Func_GetActiveStockIdList() {
  constexpr int kMenuEntry = 5, kEveryStock = 123456;
  if (categories_.empty()) return {};
  const auto [name, id] = Current();
  const bool named_group = std::ranges::any_of(KOVA().Indices(), [shortcut = Format("%2.2d", id)](const auto& entry) {
    return entry.Market == kMenuEntry && entry.Shortcut.str() == shortcut;
  });
  if (!named_group && id >= 0 && id <= 99) return KOVA().Groups().GetIndustryCodes(id);
  if (FuncType == kRankedQuotesScreen) return Gateway::zGET_SORTED_IDLIST(id - kFirstSortKind, kEveryStock);
  if (id >= kFirstLegacyGroup) return TolStkGrpMgr::GetLegacyGroupCodes(id - kFirstLegacyGroup);
  return KOVA().Groups().GetSystemGroupCodes(name, categories_);
}

// ---- Rankings

Categories TfrmFunc011002::FillCategories() { return GetSortKinds(); }

TArrayOfString TfrmFunc011002::Func_GetActiveStockIdList() {
  loaded_ = Clock::Ticks();
  if (GetCategoryId() != kFirstSortKind + kWarnedStocksMode) return TfrmFunc011001::Func_GetActiveStockIdList();
  return KOVA().Warnings ? KOVA().Warnings->QuoteLines() : TArrayOfString{};
}

TArrayOfString TfrmFunc011002::GetSubscribeList() {
  TArrayOfString keys = TfrmFunc011001::GetSubscribeList();
  if (std::ranges::count(kRankingOfEvent, Param.F1_GROUP_INDEX)) keys.push_back("@A,");  // of stocks not yet listed
  return keys;
}

void TfrmFunc011002::DoEvent(char letter, const TArrayOfString& fields) {
  const int news = letter == 'A' && fields.size() > 1 ? ParseInt(fields[1], 0) : 0;
  if (news >= 1 && news <= std::ssize(kRankingOfEvent) && kRankingOfEvent[news - 1] == Param.F1_GROUP_INDEX)
    MarkReload();
  else
    TfrmFunc011001::DoEvent(letter, fields);
}

void TfrmFunc011002::DoTimer() {
  TfrmFunc011001::DoTimer();
  const std::int64_t seconds = KOVA().settings.user.GetInt("INTERVAL011002");
  if (seconds >= 10 && Clock::Ticks() - loaded_ > seconds * 1000) MarkReload();
}

// ---- The others

Categories TfrmFunc011003::FillCategories() { return GetLegacyGroups(); }

Categories TfrmFunc011004::FillCategories() { return GetOtherCategories(); }

TArrayOfString TfrmFunc011004::Func_GetActiveStockIdList() {
  const LongWork waits(*this);
  if (!IsCloudActive()) {
    ToDlgUtil::ShowProgressMessage("雲端主機未連線", 1000, &Child);
    return {};
  }
  const auto day = TGxUnionDate::Decode(KOVA().TradingDate());
  const std::string line = KOVA().LoadTextFile("STKSORT.IDX").value_or(StringList()).Value(Current().name);
  const TArrayOfString fields =
      Split(Replace(line, "#dt#", Format("%d%2.2d%2.2d", day.year + 1911, day.month, day.day)), ",");
  if (fields.size() < 4) return {};
  const auto cloud = SrvDataMgr;
  ToSrvDataMgr::CriteriaValues answer;
  if (cloud->GetDataFromSrvData_Criteria({fields[0] == "-1", ParseInt(fields[1], 0), Split(fields[3], ";"), fields[2]},
                                         {"0"}, answer))
    return answer.ids;
  if (CloudMgr) CloudMgr->SetActive(false);
  return {};
}

Categories TfrmFunc011005::FillCategories() { return GetWarnRecordFolders(); }

TArrayOfString TfrmFunc011005::Func_GetActiveStockIdList() {
  StringList lines;
  if (!categories_.empty())
    TGxU::LoadLines(lines, Files::Combine(TGxPATH::CurrentFolder(), "KVREAL\\RECORDS\\" + Current().name));
  TArrayOfString ids;
  for (const auto& line : lines)
    if (!Trim(line.text).empty()) ids.push_back(line.text);
  return ids;
}

void TfrmFunc011005::Receive(const ui::Message& message) {
  if (message.number != kWarningRecordsChanged) return TfrmFunc011001::Receive(message);
  const std::string shown = Current().name;
  categories_ = FillCategories();
  Child.PendingCategory = shown;
  DoReload();
}
