#include "dialogs/keys/TfrmDlgFuncMapEdit.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "application/TolFuncInfo.h"
#include "application/categories.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/help.h"
#include "dialogs/simple/button_menu.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"
#include "records/layouts/list_records.h"
#include "toolkit/ListBox.h"

using TfrmDlgFuncMapEdit::Source;
using TfrmDlgFuncMapEdit::TreePlace;

namespace {

StringList LoadMenuFile(ui::Form* owner, std::string file) {
  if (file.empty()) file = TGxDirMgr::AppFilePath("KOVADOC\\SHORTCUT.TXT");
  StringList lines;
  if (!TGxU::LoadLines(lines, file)) {
    const std::string message = Files::Native(file) + " 不存在";
    TGxDEBUG::LogExcept(message);
    ToDlgUtil::ShowProgressMessage(message, 1000, owner);
  }
  return lines;
}

class FuncMapForm : public ui::Form {
 public:
  FuncMapForm(ui::Form* owner, const Source& source, QuickCodeMap codes, const TreePlace& place);
  TreePlace Place();

  QuickCodeMap codes;

 private:
  std::string Title(const std::string& line) const;
  std::string Describe(const std::string& line) const {
    return Format("%-3s %s", QuickCodeMap::CodeOf(line), Title(line));
  }
  void Fill(ui::ListBox& list, const TArrayOfString& lines, int selected) const;
  void ShowMenu();
  void ShowKeys(int selected);
  void ChangeCode();
  void Restore();
  void AddKey();
  void RemoveKey();
  void MoveKey(int step);

  const Source& source_;
  const ShortcutMenus menus_;
  TArrayOfString shown_;  // the lines of the menu's screens
  ui::ListBox options_{this, "lbOption"}, keys_{this, "lbUser"};
  std::unique_ptr<ui::MenuItem> popup_;
};

FuncMapForm::FuncMapForm(ui::Form* owner, const Source& source, QuickCodeMap given, const TreePlace& place)
    : Form(owner, "TfrmDlgFuncMapEdit", source.caption),
      codes(std::move(given)),
      source_(source),
      menus_(LoadMenuFile(owner, source.menu_file), source.accept_menu, source.accept_items) {
  options_.SetNaturalSize({ui::Scaled(270), ui::Scaled(380)});
  Build({{ui::Tree("tvMenuItem", [this] { ShowMenu(); }).Width(220),
          ui::Group("gbxOption", "　快速功能鍵　",
                    {{options_}, {ui::Button("bbEditKey", "修改快速鍵", [this] { ChangeCode(); })}}),
          ui::Group("gbxUser", "　首頁快速鍵　",
                    {{keys_},
                     {ui::Button("bbAdd", "加入", [this] { AddKey(); }).Width(60),
                      ui::Button("bbRemove", "刪除", [this] { RemoveKey(); }).Width(60),
                      ui::Button("bbUP", "上移", [this] { MoveKey(-1); }).Width(60),
                      ui::Button("bbDown", "下移", [this] { MoveKey(1); }).Width(60)}})},
         {ui::Button("Button1", "恢復預設值", [this] { Restore(); }), ui::Button("bbOK", "確定", ui::kOk),
          ui::Button("BitBtn3", "取消", ui::kCancel),
          ui::Button("bbHelp", "說明", [this] { ToAsgUtils::ShowHelp(this, "FUNCMAP"); })}});
  popup_ = ButtonMenu(*this, {{"bbEditKey"}});
  options_.SetPopup(popup_.get());
  options_.OnDblClick = [this] { ChangeCode(); };

  const auto index_of = [this](const std::string& text) {
    const auto found = std::ranges::find(menus_.tree, text, Trim);
    return found == menus_.tree.end() ? 0 : static_cast<int>(found - menus_.tree.begin());
  };
  (*this)["tvMenuItem"].SetItems(menus_.tree, index_of(place.selected));
  OnActivate = [this, top = index_of(place.top)] {  // the tree scrolls only when it has its size
    (*this)["tvMenuItem"].SetTop(top);
    OnActivate = nullptr;
  };
  ShowMenu();
  ShowKeys(0);
}

TreePlace FuncMapForm::Place() {
  const ui::Control& tree = (*this)["tvMenuItem"];
  return {tree.Text(), tree.Top() < 0 ? "" : Trim(menus_.tree[tree.Top()])};
}

std::string FuncMapForm::Title(const std::string& line) const {
  const int screen = QuickCodeMap::ScreenOf(line);
  return source_.title ? source_.title(screen) : KOVA().Screens().GetFuncName(screen);
}

void FuncMapForm::Fill(ui::ListBox& list, const TArrayOfString& lines, int selected) const {
  TArrayOfString texts;
  for (const std::string& line : lines) texts.push_back(Describe(line));
  list.SetItems(texts, std::min(std::max(selected, 0), static_cast<int>(lines.size()) - 1));
}

void FuncMapForm::ShowMenu() {
  shown_.clear();
  if (const auto menu = menus_.screens.find((*this)["tvMenuItem"].Text()); menu != menus_.screens.end())
    for (const int screen : menu->second) shown_.push_back(codes.LineOf(screen));
  Fill(options_, shown_, options_.Value());
}

void FuncMapForm::ShowKeys(int selected) {
  Fill(keys_, codes.keys, selected);
  (*this)["bbAdd"].SetEnabled(std::ssize(codes.keys) < QuickCodeMap::kMostKeys);
  (*this)["bbRemove"].SetEnabled(!codes.keys.empty());
}

void FuncMapForm::ChangeCode() {
  if (options_.Value() < 0) return;
  const std::string line = shown_[options_.Value()];
  std::string code = QuickCodeMap::CodeOf(line);
  if (!ToDlgUtil::AskNumber(this, {.caption = " 修改快速鍵 ", .prompt = Title(line), .keypad = false}, code)) return;
  code = Trim(code);
  if (const std::string owner = codes.LineOfCode(code); !owner.empty() && owner != line) {
    ToDlgUtil::ShowNotice(this, "快速鍵已存在！\r\n" + Describe(owner));
  } else if (const TrNdxIdLst* const category = FindCategory(code); category) {
    ToDlgUtil::ShowNotice(this, Format("快速鍵已存在！\r\n%-3s %s", code, category->TypeName.str()));
    return;
  }
  if (!codes.ChangeCode(line, code)) return;
  ShowMenu();
  ShowKeys(keys_.Value());
}

void FuncMapForm::Restore() {
  codes.Restore(source_.default_codes);
  ShowMenu();
  ShowKeys(keys_.Value());
}

void FuncMapForm::AddKey() {
  if (options_.Value() >= 0 && codes.AddKey(shown_[options_.Value()])) ShowKeys(QuickCodeMap::kMostKeys);
}

void FuncMapForm::RemoveKey() {
  if (keys_.Value() < 0) return;
  codes.keys.erase(codes.keys.begin() + keys_.Value());
  ShowKeys(keys_.Value());
}

void FuncMapForm::MoveKey(int step) {
  const int from = keys_.Value(), to = from + step;
  if (from < 0 || to < 0 || to >= std::ssize(codes.keys)) return;
  std::swap(codes.keys[from], codes.keys[to]);
  ShowKeys(to);
}

}  // namespace

bool TfrmDlgFuncMapEdit::Execute(ui::Form* owner, const Source& source, QuickCodeMap& codes, TreePlace& place) {
  FuncMapForm form(owner, source, codes, place);
  if (form.ShowModal() != ui::kOk) return false;
  codes = form.codes;
  place = form.Place();
  return true;
}
