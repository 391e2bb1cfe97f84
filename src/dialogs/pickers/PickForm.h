#pragma once
// A field over a list that the typed text narrows. Up and Down walk the list from either of them, round its ends, and
// write the line into the field; a double click confirms. A picker builds its rows with Field, `list` and Buttons.
#include <functional>
#include <optional>
#include <string>

#include "dialogs/pickers/PickList.h"
#include "toolkit/Form.h"
#include "toolkit/ListBox.h"

class PickForm : public ui::Form {
 public:
  using Rule = std::function<PickList(const PickLines& all, std::string_view typed)>;
  struct Names {
    std::string form, field, list;
  };
  PickForm(ui::Form* owner, const Names& names, const std::string& caption, PickLines all, Rule rule);

  ui::Item Field(const std::string& text = {});
  ui::Row Buttons(const std::string& cancel = "取消");
  void Filter();
  void Confirm();
  const std::optional<PickLine>& Chosen() const { return chosen_; }  // after OK
  std::string ChosenCode();                                          // without a chosen line, the typed text

  ui::ListBox list;
  bool click_filters = false;  // a clicked line narrows the list as if it had been typed

 private:
  void Step(int& key, unsigned shift);
  void WriteSelected();

  std::string field_;
  PickLines all_, shown_;
  Rule rule_;
  std::optional<PickLine> chosen_;
  bool writing_ = false;
};
