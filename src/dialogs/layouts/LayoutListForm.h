#pragma once
// What the dialogs of the chart's and of the main window's layouts share: the list with its order, names and locks.
// Every change is saved at once.
#include <memory>
#include <optional>
#include <vector>

#include "dialogs/layouts/layout_dialogs.h"
#include "toolkit/Form.h"
#include "toolkit/ListBox.h"
#include "toolkit/MenuItem.h"

class LayoutListForm : public ui::Form {
 public:
  struct Words {
    std::string form, list, caption;
    std::string noun;  // "版面"
    std::string delete_question;
  };
  LayoutChoice Run();

 protected:
  LayoutListForm(ui::Form* owner, Words words, LayoutList layouts, std::string_view current_key);
  void BuildWith(const ui::Rows& more_buttons);
  void SetPopupOf(const std::vector<std::string>& buttons);

  virtual void New() = 0;
  virtual int AfterDeletingAnother() const = 0;  // the entry to select
  // Asks for a template of the sheet and for a name. The entry has the template as its arrangement, and is not listed.
  std::optional<SavedLayout> AskNewEntry(ui::Canvas sheet, int columns);
  void Append(const SavedLayout& entry, int selected);

  const SavedLayout* Selected() const;
  int Count() const { return static_cast<int>(layouts_.entries.size()); }
  int CurrentIndex() const { return layouts_.IndexOfKey(current_key_); }

  LayoutList layouts_;
  ui::ListBox list_;
  bool criteria_imported_ = false;
  std::vector<int> indicators_imported_;

 private:
  void ShowList(int selected);
  void ShowSelection();
  void Changed(int selected);
  void Move(int to);
  void Lock();
  void Rename();
  void Delete();

  Words words_;
  std::string current_key_;
  bool current_deleted_ = false;
  std::unique_ptr<ui::MenuItem> popup_;
};
