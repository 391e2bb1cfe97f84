#pragma once
// Edits the members of one watch list. It stores nothing: after OK the caller asks for them.
#include <memory>

#include "application/requests.h"
#include "dialogs/groups/member_list.h"
#include "toolkit/Form.h"
#include "toolkit/ListBox.h"
#include "toolkit/MenuItem.h"

class TfrmDlgGroupSetup2 : public ui::Form {
 public:
  // The other groups than that of `group_id` are offered for copying.
  TfrmDlgGroupSetup2(ui::Form* owner, const std::string& title, const TArrayOfString& members,
                     const std::string& group_id);
  TArrayOfString GetMembers() const { return members_.Codes(); }

 private:
  ui::Rows Commands();
  void WireLists();
  void ShowCategory();
  void ShowMembers(int selected);
  void Tick(int offered);
  void RemoveSelected();
  void Clear();
  void AddOne();
  void RemoveOne();
  void AddTitle();
  void Move(int step);
  void Copy();
  void Drop(ui::ListBox& from, ui::Point at);

  Categories categories_;  // the products stand behind them
  TArrayOfString copy_ids_;
  PickLines offered_;
  MemberList members_;
  ui::ListBox offered_list_{this, "clbxStkID"}, member_list_{this, "lbxSelectedStk"};
  std::unique_ptr<ui::MenuItem> popup_;
};
