#include "shell/editing/maintenance_commands.h"

#include <algorithm>
#include <cctype>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/pickers/TfrmStkSelect.h"
#include "dialogs/simple/questions.h"
#include "foundation/Guard.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "shell/editing/Upkeep.h"
#include "toolkit/Desktop.h"
#include "toolkit/StringGrid.h"

namespace maintenance {
namespace {

using Gateway::SaveDays;
constexpr int kLeastDays = 15, kCodeLength = 6;
constexpr struct Family {
  const char *row, *label, *key;
  int SaveDays::*days;
  int most;
} kFamilies[] = {{"日線", "日線", "STKDAY", &SaveDays::stock, 10000},
                 {"週月線", "週月線", "WEEKDAY", &SaveDays::week, 10000},
                 {"分時", "分線", "REALDAY", &SaveDays::real, 150},
                 {"券商", "券商", "BRKDAY", &SaveDays::broker, 10000},
                 {"分價量", "分價量", "PQLDAY", &SaveDays::price_volume, 10000},
                 {"融資券", "融資券", "MARDAY", &SaveDays::margin, 10000}};

void Complain(ui::Form& owner, const std::string& text) { ToDlgUtil::ShowNotice(&owner, text, ui::kRed); }

void SaveSettings(ui::Form& owner) {  // the data service reads the file
  if (ToParam& program = KOVA().settings.program; !program.SaveToFile())
    Complain(owner, "存檔失敗: " + program.FileName);
}

std::string ChangeListing(Gateway::Listing what, const std::string& code, const std::string& name = {}) {
  const Gateway::Outcome outcome = Gateway::OnOffMarket(what, code, name);
  if (outcome.code == 0) ForgetResults();
  return outcome.message;
}

ui::Form& MainWindowOf(ui::Form& child) { return dynamic_cast<ui::Form&>(*child.Owner()); }

bool Occupied(ui::Form& owner) {
  if (!Upkeep::Running()) return false;
  ToDlgUtil::ShowNotice(&owner, "資料處理中\r\n請稍候", ui::kYellow);
  return true;
}

Upkeep::Step Cutting(ui::Form& main, const Family& family, int count) {
  const auto cut = [&family, count](std::string& failure) {
    SaveDays days = Gateway::GetSaveDay();
    days.*family.days = count;
    Gateway::SetSaveDay(days);
    if (Gateway::GetSaveDay().*family.days != count) failure = Format("存檔失敗: %s", family.label);
    return failure.empty();
  };
  return {Format("%s 資料轉換中...", family.label), cut, [&main, &family, count] {
            KOVA().settings.program.SetInt(family.key, count);
            SaveSettings(main);
          }};
}

Upkeep::Step Rechecking(std::string notice, const RecheckKind& kind) {
  return {std::move(notice), [&kind](std::string& failure) {
            const Gateway::Outcome outcome = Gateway::RecheckData(kind.kind);
            if (outcome.code != 0) failure = Format("%s: %s", kind.label, outcome.message);
            return true;
          }};
}

std::optional<SaveDays> AskSaveDays(ui::Form& owner, SaveDays days) {
  constexpr int kCount = std::size(kFamilies);
  ui::Form form(&owner, "TfrmDlgSaveDayCount", "儲存天數");
  ui::StringGrid grid(&form, "g0");
  grid.SetSize(3, kCount);
  grid.SetFixed(1, 0);
  grid.SetRowHeight(ui::Scaled(26));
  grid.SetNaturalSize({ui::Scaled(300), kCount * (ui::Scaled(26) + 1) + 2});
  for (int row = 0; const Family& family : kFamilies)
    grid.SetRowTexts(row++, {family.row, std::to_string(days.*family.days), Format("%d~%d", kLeastDays, family.most)});
  grid.Select({1, 0});
  grid.OnLook = [](ui::Cell cell, ui::CellLook& look) {
    look.h_align = cell.column == 1 ? 1 : 2;
    if (cell.column == 2) look.font.color = ui::kRed, look.back = ui::kSilver;
  };
  grid.OnEdit = [](ui::Cell cell) {
    return ui::CellEditor{cell.column == 1 ? ui::CellEditor::Integer : ui::CellEditor::None, {}};
  };
  const auto confirm = [&] {
    bool changed = false, lowered = false;
    for (int row = 0; const Family& family : kFamilies) {
      const std::string text = grid.At(1, row++);
      changed |= text != std::to_string(days.*family.days);
      lowered |= TGxU::LeadingNumberToInt(text) < days.*family.days;
    }
    const std::string question = "改變資料儲存天數?";
    const bool confirmed =
        lowered ? TfrmDlgYesNo::Execute(&form, question + "\r\n較舊的資料將永久刪除", TfrmDlgYesNo::Focus::No)
                : changed && TfrmDlgYesNo::Execute(&form, question);
    if (!confirmed) form.SetResult(ui::kCancel);
  };
  form.Build({{grid}, {ui::Button("BitBtn1", "確定", ui::kOk, confirm), ui::Button("BitBtn2", "取消", ui::kCancel)}});
  if (form.ShowModal() != ui::kOk) return {};
  for (int row = 0; const Family& family : kFamilies) days.*family.days = TGxU::LeadingNumberToInt(grid.At(1, row++));
  return days;
}

bool IsListed(const std::string& code) { return !KOVA().Groups().GetStkName(code, StkName::Long).empty(); }

}  // namespace

void SetSaveDays(ui::Form& owner) {
  if (Occupied(owner)) return;
  const SaveDays kept = Gateway::GetSaveDay();
  const auto wanted = AskSaveDays(owner, kept);
  if (!wanted) return;
  for (const Family& family : kFamilies)
    if (const int days = (*wanted).*family.days; days < kLeastDays || days > family.most)
      return void(ToDlgUtil::ShowNotice(
          &owner, Format("%s資料天數\r\n最小%d 最大%d", family.label, kLeastDays, family.most), ui::kYellow));
  std::deque<Upkeep::Step> steps;
  for (const Family& family : kFamilies)
    if (const int count = (*wanted).*family.days; count != kept.*family.days)
      steps.push_back(Cutting(MainWindowOf(owner), family, count));
  Upkeep::Start(MainWindowOf(owner), owner, std::move(steps));
}

void ListSecurity(ui::Form& owner) {
  ui::Form form(&owner, "TfrmDlgStockMarketing", "股票上市");
  const auto check = [&] {
    const bool taken = IsListed(Trim(form["Edit1"].Text()));
    if (taken) Complain(form, "代碼重複");
    form[taken ? "Edit1" : "Edit2"].SetFocus();
  };
  form.Build({{ui::Label("", "股票代碼"), ui::Number("Edit1"), ui::Button("BitBtn3", "檢查是否重複", check)},
              {ui::Label("", "股票名稱"), ui::Edit("Edit2")},
              OkCancelRow()});
  if (form.ShowModal() != ui::kOk) return;
  const std::string code = Trim(form["Edit1"].Text()), name = Trim(form["Edit2"].Text());
  const bool plain = std::ranges::all_of(code, [](unsigned char c) { return c < 0x80 && std::isalnum(c); });
  if (code.empty() || std::ssize(code) > kCodeLength || !plain)
    return Complain(owner, "錯誤: 無代碼");  // it names files
  if (name.empty()) return Complain(owner, "錯誤: 無名稱");
  ui::ShowMessage("股票上市:　" + ChangeListing(Gateway::Listing::Add, code, name));
}

void DelistSecurity(ui::Form& owner) {
  ui::Form form(&owner, "TfrmDlgStockUnMarketing", "股票下市");
  const auto code = [&] { return Trim(CutColumns(form["Edit1"].Text(), kCodeLength)); };
  const auto pick = [&] {
    if (std::string id = code(); TfrmStkSelect::Execute(&form, "選擇股票", id))
      form["Edit1"].SetText(Format("%-6s %-6s", id, KOVA().Groups().GetStkName(id, StkName::Long)));
  };
  const auto check = [&] {
    if (IsListed(code())) return;
    form.SetResult(0);
    Complain(form, "無此代碼...");
    form["Edit1"].SetFocus();
  };
  form.Build({{ui::Label("", " 股票:"), ui::Number("Edit1").Width(180), ui::Button("BitBtn3", "選擇股票", pick)},
              {ui::Button("BitBtn1", "確定", ui::kOk, check), ui::Button("BitBtn2", "取消", ui::kCancel)}});
  if (form.ShowModal() != ui::kOk) return;
  ui::ShowMessage(Format("股票下市:%s %s", code(), ChangeListing(Gateway::Listing::Remove, code())));
}

void ChangeListings(ui::Form& owner, Gateway::Listing what, const std::string& caption) {
  if (!TfrmDlgYesNo::Execute(&owner, caption + "?")) return;
  Gateway::Outcome outcome;
  ToDlgUtil::ShowProgressMessage(caption + "\r\n請稍候", 0);
  Guard("TfrmMain.OnOffMarket", [&] { outcome = Gateway::OnOffMarket(what); });
  ForgetResults();  // one that has failed may have changed another list
  ToDlgUtil::CloseProgressMessage();
  if (outcome.code != 0) Complain(owner, outcome.message.empty() ? "存檔失敗" : outcome.message);
}

bool NoWarrants() { return SameText(KOVA().settings.program.GetString("NOWARRANT", "NO"), "YES"); }

void ToggleNoWarrants(ui::Form& owner) {
  KOVA().settings.program.SetString("NOWARRANT", NoWarrants() ? "NO" : "YES");
  SaveSettings(owner);
}

void Recheck(ui::Form& owner, const RecheckKind& kind) {
  if (Occupied(owner) || !TfrmDlgYesNo::Execute(&owner, Format("重整%s?", kind.name))) return;
  Upkeep::Start(MainWindowOf(owner), owner, {Rechecking(Format("%s重整中...", kind.name), kind)});
}

void RecheckAll(ui::Form& owner) {
  if (Occupied(owner) || !TfrmDlgYesNo::Execute(&owner, "重整全部資料?")) return;
  std::deque<Upkeep::Step> steps;
  for (const RecheckKind& kind : kRecheckKinds) steps.push_back(Rechecking(Format("%s 重整中...", kind.label), kind));
  Upkeep::Start(MainWindowOf(owner), owner, std::move(steps));
}

}  // namespace maintenance
