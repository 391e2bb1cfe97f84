// The chart's layouts: which one is shown, switching and saving.
#include "chart/pane_arrangements.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/criteria/TfrmDlgFCGroupSetup.h"
#include "dialogs/layouts/layout_dialogs.h"
#include "foundation/files/Files.h"
#include "foundation/files/unsaved_files.h"
#include "foundation/text/Text.h"
#include "screens/base/Screen.h"
#include "screens/base/messages.h"
#include "screens/chart/TfrmFunc0108.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/drawing/DrawingTools.h"

namespace {

constexpr std::string_view kNoName = "NO_NAME";

int ArrangementOf(const SavedLayout& layout) {
  return layout.arrangement >= 0 && layout.arrangement < kArrangementCount ? layout.arrangement : 0;
}

std::string Key(const char* stem, int screen) { return Format("%s_%6.6d", stem, screen); }

}  // namespace

void TfrmFunc0108::InitDefaultParams() {
  if (IsBrokerChart() || !Child.Record.ModeNames[IsMultiChart()].empty()) return;
  Child.Record.ModeNames[IsMultiChart()] = ParamFile.GetString(Key("KeyName", FuncType), kNoName);
  Child.Record.ModeReadOnly[IsMultiChart()] = ParamFile.GetString(Key("IsReadOnly", FuncType), "0").starts_with('1');
}

void TfrmFunc0108::SaveExtraParams() {
  if (IsBrokerChart()) return;
  ParamFile.SetString(Key("KeyName", FuncType), Child.Record.ModeNames[IsMultiChart()]);
  ParamFile.SetBool(Key("IsReadOnly", FuncType), IsModeReadOnly());
}

bool TfrmFunc0108::IsModeReadOnly() const { return !IsBrokerChart() && Child.Record.ModeReadOnly[IsMultiChart()]; }

bool TfrmFunc0108::MayChangeLayout() {
  if (!IsModeReadOnly()) return true;
  ToDlgUtil::ShowNotice(&Child, "取消唯讀後,才能更改 \r\n要取消唯讀,請按<DEL>", ui::kRed);
  return false;
}

// Only the list gives a file its name: the child's comes from window layouts, which may be anybody's.
void TfrmFunc0108::OpenDisplayMode() {
  mode_ = IsBrokerChart() ? ModeFile::OfBrokerChart(FuncType) : ModeFile{FuncType};
  if (!IsBrokerChart()) {
    LayoutList list = LayoutList::OfChart(FuncType);
    list.EnsureOne();
    std::string& name = Child.Record.ModeNames[IsMultiChart()];
    const SavedLayout* layout = list.Find(name);
    if (!layout && !list.entries.empty()) layout = &list.entries.front();
    if (layout) mode_.arrangement = ArrangementOf(*layout);
    if (layout && name != kNoName && !list.Unreadable()) {
      name = list.KeyText(*layout);
      mode_.path = list.FilePath(*layout);
      Child.Record.ModeReadOnly[IsMultiChart()] |= layout->read_only;
    }
  }
  Chart().SetPanes(mode_.arrangement, mode_.Load());
  DoReload();
  saved_mode_ = mode_.Essence(Chart().Records());
}

bool TfrmFunc0108::MaySaveMode() const {
  if (mode_.path.empty() || IsModeReadOnly()) return false;
  if (IsBrokerChart()) return true;
  const LayoutList list = LayoutList::OfChart(FuncType);  // another window may have locked or deleted it
  const SavedLayout* const layout = list.Find(Child.Record.ModeNames[IsMultiChart()]);
  return layout && !layout->read_only && ArrangementOf(*layout) == mode_.arrangement;
}

bool TfrmFunc0108::IsModeSaved() const {
  return std::ranges::equal(BytesOfAll(mode_.Essence(Chart().Records())), BytesOfAll(saved_mode_));
}

void TfrmFunc0108::SaveModeFile() {
  if (IsModeSaved() || !MaySaveMode()) return;
  const PaneRecords records = Chart().Records(), essence = mode_.Essence(records);
  const bool saved = mode_.Save(records);
  if (!saved) unsaved_files::Report(WhyUnsaved(records));
  // Without one of its indicators it cannot be saved before the next change.
  if (saved || ModeFile::PaneWithoutIndicator(records, mode_.arrangement) >= 0) saved_mode_ = essence;
}

// What comes of it is no change of this window's layout: saving that would undo what others have made of the file.
void TfrmFunc0108::FollowOthers(const std::function<void()>& show) {
  const bool saved = IsModeSaved();
  show();
  if (saved) saved_mode_ = mode_.Essence(Chart().Records());
}

std::string TfrmFunc0108::WhyUnsaved(const PaneRecords& records) const {
  const int pane = ModeFile::PaneWithoutIndicator(records, mode_.arrangement);
  if (pane < 0) return mode_.path;
  const LayoutList list = LayoutList::OfChart(FuncType);
  const SavedLayout* const layout = IsBrokerChart() ? nullptr : list.Find(Child.Record.ModeNames[IsMultiChart()]);
  return Format("版面 %s: 第%d格的指標已刪除,請選擇其他指標", layout ? layout->name : GetTitle(), pane + 1);
}

void TfrmFunc0108::SaveSettings() {
  SaveModeFile();
  TfrmFunc::SaveSettings();
}

void TfrmFunc0108::SaveModeDefault() {
  if (mode_.path.empty()) return;
  const PaneRecords records = Chart().Records();
  if (MaySaveMode()) {
    if (!mode_.Save(records)) return ToDlgUtil::ReportFailedSave(&Child, WhyUnsaved(records));
    saved_mode_ = mode_.Essence(records);
  }
  if (!Files::Copy(mode_.path, mode_.UserDefault())) ToDlgUtil::ReportFailedSave(&Child, mode_.UserDefault());
}

void TfrmFunc0108::EditDisplayModes() {
  if (IsBrokerChart()) return;
  SaveModeFile();
  std::string& name = Child.Record.ModeNames[IsMultiChart()];
  const LayoutChoice choice =
      TfrmF8DisplayModeSelect::Execute(&Child, FuncType, name, [&](const SavedLayout& layout, const std::string& file) {
        ModeFile{FuncType, ArrangementOf(layout), file}.Load();
      });
  Chart().Tools().SetDrawTool(DrawingTools::kNoTool);
  Child.TellCriteriaChanges({.cri_modified = choice.criteria_imported});

  const LayoutList list = LayoutList::OfChart(FuncType);
  const std::string chosen = choice.chosen ? list.KeyText(*choice.chosen) : name;
  const bool another = std::exchange(name, chosen) != chosen || choice.current_deleted;
  const SavedLayout* const layout = list.Find(name);
  Child.Record.ModeReadOnly[IsMultiChart()] = layout && layout->read_only;
  another ? OpenDisplayMode() : DoReload();  // an import may have replaced styles
  for (const int indicator : choice.indicators_imported) Child.SendMain({kOwnIndicatorChanged, indicator});
}
