#include "screens/tables/search/TfrmDlg010421.h"

#include <algorithm>

#include "dialogs/ToDlgUtil.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/threads/Loop.h"
#include "foundation/time/Clock.h"
#include "screens/base/Temporarily.h"

namespace {
enum Command { kSearch = 1, kMoveUp, kMoveDown, kRemove, kRestore };
constexpr ui::MenuRow kMenu[] = {{0, "開始搜尋", kSearch, "miSearch"},
                                 {0, "上移", kMoveUp, "miUp"},
                                 {0, "下移", kMoveDown, "miDown"},
                                 {0, "移除項目", kRemove, "miRemove"},
                                 {0, "恢復預設", kRestore, "miRestore"}};
constexpr int kPumpInterval = 50;
}  // namespace

TfrmDlg010421::TfrmDlg010421(ui::Form* owner, const SearchKind& kind, const std::string& title, const std::string& key)
    : Form(owner, "TfrmDlg010421", kind.caption), kind_(kind), menu_(kMenu, [this](ui::MenuItem& item) {
        if (item.tag == kSearch) (*this)["bbOK"].Click();
        if (item.tag == kMoveUp || item.tag == kMoveDown) MoveKey(item.tag == kMoveUp ? -1 : 1);
        if (item.tag == kRemove) RemoveKey();
        if (item.tag == kRestore) RestoreKeys();
      }) {
  Build({{ui::Label("pnlTitle", title).Align(2)},
         {ui::Label("", "輸入名稱"), ui::Edit("edSearchKey", key, [this] { ShowKeys(); })},
         {ui::Item(list_).Height(300)},
         {ui::Gauge("Gauge")},
         {ui::Button("bbRemove", "移除項目", [this] { RemoveKey(); }),
          ui::Button("bbRestore", "恢復預設", [this] { RestoreKeys(); }),
          ui::Button("bbOK", "搜尋", ui::kOk, [this] { Search(); }), ui::Button("bbCancel", "取消", ui::kCancel)}});
  list_.SetPopup(&menu_);
  list_.OnClick = [this] { TakeSelectedKey(); };
  list_.OnDblClick = [this] { (*this)["bbOK"].Click(); };
  (*this)["edSearchKey"].SelectAll();
  LoadKeys();
}

std::optional<TArrayOfString> TfrmDlg010421::Execute() {
  const bool confirmed = ShowModal() == ui::kOk;
  SaveKeys();
  return confirmed ? found_ : std::nullopt;
}

std::string TfrmDlg010421::Key() { return Trim((*this)["edSearchKey"].Text()); }

void TfrmDlg010421::LoadKeys() {
  StringList lines;
  unreadable_ = TGxlFileMgr::FileExists(kind_.key_file) && !TGxU::LoadLines(lines, kind_.key_file);
  stored_ = ToArray(lines);
  keys_ = MergedKeys(stored_, LoadKeywordIndex(kind_.part));
  ShowKeys();
}

void TfrmDlg010421::SaveKeys() {
  if (unreadable_ || keys_ == stored_) return;
  TGxlFileMgr::SaveToFile(ToList(keys_), kind_.key_file);
}

void TfrmDlg010421::ShowKeys() {
  if (taking_) return;
  const std::string typed = TGxU::UpperCaseBig5(Key());
  const TArrayOfString shown = KeysFor(keys_, typed);
  const auto same = typed.empty() ? shown.begin() : std::ranges::find(shown, typed, TGxU::UpperCaseBig5);
  list_.SetItems(shown, same == shown.end() ? -1 : static_cast<int>(same - shown.begin()));
}

void TfrmDlg010421::TakeSelectedKey() {
  if (list_.Value() < 0) return;
  const Temporarily taking(taking_, true);
  (*this)["edSearchKey"].SetText(list_.Text());
}

void TfrmDlg010421::MoveKey(int step) {
  TArrayOfString shown = list_.Items();
  const int from = list_.Value(), to = from + step;
  if (from < 0 || to < 0 || to >= std::ssize(shown)) return;
  std::iter_swap(std::ranges::find(keys_, shown[from]), std::ranges::find(keys_, shown[to]));
  std::swap(shown[from], shown[to]);
  list_.SetItems(std::move(shown), to);
}

void TfrmDlg010421::RemoveKey() {
  TArrayOfString shown = list_.Items();
  const int place = list_.Value();
  if (place < 0) return;
  std::erase(keys_, shown[place]);
  shown.erase(shown.begin() + place);
  list_.SetItems(shown, std::min(place, static_cast<int>(shown.size()) - 1));
}

void TfrmDlg010421::RestoreKeys() {
  if (!ToDlgUtil::Confirm(this, "產品選項恢復預設值?\r\n自定項目將被移除!")) return;
  TGxlFileMgr::MarkTemp(kind_.key_file);
  LoadKeys();
}

void TfrmDlg010421::Search() {
  TakeSelectedKey();
  const std::string key = Key();
  if (key.empty()) {
    ToDlgUtil::ShowNotice(this, "搜尋鍵不可為空字串!!!", ui::kRed);
    found_.emplace();
    return;
  }
  RememberKey(keys_, key);
  ShowKeys();
  for (const char* name : {"edSearchKey", "lbSrchKey", "bbRemove", "bbRestore", "bbOK"})
    (*this)[name].SetEnabled(false);
  std::int64_t pumped = Clock::Ticks();
  found_ = SearchAllStocks(kind_.part, key, [&](int percent, int found) {
    if (Clock::Ticks() - pumped < kPumpInterval) return true;
    (*this)["Gauge"].SetValue(percent);
    if (OnCount) OnCount(found);
    Loop::Pump();
    pumped = Clock::Ticks();
    return Result() == ui::kOk;
  });
}
