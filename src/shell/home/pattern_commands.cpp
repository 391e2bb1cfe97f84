#include <algorithm>

#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/TfrmFormulaEdit.h"
#include "dialogs/help.h"
#include "dialogs/pickers/TfrmChartSelect.h"
#include "dialogs/pictures.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/numbered_files.h"
#include "foundation/files/utility_files.h"
#include "indicators/formulas/TGxSOC.h"
#include "indicators/likeness/TGxLIKE.h"
#include "screening/ToCriGrpMgr.h"
#include "screens/base/Screen.h"
#include "shell/home/TfrmChild01.h"
#include "shell/home/commands.h"
#include "shell/home/pattern_groups.h"

namespace home {
namespace {

constexpr int kSheetColumns = 6;

struct OwnKind {
  int screen;
  const char* list;  // its lines are "cell=name;pattern"
  int token;
  const char* help;
};
constexpr OwnKind kCandles{kOwnCandlePatternScreen, "LIKE_K", TGxSOC::kLikeK, "KLIKE_SEL"},
    kPrices{kOwnPricePatternScreen, "LIKE_CP", TGxSOC::kLikeLine, "CPLIKE_SEL"};

// The sheet of the user's own patterns, with the buttons that change them.
class OwnPatterns {
 public:
  OwnPatterns(TfrmChild01& child, const OwnKind& kind, const std::string& caption)
      : child_(child),
        kind_(kind),
        sheet_(&child, ui::Canvas(), {kSheetColumns, kSheetColumns, kSheetColumns}, kSheetColumns) {
    sheet_.SetText(caption);
    sheet_.ShowPatterns(kind.screen, {.replace = [this] { ReplacePattern(); },
                                      .rename = [this] { RenamePattern(); },
                                      .remove = [this] { DeletePattern(); },
                                      .reset = [this] { ResetPatterns(); }});
    sheet_["bbHelp010602"].OnClick = [this] { ToAsgUtils::ShowHelp(&sheet_, kind_.help); };
  }
  std::optional<TGxLIKE::Condition> Choose() { return sheet_.ShowModal() == ui::kOk ? Selected() : std::nullopt; }

 private:
  int Cell() const { return sheet_.GetSelectedIndex(); }
  std::string Key() const { return Format("%4.4d", Cell()); }
  std::optional<TGxLIKE::Condition> Selected() const {
    return TGxLIKE::BuildLikeCondition(kind_.screen == kCandles.screen, Cell());
  }
  void DropResults(int cell) { child_.SendMain({kPatternChanged, cell, kind_.screen}); }

  bool Save(const StringList& lines) {
    const std::string file = TGxDirMgr::UserFilePath(kind_.list + std::string(".TXT"));
    StringList old;
    if (TGxU::ReadLines(old, file) != Files::Loaded::Unreadable && TGxU::SaveToFile(lines, file)) return true;
    ToDlgUtil::ReportFailedSave(&sheet_, file);
    return false;
  }
  bool SetCell(const std::string& definition) {  // "": it becomes empty
    StringList lines = TGxLIKE::LoadDefinitionList(kind_.list);
    lines.SetValue(Key(), definition);
    return Save(lines);
  }

  void ReplacePattern() {
    const auto token = ExecuteFormulaEditLite(&sheet_, {.page_code = kind_.token});
    const TArrayOfString ids = token ? TGxSOC::ParseCode(*token).asPar : TArrayOfString{};
    const ToCri* const cri = ids.size() == 1 ? KOVA().Criteria().GetActiveCriGrp().FindCri(ids[0]) : nullptr;
    if (!cri) return;
    // This sheet compares with the close alone.
    if (const int lines = TGxLIKE::PlaneCountOfToken(cri->Sample.Pattern);
        kind_.token == TGxSOC::kLikeLine && lines > 1)
      return void(ToDlgUtil::ShowNotice(&sheet_, Format("[%s]有%d條折線,\r\n請選擇只有1條的", cri->Name(), lines),
                                        ui::kYellow));
    const std::string definition = cri->Name() + ';' + (cri->IsPattern() ? cri->Sample.Pattern : cri->Formula);
    if (ToDlgUtil::Confirm(&sheet_, "換成 " + cri->Name() + "?") && SetCell(definition)) DropResults(Cell());
  }

