#include <algorithm>
#include <iterator>

#include "dialogs/ToDlgUtil.h"
#include "dialogs/file_questions.h"
#include "dialogs/help.h"
#include "dialogs/layouts/LayoutListForm.h"
#include "dialogs/layouts/layout_package.h"
#include "dialogs/pickers/picture_sheets.h"
#include "dialogs/pictures.h"
#include "dialogs/simple/questions.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/Text.h"

namespace {

// None: the export is cancelled.
std::optional<PackageGroups> AskAboutGroups(ui::Form* owner, const TArrayOfString& names) {
  constexpr int kWithout = 999999;
  if (names.empty()) return PackageGroups::With;
  ui::Form form(owner, "TfrmDlgYesNoExport", "匯出版面");
  ui::ListBox list(&form, "ListBox1");
  list.SetItems(names);
  form.Build(
      {{ui::Label("Label1", "以下自訂公式群組將匯出?").Color(ui::kRed)},
       {list},
       {ui::Button("BitBtn1", "匯出圖形版面及公式群組", ui::kOk),
        ui::Button("BitBtn3", "匯出圖形版面,不匯出公式群組", kWithout), ui::Button("BitBtn2", "取消匯出", ui::kCancel),
        ui::Button("BitBtn4", "說明", [&] { ToAsgUtils::ShowHelp(&form, "EXPORT"); })}});
  form["BitBtn1"].SetFocus();
  const int answer = form.ShowModal();
  if (answer == ui::kCancel) return std::nullopt;
  return answer == kWithout ? PackageGroups::Without : PackageGroups::With;
}

class ChartLayoutsForm : public LayoutListForm {
 public:
  ChartLayoutsForm(ui::Form* owner, int screen, std::string_view current_key, const NewLayoutWriter& write);

 private:
  void New() override;
  int AfterDeletingAnother() const override { return Count() - 1; }
  void Copy();
  void Export();
  void Import();

  const NewLayoutWriter& write_;
  const std::string extension_;
};

ChartLayoutsForm::ChartLayoutsForm(ui::Form* owner, int screen, std::string_view current_key,
                                   const NewLayoutWriter& write)
    : LayoutListForm(owner, {"TfrmF8DisplayModeSelect", "lbDispMode", "技術分析版面設定", "版面", "刪除這個版面設定?"},
                     LayoutList::OfChart(screen), current_key),
      write_(write),
      extension_(PackageExtension(screen)) {
  BuildWith({{ui::Button("bbCopy", "複製", [this] { Copy(); })},
             {ui::Button("bbExport", "匯出", [this] { Export(); })},
             {ui::Button("bbImport", "匯入", [this] { Import(); })}});
  SetPopupOf({"bbOK", "SpeedButton1", "SpeedButton2", "bbNew", "bbModify", "bbDelete", "bbExport", "bbImport"});
}

void ChartLayoutsForm::New() {
  constexpr int kArrangementSheet = 1286;
  const auto sheet = GetImageJpeg(kArrangementSheet);
  const auto entry = AskNewEntry(sheet ? *sheet : DrawArrangementSheet(), 6);
  if (!entry) return;
  if (write_) write_(*entry, layouts_.FilePath(*entry));
  Append(*entry, Count());
}

void ChartLayoutsForm::Copy() {
  if (!Selected()) return;
  SavedLayout copy = *Selected();
  copy.number = layouts_.NewNumber();
  copy.name = layouts_.FreeName(copy.name + "_複製");
  const std::string file = layouts_.FilePath(*Selected());
  // A layout that was never opened has no file, and neither has its copy: both begin as their arrangement does.
  if (!Files::Exists(file) || TGxlFileMgr::CopyFile(file, layouts_.FilePath(copy)))
    Append(copy, list_.Value());
  else
    ToDlgUtil::ReportFailedSave(this, layouts_.FilePath(copy));
}

void ChartLayoutsForm::Export() {
  if (!Selected()) return;
  const LayoutExport package(layouts_, *Selected());
  if (const auto groups = AskAboutGroups(this, package.GroupNames())) {
    const std::string plain = "匯出版面" + extension_;
    const std::string name = Files::Exists(Files::Combine(ExportFolder(), plain))
                                 ? Files::NameOf(FirstFreeFile(ExportFolder(), "匯出版面_", extension_))
                                 : plain;
    if (const auto file = AskFile(this, {true, ExportFolder(), name, FilterOf(extension_)}))
      ToDlgUtil::ReportSaved(this, package.Complete() && TGxlFileMgr::SaveToFile(package.Lines(*groups), *file),
                             "版面匯出: ", *file);
  }
  SetResult(ui::kCancel);
}

void ChartLayoutsForm::Import() {
  const auto file = AskFile(this, {false, ExportFolder(), "", FilterOf(extension_)});
  if (!file) return;
  StringList lines;
  TGxlFileMgr::LoadStringList(lines, *file);
  LayoutImport package(std::move(lines));
  if (!package.Valid()) {
    ToDlgUtil::ShowNotice(this, "匯入版面格式不符", ui::kRed);
    return;
  }
  if (package.Screen() != layouts_.Screen() && !ToDlgUtil::Confirm(this, "匯入版面格式不符,\r\n是否強制匯入?")) return;
  const auto entry =
      package.Store(layouts_, [this](const std::string& what) { return ToDlgUtil::ConfirmOverwrite(this, what); });
  criteria_imported_ |= package.StoredCriteria();
  std::ranges::copy(package.StoredIndicators(), std::back_inserter(indicators_imported_));
  if (entry)
    Append(*entry, Count());
  else
    ToDlgUtil::ReportFailedSave(this, package.FailedFile());
}

}  // namespace

LayoutChoice TfrmF8DisplayModeSelect::Execute(ui::Form* owner, int screen, std::string_view current_key,
                                              const NewLayoutWriter& OnNewLayout) {
  return ChartLayoutsForm(owner, screen, current_key, OnNewLayout).Run();
}
