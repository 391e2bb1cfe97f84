#pragma once
// Asks for a search key, offering those of the past and of the provider's index, and runs the search.
#include "screens/tables/search/company_search.h"
#include "toolkit/Form.h"
#include "toolkit/ListBox.h"
#include "toolkit/MenuItem.h"

struct SearchKind {
  CompanyPart part;
  const char* key_file;
  const char* caption;
};

class TfrmDlg010421 : public ui::Form {
 public:
  TfrmDlg010421(ui::Form* owner, const SearchKind& kind, const std::string& title, const std::string& key);
  std::function<void(int found)> OnCount;  // while it searches

  // What was found; none: cancelled. Either way the list of keys is kept.
  std::optional<TArrayOfString> Execute();
  std::string Key();

 private:
  void LoadKeys();
  void SaveKeys();
  void ShowKeys();
  void TakeSelectedKey();
  void MoveKey(int step);
  void RemoveKey();
  void RestoreKeys();
  void Search();

  const SearchKind kind_;
  ui::ListBox list_{this, "lbSrchKey"};
  ui::MenuItem menu_;
  TArrayOfString keys_, stored_;
  std::optional<TArrayOfString> found_;
  bool unreadable_ = false;  // the file of keys, which is then left alone
  bool taking_ = false;      // a key goes into the edit: the list stays as it is under the mouse
};