  void RenamePattern() {
    const auto pattern = Selected();
    std::string name = pattern ? pattern->name : "";
    if (!pattern || !ToDlgUtil::ChangeName(&sheet_, "型態命名", " 輸入名稱:", name) || name.empty()) return;
    std::ranges::replace_if(
        name, [](char c) { return std::string_view(" ,/;\\|").find(c) != std::string::npos; }, '_');
    const std::string old = TGxLIKE::LoadDefinitionList(kind_.list).Value(Key());
    if (const std::size_t end = old.find(';'); end != old.npos) SetCell(name + old.substr(end));
  }

  void DeletePattern() {
    const auto pattern = Selected();
    if (pattern && ToDlgUtil::Confirm(&sheet_, "刪除 " + pattern->name + "?") && SetCell("")) DropResults(Cell());
  }

  void ResetPatterns() {
    if (!ToDlgUtil::Confirm(&sheet_, "選單恢復預設?")) return;
    const std::string name = kind_.list + std::string(".DEF");
    if (StringList defaults; !TGxU::LoadLines(defaults, TGxDirMgr::AppFilePath(name)))
      ToDlgUtil::ShowNotice(&sheet_, name + " 不存在", ui::kRed);
    else if (Save(defaults))
      DropResults(kAllPatterns);
  }

  TfrmChild01& child_;
  const OwnKind& kind_;
  TfrmChartSelect sheet_;
};

void PickOwnPattern(const Click& click, const OwnKind& kind) {
  TfrmChild01& child = click.child;
  const auto pattern = OwnPatterns(child, kind, TitleOf(click.item)).Choose();
  if (!pattern || !child.CanSwitchScreen()) return;
  const auto choose = [&](const std::string& name, const std::string& formula) {
    KOVA().settings.user.SetString(Format("NAME%6.6d", kind.screen), name);
    KOVA().settings.user.SetString(Format("SOC%6.6d", kind.screen), formula);
  };
  choose(pattern->name, pattern->formula);
  if (child.iActiveFuncType() != kind.screen) return child.OpenScreen(kind.screen);

  child.ComeBack();
  TfrmFunc& screen = *child.Screen();
  const ResultFile shown = screen.Result;
  const std::string name = screen.ParamFile.GetValue("NAME"), formula = screen.ParamFile.GetValue("SOC");
  screen.AfterCreate();  // it takes the new pattern before it computes anything
  screen.DoSetup();
  if (!shown || screen.Result != shown) return;
  choose(name, formula);  // cancelled: the table stays, and with it its pattern
  screen.AfterCreate();
}

void PickCandlePattern(const Click& click, const PatternGroup& group) {
  auto picture = GetImageJpeg(group.picture);
  if (!picture) return void(ToDlgUtil::ShowNotice(&click.child, TGxU::PictureFileName(group.picture) + " 不存在"));
  TfrmChartSelect sheet(&click.child, std::move(*picture), group.counts, kSheetColumns);
  sheet.SetText(TitleOf(click.item));
  if (sheet.ShowModal() != ui::kOk || sheet.GetSelectedIndex() < 0) return;
  const int screen = group.screens.at(static_cast<std::size_t>(sheet.GetSelectedIndex()));
  KOVA().settings.user.SetString(Format("NAME%6.6d", screen), click.item.caption);
  click.child.OpenScreen(screen);
}

}  // namespace

void ShowPatternPicker(const Click& click) {
  if (!click.child.CanSwitchScreen()) return;
  if (const PatternGroup* const group = FindPatternGroup(click.item.tag)) return PickCandlePattern(click, *group);
  PickOwnPattern(click, click.item.tag == kCandles.screen ? kCandles : kPrices);
}

}  // namespace home
