#include "shell/editing/TfrmChild02.h"

#include "application/ToKOVA.h"
#include "foundation/text/Text.h"
#include "screens/tables/editing/TfrmFunc0201.h"
#include "screens/tables/editing/record_dialogs.h"
#include "shell/TfrmMain.h"
#include "shell/editing/maintenance_commands.h"
#include "shell/screen_factory.h"
#include "shell/windows/window_keys.h"

namespace {

constexpr std::pair<int, const char*> kRecordItems[] = {
    {20100, "股價資料(日線)"},  {20101, "股價資料(週線)"}, {20102, "股價資料(月線)"}, {20103, "分時資料(1分線)"},
    {20104, "分時資料(5分線)"}, {20105, "券商資料"},       {20106, "分價量資料"},     {20107, "融資券資料"},
    {20108, "外資資料"},        {20109, "當沖資料"},       {20111, "自營商資料(日)"}, {20113, "投信資料"}};

ui::MenuItem& AddItem(ui::MenuItem& menu, const std::string& caption, std::function<void()> click = {}) {
  ui::MenuItem& item = menu.Add(std::make_unique<ui::MenuItem>(caption, 0, caption));
  item.OnClick = std::move(click);
  return item;
}

void AddNumbered(ui::MenuItem& menu, const char* caption, std::function<void()> click) {
  AddItem(menu, Format("%d. %s", std::ssize(menu.items) + 1, caption), std::move(click));
}

}  // namespace

TfrmChild02::TfrmChild02(TfrmMain& main, const TrChildForm* restore)
    : TfrmBaseChild(main, kEditChild, restore), main_(main) {
  AddRecordMenu();
  AddListingMenu();
  AddSettingsMenu();
  BuildPopup();
  SetMenu(&Menu);
  SetPopup(&Popup);
}

TfrmFunc* TfrmChild02::CREATE_FUNC_FORM(int number) { return CreateScreen(*this, number); }

void TfrmChild02::AddRecordMenu() {
  ui::MenuItem& menu = AddItem(Menu, "資料編輯");
  for (const auto& [screen, caption] : kRecordItems)
    AddNumbered(menu, caption, [this, screen = screen] { SelectRecords(*this, screen); });
}

void TfrmChild02::AddListingMenu() {
  ui::MenuItem& menu = AddItem(Menu, "股票上下市");
  AddItem(menu, "股票上市", [this] { maintenance::ListSecurity(*this); });
  AddItem(menu, "股票下市", [this] { maintenance::DelistSecurity(*this); });
  AddItem(menu, "下市認購權證",
          [this] { maintenance::ChangeListings(*this, Gateway::Listing::RemoveWarrants, "下市認購權證"); });
  AddItem(menu, "下市公司債",
          [this] { maintenance::ChangeListings(*this, Gateway::Listing::RemoveBonds, "下市公司債"); });
}

void TfrmChild02::AddSettingsMenu() {
  ui::MenuItem& menu = AddItem(Menu, "其他設定");
  AddItem(menu, "儲存天數", [this] { maintenance::SetSaveDays(*this); });
  AddItem(menu, "恢復預設股名檔",
          [this] { maintenance::ChangeListings(*this, Gateway::Listing::Restore, "恢復預設股名檔"); });
  ui::MenuItem& recheck = AddItem(menu, "資料重整");
  for (const auto& kind : maintenance::kRecheckKinds)
    AddNumbered(recheck, kind.name, [this, &kind] { maintenance::Recheck(*this, kind); });
  AddNumbered(recheck, "全部資料", [this] { maintenance::RecheckAll(*this); });
  ui::MenuItem& no_warrants = AddItem(menu, "排除權證/公司債", [this] { maintenance::ToggleNoWarrants(*this); });
  menu.OnClick = [&no_warrants] { no_warrants.checked = maintenance::NoWarrants(); };
}

void TfrmChild02::BuildPopup() {
  static constexpr std::pair<const char*, void (TfrmFunc0201::*)()> kEdits[] = {
      {"新增", &TfrmFunc0201::AddRecord}, {"刪除", &TfrmFunc0201::DeleteRecord}, {"修改", &TfrmFunc0201::ModifyRecord}};
  for (const auto& [caption, edit] : kEdits)
    AddItem(Popup, caption, [this, edit = edit] {
      if (TfrmFunc0201* const screen = PriceScreen()) (screen->*edit)();
    });
  Popup.OnClick = [this] {
    for (const auto& item : Popup.items) item->enabled = PriceScreen();
  };
}

TfrmFunc0201* TfrmChild02::PriceScreen() const {
  auto* const screen = dynamic_cast<TfrmFunc0201*>(Screen());
  return screen && screen->CanEdit() ? screen : nullptr;
}

void TfrmChild02::KeyDown(int& key, unsigned shift) {
  if (RunWindowKey(main_, *this, key, shift))
    key = ui::kNoKey;
  else
    TfrmBaseChild::KeyDown(key, shift);
}
