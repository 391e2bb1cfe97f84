#include "dialogs/layouts/LayoutListForm.h"
#include "dialogs/pictures.h"

namespace {

class WindowLayoutsForm : public LayoutListForm {
 public:
  WindowLayoutsForm(ui::Form* owner, std::string_view current_key, const NewLayoutWriter& write)
      : LayoutListForm(owner, {"TfrmDlgScreenSetup", "ListBox1", "視窗設定", "視窗", "移除這個視窗設定?"},
                       LayoutList::OfWindows(current_key), current_key),
        write_(write) {
    BuildWith({});
  }

 private:
  void New() override {
    constexpr int kTemplateSheet = 1312;
    const auto sheet = GetImageJpeg(kTemplateSheet);
    const auto entry = sheet ? AskNewEntry(*sheet, 7) : std::nullopt;
    if (!entry) return;
    if (write_) write_(*entry, layouts_.FilePath(*entry));
    Append({entry->number, 0, entry->name}, Count());
  }
  int AfterDeletingAnother() const override { return std::max(0, CurrentIndex()); }

  const NewLayoutWriter& write_;
};

}  // namespace

LayoutChoice TfrmDlgScreenSetup::Execute(ui::Form* owner, std::string_view current_key,
                                         const NewLayoutWriter& OnNewScreenLayout) {
  return WindowLayoutsForm(owner, current_key, OnNewScreenLayout).Run();
}
